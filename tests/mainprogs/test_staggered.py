"""The staggered measurements, against a dense calculation and against identities."""
import re
from functools import cache

import staggered_by_hand as hand
from program import *

NROW, MASS, U0, BOUNDARY = (4, 4, 2, 6), 0.2, 0.9, (1, -1, 1, -1)
LINKS = hand.random_links(NROW)
X, Y, Z, T = np.indices(NROW)
a0, a1, a2, a3 = (hand.alpha(NROW, mu) for mu in range(4))
b0, b1, b2, b3 = (hand.beta(NROW, mu) for mu in range(4))
FLAGS = ("Meson_local Baryon_local Baryon_vary LocalPion_vary disconnected_local disconnected_fuzz "
         "singletPs_Conn_local eight_pions eight_scalars eight_rhos")
NO_GAUGE_SHIFT = {"gauge_invar_oper": False, "GFAccu": 1e-6, "OrPara": 1.7, "GFMax": 10}

# By taste: its name, the directions of its corner, its sign.
PIONS = [("gamma5_CROSS_gamma5", (), 1),
         *((f"gamma5_CROSS_gamma{i}_gamma5", (i,), b) for i, b in enumerate((b0, b1, b2))),
         ("gamma3_gamma5_CROSS_gamma3_gamma5", (), -a3),
         ("gamma5_CROSS_gamma2_gamma3", (0, 1), -b0 * b1),
         ("gamma5_CROSS_gamma1_gamma3", (0, 2), -b0 * b2),
         ("gamma5_CROSS_gamma0_gamma3", (1, 2), -b1 * b2),
         ("gamma3_gamma5_CROSS_gamma1_gamma2", (0,), -b0 * a3),
         ("gamma3_gamma5_CROSS_gamma0_gamma2", (1,), -b1 * a3),
         ("gamma3_gamma5_CROSS_gamma0_gamma1", (2,), -b2 * a3),
         ("gamma5_CROSS_gamma3", (0, 1, 2), -b0 * b1 * b2),
         ("gamma3_gamma5_CROSS_gamma2", (0, 1), b0 * b1 * a3),
         ("gamma3_gamma5_CROSS_gamma1", (0, 2), b0 * b2 * a3),
         ("gamma3_gamma5_CROSS_gamma0", (1, 2), b1 * b2 * a3),
         ("gamma3_gamma5_CROSS_one", (0, 1, 2), -a3 * b0 * b1 * b2)]


@cache
def inverse():
    return np.linalg.inv(hand.asqtad_matrix(LINKS, MASS, U0, BOUNDARY))


def solve(source):
    return hand.apply(inverse(), source)


def spectrum(flags, Mass=MASS, u0=U0, MaxCG=2000, RsdCG=1e-12, **changes):
    param = {"version": 1, **{flag: flag in flags.split() for flag in FLAGS.split()}, "boundary": BOUNDARY,
             "t_srce": (0, 0, 0, 0), "nrow": NROW, "sym_shift_oper": True, "gauge_invar_oper": True,
             "loop_checkpoint": True, "src_seperation": 2, "Number_sample": 2, "CFGNO": 5, "volume_src": "Z2NOISE",
             "fuzz_width": 1, **changes}
    return {**measurement("SPECTRUM_S", param), "Inversion": {"Mass": Mass, "u0": u0, "RsdCG": RsdCG, "MaxCG": MaxCG}}


def staggered(entry):
    return {**entry, "Name": entry["Name"] + "_STAG"}


def quark(name="ASQTAD", t_srce=(0, 0, 0, 0), boundary=BOUNDARY, **params):
    """A point source "src" and its propagator "prop"."""
    state = {"Name": "SIMPLE_FERM_STATE", "FermionBC": {"FermBC": "SIMPLE_FERMBC", "boundary": boundary}}
    fermact = {"FermAct": name, "Mass": MASS, "u0": U0, "FermState": state, **params}
    return [staggered(point_source("src", t_srce)), staggered(propagator("src", "prop", fermact))]


