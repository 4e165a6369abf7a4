"""Domain-wall actions from input files, against the four-dimensional operators that they stand for, built densely."""
import re

from dense_wall import *


def wall(name, **params):
    return action(name, **{"OverMass": M5, "Mass": MASS, **params})


class DomainWall(ProgramTest):
    def solve(self, runs, *more, grids=((1, 1, 2, 2),)):
        """The run of a propagator for each (action, obsvP), and their outputs."""
        (self.folder / "links").write_bytes(gauge_formats.write_kyu(LINKS, NROW))
        run = self.run_on_grids(point_source("src", SOURCE),
                                [propagator("src", f"q{i}", a, obsvP=obsvP) for i, (a, obsvP) in enumerate(runs)], *more,
                                grids=grids, nrow=NROW, cfg_type="KYU", cfg_file="links")
        return run, [run[1 + i] for i in range(len(runs))]

    def assertPropagator(self, out, q):
        self.assertClose(np.roll(numbers(out, "Prop_correlator/prop_corr"), -SOURCE[3]), correlator(q, q), 1e-9)

    def assertQuark(self, out, quark, has_midpoint):
        self.assertPropagator(out, quark.q)
        group = out.find("DWF_QuarkProp4" if has_midpoint else "QuarkProp4")
        self.assertEqual(sum(number(solve, "n_count") for solve in group.findall("Qprop")),
                         number(out, "Relaxation_Iterations/ncg_had"))
        self.assertLess(max(number(solve, "resid") for solve in group.findall("Qprop")), 1e-9)
        if has_midpoint:
            self.assertClose(numbers(group, "DWF_Psuedo_Pseudo/mesprop"), correlator(quark.q, quark.q), 1e-9)
            self.assertClose(numbers(group, "DWF_MidPoint_Pseudo/mesprop"), correlator(quark.q_mp, quark.q_mp), 1e-8)

    def test_every_action_is_its_four_dimensional_operator(self):
        for N5 in (3, 4):
            coefs = [1.2, 0.8, 2.0, 1.5][:N5]
            nef = {"N5": N5, "b5": 1.3, "c5": 0.4}
            cases = [([wall(name, N5=N5, a5=2) for name in both("DWF")], Quark([1] * N5, 1)),
                     ([wall(name, **nef) for name in both("NEF") + ["ZOLO_NEF"]], Quark([1.7] * N5, 0.9)),
                     ([wall(name, N5=N5) for name in both("OVDWF")], Quark([2] * N5, 0)),
                     ([wall("KNO", a5=0.7, coefs=coefs)], Quark(coefs, 0.7))]
            runs = [(a, obsvP, quark) for actions, quark in cases for a in actions for obsvP in (False, True)]
            _, outputs = self.solve([run[:2] for run in runs], grids=())
            for (a, obsvP, quark), out in zip(runs, outputs):
                with self.subTest(a["FermAct"], N5=N5, obsvP=obsvP):
                    self.assertQuark(out, quark, obsvP and "OVDWF" not in a["FermAct"])

    def test_zolotarev_weights(self):
        N5, lower, upper = 5, 0.1, 1.8
        params = dict(N5=N5, b5=1.3, c5=0.4, ApproximationType="ZOLOTAREV", ApproxMin=lower, ApproxMax=upper)
        run, outputs = self.solve([(wall(name, **params), True) for name in both("ZOLO_NEF")])
        x = np.array(re.findall(r"gamma\[\d\] = (\S+)", run.console)[:N5], float)

        # The best approximation errs alike at both ends; the record has its points rising, then falling.
        h = np.linspace(lower, upper, 1000)
        T = np.prod([(point - h) / (point + h) for point in x], 0)
        error = np.abs((1 - T) / (1 + T) - 1)
        self.assertClose([error[0], error[-1], error.max()], float(re.search(r" maxerr=(\S+)", run.console)[1]), 1e-5)
        self.assertEqual(list(np.argsort(x)), [0, 4, 1, 3, 2])
        for out in outputs:
            self.assertQuark(out, Quark(1.7 / x, 0.9), True)

    def test_axial_currents(self):
        shamir = wall("DWF", OverMass=None, ChiralParam={"OverMass": M5, "N5": 6, "NWilsVec": 0})
        run, (out,) = self.solve([(shamir, True)])
        group, quark = out.find("DWF_QuarkProp4"), Quark([1] * 6, 1)
        self.assertEqual([child.tag for child in group],
                         ["Qprop"] * 12 + ["bulk_norm2", "time_direction", "DWF_ConservedAxial", "DWF_LocalAxial",
                                           "DWF_MidPoint_Pseudo", "DWF_Psuedo_Pseudo"])
        pseudo, midpoint = correlator(quark.q, quark.q), correlator(quark.q_mp, quark.q_mp)
        A = numbers(group, "DWF_ConservedAxial/mesprop")
        self.assertClose(A - np.roll(A, 1), 2 * (MASS * pseudo + midpoint - correlator(ETA, quark.q)), 1e-9)
        self.assertLess(float(re.search(r"Ward Identity violation: (\S+)", run.console)[1]), 1e-9)
        self.assertClose(numbers(group, "DWF_LocalAxial/mesprop"), -correlator(quark.q, on_lattice(GAMMA[3]) @ quark.q), 1e-8)
        bulk = [quark.q] + [(ONE - G5) / 2 @ quark.at(s) + (ONE + G5) / 2 @ quark.at(6 - s) for s in (1, 2)]
        self.assertClose(numbers(group, "bulk_norm2"), [correlator(q, q).sum() for q in bulk], 1e-9)

    def test_currents_follow_the_decay_direction(self):
        run = self.run_on_grids(point_source("src", (1, 4, 0, 1), j_decay=1),
                                propagator("src", "q", wall("UNPRECONDITIONED_DWF", N5=2), obsvP=True),
                                nrow=(2, 6, 2, 2), grids=((1, 2, 2, 1),), cfg_type="DISORDERED")
        A, pseudo, midpoint = (numbers(run[1], f"DWF_QuarkProp4/DWF_{name}/mesprop")
                               for name in ("ConservedAxial", "Psuedo_Pseudo", "MidPoint_Pseudo"))
        self.assertEqual((len(pseudo), pseudo.argmax()), (6, 0))
        self.assertClose(np.diff(A), 2 * (MASS * pseudo + midpoint)[1:], 1e-8)

    def test_anisotropy(self):
        aniso = {"anisoP": True, "t_dir": 1, "xi_0": 2, "nu": 1.4}
        runs = [(wall(name, N5=4, AnisoParam=aniso), obsvP) for name in both("DWF") for obsvP in (False, True)]
        quark = Quark([1] * 4, 1, f=(0.7, 1, 0.7, 0.7))
        for (_, obsvP), out in zip(runs, self.solve(runs, grids=())[1]):
            self.assertQuark(out, quark, obsvP)

    def test_residual_mass(self):
        """Delta is taken of the propagator, the midpoint of D4^-1: they differ by the contact term and 1 - m."""
        actions = [wall("DWF", N5=4), wall("UNPRECONDITIONED_NEF", N5=3, b5=1.3, c5=0.4)]
        run, _ = self.solve([(a, True) for a in actions], [measurement("MRES", {}, prop_id=f"q{i}") for i in (0, 1)],
                            grids=())
        shamir, nef = Quark([1] * 4, 1), Quark([1.7] * 3, 0.9)
        for out, quark in ((run[3], shamir), (run[4], nef)):
            self.assertClose(numbers(out, "DeltaProp_correlator/delta_prop_corr"), correlator(quark.q, quark.delta_q), 1e-8)
        delta = numbers(run[3], "DeltaProp_correlator/delta_prop_corr").sum()
        contact = correlator(ETA, 2 * (1 - MASS) * shamir.delta_q + shamir.delta_eta).sum()
        self.assertClose((1 - MASS) ** 2 * delta + contact,
                         numbers(run[1], "DWF_QuarkProp4/DWF_MidPoint_Pseudo/mesprop").sum(), 1e-8)

    def test_transfer_kernel(self):
        transfer = action("UNPRECONDITIONED_DWFTRANSF", Kappa=0.1, b5=1.3, c5=0.4, RsdCG=1e-14, MaxCG=200)
        _, (out,) = self.solve([(transfer, True)], grids=())
        self.assertPropagator(out, np.linalg.solve(1.7 * kernel(1, 0.9), ETA))

    def test_mass_one_is_fine_with_the_source_on_the_walls(self):
        self.solve([(wall("DWF", N5=2, Mass=1), True)], grids=())

    def test_refusals(self):
        def case(message, name, **params):
            return message, [point_source("src"), propagator("src", "q", wall(name, **params))]

        nef = dict(N5=4, b5=1, c5=0)
        self.refuses([case("at least 2 slices: N5 is 1", "DWF", N5=1),
                      case("Mass is 1", "NEF", **nef, Mass=1),
                      case("at least 2 slices: N5 is 1", "KNO", a5=1, coefs=[1]),
                      case("at least 2 slices: N5 is -3", "UNPRECONDITIONED_ZOLO_NEF", N5=-3, b5=1, c5=0),
                      case("at most 1024 slices: N5 is 65536", "DWF", N5=65536),
                      case("at most 1024 slices: N5 is 2147483647", "ZOLO_NEF", N5=2 ** 31 - 1, b5=1, c5=0),
                      case("true residual of a solution is not finite", "OVDWF", N5=4, OverMass=1e300),
                      case("has no inverse", "OVDWF", N5=4, OverMass=5, Mass=0),
                      case("Caught Exception : ", "KNO", coefs=[1, 1]),
                      case("Caught Exception : ", "ZOLO_NEF", **nef, ApproximationType="ZOLOTAREV"),
                      case("Unknown coefficient type: 1", "ZOLO_NEF", **nef, ApproximationType="TANH"),
                      case("0 < ApproxMin < ApproxMax", "ZOLO_NEF", **nef, ApproximationType="ZOLOTAREV", ApproxMin=2, ApproxMax=1),
                      case("Caught exception reading XML ", "UNPRECONDITIONED_DWFTRANSF", c5=0),
                      ("even extents", document(case("", "DWF", N5=2)[1], nrow=(2, 3, 2, 2)))], nrow=(2, 2, 4, 4))


main()
