"""A run loses no file: neither what it reads nor what it has made."""
import resource
import shutil

from object_steps import LINKS, PROP, keep, load, rewrite, step
from program import *
from stochastic_inputs import ends, meson

SOLVE = [point_source("s"), propagator("s", "p", invert=inverter(1e-4))]


def form_factors(file):
    return measurement("BAR3PTFN", {"version": 6, "mom2_max": 0}, prop_id="p", seqprops=[], bar3ptfn_file=file)


def operators(file, *solutions):
    return meson(file, [solutions, solutions], ends(3))


def own_file(file, source_id="own"):
    return {**point_source(source_id), "xml_file": file}


# Runs a command as somebody whom a capability lets write where no permission does, as in some containers.
BY_CAPABILITY = ["setpriv", "--reuid=65534", "--regid=65534", "--clear-groups", "--inh-caps=+dac_override",
                 "--ambient-caps=+dac_override"]

# Runs a command for which the folders disk0, disk1, ... are disks, whose sizes stand before it.
ON_DISKS = ["unshare", "-rm", "bash", "-c", """
    for disk in disk?; do
      mkdir -p below/$disk && mount --bind $disk below/$disk && mount -t tmpfs -o size=$1 none $disk || exit
      cp -a below/$disk/. $disk
      shift
    done
    "$@"
    status=$?
    for disk in disk?; do rm -f below/$disk/* && cp -a $disk/. below/$disk; done
    exit $status""", "ON_DISKS"]


