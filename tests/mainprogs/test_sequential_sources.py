"""SEQSOURCE and SEQPROP_TEST on a random gauge field."""
from three_point import *

MASS = {"u": 0.5, "d": 0.9}
P = (1, -1, 1)
PHOTON_P = (1, -1, 2)

# --- The kinds ---

SIMPLE_MESONS = "a0 rho_x_1 rho_y_1 b1_z rho_z_1 b1_y b1_x pion_2 a0_2 rho_x_2 rho_y_2 a1_z rho_z_2 a1_y a1_x pion_1".split()
SCALARS = {"a0": G[0], "pion": G[15], "a0_2": -G[8], "pion_2": G[8] @ G[15]}
VECTORS = {"rho": -G[0], "a1": G[15], "rho_2": -G[8], "b1": -G[8] @ G[15]}
DOUBLET = np.array([np.diag([1, -1, 0]), np.diag([0, 1, -1])])
COUPLINGS = {"NABLA": {"A1": [np.eye(3)], "T1": EPSILON, "T2": abs(EPSILON), "E": DOUBLET},
             "D": {"A2": [np.eye(3)], "T1": abs(EPSILON), "T2": EPSILON, "E": DOUBLET},
             "B": {"A1": [np.eye(3)], "T1": EPSILON, "T2": abs(EPSILON), "E": DOUBLET}}


def derivative_mesons():
    """(name, derivative, deriv_dir, the spin matrix before each index of the derivative); deriv_dir goes round."""
    kinds = []
    for derivative, couplings in COUPLINGS.items():
        for meson, factor in SCALARS.items():
            d, irrep = len(kinds) % 3, "T2" if derivative == "D" else "T1"
            kinds.append((f"a0-{meson}x{derivative}_{irrep}", derivative, d, [factor * (j == d) for j in range(3)]))
        for irrep, tensor in couplings.items():
            for meson, factor in VECTORS.items():
                d = len(kinds) % len(tensor)
                spins = [factor @ sum(tensor[d][k, j] * G[1 << k] for k in range(3)) for j in range(3)]
                kinds.append((f"a0-{meson}x{derivative}_{irrep}", derivative, d if len(tensor) > 1 else None, spins))
    return kinds


def three_point_kernels(u, F, ph, length):
    def nabla(f, mu):
        plus = minus = f
        for _ in range(length):
            plus, minus = ahead(u, plus, mu), behind(u, minus, mu)
        return plus - minus

    phF = times(ph, F)
    pairs = [[(k, j) for k in range(3) for j in range(3) if EPSILON[mu, k, j]] for mu in range(3)]
    return {"NABLA": [times(ph, nabla(F, mu)) + nabla(phF, mu) for mu in range(3)],
            "D": [sum(times(ph, nabla(nabla(F, k), j)) + nabla(nabla(phF, k), j) + 2 * nabla(times(ph, nabla(F, k)), j)
                      for k, j in pairs[mu]) for mu in range(3)],
            "B": [-sum(EPSILON[mu, k, j] * nabla(nabla(phF, k), j) for k, j in pairs[mu]) for mu in range(3)]}


BARYONS = [("NUCL_{}_UNPOL", "Tunpol", "Cg5"), ("NUCL_{}_POL", "Tpol", "Cg5"),
           ("NUCL_{}_UNPOL_NONREL", "Tunpol", "Cg5NR"), ("NUCL_{}_POL_NONREL", "Tpol", "Cg5NR"),
           ("NUCL_{}_MIXED_NONREL", "Tmixed", "Cg5NR"), ("NUCL_{}_MIXED_NONREL_NEGPAR", "TmixedNegPar", "Cg5NRnegPar"),
           ("DELTA_{}_UNPOL", "Tunpol", "Cgm")]


def named(T, C, k=None):
    return {"Projector": {"name": T}, "DiquarkSpin": {"name": C, "k": k}}


