"""The clover, SLIC, parity-breaking, Hamber-Wu and polynomial actions from an input file."""
from itertools import combinations

from dense_fields import *
from three_point import contents, matrices

SITE = (1, 0, 2, 3)
ANISO = {"anisoP": True, "t_dir": 3, "xi_0": 2, "nu": 1.2}
POLY = {"degree": 4, "LowerBound": 0.1, "UpperBound": 4000, "order": 0}


def slic(n_smear):
    state = {"Name": "SLIC_FERM_STATE", "rho": 0.1, "n_smear": n_smear, "FermionBC": action()["FermionBC"]}
    return action("SLIC", clovCoeff=1.2, FermState=state, FermionBC=None)


def solving(*actions):
    return [point_source("src", SITE)] + [propagator("src", f"p{i}", a) for i, a in enumerate(actions)]


class Formulas:
    """The matrices of the manual, on quarks [t, z, y, x, 12, 12]."""

    def __init__(self, links):
        self.u = [np.einsum("st,...ab->...satb", np.eye(4), links[..., mu, :, :]).reshape(*links.shape[:4], 12, 12)
                  for mu in range(4)]
        self.u[3][-1] *= -1

    def along(self, path, q):
        """q from the end of a path of steps (mu, sign), carried back to its start."""
        for mu, sign in reversed(path):
            q = self.u[mu] @ ahead(q, mu) if sign > 0 else ahead(adj(self.u[mu]) @ q, mu, -1)
        return q

    def hops(self, q, length=1, f=(1, 1, 1, 1)):
        return sum(f[mu] * spin(length * Gamma[0] - sign * Gamma[1 << mu]) @ self.along([(mu, sign)] * length, q)
                   for mu in range(4) for sign in (1, -1))

    def clover(self, q, R, T, t_dir=3, xi_0=1, nu=1):
        f = [1 if mu == t_dir else nu / xi_0 for mu in range(4)]
        result = (sum(f) + 0.3) * q - self.hops(q, f=f) / 2
        for a, b in combinations(range(4), 2):
            square = [(a, 1), (b, 1), (a, -1), (b, -1)]
            Q = sum(self.along(square[k:] + square[:k], np.broadcast_to(np.eye(12), q.shape)) for k in range(4))
            result -= (T if t_dir in (a, b) else R / xi_0) / 2 * spin(Gamma[1 << a | 1 << b]) @ (Q - adj(Q)) / 8 @ q
        return result

    def twisted(self, q, H):
        return 4.3 * q + 1j * H * spin(Gamma[15]) @ q - self.hops(q) / 2

    def hamber_wu(self, q, u0):
        return 4.3 * q - 2 / (3 * u0) * self.hops(q) + self.hops(q, 2) / (12 * u0 ** 2)


class WilsonActions(ProgramTest):
    def test_propagators_solve_their_equations(self):
        aniso = {"t_dir": 1, "xi_0": 2, "nu": 1.2}
        clover = dict(clovCoeffR=1.4, clovCoeffT=0.9, AnisoParam={"anisoP": True, **aniso})
        kinds = [("CLOVER", clover, lambda M, q: M.clover(q, 1.4, 0.9, **aniso)),
                 ("CLOVER", {"clovCoeff": 1.3}, lambda M, q: M.clover(q, 1.3, 1.3)),
                 ("PARWILSON", {"H": 0.2}, lambda M, q: M.twisted(q, 0.2)),
                 ("HAMBER-WU", {"u0": 0.9}, lambda M, q: M.hamber_wu(q, 0.9))]
        # The second lattice has odd extents, and its nodes hold less than a hop of two links.
        for prefix, nrow, geom, cases in (("", (4, 2, 4, 4), (2, 1, 1, 2), kinds[:3]),
                                          ("UNPRECONDITIONED_", (2, 3, 3, 4), (1, 1, 1, 4), kinds)):
            actions = [action(prefix + name, **params) for name, params, _ in cases]
            run = self.kestrel(solving(*actions), [save(name) for name in [GAUGE] + [f"p{i}" for i in range(len(cases))]],
                               nrow=nrow, geom=geom, cfg_type="DISORDERED")
            M = Formulas(np.frombuffer(contents(self.folder / GAUGE)[2], ">c16").reshape(*nrow[::-1], 4, 3, 3))
            eta = np.zeros((*nrow[::-1], 12, 12))
            eta[SITE[::-1]] = np.eye(12)
            for i, (name, _, formula) in enumerate(cases):
                with self.subTest(prefix + name):
                    self.assertClose(formula(M, matrices(contents(self.folder / f"p{i}")[2], *nrow[::-1])), eta, 1e-9)
                    self.assertLess(max(float(resid.text) for resid in run[1 + i].iter("resid")), 1e-9)

    def test_twins_agree_and_others_differ(self):
        clover = action("CLOVER", clovCoeff=1.2)
        families = [[clover, action("UNPRECONDITIONED_CLOVER", Kappa=1 / 8.6, clovCoeff=1.2, u0=0.8), slic(0),
                     action("POLYNOMIAL_CHEBYSHEV", PolyParams=POLY, AuxFermAct=clover)],
                    [action("PARWILSON", H=0.2), action("UNPRECONDITIONED_PARWILSON", H=0.2)],
                    [action("WILSON"), action("CLOVER", clovCoeff=0), action("PARWILSON", H=0)],
                    [slic(2)], [action("UNPRECONDITIONED_HAMBER-WU", u0=1)]]
        out = self.run_on_grids(solving(*sum(families, [])), nrow=(4, 4, 4, 4), cfg_type="DISORDERED",
                                grids=((1, 1, 1, 4),))
        self.assertIn("Kappa is 0.116279069767442  Mass is 0.3", out.console)
        firsts, i = [], 1
        for family in families:
            correlators = [numbers(out[i + k], "Prop_correlator/prop_corr") for k in range(len(family))]
            i += len(family)
            for other in correlators[1:]:
                self.assertClose(other, correlators[0])
            for first in firsts:
                self.assertGreater(np.abs(first - correlators[0]).max(), 1e-6)
            firsts.append(correlators[0])

    def test_refusals(self):
        self.refuses([(message, solving(fermact)) for message, fermact in [
            ("Clover term has negative diagonal element: diag_g[0]= 0 at site", action("CLOVER", Mass=-4, clovCoeff=0)),
            ("Dynamic cast failed in Handle::cast()", action("SLIC", clovCoeff=1)),
            ("4 + Mass and H must not both be 0", action("PARWILSON", Mass=-4, H=0)),
            ("u0 must not be 0", action("UNPRECONDITIONED_HAMBER-WU", u0=0)),
            ("RsdCG must be at most 1", action("UNPRECONDITIONED_DWFTRANSF", b5=1, c5=0, RsdCG=10, MaxCG=100)),
            ("currently no aniso support", action("UNPRECONDITIONED_HAMBER-WU", u0=1, AnisoParam=ANISO)),
            ("Caught Exception reading params: No auxilliary action", action("POLYNOMIAL_CHEBYSHEV", PolyParams=POLY)),
            ("Error reading data: Factory error",
             action("POLYNOMIAL_CHEBYSHEV", PolyParams=POLY, AuxFermAct=action("NO_SUCH")))]], on_four=1)

    def test_odd_extents(self):
        self.refuses([("need a lattice of even extents", solving(fermact))
                      for fermact in (action("CLOVER", clovCoeff=1), action("PARWILSON", H=1), slic(1))],
                     on_four=0, nrow=(4, 4, 3, 4))


main()
