"""Eigenvalues, overlap propagators and MRES against dense matrices and the free field."""
import sys
from itertools import product

from object_files import contents
from program import *
from three_point import seqsource

sys.path.append(str(ROOT / "tests/lib"))
from gauge_formats import coordinates, site, write_milc

L, KERNEL_MASS, SOURCE = (4, 2, 2, 4), -1.4, (1, 0, 1, 3)
SIGMA = np.array([[[0, 1], [1, 0]], [[0, -1j], [1j, 0]], [[1, 0], [0, -1]]])
GAMMA = [np.kron(SIGMA[1], s) for s in SIGMA] + [np.kron(SIGMA[0], np.eye(2))]  # any basis gives these numbers
SITES = coordinates(L)
GAMMA5 = np.tile(np.repeat([1, 1, -1, -1], 3), len(SITES))[:, None]


def links():
    rng = np.random.default_rng(1)
    a = rng.normal(size=(4, len(SITES), 3, 3, 2)) @ [0.15, 0.15j]
    angles, v = np.linalg.eigh(a + a.conj().swapaxes(2, 3))
    return v * np.exp(1j * (angles - angles.mean(-1, keepdims=True)))[..., None, :] @ v.conj().swapaxes(2, 3)


def wilson(u, mass):
    M = np.zeros((len(SITES), 12, len(SITES), 12), complex)
    for (n, x), mu in product(enumerate(SITES), range(4)):
        y = site([(c + (nu == mu)) % L[nu] for nu, c in enumerate(x)], L)
        U = u[mu, n] * (-1 if mu == 3 and x[3] == L[3] - 1 else 1)
        M[n, :, y] -= np.kron(np.eye(4) - GAMMA[mu], U) / 2
        M[y, :, n] -= np.kron(np.eye(4) + GAMMA[mu], U.conj().T) / 2
    return M.reshape(len(GAMMA5), -1) + (4 + mass) * np.eye(len(GAMMA5))


U = links()
LAMBDA, VECTORS = np.linalg.eigh(GAMMA5 * wilson(U, KERNEL_MASS))
LOW = LAMBDA[np.argsort(abs(LAMBDA))]


def of_kernel(values):
    return VECTORS * values @ VECTORS.conj().T


def dense_propagator(mass, sign):
    one, first = np.eye(len(GAMMA5)), 12 * site(SOURCE, L)
    D = (1 + mass) / 2 * one + (1 - mass) / 2 * GAMMA5 * of_kernel(sign)
    return ((np.linalg.inv(D) - one) / (1 - mass))[:, first:first + 12]


def by_slice(a, b):
    return (a.conj() * b).real.reshape(L[3], -1).sum(1)


KERNEL = action("UNPRECONDITIONED_WILSON", Mass=KERNEL_MASS)
WALL = action("DWF", OverMass=-KERNEL_MASS, N5=4)
MODES = {"eigen_info_id": "modes"}


def overlap(Mass=0.3, inner={}, **params):
    params = {"RatPolyDeg": 24, "ApproxMin": 0.999 * abs(LOW[0]), "ApproxMax": 6.7, "IsChiral": True,
              "AuxFermAct": KERNEL, "InnerSolve": {"RsdCG": 1e-11, "MaxCG": 500, **inner}, **params}
    return action("OVERLAP_PARTIAL_FRACTION_4D", Mass=Mass, **params)


def low_modes(fermact=KERNEL, eigen_id="modes", **ritz):
    ritz = {"Neig": 4, "RsdR": 1e-10, "RsdA": 1e-12, "RsdZero": 1e-14, "ProjApsiP": True, "Ndummy": 2,
            "GammaFactor": 0.1, "MaxKS": 200, "MaxCG": 2000, "MinKSIter": 5, "MaxKSIter": 200, "Nrenorm": 10, **ritz}
    return measurement("RITZ_KS_HERM_WILSON", {"version": 1, "FermionAction": fermact, "RitzParams": ritz},
                       eigen_id=eigen_id)


def bounds(fermact, Frequency=1, usePV=None, **ritz):
    ritz = {"RsdR": 1e-7, "RsdA": 1e-9, "RsdZero": 1e-14, "ProjApsiP": False, "Nmin": 0, "MaxCG": 5000, "Nrenorm": 10,
            **ritz}
    return {"Name": "EIGBNDSMDAGM", "Frequency": Frequency, "usePV": usePV, "FermionAction": fermact, "Ritz": ritz,
            "NamedObject": {"gauge_id": GAUGE}}


def ends(group):
    return [number(group, end + "Ev/EigSpecRitzCG/eValues/lambda") for end in ("Lowest", "Highest")]