def to_wilson(stag_id, wils_id="naive"):
    return {"Name": "STAG_TO_WILS", "NamedObject": {"stag_id": stag_id, "wils_id": wils_id}}


def dump(object_id, object_type="LatticeStaggeredPropagator"):
    return {"Name": "XML_WRITE_NAMED_OBJECT", "NamedObject": {"object_id": object_id, "object_type": object_type},
            "File": {"file_name": object_id}}


class Staggered(ProgramTest):
    frame = {"nrow": NROW, "cfg_type": "KYU", "cfg_file": "links"}

    def setUp(self):
        super().setUp()
        parts = np.stack([LINKS.real, LINKS.imag], -1)
        (self.folder / "links").write_bytes(parts.transpose(0, 6, 5, 7, 4, 3, 2, 1).astype(">f8").tobytes())

    def dumped(self, object_id, *site_shape):
        """The fields in a dump, each as [x, y, z, t, ...], and its record."""
        root = ElementTree.parse(self.folder / object_id).getroot()
        fields = [numbers(f).reshape(*NROW[::-1], *site_shape) for f in root.iter("OLattice")]
        return np.array([np.moveaxis(f, (0, 1, 2, 3), (3, 2, 1, 0)) for f in fields]), root.find("RecordXML")[0]

    def assertMeson(self, element, path, a, b, sign=1, t_source=0):
        scale = hand.slices(a, a).real.max()
        self.assertClose(numbers(element, path), np.roll(hand.slices(a, b, sign).real, -t_source), 1e-9, scale)


