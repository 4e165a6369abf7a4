"""Runs of the program without measurements: its starts, its options and its own output."""
from program import *


class Runs(ProgramTest):
    def test_same_numbers_on_any_nodes(self):
        run = self.run_on_grids(grids=[(1, 1, 2, 2), (2, 1, 1, 2)], tolerance=1e-13)
        self.assertClose([number(run.root, "Observables/" + name) for name in ("w_plaq", "link")],
                         [0.994764948925992, 0.379317698946318], 1e-13)

    def test_same_bits_on_any_nodes(self):
        def fingerprints(processes):
            _, console, _ = launch([KESTREL.parent / "tests/mainprogs/start_fingerprint"], processes)
            return re.findall("^fingerprint.*", console, re.M)
        expected = fingerprints(1)
        self.assertEqual(len(expected), 3)
        self.assertEqual([fingerprints(2), fingerprints(6)], [expected, expected])

    def test_can_be_repeated_from_its_output(self):
        first = self.kestrel(cfg_type="DISORDERED", seed=(5, 6, 7, 8), processes=2).root
        again = self.kestrel(ElementTree.tostring(first.find("Input/kestrel"), "unicode"), processes=2).root
        self.assertClose(numbers(again, "Observables/pollp"), numbers(first, "Observables/pollp"), 0)
        self.assertEqual(list(numbers(first, "RNG")), [5, 6, 7, 8])
        self.assertIsNotNone(first.find("Config_info/disordered"))
        self.assertEqual([e.tag for e in first],
                         ["Input", "ProgramInfo", "RNG", "Config_info", "Observables", "InlineObservables"])

    def test_takes_names_from_its_directory(self):
        (self.folder / "sub").mkdir()
        (self.folder / "sub/DATA").write_text(document(cfg_type="UNIT"))
        run = Run(*launch([KESTREL, "--kestrel-cwd", "sub", "-l", "log", "-x"], cwd=self.folder), self.folder / "sub/XMLDAT")
        self.assertIn("KESTREL: ran successfully", run.console)
        self.assertEqual(number(run.root, "Observables/w_plaq"), 1)
        self.assertFalse((self.folder / "sub/log").exists())

    def test_helps_with_status_zero(self):
        for processes in 1, 4:
            status, _, errors = launch([KESTREL, "-i", "a.xml", "--help"], processes)
            self.assertEqual(status, 0)
            self.assertIn("   --kestrel-i   [./a.xml]  xml input file name\n", errors)


main()