def several(masses, fermact=overlap(0), RsdCG=None, **params):
    param = {"version": 9, "quarkSpinType": "FULL", "MultiMasses": masses, "FermionAction": fermact,
             "InvertParam": inverter(RsdCG or [1e-10] * len(masses)), **params}
    return measurement("MULTI_PROPAGATOR", param, source_id="src", prop_id="multi")


def mres(prop_id, fermact=None, StateInfo=None):
    return {**measurement("MRES", {"FermionAction": fermact}, prop_id=prop_id), "StateInfo": StateInfo}


def solve(prop_id, fermact, **params):
    return propagator("src", prop_id, fermact, inverter(1e-10), **params)


class OnAField(ProgramTest):
    def runs(self, *measurements, grids=(None, (2, 1, 1, 2))):
        (self.folder / "field").write_bytes(write_milc(U.view(float).reshape(4, -1, 18).tolist(), L))
        return [self.kestrel(*measurements, geom=geom, nrow=L, cfg_type="MILC", cfg_file="field") for geom in grids]


class Eigenvalues(OnAField):
    def test_against_dense_matrices(self):
        M, odd = wilson(U, 0.3), np.repeat([sum(x) % 2 == 1 for x in SITES], 12)
        schur = M[odd][:, odd] - M[odd][:, ~odd] @ M[~odd][:, odd] / 4.3
        on_odd = np.array(sorted(np.linalg.eigvalsh(GAMMA5[odd] * schur), key=abs))
        for run in self.runs(low_modes(), low_modes(action(), "odd", MinKSIter=0, ProjApsiP=False),
                             low_modes(eigen_id="one", Neig=1), bounds(KERNEL), bounds(action(), usePV=True)):
            for group, spectrum, n in (run[0], LOW, 4), (run[1], on_odd, 4), (run[2], LOW, 1):
                self.assertClose(numbers(group, "eigFix/lambda_Hw"), [*spectrum[:n], 0, 0])
                self.assertClose(numbers(group, "lambda_Msq"), [*spectrum[:n] ** 2, 0, 0])
                self.assertEqual(number(group, "eigFix/n_valid"), n)
                self.assertLess(numbers(group, "eigFix/check_norm_rel").max(), 1e-8)
                self.assertClose(number(group, "Highest/lambda_hi"), abs(spectrum[-1]), 1e-3)
            self.assertClose(ends(run[3]), [LOW[0] ** 2, -LOW[-1] ** 2])
            self.assertClose(ends(run[4]), [on_odd[0] ** 2, -on_odd[-1] ** 2])
            self.assertEqual([e.tag for e in run[3]], ["update_no", "Input", "LowestEv", "HighestEv"])

    def test_five_dimensions(self):
        (run,) = self.runs(bounds(WALL), bounds(WALL, usePV=True), bounds({**WALL, "Mass": 1}), grids=[None])
        self.assertClose(ends(run[1]), ends(run[2]))  # the Pauli-Villars operator is that of the mass 1
        self.assertLess(ends(run[0])[0], 0.9 * ends(run[1])[0])
        whole, plus, minus = (numbers(run[0], "EigenVectorProfile" + part) for part in ("", "Plus", "Minus"))
        self.assertClose([whole.sum(), len(whole)], [1, 4])
        self.assertClose(plus + minus, whole)

    def test_free_field(self):
        p = 2 * np.pi * (np.array(SITES) + (0, 0, 0, 0.5)) / L
        squares = (np.sin(p) ** 2).sum(1) + (KERNEL_MASS + (1 - np.cos(p)).sum(1)) ** 2
        run = self.kestrel(bounds(KERNEL), low_modes(), nrow=L, cfg_type="UNIT")
        self.assertClose(ends(run[0]), [squares.min(), -squares.max()])
        self.assertClose(numbers(run[1], "lambda_Msq")[:4], squares.min())
        self.assertEqual(number(run[1], "eigFix/n_valid"), 0)  # four of many equal ones span no eigenvectors of H

    def test_nearly_equal_eigenvalues(self):
        """The lowest two differ by a part in 100000."""
        run = self.kestrel(bounds(action("UNPRECONDITIONED_WILSON", Mass=0.1)), save(GAUGE), nrow=L)
        u = np.frombuffer(max(contents(self.folder / GAUGE), key=len), ">c16").reshape(-1, 4, 3, 3).swapaxes(0, 1)
        spectrum = np.linalg.eigvalsh(GAMMA5 * wilson(u, 0.1)) ** 2
        self.assertClose(ends(run[0]), [spectrum.min(), -spectrum.max()])

    def test_a_zero_mode(self):
        run = self.kestrel(bounds(action("UNPRECONDITIONED_WILSON", (1, 1, 1, 1), Mass=0), RsdZero=1e-12, RsdA=0),
                           nrow=L, cfg_type="UNIT")
        self.assertClose(ends(run[0]), [0, -64])
        self.assertEqual(run.console.count("is considered zero"), 1)

    def test_an_option_given_twice_is_not_given(self):
        once = bounds(KERNEL, usePV=True, RsdR=0.1)
        twice = {**once, "usePV": "true</usePV><usePV>true"}
        run = self.kestrel(once, twice, nrow=L)
        self.assertEqual([run[i].findtext("Input/usePV") for i in (0, 1)], ["true", "false"])

    def test_refusals(self):
        self.refuses([("too many CG/Ritz iterations: n_count=3", [bounds(KERNEL, MaxCG=3)]),
                      ("n_max_KS reached with no convergence", [low_modes(MaxKS=1)]),
                      ("Neig must be at least 1", [low_modes(Neig=0)]),
                      ("exceeds the dimension", [low_modes(action(), Neig=383)]),
                      ("exceeds the dimension", [low_modes(Neig=2 ** 31 - 1)]),
                      ("Ndummy must not be negative", [low_modes(Ndummy=-1)]),
                      ("Nrenorm must be at least 1", [low_modes(Nrenorm=0)]),
                      ("Nrenorm must be at least 1", [bounds(KERNEL, Nrenorm=0)]),
                      *((f"{name} must be below 1 in size, but is {value}", [made])
                        for name, value in (("RsdR", -8), ("RsdA", 3), ("RsdZero", 1))
                        for made in (low_modes(**{name: value}), bounds(KERNEL, **{name: value}))),
                      ("is not finite", [bounds(action(Mass=1e200))]),
                      ("Caught Exception reading XML: ", [bounds(KERNEL, Frequency=None)]),
                      ("caught exception constructing fermact", [bounds(action("NONE"))]),
                      ("Error: no fermact found: Factory error: unknown identifier: id = NONE", [low_modes(action("NONE"))]),
                      ("Error reading fermact: ", [low_modes({"Mass": 0.1})]),
                      ("Caught Exception XPath", [low_modes(MaxKS=None)]),
                      ("gamma5HermLinOp not implemented yet", [low_modes(action("PARWILSON", H=1))]),
                      ("hermitianLinOp not implemented yet", [low_modes(action("UNPRECONDITIONED_PARWILSON", H=1))]),
                      ("duplicate id = modes", [low_modes(RsdR=1e-3)] * 2)], nrow=L)


