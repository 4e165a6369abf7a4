"""Inputs, files and machines that are wrong end the run with status 1 and a line that says why."""
from unittest import mock

from program import *


def plaquette(version=2, gauge_id=GAUGE):
    return measurement("PLAQUETTE", {"version": version}, gauge_id=gauge_id)


def solve(fermact, **params):
    return [point_source("s"), propagator("s", "p", fermact, inverter(**params))]


def spectrum(**params):
    return solve(action()) + [sink("p", "pp"), hadron_spectrum("pp", "pp", **params)]


class Mistakes(ProgramTest):
    def test_in_the_frame_of_the_input(self):
        self.refuses([
            ("KESTREL: Caught Exception reading XML: ", "<kestrel><Param></kestrel>"),
            ("Factory error: unknown identifier: id = PLAQUETE", [{"Name": "PLAQUETE"}]),
            ("lattice size 0 is not positive", document(nrow=(4, 4, 0, 8))),
            ("A Seed has four limbs, RNG/Seed has 3", document(seed=(1, 2, 3))),
            ("Error reading XML : ", "<kestrel><Param><nrow>4 4 4 8</nrow></Param></kestrel>"),
            ("Error reading XML : ", re.sub("<RNG>.*</RNG>", "<RNG/>", document(), flags=re.S)),
            ("No enum CfgType registered for string COLD", document(cfg_type="COLD")),
            ("Error in reading array nrow", document(nrow="4 four 4 8")),
            ("dimension of lattice size", document(nrow=(4, 4, 8))),
        ], on_four=4)

    def test_no_part_of_the_input_is_left_out(self):
        """An entity is the text that the input itself declares for it; one that stands elsewhere ends the run."""
        whole = document(plaquette(), plaquette())
        entry = xml({"elem": plaquette()})
        (self.folder / "more.xml").write_text(entry)
        listed = whole.replace(entry, "&more;", 1)
        message = "KESTREL: Caught Exception reading XML: The document refers to the entity more, "
        self.refuses([(message, f"<!DOCTYPE kestrel [<!ENTITY more SYSTEM 'more.xml'>]>{listed}"),
                      (message, f"<!DOCTYPE kestrel SYSTEM 'kestrel.dtd'>{listed}")])
        runs = [self.kestrel(text) for text in (whole, f"<!DOCTYPE kestrel [<!ENTITY more '{entry}'>]>{listed}")]
        self.assertSameOutput(runs[0].root, runs[1].root)

    def test_in_the_command_line(self):
        for message, arguments in [("Error opening read file = ./none.xml", ["-i", "none.xml"]),
                                   ("Error opening write file = /none/out.xml", ["-o", "/none/out.xml"]),
                                   ("Error writing file = /dev/full", ["-o", "/dev/full"]),
                                   ("the numbers after -skua-geom have to be positive", ["-skua-geom", "4", "0"]),
                                   ("requested machine size not equal to number of nodes", ["-skua-geom", "2"]),
                                   ("Error: dangling -cwd specified. ", ["--kestrel-cwd"])]:
            for processes in 1, 4:
                self.assertRefused(self.start(arguments=arguments, processes=processes), message)

    def test_console_names_the_place_in_whole_lines(self):
        for line, second in [("elem[2]: without a name", {}), ("elem[2]: PLAQUETTE", plaquette(3)),
                             ("Doing elem[2]", plaquette(gauge_id="u"))]:
            for processes in 1, 4:
                run = self.start(plaquette(), second, processes=processes)
                self.assertEqual(run.status, 1)
                self.assertIn(f"\n{line}\n", run.console)
                self.assertTrue(run.console.endswith("\n"))

    def test_launcher_that_stays_behind_is_forgiven_only_after_an_abort(self):
        launcher = self.folder / "cmake/mpirun"
        launcher.parent.mkdir()
        launcher.write_text('#!/bin/bash\necho console; echo "$3" >&2; read -t 60 <> <(:)\n')
        launcher.chmod(0o755)
        abort = "MPI_ABORT was invoked with errorcode 1"
        with mock.patch("program.ROOT", self.folder):
            self.assertEqual(launch([abort], 2, look_every=1), (1, "console\n", abort + "\n"))
            self.assertRaisesRegex(AssertionError, "did not end", launch, ["all is well"], 2, timeout=1, look_every=0.1)

    def test_texts_that_would_break_the_output(self):
        self.refuses([
            ('must not hold "&": a&b', [point_source("a&amp;b")]),
            ('xml_file must not hold "<": a<b', [{**point_source("s"), "xml_file": "a&lt;b"}]),
            ('must not hold "]]>"', [hadron_spectrum("p", "]]&gt;")]),
            ('must not hold "<"', [point_source("<![CDATA[<]]>")]),
        ])
        self.assertEqual(self.kestrel(point_source("a&gt;b]]"))[0].findtext("Input/NamedObject/source_id"), "a>b]]")

    def test_own_file_is_not_the_output(self):
        (self.folder / "link.xml").symlink_to("out.xml")
        for name, processes in ("out.xml", 4), (self.folder / "out.xml", 1), ("link.xml", 1):
            run = self.start({**point_source("s"), "xml_file": name}, arguments=["-o", "out.xml"], processes=processes)
            self.assertRefused(run, f"xml_file {name} is the run's output file")

    def test_values_that_give_no_numbers(self):
        self.refuses([
            ("the seed 0 0 0 0", document(seed=(0, 0, 0, 0))),
            ("mom2_max 2147483647", spectrum(mom2_max=2**31 - 1)),
            ("mom2_max 400000", spectrum(mom2_max=400000)),
            ("Kappa must not be 0", solve(action(Kappa=0))),
            ("xi_0 must not be 0", solve(action(AnisoParam={"anisoP": True, "t_dir": 3, "xi_0": 0}))),
            ("t_dir should be a direction from 0 to 3 but is 4",
             solve(action(AnisoParam={"anisoP": True, "t_dir": 4, "xi_0": 2}))),
            ("RsdCG must be at most 1 in size, but is -10", solve(action(), RsdCG=-10)),
        ])
        self.kestrel(seed=(0, 0, 0, 0), cfg_type="UNIT")  # draws nothing

    def test_what_only_warns(self):
        missed = self.kestrel(point_source("s"), propagator("s", "p", invert=inverter(MaxCG=2)))
        self.assertIn("Nonconvergence Warning", missed.console + missed.errors)
        self.assertIsNone(self.kestrel(spectrum(mom2_max=-1))[3].find(".//sink_mom"))

    @unittest.skipIf(b"__asan_init" in KESTREL.read_bytes(), "the sanitizer needs all of the address space")
    def test_memory_ends_on_another_node(self):
        (self.folder / "in.xml").write_text(document([point_source(f"s{i}") for i in range(40)], nrow=(16, 16, 16, 16),
                                                     cfg_type="UNIT"))
        limit = '[ "${OMPI_COMM_WORLD_RANK:-$PMI_RANK}" = 0 ] || ulimit -v 1000000; exec "$0" -i in.xml -o out.xml'
        status, _, errors = launch(["sh", "-c", limit, KESTREL], 2, self.folder)
        self.assertEqual(status, 1, errors)
        self.assertRegex(errors, "m1,n2.*Allocation failed in OLattice alloc_mem")


main()
