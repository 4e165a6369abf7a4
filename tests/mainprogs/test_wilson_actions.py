"""The clover, SLIC, parity-breaking, Hamber-Wu and polynomial actions from an input file."""
from program import *

ANISO = {"anisoP": True, "t_dir": 3, "xi_0": 2, "nu": 1.2}
POLY = {"degree": 4, "LowerBound": 0.1, "UpperBound": 4000, "order": 0}


def slic(n_smear):
    state = {"Name": "SLIC_FERM_STATE", "rho": 0.1, "n_smear": n_smear, "FermionBC": action()["FermionBC"]}
    return action("SLIC", clovCoeff=1.2, FermState=state, FermionBC=None)


def solving(*actions):
    return [point_source("src", (1, 0, 2, 3))] + [propagator("src", f"p{i}", a) for i, a in enumerate(actions)]


class WilsonActions(ProgramTest):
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
            ("currently no aniso support", action("UNPRECONDITIONED_HAMBER-WU", u0=1, AnisoParam=ANISO)),
            ("Caught Exception reading params: No auxilliary action", action("POLYNOMIAL_CHEBYSHEV", PolyParams=POLY)),
            ("Error reading data: Factory error",
             action("POLYNOMIAL_CHEBYSHEV", PolyParams=POLY, AuxFermAct=action("NO_SUCH")))]], on_four=1)

    def test_odd_extents(self):
        self.refuses([("need a lattice of even extents", solving(fermact))
                      for fermact in (action("CLOVER", clovCoeff=1), action("PARWILSON", H=1), slic(1))],
                     on_four=0, nrow=(4, 4, 3, 4))


main()