class RunFiles(ProgramTest):
    """The folder has a configuration "cfg" and a propagator "prop", which go by other names too."""

    def setUp(self):
        super().setUp()
        self.kestrel(SOLVE, keep(GAUGE, LINKS, "cfg"), keep("p", PROP, "prop"), cfg_type="WEAK_FIELD")
        (self.folder / "link").symlink_to("prop")
        (self.folder / "twin").hardlink_to(self.folder / "prop")
        (self.folder / "coming").symlink_to("new")
        (self.folder / "lost").symlink_to("nowhere/new")
        (self.folder / "folder").mkdir()

    def files(self):
        return {path.name: path.read_bytes() for path in self.folder.iterdir()
                if path.is_file() and not path.name.endswith(("in.xml", "out.xml"))}

    def start(self, *measurements, **options):
        return super().start(*measurements, **{"cfg_type": "PLOVER", "cfg_file": "cfg", **options})

    def test_no_use_of_a_file_destroys_another(self):
        before = self.files()
        cases = [
            ("cfg_file cfg is the run's output file", [], "cfg"),
            ("file_name prop is the run's output file", [load("q", PROP, "prop")], "./prop"),
            ("file_name link is the run's output file", [load("q", PROP, "link")], "twin"),
            ("prop_in_file prop is the run's output file", [rewrite("prop", "new")], "link"),
            ("soln_files prop is the run's output file", [operators("new", "prop")], "prop"),
            ("xml_file cfg is the cfg_file", [own_file("cfg")]),
            (f"bar3ptfn_file {self.folder}/cfg is the cfg_file", [form_factors(self.folder / "cfg")]),
            ("prop_out_file cfg is the cfg_file", [rewrite("prop", "cfg")]),
            ("file_name cfg is the cfg_file", [keep("p", PROP, "cfg")]),
            ("xml_file twin is the file_name of elem[1]", [load("q", PROP, "prop"), own_file("twin")]),
            ("file_name prop is the xml_file of elem[1]", [own_file("link"), load("q", PROP, "prop")]),
            ("xml_file prop is the prop_in_file of elem[1]", [rewrite("prop", "new"), own_file("prop")]),
            ("operator_file and soln_files are both link", [operators("link", "other", "prop")]),
            ("bar3ptfn_file new is the bar3ptfn_file of elem[1]", [form_factors("coming"), form_factors("new")]),
            ("xml_file new is the bar3ptfn_file of elem[1]", [form_factors("new"), own_file("new")]),
            ("file_name new is the bar3ptfn_file of elem[1]", [form_factors("new"), keep(GAUGE, LINKS, "new")]),
            ("bar3ptfn_file new is the file_name of elem[1]", [keep(GAUGE, LINKS, "new"), form_factors("new")]),
            ("failed to open file nowhere/new", [keep("p", PROP, "nowhere/new")]),
            ("failed to open file lost", [own_file("lost")]),
            ("failed to open file folder", [keep("p", PROP, "folder")]),
        ]
        for message, measurements, *output in cases:
            for processes in (1, 4) if output else (1,):
                with self.subTest(message, processes=processes):
                    run = self.start(measurements, arguments=["-o", *output] if output else [], processes=processes)
                    self.assertRefused(run, message)
                    self.assertNotIn("Doing elem", run.console)
                    self.assertTrue(self.files() == before)

    def test_the_input_stays(self):
        text = document(own_file("DATA"))
        (self.folder / "DATA").write_text(text)
        for arguments, message in (["-o", "DATA"], "output file ./DATA is the run's input file"), ([], "xml_file DATA is the run's input"):
            status, _, errors = launch([KESTREL, *arguments], cwd=self.folder)
            self.assertEqual((status, (self.folder / "DATA").read_text()), (1, text))
            self.assertIn(message, errors)

    def test_what_may_be_replaced(self):
        ignored = {**form_factors("/dev/null"), "xml_file": "cfg"}
        long = 240 * "x"
        run = self.kestrel(SOLVE, load("q", PROP, "prop"), keep("p", PROP, "prop"), rewrite("prop", "prop"),
                           rewrite("prop", "new"), rewrite("new", long), rewrite(long, long, "MULTIFILE"),
                           keep(GAUGE, LINKS, "prop"), keep("p", PROP, "new"), load("again", PROP, "new"),
                           keep("again", PROP, "new"), keep(GAUGE, LINKS, "cfg"), own_file("same", "a"),
                           own_file("./same", "b"), own_file("/dev/null", "c"), own_file("/dev/null", "d"), ignored,
                           form_factors("/dev/null"), keep(GAUGE, LINKS, "/dev/null"), arguments=["-l", "cfg"], processes=2)
        self.assertEqual(run.root.findtext(".//xml_file"), "same")
        self.kestrel(own_file("cfg"), cfg_type="UNIT")  # which reads no file
        self.assertTrue(self.files()["cfg"].startswith(b"<?xml"))

    def test_a_failed_write_keeps_what_the_run_has_read(self):
        gauge = [[keep(GAUGE, LINKS, "cfg")], *([step(name + "_WRITE", GAUGE, LINKS, "cfg")] for name in ("SMEW", "NERSC", "XML"))]
        through_the_store = [load("q", PROP, "prop"), keep("q", PROP, "prop")]
        for steps in [rewrite("prop", "prop")], [rewrite("link", "link")], through_the_store, *gauge:
            before = self.files()
            limit = lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (20000, 20000))
            run = self.start(steps, popen={"preexec_fn": limit})
            self.assertRefused(run, "riting file")
            self.assertTrue(self.files() == before, f"{steps}: {run} {set(self.files())}")

    def test_a_hard_link_keeps_what_the_run_has_read(self):
        twin = self.files()["twin"]
        limit = lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (600000, 600000))  # enough for the links
        steps = [load("q", PROP, "prop"), keep(GAUGE, LINKS, "prop"), rewrite("twin", "twin")]
        self.assertRefused(self.start(steps, popen={"preexec_fn": limit}), "twin.new")
        self.assertTrue(self.files()["twin"] == twin != self.files()["prop"])

    def test_runs_at_once_keep_to_their_own_files(self):
        links = [self.folder / f"job{n}/cfg" for n in range(3)]
        for n, link in enumerate(links):
            self.kestrel(step("NERSC_WRITE", GAUGE, LINKS, f"cfg_{n}"), cfg_type="WEAK_FIELD", seed=(n, 1, 0, 0))
            link.parent.mkdir()
            link.symlink_to(f"../cfg_{n}")
        data = lambda: [link.read_bytes()[-9999:] for link in links]  # behind the date
        before = data()
        rewrites = lambda cfg: self.start([step("NERSC_WRITE", GAUGE, LINKS, cfg)] * 50, cfg_type="NERSC", cfg_file=cfg)
        with ThreadPoolExecutor(4) as pool:
            for run in pool.map(rewrites, [*links, links[0]]):
                self.assertEqual(run.status, 0, str(run))
        self.assertTrue(data() == before)

    def as_user(self):
        """With a folder that is closed by now. Options for start."""
        if launch([*AS_USER, "test", "-w", "folder"], cwd=self.folder)[0] == 0:
            self.skipTest("this user may write to every folder")
        return {"popen": {"within": AS_USER}}

    def test_a_protected_file_is_not_replaced(self):
        self.kestrel(rewrite("prop", "parts", "MULTIFILE"), rewrite("prop", "folder/parts", "MULTIFILE"), processes=2)
        for name in "parts", "linked_parts":
            shutil.copy(self.folder / "prop", self.folder / name)
        for n in range(2):
            (self.folder / f"linked_parts.vol000{n}").symlink_to(f"folder/parts.vol000{n}")
        for name in "cfg", "prop", "parts.vol0001":
            (self.folder / name).chmod(0o444)
        (self.folder / "folder").chmod(0o555)
        before = self.files()
        protected = "no permission to write to file "
        for message, steps, processes in [
            (protected, [load("q", PROP, "prop"), keep("q", PROP, "prop")], 1),
            (protected, [rewrite("prop", "prop")], 1),
            (protected, [keep(GAUGE, LINKS, "cfg")], 1),
            (protected, [rewrite("prop", "prop", "MULTIFILE")], 2),
            (protected, [own_file("link")], 1),
            ("failed to open file folder/new", [form_factors("folder/new")], 2),
            # These show when the volumes are to be written.
            (protected + "parts", [rewrite("parts", "parts", "MULTIFILE")], 2),
            (protected + "linked_parts", [rewrite("linked_parts", "linked_parts", "MULTIFILE")], 2),
        ]:
            with self.subTest(message, steps=steps):
                run = self.start(steps, processes=processes, **self.as_user())
                self.assertRefused(run, message)
                self.assertEqual("Doing elem" in run.console, message.endswith("parts"))
                self.assertTrue(self.files() == before)

    def test_what_permissions_leave(self):
        self.kestrel(rewrite("prop", "folder/parts", "MULTIFILE"), rewrite("prop", "new", "MULTIFILE"), processes=2)
        shutil.copy(self.folder / "prop", self.folder / "folder/whole")
        (self.folder / "whole").symlink_to("folder/whole")
        for n in range(2):
            (self.folder / f"folder/coming.vol000{n}").symlink_to(f"../come.vol000{n}")
        (self.folder / "new.vol0000").chmod(0o444)
        (self.folder / "folder").chmod(0o555)
        self.kestrel(load("q", PROP, "folder/parts"), load("r", PROP, "whole"), keep("q", PROP, "new"), keep("r", PROP, "r"),
                     keep(GAUGE, LINKS, "folder/parts", "MULTIFILE"), keep(GAUGE, LINKS, "whole"),
                     keep(GAUGE, LINKS, "folder/coming", "MULTIFILE"), load("a", LINKS, "folder/parts"),
                     load("b", LINKS, "whole"), load("c", LINKS, "folder/coming"), keep("a", LINKS, "a"),
                     keep("b", LINKS, "b"), keep("c", LINKS, "c"), keep(GAUGE, LINKS, "d"), processes=2, **self.as_user())
        data = {name: content[-9999:] for name, content in self.files().items()}  # behind the date
        self.assertTrue(data["new"] == data["r"] == data["prop"])
        self.assertTrue(data["a"] == data["b"] == data["c"] == data["d"])

    def test_a_folder_below_a_closed_one(self):
        inner = self.folder / "folder/inner"
        inner.mkdir()
        (inner / "DATA").write_text(document(keep(GAUGE, LINKS, "new"), own_file("own")))
        close = lambda: (self.folder / "folder").chmod(0o444)
        self.addCleanup((self.folder / "folder").chmod, 0o755)
        self.assertEqual(launch([KESTREL], cwd=inner, within=AS_USER, preexec_fn=close)[0], 0)

    def test_a_capability_opens_a_closed_folder(self):
        (self.folder / "folder").chmod(0o555)
        if launch([*BY_CAPABILITY, "touch", "folder/probe"], cwd=self.folder)[0] != 0:
            self.skipTest("this user may not hand on a capability")
        self.kestrel(keep(GAUGE, LINKS, "folder/new"), own_file("folder/own"), popen={"within": BY_CAPABILITY})
        self.assertEqual({path.name for path in (self.folder / "folder").iterdir()}, {"probe", "new", "own"})

    def test_volumes_are_kept_and_replaced_together(self):
        self.kestrel(rewrite("prop", "parts", "MULTIFILE"), rewrite("prop", "whole"), processes=4)
        self.assertRefused(self.start(rewrite("parts", "new"), own_file("parts.vol0003"), processes=4),
                           "xml_file parts.vol0003 is the prop_in_file of elem[1]")
        (self.folder / "parts.vol0001").rename(self.folder / "elsewhere")
        (self.folder / "parts.vol0001").symlink_to("elsewhere")
        (self.folder / "parts.vol0002").chmod(0o640)
        before = self.files()
        self.kestrel(rewrite("parts", "parts", "MULTIFILE"), rewrite("whole", "whole", "MULTIFILE"), load("a", PROP, "parts"),
                     load("b", PROP, "whole"), keep("a", PROP, "a"), keep("b", PROP, "b"), processes=4)
        after = self.files()
        self.assertEqual(set(after) - {"a", "b"}, set(before) - {"whole"} | {f"whole.vol000{n}" for n in range(4)})
        self.assertTrue((self.folder / "parts.vol0001").is_symlink())
        self.assertEqual((self.folder / "parts.vol0002").stat().st_mode & 0o777, 0o640)
        self.assertTrue(after["a"][-3000:] == after["b"][-3000:] == after["prop"][-3000:])

    def test_volumes_stay_on_their_disks(self):
        if launch(["unshare", "-rm", "mount", "-t", "tmpfs", "none", "folder"], cwd=self.folder)[0] != 0:
            self.skipTest("this user may not mount disks")
        self.kestrel(rewrite("prop", "parts", "MULTIFILE"), keep(GAUGE, LINKS, "links", "MULTIFILE"), processes=4)
        for n in range(4):
            for name, disk in (f"parts.vol000{n}", f"disk{n}"), (f"links.vol000{n}", "disk4"):
                (self.folder / disk).mkdir(exist_ok=True)
                (self.folder / name).rename(self.folder / disk / name)
                (self.folder / name).symlink_to(f"{disk}/{name}")
        on_disks = lambda: {path.relative_to(self.folder): path.read_bytes() for path in self.folder.glob("disk?/*")}
        before = self.files(), on_disks()

        again = rewrite("parts", "parts", "MULTIFILE")
        for full, steps in [(2, [again]), (0, [load("q", PROP, "parts"), keep("q", PROP, "parts", "PARTFILE")]),
                            (4, [keep(GAUGE, LINKS, "disk4/links", "MULTIFILE")])]:
            sizes = ["400k" if n == full else "3m" for n in range(5)]
            run = self.start(steps, cfg_file="links", processes=4, popen={"within": [*ON_DISKS, *sizes]})
            self.assertRefused(run, "writing file")
            self.assertTrue((self.files(), on_disks()) == before)

        room_for_two = ["640k"] * 5
        self.kestrel(SOLVE, again, load("a", PROP, "parts"), keep("a", PROP, "a"), keep("p", PROP, "parts", "MULTIFILE"),
                     load("b", PROP, "parts"), keep("b", PROP, "b"), keep("p", PROP, "p"), processes=4,
                     popen={"within": [*ON_DISKS, *room_for_two]})
        data = {name: content[-9999:] for name, content in self.files().items()}  # behind the date
        self.assertTrue(data["a"] == data["prop"] != data["b"] == data["p"])
        self.assertEqual(on_disks().keys(), before[1].keys())
        self.assertTrue(all(path.is_symlink() for path in self.folder.glob("parts.vol*")))

    def test_volumes_behind_links_to_another_disk(self):
        folder = tempfile.TemporaryDirectory(dir="/dev/shm")
        self.addCleanup(folder.cleanup)
        disk = Path(folder.name)
        self.kestrel(rewrite("prop", disk / "parts", "MULTIFILE"), keep(GAUGE, LINKS, disk / "links", "MULTIFILE"), processes=4)
        for volume in disk.iterdir():
            (self.folder / volume.name).symlink_to(volume)
        configuration = [volume.read_bytes() for volume in sorted(disk.glob("links*"))]
        self.assertRefused(self.start(SOLVE, keep("p", PROP, disk / "links", "MULTIFILE"), cfg_file="links", processes=4),
                           "links.vol0000 is the cfg_file")
        self.assertTrue([(disk / f"links.vol000{n}").read_bytes() for n in range(4)] == configuration)

        parts, new = ([self.folder / f"{name}.vol000{n}" for n in range(4)] for name in ("parts", "new"))
        for written, links in ("p", [True] * 4), ("r", [False, True, True, True]):
            (disk / "twin").hardlink_to(disk / "parts.vol0001")
            before = (disk / "twin").read_bytes()
            self.kestrel(SOLVE, load("q", PROP, "parts"), load("r", PROP, "prop"), keep(written, PROP, "parts", "MULTIFILE"),
                         keep(written, PROP, "new", "MULTIFILE"), cfg_type="UNIT", processes=4)
            self.assertEqual([volume.is_symlink() for volume in parts], links)
            data = lambda volumes: [volume.read_bytes()[-9999:] for volume in volumes]  # behind the date
            self.assertTrue(data(parts) == data(new))
            self.assertTrue((disk / "twin").read_bytes() == before)
            (disk / "twin").unlink()
            parts[0].unlink()
            new[0].rename(parts[0])
        self.assertEqual(len(list(disk.iterdir())), 8)


main()