def photon(kind="PION-PHOTON", prop_ids=["u"], seqsource_id="seqsource", **group):
    return seqsource(kind, prop_ids, seqsource_id, **{"Q_sq": -0.3, "c_sq": 0.9, "xi": 1.5, "pol_dir": 0, "sink_mom": PHOTON_P,
                                                      "t_sink_start": 1, "t_sink_end": 3, **group})


# --- The chain ---


def quarks(start=point_source("source", SITE), **smearing):
    return [start] + [m for q in MASS for m in (propagator("source", q, action(Mass=MASS[q])), sink(q, q + "_sink", **smearing))]


def loop_back(kind, closed, solved, sinks, gamma=0, source_smearing={}, **group):
    return [seqsource(kind, closed, **group), propagator("seqsource", "seqprop", action(Mass=MASS[solved])),
            seqprop_test("seqprop", [q + "_sink" for q in sinks], gamma, **source_smearing), *erase("seqsource", "seqprop")]


def baryon(kind, flavor, **group):
    return loop_back(kind.format(flavor), "ud" if flavor == "U" else "u", flavor.lower(), "ud", **group)


class SequentialSources(ProgramTest):
    def tied_back(self, run, count):
        """The source values, which have to be the two-point functions."""
        tests = groups(run, "SeqPropTest/LoopBackTest")
        self.assertEqual(len(tests), count)
        for test in tests:
            with self.subTest(test.findtext("seq_src")):
                self.assertClose(number(test, "source_value"), number(test, "twopt_sink"), 1e-6)
        return [number(test, "source_value") for test in tests]

    def test_meson_sources_are_their_formulas(self):
        for j_decay, t_sink, length, every, geom in (3, 4, 1, 1, GRID), (1, 2, 3, 7, GRID), (3, 0, 3, 11, GRID_IN_TIME):
            where = {"j_decay": j_decay, "t_sink": t_sink, "sink_mom": P}
            simple = [f"a0-{meson}" for meson in SIMPLE_MESONS] + ["pion", "pion_1-pion_1"]
            derived = derivative_mesons()[::every]
            self.kestrel(quarks(point_source("source", SITE, j_decay)), save(GAUGE), save("u"),
                         *[[seqsource(kind, "u", kind, **where), save(kind)] for kind in simple],
                         *[[seqsource(kind, "u", kind, deriv_dir=d, deriv_length=length, **where), save(kind)]
                           for kind, _, d, _ in derived], geom=geom, **FRAME)
            u, F, ph = load(self, GAUGE), load(self, "u"), wave(P, SITE, j_decay).conj()
            kernels = three_point_kernels(u, F, ph, length)
            expected = [G[15] @ adj(G[n]) @ G[15] @ times(ph, F) for n in range(16)] + 2 * [G[15] @ times(ph, F) @ G[15]]
            expected += [sum(s @ k for s, k in zip(spins, kernels[derivative])) for _, derivative, _, spins in derived]
            for kind, source in zip(simple + [kind for kind, *_ in derived], expected):
                with self.subTest(kind, j_decay=j_decay):
                    self.assertClose(load(self, kind), times(X[j_decay] == t_sink, source), 1e-13)

    def test_a_derivative_along_time_reaches_beyond_the_sink(self):
        self.kestrel(quarks(), seqsource("a0-a0xNABLA_T1", "u", deriv_dir=3, deriv_length=1), save(GAUGE), save("u"),
                     save("seqsource"), **FRAME)
        u, F = load(self, GAUGE), load(self, "u")
        self.assertClose(load(self, "seqsource"), times(X[3] == 4, 2 * (ahead(u, F, 3) - behind(u, F, 3))), 1e-13)

    def test_photon_sources_are_their_formulas(self):
        cases = [(3, 1), (3, 3), (0, 3), (1, 0)]
        self.kestrel(quarks(), save(GAUGE), save("u"),
                     *[[photon(kind, "u", f"{kind}{j}{mu}", j_decay=j, pol_dir=mu), save(f"{kind}{j}{mu}")]
                       for j, mu in cases for kind in ("PION-PHOTON", "PION-POINT_SPLIT_PHOTON")], geom=GRID, **FRAME)
        u, F = load(self, GAUGE), load(self, "u")
        for j, mu in cases:
            p = {nu: 2 * np.pi * n / L[nu] for nu, n in zip(space(j), PHOTON_P)}
            omega = np.sqrt(0.9 / 1.5**2 * sum(x * x for x in p.values()) + 0.3)
            c = wave(PHOTON_P, SITE, j) * np.exp(omega * X[j]) * (1 <= X[j]) * (X[j] <= 3)
            b, gamma = c * np.exp(-omega if mu == j else -1j * p[mu]), G[1 << mu]
            local = times(c, G[15] @ adj(adj(F) @ G[15] @ gamma) @ G[15])
            split = (times(c, (G[0] - gamma) @ ahead(u, F, mu)) - times(b, (G[0] + gamma) @ behind(u, F, mu))) @ G[15] / 2
            self.assertClose(load(self, f"PION-PHOTON{j}{mu}"), local, 1e-13)
            self.assertClose(load(self, f"PION-POINT_SPLIT_PHOTON{j}{mu}"), split, 1e-13)

    def test_every_meson_ties_back(self):
        simple = [(f"a0-{meson}", n) for n, meson in enumerate(SIMPLE_MESONS)] + [("pion", 0), ("pion_1-pion_1", 5)]
        run = self.kestrel(quarks(), hadron_spectrum("u_sink", "d_sink", mom2_max=3, BaryonP=False),
                           *[loop_back(kind, "d", "u", "ud", gamma, sink_mom=P) for kind, gamma in simple],
                           *[loop_back(kind, "u", "u", "u", i % 16, sink_mom=P, deriv_dir=d, deriv_length=1)
                             for i, (kind, _, d, _) in enumerate(derivative_mesons())], **FRAME)
        values = self.tied_back(run, 78)
        mesons = run[5].findall(".//Point_Point_Wilson_Mesons/elem")
        for n, value in zip([*range(16), 15], values):
            (at_p,) = [m for m in mesons[n].findall("momenta/elem") if tuple(numbers(m, "sink_mom")) == P]
            self.assertClose(value, numbers(at_p, "mesprop")[4 - SITE[3]], 1e-6)

    def test_pion_has_the_opposite_sign_for_some_gammas(self):
        (test,) = groups(self.kestrel(quarks(), loop_back("pion", "d", "u", "ud", 6), **FRAME), "SeqPropTest/LoopBackTest")
        self.assertClose(number(test, "source_value"), -number(test, "twopt_sink"), 1e-6)

    def test_every_baryon_ties_back_and_has_the_matrices_of_its_name(self):
        cases = [(kind, flavor, T, C) for kind, T, C in BARYONS for flavor in "UD"]
        cases.append(("XI_{}_MIXED_NONREL", "D", "Tmixed", "Cg5NR"))
        generic = lambda kind: "DELTA-DELTA_{}" if "DELTA" in kind else "NUCL-NUCL_{}"
        directed = [(C, k) for C in ("Cgk", "Cg4gk", "CgkNR") for k in (1, 3)]
        run = self.kestrel(quarks(), *[baryon(kind, flavor) for kind, flavor, _, _ in cases],
                           *[baryon(generic(kind), flavor, **named(T, C)) for kind, flavor, T, C in cases],
                           *[baryon("DELTA-DELTA_U", "U", **named("NR", C, k)) for C, k in directed], **FRAME)
        values = self.tied_back(run, 36)
        self.assertEqual(values[:15], values[15:30])
        self.assertEqual(len(set(values[30:])), 6)

    def test_half_the_spins_solve_a_nonrelativistic_nucleon(self):
        kinds = [("NUCL_{}_POL_NONREL", "UPPER"), ("NUCL_{}_MIXED_NONREL", "UPPER"), ("NUCL_{}_MIXED_NONREL_NEGPAR", "LOWER")]
        cases = [(kind.format(flavor), half, "ud" if flavor == "U" else "u") for kind, half in kinds for flavor in "UD"]
        solved = lambda kind, spins: [propagator(kind, kind + spins, quarkSpinType=spins), save(kind + spins)]
        self.kestrel(quarks(), *[[seqsource(kind, closed, kind), *solved(kind, "FULL"), *solved(kind, half)]
                                 for kind, half, closed in cases], **FRAME)
        for kind, half, _ in cases:
            self.assertClose(load(self, kind + half), load(self, kind + "FULL"), 1e-12)

    def test_a_current_on_U_meets_both_lines_alike(self):
        """With equal quarks on the two lines, one line counted twice would tie back too."""
        exchanged = [loop_back(kind, closed, solved, "ud") for kind in ("NUCL_U_POL", "DELTA_U_UNPOL")
                     for closed, solved in (("uu", "d"), ("du", "u"))]
        tests = groups(self.kestrel(quarks(), *exchanged, **FRAME), "SeqPropTest/LoopBackTest")
        for one, other in tests[:2], tests[2:]:
            self.assertClose(number(one, "source_value"), number(other, "source_value"), 1e-6)

    def test_baryons_have_the_opposite_momentum_and_the_sign_of_the_boundary(self):
        spectrum = [(0, "NUCL-NUCL_{}", "Tmixed", "Cg5"), (10, "NUCL-NUCL_{}", "Tunpol", "Cg5g4"),
                    (5, "DELTA-DELTA_{}", "Tmixed", "Cg4m"), (8, "DELTA-DELTA_{}", "Tmixed", "CgmNR")]
        cases = [(*entry, flavor, t) for entry, t in zip(spectrum, (0, 1, 3, 0)) for flavor in "UD"]
        run = self.run_on_grids(quarks(), hadron_spectrum("u_sink", "d_sink", mom2_max=1, MesonP=False),
                                *[baryon(kind, flavor, t_sink=t, sink_mom=(0, 1, 0), **named(T, C))
                                  for _, kind, T, C, flavor, t in cases], grids=[GRID_IN_TIME], **FRAME)
        baryons = run[5].findall(".//Point_Point_Wilson_Baryons/elem")
        for (n, _, _, _, flavor, t), test in zip(cases, groups(run, "SeqPropTest/LoopBackTest"), strict=True):
            weight = (2 if flavor == "U" else 1) / (4 if n == 8 else 1)
            C = {tuple(numbers(m, "sink_mom")): weight * numbers(m, "barprop")[t - SITE[3]]
                 for m in baryons[n].findall("momenta/elem")}
            self.assertClose(number(test, "source_value"), C[0, -1, 0], 1e-6)
            self.assertClose(number(test, "twopt_sink"), C[0, 1, 0] * (-1 if t < SITE[3] else 1))
            diff = number(test, "source_value") - number(test, "twopt_sink")
            self.assertClose(number(test, "diff"), diff)
            self.assertClose(number(test, "norm2_diff"), abs(diff)**2)

    def test_the_boundary_of_a_baryon_is_that_of_its_own_time(self):
        """Antiperiodic along "j_decay" alone, with the sink below the source."""
        solve = lambda source_id, prop_id: propagator(source_id, prop_id, action(boundary=(1, -1, 1, 1)))
        run = self.kestrel(point_source("source", SITE, 1), solve("source", "u"), sink("u", "u_sink"),
                           seqsource("NUCL_D_UNPOL", "u", j_decay=1, t_sink=SITE[1] - 1), solve("seqsource", "seqprop"),
                           seqprop_test("seqprop", ["u_sink", "u_sink"]), **FRAME)
        (test,) = groups(run, "SeqPropTest/LoopBackTest")
        self.assertClose(number(test, "source_value"), -number(test, "twopt_sink"), 1e-6)

    def test_smeared_hadrons_tie_back_and_what_is_written(self):
        gauss = lambda width: {"SmearingParam": {"wvf_kind": "GAUGE_INV_GAUSSIAN", "wvf_param": width, "wvfIntPar": 5,
                                                 "no_smear_dir": 3}}
        at_source, at_sink = {"SourceType": "SHELL_SOURCE", **gauss(1.2)}, {"SinkType": "SHELL_SINK", **gauss(0.8)}
        chain = baryon("NUCL_U_POL", "U", smearing=at_sink, source_smearing=at_source)
        run = self.kestrel(quarks(source("source", version=2, j_decay=3, t_srce=SITE, **at_source), **at_sink),
                           chain[:3], {**chain[2], "xml_file": "test.xml"}, save("d"), save("seqsource"), save("seqprop"),
                           **FRAME)
        self.tied_back(run, 1)
        made, tested = run[5], run[7]
        self.assertEqual(tags(made), "update_no ProgramInfo Input Config_info Output_version Observables "
                                     "Forward_prop_infos Forward_prop_correlators SeqSource_correlator".split())
        self.assertEqual(tags(tested)[6:], "Forward_prop_infos Seqprop_info Forward_prop_correlators Seqprop_correlator "
                                           "LoopBackTest".split())
        self.assertClose(numbers(made, "Forward_prop_correlators/elem[2]"), slice_norms(load(self, "d")))
        self.assertClose(numbers(made, "SeqSource_correlator"), slice_norms(load(self, "seqsource")))
        self.assertClose(numbers(tested, "Seqprop_correlator"), slice_norms(load(self, "seqprop")))
        forward = tested.findall("Seqprop_info/SequentialProp/ForwardProps/elem")
        self.assertEqual([(number(f, ".//Mass"), f.findtext("PropSink/Sink/SinkType")) for f in forward],
                         [(0.5, "SHELL_SINK"), (0.9, "SHELL_SINK")])
        self.assertEqual(tags(run[8]), ["update_no", "xml_file"])
        self.assertSameOutput(ElementTree.parse(self.folder / "test.xml").getroot(), tested)

    def test_refusals(self):
        base = [point_source("source", SITE), propagator("source", "u", invert=inverter(1e-2))]
        solved = lambda made: [*base, sink("u", "u_sink"), made, propagator("seqsource", "seqprop", invert=inverter(1e-2))]
        pion = solved(seqsource("pion", "u"))
        self.kestrel(pion, save("u"), save("seqprop"), **FRAME)
        other_site = [point_source("other"), propagator("other", "d", invert=inverter(1e-2))]
        periodic = propagator("source", "d", action(boundary=(1, 1, 1, 1)), inverter(1e-2))
        rho = lambda kind, **group: seqsource(kind, "u", deriv_length=1, **group)
        sink_axis = re.search(rb"SeqSourceType>\s*<j_decay>3", (self.folder / "seqprop").read_bytes())[0].decode()
        from_file = lambda old, new: [altered(self, "u", old, new), seqsource("pion", ["altered"])]
        self.refuses([
            ("hadSeqSourceGetTSrce: the t_srce in the forward props are not all equal",
             base + other_site + [seqsource("NUCL_U_POL", "ud")]),
            ("SEQSOURCE: Caught Exception in sink: BarNuclUTCg5: expecting 2 props, instead passed = 1",
             base + [seqsource("NUCL_U_POL", "u")]),
            ("BarDeltaDTsp: expecting 1 prop, instead passed = 2", base + [seqsource("DELTA_D_UNPOL", "uu")]),
            ("barSeqSourceGetBC: the bc in the forward props are not all equal",
             base + [periodic, seqsource("NUCL_U_POL", "ud")]),
            ("Cgk: invalid k=4", base + [seqsource("DELTA-DELTA_D", "u", **named("NR", "Cgk", 4))]),
            ("FunctionMap error: unknown identifier: id = T", base + [seqsource("NUCL-NUCL_D", "u", **named("T", "C"))]),
            ("operator(): expect only 1 prop", base + [seqsource("a0-a0", "uu")]),
            ("MesA0RhoxBESeqSrc: expect only 1 prop", base + [seqsource("a0-rhoxB_E", "uu", deriv_dir=0, deriv_length=1)]),
            ("ETensor3d: indices out of bounds: alpha,j,k=2 0 0", base + [rho("a0-rhoxB_E", deriv_dir=2)]),
            ("displace: invalid direction: dir=4", base + [rho("a0-pionxNABLA_T1", deriv_dir=4)]),
            ("ParamsDir: parameter version 2 unsupported.", base + [rho("a0-rhoxB_E", version=2)]),
            ("Params: parameter version 2 unsupported.", base + [rho("a0-rhoxB_A1", version=2)]),
            ("Factory error: unknown identifier: id = a0-pionxNABLA_A1", base + [rho("a0-pionxNABLA_A1")]),
            ("energy sqrt(c_sq p^2 / xi^2 - Q_sq) is not finite", base + [photon(Q_sq=100)]),
            ("the photon's wave exp(omega t) overflows", base + [photon(Q_sq=-1e6)]),
            ("operator(): j_decay out of bounds: j_decay = -1", base + [photon(j_decay=-1)]),
            ("operator(): pol_dir out of bounds: pol_dir = 4", base + [photon(pol_dir=4)]),
            ("sink_mom should have 3 entries but has 2", base + [photon(sink_mom=(1, 1))]),
            ("sink_mom has the component -2147483648", base + [seqsource("pion", "u", sink_mom=(0, 0, -2**31))]),
            ("sink_mom should have 3 entries but has 4", base + [seqsource("pion", "u", sink_mom=(1, 1, 1, 1))]),
            ("hadSeqSourceProject: j_decay out of bounds", base + [seqsource("NUCL_D_POL", "u", j_decay=4)]),
            ("Sink time coordinate incorrect.\nt_sink = 6", base + [seqsource("pion", "u", t_sink=6)]),
            ("t_sink should be from 0 to 3 but is 4", base + [seqsource("pion", "u", j_decay=0)]),
            ("SEQSOURCE: sanity error: ", [seqsource("pion", [])]),
            ("SEQSOURCE: map call failed: ", pion[:3] + [seqsource("pion", ["u_sink"])]),
            ("SEQSOURCE: caught dynamic cast error", [seqsource("pion", [GAUGE])]),
            ("SEQSOURCE: error storing seqsource: NamedObjectMap::create : duplicate id = u",
             base + [seqsource("pion", "u", "u")]),
            ("t_srce[1] should be from 0 to 3 but is 7", from_file(">1 3 2 1<", ">1 7 2 1<")),
            ("j_decay should be a direction from 0 to 3 but is 4", from_file("<j_decay>3", "<j_decay>4")),
            ("gamma_insertion should be from 0 to 15 but is 16", [seqprop_test("seqprop", ["u_sink"], 16)]),
            ("SEQPROP_TEST: sanity error: ", [seqprop_test("seqprop", [])]),
            ("SEQPROP_TEST: error extracting forward props: ", pion + [seqprop_test("seqprop", "uu")]),
            ("SEQPROP_TEST: error extracting seqprop: ", pion + [seqprop_test("u", ["u_sink"])]),
            ("error extracting seqprop: j_decay should be a direction",
             pion[:3] + [altered(self, "seqprop", sink_axis, sink_axis[:-1] + "4"), seqprop_test("altered", ["u_sink"])]),
            ("BarNuclDTCg5: expecting 2 props, instead passed = 1",
             solved(seqsource("NUCL_D_POL", "u")) + [seqprop_test("seqprop", ["u_sink"])]),
            ("twoPtSink: expect 2 props", pion + [seqprop_test("seqprop", ["u_sink"])]),
            ("twoPtSink: not implemented", solved(photon()) + [seqprop_test("seqprop", ["u_sink"])]),
            ("needs forward propagators, but has none",
             pion[:3] + [altered(self, "seqprop", "elem>", "none>"), seqprop_test("altered", ["u_sink"])]),
        ], **FRAME)


main()
