"""Continued fractions and the extended overlap from input files: the quarks of the domain walls and of the overlap."""
import re

from dense_wall import *
from object_files import record_file

KERNEL = action("UNPRECONDITIONED_WILSON", Mass=-M5)
CONSTANT = {"Name": "OVEXT_CONSTANT_STRATEGY", "TuningConstant": 1.5}
WILSON, AUX = both("OVERLAP_CONTINUED_FRACTION_5D")
LAMBDA, MODES = np.linalg.eigh(G5 @ wilson(-M5))


def form(name, degree=4, **params):
    own = {"AuxFermAct": KERNEL} if name == AUX else {"OverMass": M5}
    if "OVEXT" in name:
        own.update(b5=1, c5=0, ApproximationType="TANH_UNSCALED", TuningStrategy=CONSTANT)
    return action(name, **{"Mass": MASS, "RatPolyDeg": degree, **own, **params})


def transfer_forms(degree, **params):
    return [form(name, degree, **params) for name in both("HT_CONTINUED_FRACTION_5D") + both("OVEXT")]


def wilson_forms(degree, **params):
    return [form(WILSON, degree, **params), form(AUX, degree, **params)] + transfer_forms(degree, b5=1, c5=1, **params)


def zolotarev(lower, upper):
    return dict(ApproximationType="ZOLOTAREV", ApproxMin=lower, ApproxMax=upper)


def pion(out):
    return np.roll(numbers(out, "Prop_correlator/prop_corr"), -SOURCE[3])


def pion_of_signs(signs):
    D = (1 + MASS) / 2 * ONE + (1 - MASS) / 2 * G5 @ (MODES * signs) @ MODES.conj().T
    q = (np.linalg.solve(D, ETA) - ETA) / (1 - MASS)
    return correlator(q, q)


