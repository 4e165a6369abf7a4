"""The manual and the examples keep up with the program, and the tree with its description."""
import sys

from program import *

PAGES = [ROOT / "README.md", *(ROOT / "docs").glob("*.md")]


def anchors(page):
    prose = re.sub(r"```.*?```", "", page.read_text(), flags=re.S)
    return {re.sub(r"[^\w -]", "", title).lower().replace(" ", "-") for title in re.findall(r"^#+ (.*)", prose, re.M)}


class Manual(ProgramTest):
    def test_names_every_kind(self):
        _, console, _ = launch([KESTREL.parent / "tests/mainprogs/registered_names"])
        names = set(re.findall("^name (.*)", console, re.M))
        self.assertIn("PROPAGATOR", names)
        words = {word for page in PAGES for word in re.findall(r"[\w-]+", page.read_text())}
        self.assertEqual(sorted(names - words), [])

    def test_links_lead_somewhere(self):
        reached = set()
        for page in PAGES:
            prose = re.sub(r"```.*?```|`[^`\n]*`|^    .*?$", "", page.read_text(), flags=re.S | re.M)
            for path, anchor in re.findall(r"\]\(([^)#\s]*)#?([^)\s]*)\)", prose):
                target = (page.parent / path).resolve() if path else page
                with self.subTest(page=page.name, link=f"{path}#{anchor}"):
                    self.assertTrue(target.exists())
                    self.assertTrue(not anchor or anchor in anchors(target))
                reached.add(target)
            for example in re.findall(r"examples/\w+\.\w+", page.read_text()):
                self.assertTrue((ROOT / example).exists(), f"{example} in {page.name}")
        self.assertEqual(set(PAGES[1:]) - reached, set())

    def known_names(self, unknown):
        known = self.start(unknown).errors.partition("Available Keys are : \n")[2]
        return set(re.match(r"([\w-]+\n)+", known)[0].split())

    def test_lists_every_measurement(self):
        listed = set(re.findall(r"`(\w+)`", (ROOT / "docs/measurements.md").read_text()))
        self.assertEqual(sorted(self.known_names([{"Name": "?"}]) - listed), [])

    def test_examples_show_every_measurement_and_action(self):
        shown = {element.text.strip() for example in (ROOT / "examples").glob("*.xml")
                 for element in ElementTree.parse(example).iter() if element.tag in ("Name", "FermAct")}
        for unknown in [{"Name": "?"}], [point_source("s"), propagator("s", "p", action("?"))]:
            self.assertEqual(sorted(self.known_names(unknown) - shown), [])

    def printed_by_script(self, page):
        script = re.search(r"```python(.*?)```", (ROOT / "docs" / page).read_text(), re.S)[1]
        return subprocess.check_output([sys.executable, "-c", script], cwd=self.folder, text=True).split()

    def test_reader_of_record_files_finds_the_pion(self):
        keep = {"Name": "IBIS_WRITE_NAMED_OBJECT", "NamedObject": {"object_id": "p", "object_type": "LatticePropagator"},
                "File": {"file_name": "propagator.lime", "file_volfmt": "SINGLEFILE"}}
        out = self.kestrel([point_source("s", (1, 0, 2, 3)), propagator("s", "p"), keep])
        self.assertClose(np.array(self.printed_by_script("named_objects.md"), float), numbers(out[1], ".//prop_corr"))

    def test_first_run_prints_an_effective_mass(self):
        example = (ROOT / "examples/hadron_spectrum.xml").read_text().replace("8 8 8 16", "4 4 4 16")
        self.kestrel(example).output.rename(self.folder / "hadron_spectrum.out.xml")
        masses = self.printed_by_script("first_run.md")[1::2]
        self.assertEqual(len(masses), 7)
        self.assertGreater(float(masses[0]), float(masses[-1]))

    def test_loop_over_configurations(self):
        loop = re.search(r"```bash(.*?)```", (ROOT / "docs/first_run.md").read_text(), re.S)[1]
        self.kestrel([{"Name": "NERSC_WRITE_NAMED_OBJECT", "NamedObject": {"object_id": GAUGE}, "File": {"file_name": name}}
                      for name in ("1000", "1020")])
        text = document(cfg_type="NERSC", cfg_file="CONFIG")
        (self.folder / "my_input.xml").write_text(re.sub("<Seed>.*</Seed>", "<Seed>SEED</Seed>", text, flags=re.S))
        (self.folder / "run").write_text(f"#!/bin/sh\nexec {KESTREL} -i $1 -o $(basename $1 .xml).out.xml\n")
        (self.folder / "run").chmod(0o755)
        self.assertEqual(launch(["bash", "-c", loop], cwd=self.folder)[1], "1010 failed\n")
        outputs = [ElementTree.parse(self.folder / f"run_{n}.out.xml") for n in (1000, 1020)]
        self.assertEqual(len({tuple(numbers(output, "RNG/Seed")) for output in outputs}), 2)

    def test_charges_of_a_nucleon(self):
        example = (ROOT / "examples/nucleon_form_factor.xml").read_text()
        heavy_and_free = example.replace("WEAK_FIELD", "UNIT").replace("<Mass>0.2", "<Mass>50")
        for text in example, heavy_and_free:
            self.kestrel(text).output.rename(self.folder / "nucleon_form_factor.out.xml")
            u, d, *ratios = [float(word) for word in self.printed_by_script("three_point.md") if word[-1].isdigit()]
            self.assertClose([u, d], [2, 1], 1e-8)
            self.assertEqual(len(ratios), 2)
        self.assertClose(ratios, [5 / 3, 5 / 3], 1e-3)

    def test_lower_folders_do_not_include_higher_ones(self):
        floors = ["io", "util", "actions", "meas", "meas/inline", "init"]
        floor = lambda path: max((n for n, folder in enumerate(floors) if path.startswith(folder + "/")), default=0)
        for file in (ROOT / "lib").rglob("*.[hc]*"):
            own = floor(str(file.relative_to(ROOT / "lib")))
            included = re.findall(r'#include "(.*)"', file.read_text())
            self.assertEqual([header for header in included if floor(header) > own], [], file)


main()