class Propagators(Staggered):
    def test_asqtad(self):
        site = (1, 2, 1, 5)
        out = self.run_on_grids(quark(t_srce=site), dump("prop"), staggered(sink("prop", "smeared")), dump("smeared"),
                                to_wilson("smeared"), dump("naive", "LatticePropagator"), **self.frame)
        (G,), record = self.dumped("prop", 3, 3)
        self.assertClose(G, solve(hand.point(NROW, site)))
        self.assertEqual(tags(record), ["ForwardProp", "PropSource", "RNG", "Config_info"])
        self.assertEqual([out[i].tag for i in (0, 1, 3, 5)],
                         ["make_source_stag", "propagator_stag", "sink_smear_stag", "stag_to_wils"])
        self.assertIn("Linkage = 0", out.console)

        pion = numbers(out[1], "Prop_correlator/prop_corr")
        self.assertClose(2 * MASS * pion.sum(), np.trace(G[site]))  # the chiral Ward identity
        solves = out[1].findall("QuarkProp4/Qprop")
        self.assertEqual([number(s, "color_source") for s in solves], [0, 1, 2])
        self.assertEqual(sum(number(s, "n_count") for s in solves), number(out[1], "Relaxation_Iterations/ncg_had"))
        self.assertRegex(out.console, "".join(f"doing color  : {c}\neoprec_staggered_qprop:  true.*\n.*" for c in "012"))

        # The converted propagator solves the equation of naive quarks, on links without the staggered signs.
        (W,), record = self.dumped("naive", 4, 4, 3, 3)
        self.assertEqual(record.tag, "SinkSmear")
        self.assertClose(numbers(out[5], "WilsonProp_correlator/wils_corr"), 4 * pion)
        gamma = np.array([np.fliplr(np.diag([1j, 1j, -1j, -1j])), np.fliplr(np.diag([-1, 1, 1, -1])),
                          np.roll(np.diag([1j, -1j, -1j, 1j]), 2, 1), np.roll(np.eye(4), 2, 1)])
        MW = 2 * MASS * W
        for links, length in zip(hand.asqtad_links(LINKS, U0, BOUNDARY), (1, 3)):
            for mu, u in enumerate(links[..., None, None, :, :]):
                difference = u @ np.roll(W, -length, mu) - np.roll(hand.dagger(u) @ W, length, mu)
                MW += np.einsum("rs,...stab->...rtab", gamma[mu], difference)
        self.assertClose(MW, np.einsum("rs,...ab->...rsab", np.eye(4), hand.point(NROW, site)))

    def test_converted_propagator_in_a_wilson_contraction(self):
        out = self.kestrel(quark(), staggered(sink("prop", "smeared")), to_wilson("smeared"),
                           hadron_spectrum("naive", "naive", BaryonP=False), **self.frame)
        pion = numbers(out[4], ".//Wilson_hadron_measurements/elem/*/elem[16]//mesprop")
        self.assertClose(pion, 4 * numbers(out[1], "Prop_correlator/prop_corr"))

    def test_open_boundary_negative_mass_and_klein_gordon(self):
        boundary = (1, 0, -1, 0)
        for name, mass, M in [("ASQTAD", -0.3, hand.asqtad_matrix(LINKS, -0.3, U0, boundary)),
                              ("ASQTAD", 1e-100, hand.asqtad_matrix(LINKS, 0, U0, boundary)),
                              ("KLEIN_GORDON", 0, hand.klein_gordon_matrix(LINKS, 0, boundary))]:
            with self.subTest(name, mass=mass):
                self.kestrel(quark(name, Mass=mass, boundary=boundary), dump("prop"), **self.frame)
                self.assertClose(hand.apply(M, self.dumped("prop", 3, 3)[0][0]), hand.point(NROW))

    def test_refusals(self):
        self.refuses([
            ("Mass must not be 0", quark(Mass=0)),
            ("too many CG iterations: count = 3", spectrum("Baryon_local", MaxCG=3)),
            ("nor within 1e-100", spectrum("Baryon_local", Mass=-1e-200)),
            ("cannot take 2147483647 samples", spectrum("disconnected_local", Number_sample=2 ** 31 - 1)),
            ("u0 must not be 0", quark(u0=0)),
            ("RsdCG must be at most 1", spectrum("Baryon_local", RsdCG=-8)),
            ("Error: FermState group not found", quark(FermState=None)),
            ("Error: no fermact found", quark("WILSON")),
            ("even extents", document(quark(), nrow=(4, 4, 3, 4))),
            ("PROPAGATOR_STAG: caught dynamic cast error", [point_source("src"), quark()[1]]),
            ("STAG_TO_WILS: error extracting source_header: No appropriate header found", [quark()[0], to_wilson("src")]),
            ("STAG_TO_WILS: error creating wils_prop: ", [*quark(), to_wilson("prop", "src")]),
            ("nrow needs four entries", spectrum("", nrow=(4, 4, 2))),
            ("t_srce needs four entries", spectrum("", t_srce=(0,))),
            ("boundary needs four entries", spectrum("", boundary=(1, 1, 1))),
            ("nrow has 8 time slices", spectrum("", nrow=(4, 4, 2, 8))),
            ("t_srce has the time 6", spectrum("", t_srce=(0, 0, 0, 6))),
            ("t_srce has the time -1", spectrum("", t_srce=(0, 0, 0, -1))),
            ("Number_sample must be at least 1", spectrum("disconnected_local", Number_sample=0)),
            ("CFGNO must not be 0", spectrum("disconnected_local", CFGNO=0)),
            ("GAUGE_INVAR_LOCAL_SOURCE needs gauge shifting", spectrum("eight_rhos", **NO_GAUGE_SHIFT)),
            ("GFAccu", spectrum("", gauge_invar_oper=False)),
            *(("src_seperation must not be 0", spectrum("disconnected_local", src_seperation=0, volume_src=kind))
              for kind in ("MOD_T_DILUTE_GAUSS", "COR_MOD_DBL_T_DILUTE_GAUSS", "C_MOD_T_DILUTE_GAUSS")),
        ], on_four=1, nrow=NROW)

        for line, changes in [("GI", {"sym_shift_oper": False}), ("SNGI", NO_GAUGE_SHIFT)]:
            run = self.start(spectrum("disconnected_local", **changes), nrow=NROW)
            self.assertEqual((run.status, re.findall("ERROR SHIFT: (.*)", run.console)), (1, [line]))