class Propagators(OnAField):
    def test_against_the_exact_sign_function(self):
        narrow = {"ApproxMin": 0.999 * abs(LOW[4])}
        for run in self.runs(point_source("src", SOURCE), low_modes(), solve("plain", overlap()),
                             solve("modes2", overlap(inner={"SolverType": "DOUBLE_PASS"}, IsChiral=False, **narrow),
                                   StateInfo=MODES),
                             several([0.3, 0.123456789], overlap(0, **narrow), StateInfo=MODES),
                             mres("multi_001", StateInfo=MODES), sink("multi_001", "sunk"),
                             hadron_spectrum("sunk", "sunk", BaryonP=False)):
            heavy, light = (dense_propagator(m, np.sign(LAMBDA)) for m in (0.3, 0.123456789))
            for group in run[2], run[3]:
                self.assertClose(numbers(group, "Prop_correlator/prop_corr"), by_slice(heavy, heavy), 1e-8)
            for group, S in zip(run[4].findall("Prop_correlator"), (heavy, light), strict=True):
                self.assertClose(numbers(group, "prop_corr"), by_slice(S, S), 1e-8)

            # The norm of a propagator is its trace at the source over the mass.
            trace = heavy[12 * site(SOURCE, L):][:12].trace().real
            self.assertClose(numbers(run[2], "Prop_correlator/prop_corr").sum(), trace / 0.3, 1e-8)

            self.assertClose(numbers(run[5], "DeltaProp_correlator/delta_prop_corr"), 0, 1e-8, scale=1)
            stored = run[5].find("Propagator_record_info/Propagator/ForwardProp")
            self.assertEqual([e.text for e in stored.iter("Mass")], ["0.123457", "-1.4"])

    def test_residual_mass_of_crude_sign_functions(self):
        tanh = lambda x, n: (((1 + x) ** n - (1 - x) ** n) / ((1 + x) ** n + (1 - x) ** n))
        crude = overlap(RatPolyDeg=7, ApproximationType="TANH", IsChiral=False)
        other = overlap(RatPolyDeg=4, ApproximationType="TANH_UNSCALED", ApproxMin=0, ApproxMax=0)
        S = dense_propagator(0.3, tanh(LAMBDA / 6.7, 7))
        D_W = wilson(U, KERNEL_MASS)
        y, v = np.linalg.eigh(GAMMA5 * np.linalg.solve(2 * np.eye(len(D_W)) + D_W, D_W))  # the domain wall's kernel
        exact_on_modes = np.where(abs(LAMBDA) <= abs(LOW[3]), np.sign(LAMBDA), tanh(LAMBDA / 6.7, 7))
        signs = [of_kernel(tanh(LAMBDA / 6.7, 7)), of_kernel(tanh(LAMBDA, 4)), v * tanh(y, 4) @ v.conj().T, of_kernel(exact_on_modes)]
        for run in self.runs(low_modes(), point_source("src", SOURCE), solve("crude", crude), mres("crude"),
                             mres("crude", other), mres("crude", WALL), mres("crude", StateInfo=MODES), grids=[None]):
            for i, sign in enumerate(signs, 3):
                group, DeltaS = run[i], (S - sign @ (sign @ S)) / 4
                self.assertClose(numbers(group, "Forward_prop_correlator/*"), by_slice(S, S), 1e-8)
                for name, a, b in ("DeltaProp", S, DeltaS), ("DeltaSqProp", DeltaS, DeltaS), ("PsuedoPseudo", S, S):
                    self.assertClose(numbers(group, name + "_correlator/*"), np.roll(by_slice(a, b), -SOURCE[3]), 1e-8)

    def test_refusals(self):
        src, rough = point_source("src"), {"RatPolyDeg": 4, "IsChiral": False}
        one = lambda **params: [src, solve("p", overlap(**params))]
        self.refuses([("Failed to get Zolo Coeffs", one(ApproxMin=0)),
                      ("MRES: Error:No suitable cast found", [src, propagator("src", "p"), mres("p")]),
                      ("Failed to get Zolo Coeffs", one(ApproxMin=7)),
                      ("ApproxMax must be positive", one(ApproxMin=-1, ApproxMax=-7)),
                      ("RatPolyDeg must be at least 2", one(RatPolyDeg=1)),
                      ("RatPolyDegPrecond must be at least 2", one(RatPolyDegPrecond=1)),
                      ("must be at most 65535", one(RatPolyDeg=2 ** 31 - 1)),
                      ("ReorthFreq must not be 0", one(inner={"ReorthFreq": 0})),
                      ("RsdCG must be at most 1", one(inner={"RsdCG": -11})),
                      ("RsdCG must be at most 1", [src, several([0.1, 0.2], RsdCG=[1e-8, -8])]),
                      ("Mass must not be 1", one(Mass=1)),
                      ("Mass must not be -1 with IsChiral", one(Mass=-1)),
                      ("No auxilliary action", one(AuxFermAct=None)),
                      ("does not support even-odd preconditioned", one(AuxFermAct=action())),
                      ("not finite", one(AuxFermAct={**KERNEL, "Mass": 1e200})),
                      ("No convergence in solver: n_count = 2", [src, propagator("src", "p", overlap(**rough), inverter(MaxCG=2))]),
                      ("No convergence in solver", [src, propagator("src", "p", overlap(**rough), inverter(MaxCG=-1))]),
                      ("too many CG iterations", [src, propagator("src", "p", overlap(), inverter(MaxCG=2))]),
                      ("MultiMasses must not hold 1 or -1", [src, several([0.1, -1])]),
                      ("only works if action has mass = 0", [src, several([0.1], overlap())]),
                      ("cannot be used for multi mass qprop", [src, several([0.1], action())]),
                      ("number of shifts and residuals must match", [src, several([0.1, 0.2], RsdCG=[1e-8])]),
                      ("Sequential propagator not supportd", [point_source("s"), propagator("s", "u"),
                                                              seqsource("a0-a0", ["u"], "src", t_sink=1), several([0.1])]),
                      ("error extracting prop_header: ", [src, *[several([0.5], overlap(0, **rough))] * 2]),
                      ("MULTI_PROPAGATOR: error message: No appropriate header found",
                       [point_source("s"), propagator("s", "src"), several([0.1])]),
                      ("unprecLinOp:  Failed to downcast", [src, solve("p", action(
                          "POLYNOMIAL_CHEBYSHEV", AuxFermAct=overlap(),
                          PolyParams={"degree": 2, "LowerBound": 1, "UpperBound": 2, "order": 0}))]),
                      ("MRES: map call failed: ", [src, mres("src")])], nrow=L)

        run = self.start(src, several([0.1], StateInfo=MODES), nrow=L, processes=4)
        self.assertRefused(run, "MULTI_PROPAGATOR: NamedObjectMap::get : unknown id = modes")
        self.assertIn("4D: NamedObjectMap::get : unknown id = modes", run.console)


main()
