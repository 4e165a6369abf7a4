"""PROPAGATOR with the Wilson actions, whose columns travel together."""
from program import *
from stochastic_inputs import dilution

ANISOTROPY = {"anisoP": True, "t_dir": 3, "xi_0": 2.5, "nu": 0.9}


class Propagators(ProgramTest):
    def test_faces_in_every_direction(self):
        actions = [action(AnisoParam=ANISOTROPY), action("UNPRECONDITIONED_WILSON", AnisoParam=ANISOTROPY)]
        solves = [[propagator("src", f"q{i}", a, quarkSpinType="LOWER"), sink(f"q{i}", f"s{i}"),
                   hadron_spectrum(f"s{i}", f"s{i}", BaryonP=False, mom2_max=1)] for i, a in enumerate(actions)]
        out = self.run_on_grids(point_source("src", (1, 2, 3, 0)), *solves, nrow=(4, 4, 4, 6),
                                grids=((2, 2, 1, 1), (1, 4, 1, 1), (1, 1, 1, 3), (2, 1, 2, 1)))
        self.assertClose(numbers(out[1], "Prop_correlator/prop_corr"), numbers(out[4], "Prop_correlator/prop_corr"))

    def test_a_state_is_its_links(self):
        state = {"Name": "STOUT_FERM_STATE", "rho": 0.1, "n_smear": 2, "boundary": (1, 1, 1, -1)}
        on_links = propagator("src", "b", action(boundary=(1, 1, 1, 1)))
        on_links["NamedObject"]["gauge_id"] = "links"
        out = self.kestrel(point_source("src"), propagator("src", "a", action(FermionBC=None, FermState=state)),
                           measurement("APPLY_FERM_STATE", {"version": 1, "FermState": state}, output_id="links"),
                           on_links)
        self.assertClose(numbers(out[1], "Prop_correlator/prop_corr"), numbers(out[3], "Prop_correlator/prop_corr"))

    def test_console_lines_of_each_column(self):
        """Two runs a column: the first misses the target. Flops are those of the column's own iterations."""
        run = self.kestrel(point_source("src"), propagator("src", "q", invert=inverter(1e-6, 9, numRestarts=2), quarkSpinType="UPPER"),
                           nrow=(2, 2, 2, 4), cfg_type="DISORDERED")
        counts = [int(n.text) for n in run[1].iter("n_count")]
        self.assertTrue(len(counts) == 6 and all(9 < n < 18 for n in counts), counts)
        flops = lambda k, directions: 16 * (2 * (k + 1) * 2712 + 48 * (2 + 4 * k + directions) + 24)
        expected = [line for n in counts for line in ("InvCG2: starting", f"Flops={flops(9, 9)}", "InvCG2: starting",
                                                      f"InvCG: k = {n - 9}", f"Flops={flops(n - 9, n - 10)}")]
        self.assertEqual(re.findall(r"InvCG2: starting|InvCG: k = \d+|Flops=\d+", run.console), expected)
        self.assertEqual(run.errors.count("Nonconvergence Warning\ntoo many CG iterations: count =9 rsd^2= "), 6)

    def test_a_singular_operator_ends_the_run(self):
        self.refuses([("the residual is not finite", [point_source("src"), propagator("src", "q", action(Mass=-4))])])

    def test_a_source_of_zero_is_named_once_a_solve(self):
        """A wall beyond the lattice is one; noise of a single colour and spin is none."""
        wall = lambda t_source: source("wall", version=1, SourceType="WALL_SOURCE", j_decay=3, t_source=t_source)
        column = {**source("eta", **dilution(1, 3, 0, color_mask=[0], spin_mask=[1])), "Name": "MAKE_SOURCE_FERM"}
        solves = [propagator("wall", "q"), {**propagator("eta", "psi"), "Name": "PROPAGATOR_FERM"}]
        for t_source, warnings in (8, 1), (7, 0):
            run = self.kestrel(wall(t_source), column, solves, processes=4)
            self.assertEqual(run.errors.count("the source wall is zero everywhere"), warnings)
            self.assertEqual(run.errors.count("is zero everywhere"), warnings)
            self.assertNotIn("is zero everywhere", run.console)

    def test_a_source_whose_norm_overflows(self):
        scale = {"Name": "QPROPADD", "NamedObject": dict(factorA=1e200, propA="s", factorB=0, propB="s", propApB="src")}
        self.refuses([("column of the source is not finite", [point_source("s"), scale, propagator("src", "q")])])

    def test_the_error_stream_names_what_is_wrong_with_an_action(self):
        noise = {**source("src", **dilution(1, 3, 0)), "Name": "MAKE_SOURCE_FERM"}
        cases = []
        for reason, arguments in (("clovCoeff", [action("CLOVER")]), ("Mass", [action(Mass="heavy")]),
                                  ("id = BICG", [action(), inverter(invType="BICG")])):
            solve = propagator("src", "q", *arguments)
            cases += [("Error: no fermact found: ", reason, [point_source("src"), solve]),
                      ("PROPAGATOR_FERM: ", reason, [noise, {**solve, "Name": "PROPAGATOR_FERM"}])]
        for (lead, reason, _), run in zip(cases, self.refuses([(lead, run) for lead, _, run in cases])):
            self.assertRegex(run.errors, f"{lead}.*{reason}")


main()