class Spectrum(Staggered):
    def test_mesons_and_nucleon(self):
        flags = "eight_pions eight_scalars eight_rhos singletPs_Conn_local Baryon_local"
        out = self.kestrel(*(spectrum(flags, sym_shift_oper=sym, t_srce=(0, 0, 0, 2)) for sym in (False, True)),
                           **self.frame)
        G0 = solve(hand.point(NROW))
        for sym in (False, True):
            group = out[sym]
            self.assertEqual(tags(group)[6:], ["Qprop"] * 3 + ["Pseudoscalars", "Scalars", "Vectors",
                                                               "Computation_4link_pseudoscalar", "baryon_correlators"])
            self.assertEqual(tags(group.find("Pseudoscalars/Lsink_Lsrc/Pseudoscalar")), [pion[0] for pion in PIONS])

            def check(path, dirs, sign, sym_at_sink=sym):
                G = solve(hand.to_corner(LINKS, hand.point(NROW), dirs, sym))
                with self.subTest(path, sym=sym):
                    self.assertMeson(group, path, hand.to_corner(LINKS, G0, dirs, sym_at_sink), G, sign, t_source=2)

            scalar_signs = [-a1 * b0, a1, a2, a3, -b0 * a1 * a3, b0 * a2, b0 * a3, b1 * a3, -b0 * b2, -b1 * b2, -1,
                            -a1 * a2 * a3, b0 * b1 * b2, b0, b1, b0 * b1]
            for k, (name, dirs, sign) in enumerate(PIONS):
                check(f"Pseudoscalars//{name}/Pi", dirs, sign)
                check(f"Scalars/Lsink_Lsrc/Here_are_all_16_scalars/re_sc{k}/Sc", dirs, scalar_signs[k])
            for mu, x in enumerate("xyz"):
                check(f"Vectors/Lsink_Lsrc/Vector_meson/gamma_{x}_CROSS_gamma_{x}/Vec", (mu,), a1)
            check("*/SingletPseudoscalar/gamma5_CROSS_one/Pi", (0, 1, 2, 3), (-1) ** (Y + T), sym_at_sink=True)
            self.assertEqual(list(numbers(group, "Vectors//M_VT/Vec")), [0] * 6)
            self.assertClose(numbers(group, "baryon_correlators/srcLLL_sinkLLL_nucleon"), hand.nucleon(G0, G0, G0))

    def test_stages_on_their_own(self):
        """Each gives what it gives beside the others, and nothing else is solved or written."""
        local = "singletPs_Conn_local Baryon_local"
        out = self.kestrel(spectrum("Meson_local disconnected_fuzz"), spectrum(local), spectrum(local + " eight_rhos"),
                           spectrum(local + " LocalPion_vary disconnected_fuzz", CFGNO=0, Number_sample=0),
                           spectrum("disconnected_local disconnected_fuzz LocalPion_vary", Number_sample=10, CFGNO=10,
                                    volume_src="GAUSSIAN"), **self.frame)
        self.assertEqual(tags(out[0]), "update_no ProgramInfo Input Config_info Output_version Observables".split())
        self.assertEqual(tags(out[1])[6:], ["Qprop"] * 3 + ["Computation_4link_pseudoscalar", "baryon_correlators"])
        for name in tags(out[1])[9:]:
            for other in (out[2], out[3]):
                (group,) = other.findall(name)
                self.assertSameOutput(out[1].find(name), group)
        self.assertSameOutput(*(out[i].find("*/fuzz_loops_s") for i in (3, 4)))  # the defaults of the noise

    def test_free_tastes_do_not_split(self):
        """And a scalar is the parity partner of a pion, and PROPAGATOR_STAG gives the Goldstone pion too."""
        nrow, boundary = (4, 4, 4, 8), (1, 1, 1, -1)
        out = self.kestrel(spectrum("eight_pions eight_scalars", sym_shift_oper=False, nrow=nrow, boundary=boundary),
                           quark(boundary=boundary), nrow=nrow, cfg_type="UNIT")
        pions = [numbers(pion) for pion in out[0].find("Pseudoscalars//Pseudoscalar")]
        scalars = [numbers(scalar) for scalar in out[0].find("Scalars//Here_are_all_16_scalars")]
        self.assertClose(pions[0], numbers(out[2], "Prop_correlator/prop_corr"))
        for k, (name, _, _) in enumerate(PIONS):
            self.assertClose(abs(pions[k]), abs(pions[4 if name.startswith("gamma3") else 0]))
            self.assertTrue(any(np.allclose(abs(scalars[k]), abs(pion), 1e-9, 0) for pion in pions), k)

    def test_fuzzed_stage(self):
        ape = {"version": 2, "LinkSmearingType": "APE_SMEAR", "link_smear_num": 10, "link_smear_fact": 2.5,
               "no_smear_dir": 3, "BlkMax": 100, "BlkAccu": 1e-5}
        flags = "Baryon_vary LocalPion_vary disconnected_fuzz disconnected_local Baryon_local"
        out = self.kestrel(spectrum(flags, fuzz_width=2), spectrum("LocalPion_vary"),
                           measurement("LINK_SMEAR", ape, linksmear_id="ape"), dump("ape", "Multi1dLatticeColorMatrix"),
                           **self.frame)
        smeared, _ = self.dumped("ape", 3, 3)
        self.assertEqual(tags(out[0])[6:], ["disconnected_loops", *["Qprop"] * 6, *["baryon_correlators"] * 2,
                                            "Meson_correlators", "disconnected_loops"])
        G = solve(hand.point(NROW))
        sinks = {"L": G, "F": hand.fuzz(smeared, G, 2)}
        nucleons = out[0].findall("baryon_correlators")[1][2:]
        self.assertEqual(len({nucleon.tag for nucleon in nucleons}), 10)
        for nucleon in nucleons:
            self.assertClose(numbers(nucleon), hand.nucleon(*(sinks[line] for line in nucleon.tag[11:14])), 1e-9)
        for pion in ("Lsink_Lsrc", "Fsink_Lsrc", "Lsink_Fsrc", "Fsink_Fsrc"):
            self.assertMeson(out[0], "Meson_correlators/" + pion, G, sinks[pion[0]])
            self.assertMeson(out[1], "Meson_correlators/" + pion, G, {"L": G, "F": 6 * G}[pion[0]])  # of width 0

        noise = hand.Noise(NROW, 5)
        self.assertLoops(out[0].find("disconnected_loops/fuzz_loops_s"), [noise.z2(), noise.z2()], 1e-9,
                         lambda psi: hand.fuzz(smeared, psi, 2))

    def assertLoops(self, group, sources, tolerance, fuzzed=lambda psi: psi):
        def loops(eta):
            psi = solve(eta)
            moved = lambda f, *dirs: hand.to_corner(LINKS, f, dirs)
            four = -(-1) ** (X + Z)
            return {"loop_one_cross_one": hand.slices(eta, fuzzed(psi)),
                    "loop_gamma3_cross_one": hand.slices(eta, moved(fuzzed(psi), 3), a3),
                    "loop_gamma3gamma5_cross_one": hand.slices(eta, moved(fuzzed(psi), 0, 1, 2), (-1) ** Y),
                    "loop_gamma5_cross_one": hand.slices(eta, moved(fuzzed(psi), 0, 1, 2, 3), four),
                    "loop_gamma5_cross_one_k": 2 * MASS * hand.slices(moved(psi, 0, 1, 2, 3), psi, four),
                    "loop_gamma5_cross_gamma5": hand.slices(eta, psi, (-1) ** (Z + T))}

        samples = [loops(eta[..., None]) for eta in sources]
        names = list(samples[0])
        self.assertEqual([tag for tag in tags(group) if tag in names + ["Qprop_noise"]],
                         (["Qprop_noise"] + names) * len(samples) + names)
        for name in names:
            values = np.array([sample[name] for sample in samples])
            self.assertClose([numbers(group, f"{name}/Meas{k:06}") for k in range(len(samples))], values, tolerance)
            self.assertClose(numbers(group, name + "/Mean/loop"), values.mean(0), tolerance)
            self.assertClose(numbers(group, name + "/MeanError/loop"), values.real.std(0) / (len(values) - 1) ** 0.5,
                             tolerance, abs(values).max())

    def test_every_kind_of_noise(self):
        parity, corner = (X + Y + Z + T) % 2, X % 2 + Y % 2 * 2 + Z % 2 * 4 + T % 2 * 8
        kinds = {  # sample k's sites, and its colour if it has one only
            "GAUSSIAN": lambda k: (T >= 0, None),
            "T_DILUTE_GAUSS": lambda k: (T == k % 6, None),
            "C_DILUTE_GAUSS": lambda k: (T >= 0, k % 3),
            "P_DILUTE_GAUSS": lambda k: (parity == k % 2, None),
            "CT_DILUTE_GAUSS": lambda k: (T == k % 6, k // 6 % 3),
            "CP_DILUTE_GAUSS": lambda k: (parity == k % 2, k // 2 % 3),
            "PT_DILUTE_GAUSS": lambda k: ((parity == k % 2) & (T == k // 2 % 6), None),
            "MOD_T_DILUTE_GAUSS": lambda k: ((T - k % 6) % 2 == 0, None),
            "CORNER_DILUTE_GAUSS": lambda k: (corner == k % 16, None),
            "COR_DBL_T_DILUTE_GAUSS": lambda k: ((corner == k % 16) & (T // 2 == k // 16), None),
            "COR_MOD_DBL_T_DILUTE_GAUSS": lambda k: ((corner == k % 16) & ((T // 2 - k // 16) % 2 == 0), None),
            "C_MOD_T_DILUTE_GAUSS": lambda k: ((T - k % 6) % 2 == 0, k // 6 % 3)}
        out = self.kestrel(*(spectrum("disconnected_local", volume_src=kind, Number_sample=19) for kind in kinds),
                           **self.frame)
        for i, (kind, piece) in enumerate(kinds.items()):
            noise = hand.Noise(NROW, 5)
            for k in range(19):
                sites, color = piece(k)
                eta = sites[..., None] * (noise.gaussian(3) if color is None else noise.gaussian(1) * np.eye(3)[color])
                with self.subTest(kind, sample=k):
                    self.assertClose(numbers(out[i], f"*/local_loops_s/loop_one_cross_one/Meas{k:06}"),
                                     hand.slices(eta[..., None], solve(eta[..., None])), 1e-5)

    def test_noise_averages_to_the_trace(self):
        out = self.kestrel(spectrum("disconnected_local", Number_sample=200, loop_checkpoint=False), **self.frame)
        loop = out[0].find("*/local_loops_s/loop_one_cross_one")
        trace = 2 * inverse().diagonal().real.reshape(*NROW, 3).sum((0, 1, 2, 4))  # the noise has variance 2
        error = numbers(loop, "MeanError")
        self.assertTrue((abs(numbers(loop, "Mean").real - trace) < 4 * error).all() and (error < 0.02 * trace).all())

    def test_same_on_every_grid(self):
        nrow = (4, 4, 4, 8)
        out = self.run_on_grids(spectrum(FLAGS, nrow=nrow, Mass=1.5), grids=((1, 1, 1, 8), (2, 2, 2, 1)), nrow=nrow)
        self.assertEqual(tags(out[0].find("Input/Param")), "version Meson_local Baryon_local Baryon_vary "
                         "disconnected_local disconnected_fuzz boundary nrow t_srce".split())


main()