class Overlap5D(ProgramTest):
    def solve(self, actions, grids=((1, 1, 2, 2),), **params):
        (self.folder / "links").write_bytes(gauge_formats.write_kyu(LINKS, NROW))
        solves = [propagator("src", f"q{i}", a, inverter(1e-13, 9000), **params) for i, a in enumerate(actions)]
        self.last = self.run_on_grids(point_source("src", SOURCE), solves, grids=grids, tolerance=1e-8, nrow=NROW,
                                      cfg_type="KYU", cfg_file="links")
        return [self.last[1 + i] for i in range(len(actions))]

    def assertQuarks(self, actions, expected=None, **options):
        """All give the expected pion, or that of the first."""
        outputs = self.solve(actions, **options)
        for a, out in zip(actions, outputs):
            with self.subTest(a["FermAct"], degree=a.get("RatPolyDeg")):
                self.assertClose(pion(out), pion(outputs[0]) if expected is None else expected, 1e-8)
                for solve in out.findall("QuarkProp4/Qprop") if "AuxFermAct" not in a or a["FermAct"] == AUX else []:
                    self.assertTrue(0 < number(solve, "resid") < 1e-8)
        return outputs

    def test_tanh_is_a_domain_wall(self):
        for n, grids in (2, ()), (3, ((1, 1, 2, 2),)), (4, ()):
            shamir, nef, borici = (correlator(k.q, k.q) for k in (Quark([1] * n, 1), Quark([1.7] * n, 0.9), Quark([2] * n, 0)))
            self.assertQuarks([action("DWF", OverMass=M5, Mass=MASS, N5=n)] + transfer_forms(n), shamir, grids=())
            self.assertQuarks(transfer_forms(n, b5=1.3, c5=0.4), nef, grids=grids)
            self.assertQuarks(wilson_forms(n)[:2], borici, grids=grids)

    def test_without_poles(self):
        quark = Quark([1], 1)
        self.assertQuarks([form(name, 1) for name in both("OVEXT")], correlator(quark.q, quark.q), grids=())

    def test_zolotarev_is_zolo_nef(self):
        for n, grids in (4, ((1, 1, 2, 2),)), (5, ()):
            params = dict(b5=1.3, c5=0.4, **zolotarev(0.1, 1.8))
            self.assertQuarks([action("ZOLO_NEF", OverMass=M5, Mass=MASS, N5=n, **params)] + transfer_forms(n, **params),
                              grids=grids)

    def test_wilson_kernel_is_the_overlap(self):
        for n, grids in (4, ()), (5, ((1, 2, 1, 2),)):
            overlap = action("OVERLAP_PARTIAL_FRACTION_4D", Mass=MASS, RatPolyDeg=n, AuxFermAct=KERNEL, IsChiral=False,
                             InnerSolve={"RsdCG": 1e-13, "MaxCG": 900}, **zolotarev(0.5, 6.7))
            self.assertQuarks([overlap] + wilson_forms(n, **zolotarev(0.5, 6.7)), grids=grids)

    def test_reports(self):
        self.solve([form(name, 2, **zolotarev(0.1, 2)) for name in (WILSON, "UNPRECONDITIONED_HT_CONTINUED_FRACTION_5D", "OVEXT")],
                   grids=())
        for lines in ("EvenOddPrecOvlapContfrac5d: \n  Degree=2  N5=3 scale=0.5  Mass=0.3\n  OverMass=1.3  IsLastZeroP=1\n"
                      "Approximation on [-1,eps] U [eps,1] with eps = 0.05\n",
                      "UnprecHTContfrac5d:\n Degree=2 N5=3 scale=0.5 Mass=0.3\n", "LinOp isLastZeroP = 1\n",
                      "Number of poles= 1\nOverall Factor=  0\n", "  rootQ[0]= 0.2"):
            self.assertEqual(self.last.console.count(lines), 1, lines)

    def test_strategies_change_the_count_only(self):
        strategies = [CONSTANT, {**CONSTANT, "Name": "OVEXT_DIVIDE_BY_CONSTANT_TIMES_RESP_STRATEGY"},
                      {"Name": "OVEXT_NEUBERGER_STRATEGY"},
                      {"Name": "OVEXT_DIVIDE_BY_CONSTANT_TIMES_RESP_STRATEGY", "TuningConstant": 2 / (1 - MASS)}]
        outputs = self.assertQuarks([form("OVEXT", TuningStrategy=s) for s in strategies], grids=())
        counts = [number(out, "Relaxation_Iterations/ncg_had") for out in outputs]
        self.assertEqual(len(set(counts[:3])), 3)
        self.assertClose(counts[3], counts[2], 0.02)
        self.assertIn("Tuning constant is: 1.5\nbeta[0] = 1.5\nbeta[1] = 1.5\n", self.last.console)

    def low_modes(self, count, highest):
        """The StateInfo of files with the lowest modes, and which those are."""
        low = np.argsort(abs(LAMBDA))[:count]
        files = {"eigen_file_stem": "mode", "eigen_volfmt": "SINGLEFILE"}
        ritz = dict.fromkeys("RsdR RsdA RsdZero Ndummy GammaFactor MaxKS MaxCG MinKSIter MaxKSIter Nrenorm".split(), 1)
        header = {"Param": {"version": 1, "FermionAction": KERNEL, "nrow": NROW, "rng": {"Seed": elems((1, 2, 3, 4))}},
                  "RitzParams": {"Neig": count, "ProjApsiP": True, **ritz},
                  "Cfg": {"cfg_type": "KYU", "cfg_file": "links"}, "Eigen": files}
        for i, k in enumerate(low):
            (self.folder / f"mode_{i:03}").write_bytes(record_file(
                NROW, xml({"WilsonRitzEigen": {"InputParams": header, "lambda_hi": highest}}),
                (xml({"record_eval": {"eval_num": i}}), [LAMBDA[k]]),
                (xml({"record_evec": {"evec_num": i}}), MODES[:, k].reshape(VOLUME, 4, 3))))
        return {"NWilsVec": count, "Eig": files}, low

    def test_low_modes_get_their_exact_sign(self):
        state, low = self.low_modes(5, abs(LAMBDA).max())
        for n, grids in (3, ((1, 1, 2, 2),)), (4, ()):
            T = ((1 - LAMBDA) / (1 + LAMBDA)) ** n
            signs = (1 - T) / (1 + T)
            signs[low] = np.sign(LAMBDA[low])
            self.assertQuarks([form(AUX, n)], pion_of_signs(signs), grids=grids, StateInfo=state)
            self.assertEqual(self.last.console.count(f"LinOp isLastZeroP = {int(n == 4)}\n"), 1)

        # The interval is the state's, whatever the action says.
        (out,) = self.solve([form(AUX, 11, **zolotarev(3, 2))], grids=(), StateInfo=state)
        self.assertClose(float(re.search(r"with eps = (\S+)", self.last.console)[1]), abs(LAMBDA[low[-1]]) / abs(LAMBDA).max(), 1e-5)
        self.assertClose(pion(out), pion_of_signs(np.sign(LAMBDA)), 10 * float(re.search(r"Delta = (\S+)", self.last.console)[1]))

    def test_refusals(self):
        def case(message, name, degree=4, invert=inverter(), StateInfo=None, **params):
            return message, [point_source("src"), propagator("src", "q", form(name, degree, **params), invert, StateInfo=StateInfo)]

        def residual_mass(message, name):
            return message, [*case("", name, 2)[1], measurement("MRES", {}, prop_id="q")]

        def pauli_villars(message, name):
            ritz = dict.fromkeys("RsdR RsdA RsdZero Nmin MaxCG Nrenorm".split(), 1)
            return message, [{"Name": "EIGBNDSMDAGM", "Frequency": 1, "usePV": True, "FermionAction": form(name),
                              "Ritz": {"ProjApsiP": False, **ritz}, "NamedObject": {"gauge_id": GAUGE}}]

        HT, WHOLE_HT = both("HT_CONTINUED_FRACTION_5D")
        fractions = [WILSON, AUX, HT, WHOLE_HT]
        self.refuses([case("no convergence in the inverter", WILSON, invert=inverter(MaxCG=3)),
                      case("0 < ApproxMin < ApproxMax", AUX, StateInfo=self.low_modes(2, 1e-9)[0], **zolotarev(1, 2)),
                      *[case("RatPolyDeg must be at least 2", name, 1) for name in fractions],
                      case("RatPolyDeg must be at least 1", "OVEXT", 0),
                      *[case("Mass is 1", name, Mass=1) for name in (WILSON, AUX, HT)],
                      case("Mass is 1", "OVEXT", Mass=1, TuningStrategy={"Name": "OVEXT_NEUBERGER_STRATEGY"}),
                      case("0 < ApproxMin < ApproxMax", "OVEXT", **zolotarev(0, 2)),
                      case("no convergence in the inverter", "OVEXT", invert=inverter(MaxCG=-1)),
                      case("RatPolyDeg 400 is too high", WILSON, 400),
                      residual_mass("linOp4D not implemented", WILSON),
                      residual_mass("DeltaLs not implemented", WHOLE_HT),
                      pauli_villars("Not yet implemented PV stuff", HT),
                      pauli_villars("UnprecHTCFZ::linOpPV not implemented", WHOLE_HT),
                      pauli_villars("Ovext::linOpPV not implemented", "OVEXT"),
                      case("Unknown coefficient type: 1", WILSON, ApproximationType="TANH"),
                      case("reading prec ContFrac Fermact params: ", WILSON, ApproximationType="ZOLOTAREV"),
                      case("reading Unprec HT ContFrac Fermact params: ", WHOLE_HT, b5=1),
                      case("No auxilliary action", AUX, AuxFermAct=None),
                      case("Caught ExceptionFactory error", AUX, AuxFermAct=action("NONE")),
                      case("Caught Exception: OverlapConnectState", AUX, StateInfo={"ApproxMin": 2, "ApproxMax": 1}),
                      case("Unable to upcast", AUX, AuxFermAct=action()),
                      case("Caught exception processing TuningStrategy: ", "OVEXT", TuningStrategy={"x": 1}),
                      case("Couldnt find key ", "OVEXT", TuningStrategy={"Name": "NONE"}),
                      case("Caught Exception reading XML: ", "OVEXT", TuningStrategy={"Name": CONSTANT["Name"]}),
                      case("positive, finite weights", "OVEXT", TuningStrategy={**CONSTANT, "TuningConstant": 0})],
                     nrow=NROW)
        run = self.start(case("", "OVEXT", b5=None)[1], nrow=NROW)
        self.assertEqual((run.status, run.console.count("Caught Exception while reading XML: ")), (1, 1))


main()
