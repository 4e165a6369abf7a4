"""Composed mesons, static quarks and the files of blocks: against their formulas, and against HADRON_SPECTRUM.
The quarks are noise with the records of propagators: contractions hold for any field, and noise hides no term."""
import itertools
import resource

from dense_fields import *
from object_files import contents

NROW, SITE = (2, 4, 6, 6), (1, 2, 1, 2)
T0, LT = SITE[3], NROW[3]
A, B, C = (noise(NROW, 12, 12, seed=seed) for seed in (1, 2, 3))
U = su3(NROW, 4, seed=4)
G5 = spin(Gamma[15])
SIGN = np.where(np.arange(LT) < T0, -1, 1)  # of a baryon that has crossed the boundary
T_MIXED = (Gamma[0] + Gamma[8] - 1j * (Gamma[3] + Gamma[11])) / 2
GRIDS = ((1, 1, 2, 2), (1, 2, 1, 1))


def einsum(*arguments):
    return np.einsum(*arguments, optimize="greedy")


def record(site=SITE, j_decay=3, sink_type="POINT_SINK", displaced=True, **params):
    displacement = {"DisplacementType": "NONE"} if displaced else None
    return xml({"SinkSmear": {
        "PropSink": sink("", "", SinkType=sink_type, Displacement=displacement)["Param"],
        "ForwardProp": propagator("", "", action(**params))["Param"],
        "PropSource": source("", version=2, SourceType="POINT_SOURCE", j_decay=j_decay, t_srce=site,
                             Displacement=displacement)["Param"],
        "Config_info": "<made>here</made>"}})


def wave(p):
    t, z, y, x = np.indices(NROW[::-1])
    return np.exp(2j * np.pi * sum(n * (r - o) / L for n, r, o, L in zip(p, (x, y, z), SITE, NROW)))


def from_source(field, p=(0, 0, 0)):
    return np.roll(np.einsum("tzyx,tzyx...->t...", wave(p), field), -T0, 0)


def insertion(side, gamma):
    return {"SpinInsertionType": side and side + "_GAMMA_INSERTION" or "NONE", "gamma": gamma}


def term(first, second, at_source=(None, None), at_sink=(None, None), factor=1):
    return {"first_id": first, "second_id": second, "factor": factor, "SourceSpinInsertion": insertion(*at_source),
            "SinkSpinInsertion": insertion(*at_sink)}


def meson_spectrum(*correlators, mom2_max=0):
    labels = {f"{end}_{what}": f"{what} at {end}" for end in ("source", "sink") for what in ("particle", "wavetype")}
    return measurement("MESON_SPECTRUM", {"version": 1, "mom2_max": mom2_max, "avg_equiv_mom": False},
                       correlators=[{**labels, "correlator_terms": terms} for terms in correlators])


def static_light(first, second, gauge_id="u"):
    flags = dict.fromkeys(("MesonP", "BaryonP", "MesonPot", "BaryonPot"), True)
    return measurement("STATIC_LIGHT_SPECTRUM", {"version": 1, **flags}, gauge_id=gauge_id,
                       sink_pairs=[{"first_id": first, "second_id": second}])


def components(name, ids, file, dirac=False):
    return measurement(name, {"version": 4, "Dirac_basis": dirac}, prop_ids=elems(ids), **{name.lower() + "_file": file})


def blocks(ids, max_p2=0, **files):
    return {**measurement("QQQ_NUCNUC", {"version": 2, "max_p2": max_p2}, prop_ids=elems(ids)), **files}


def momentum(document):
    return tuple(int(n) for n in re.findall(r"-?\d", document.findtext("mom")))


def contracted(operator, quarks, T, G):
    """Every way to join the operator, a sum of c ε (f1 G f2) f3 given as (c, "f1f2f3"), to its conjugate at the source."""
    total = 0
    for (c, sink), (d, source), p in itertools.product(operator, operator, itertools.permutations(range(3))):
        if all(sink[i] == source[p[i]] for i in range(3)):
            lines = ",".join("tx" + "ABC"[i] + "abc"[i] + "DEF"[p[i]] + "def"[p[i]] for i in range(3))
            total += c * d * np.linalg.det(np.eye(3)[list(p)]) * einsum(
                f"AB,DE,FC,abc,def,{lines}->t", G, G, T, EPSILON, EPSILON, *[quarks[f] for f in sink])
    return total


class Spectroscopy(ProgramTest):
    def quark(self, name, field=A, **params):
        return stored(self.folder, name, field, record(**params))

    def quarks(self):
        return [self.quark("a", A), self.quark("b", B, Mass=0.5), self.quark("c", C)]

    def on_grids(self, *measurements):
        """The runs one by one, each while its files are there."""
        for geom in (None, *GRIDS):
            yield self.kestrel(*measurements, geom=geom, nrow=NROW)

    def records(self, name):
        """The file's document, and of each record the document and the numbers."""
        head, *rest = contents(self.folder / name)
        return ElementTree.fromstring(head), [(ElementTree.fromstring(rest[n]), np.frombuffer(rest[n + 1], ">c16"))
                                              for n in range(0, len(rest), 3)]

    def hadron(self, run, family, n, momentum=0):
        group = run.root.find(f".//hadspec//Point_Point_Wilson_{family}")
        return numbers(group[n].find("momenta")[momentum][2])

    def test_composed_mesons(self):
        rho = [term("a", "b", ("RIGHT", 2), ("RIGHT", 2))]
        mixed = [term("a", "b", ("LEFT", 11), ("RIGHT", 6), 0.5), term("c", "a", ("RIGHT", 1), ("LEFT", 8), -2), term("b", "b")]
        run = self.run_on_grids(self.quarks(), hadron_spectrum("a", "b", mom2_max=1), meson_spectrum(rho, mixed, mom2_max=1),
                                nrow=NROW)
        first, second = run[-1].find("Wilson_hadron_measurements")
        anti, g = lambda S: G5 @ adj(S) @ G5, lambda n: spin(Gamma[n])
        density = 0.5 * tr(anti(B) @ g(6) @ g(11) @ A) - 2 * tr(g(8) @ anti(A) @ C @ g(1)) + tr(anti(B) @ B)
        self.assertEqual(len(second.find("Mesons/momenta")), 7)
        for k, entry in enumerate(second.find("Mesons/momenta")):
            self.assertClose(numbers(entry, "mesprop"), from_source(density, numbers(entry, "sink_mom")))
            self.assertClose(numbers(first.find("Mesons/momenta")[k], "mesprop"), self.hadron(run, "Mesons", 2, k))

        self.assertEqual(outline(second), "source_particle source_wavetype sink_particle sink_wavetype Mass_1 Mass_2 t0 "
                                       "Forward_prop_headers Forward_prop_correlator SourceSinkType Mesons")
        self.assertEqual([number(second, name) for name in ("Mass_1", "Mass_2", "t0")], [0.3, 0.5, T0])
        self.assertClose(numbers(second, "Forward_prop_correlator/elem[2]/forward_prop_corr_1"), (abs(C) ** 2).reshape(LT, -1).sum(1))

    def test_baryons_are_contractions_of_their_operators(self):
        run = self.kestrel(self.quarks(), hadron_spectrum("a", "b", MesonP=False), nrow=NROW)
        u, s = (indexed(S).reshape(LT, -1, 4, 3, 4, 3) for S in (A, B))
        P, Cg5 = (Gamma[0] + Gamma[8]) / 2, Gamma[5]
        sigma, octet_lambda = [(1, "usu")], [(2, "uds"), (1, "usd"), (-1, "dsu")]
        for n, operator, norm, T, G in ((0, sigma, 1, T_MIXED, Cg5), (9, sigma, 1, P, Cg5), (10, sigma, 1, P, -Gamma[13]),
                                        (12, [(1, "uds")], 1, P, Cg5), (7, octet_lambda, 2 / 9, T_MIXED, Cg5 @ P)):
            expected = norm * contracted(operator, {"u": u, "d": u, "s": s}, T, G) * SIGN
            self.assertClose(self.hadron(run, "Baryons", n), np.roll(expected, -T0))

    def test_spin_components(self):
        D = np.array([[0, 1, 0, -1], [-1, 0, 1, 0], [0, 1, 0, 1], [-1, 0, -1, 0]]) / np.sqrt(2)
        a, b, c = (indexed(S).reshape(LT, -1, 4, 3, 4, 3) for S in (A, B, C))
        diquark = einsum("ijk,lmn,txFiCl,txEjBm->txFCEBkn", EPSILON, EPSILON, a, b).reshape(LT, -1, 4, 4, 4, 4, 3, 3)
        qqq = np.stack([einsum("xFCEBkn,xDkAn->ABCDEF", diquark[t], c[t]) for t in range(LT)], -1) * SIGN
        qqbar = np.roll(einsum("tzyxBaDb,tzyxAbCa->ABCDt", indexed(adj(G5 @ A @ G5)), indexed(B)), T0, -1)

        for run in self.on_grids(self.quarks(), hadron_spectrum("a", "b"), components("QQQ", "abc", "qqq"),
                                 components("QQQ", "abc", "dirac", True), components("QQQ", "baa", "sigma"),
                                 components("QQBAR", "ab", "qqbar"), components("QQBAR", "ba", "meson")):
            found = {name: self.records(name) for name in ("qqq", "dirac", "sigma", "qqbar", "meson")}
            data = {name: records[0][1].reshape(qqbar.shape if head.tag == "qqbar" else qqq.shape)
                    for name, (head, records) in found.items()}
            self.assertClose(data["qqq"], qqq)
            self.assertClose(data["qqbar"], qqbar)
            self.assertClose(data["dirac"], einsum("ABCDEFt,Aa,Bb,Cc,Dd,Ee,Ff->abcdeft", qqq, *[D] * 6))

            joined = einsum("ABCDEFt,Cc,Ff->ABcDEft", data["sigma"], Gamma[5], Gamma[5])
            sigma = einsum("ABBDEEt,AD->t", joined, T_MIXED) + einsum("ABADEEt,BD->t", joined, T_MIXED)
            self.assertClose(np.roll(sigma, -T0), self.hadron(run, "Baryons", 0))
            rho = einsum("ABCDt,DA,CB->t", data["meson"], Gamma[2], Gamma[2])
            self.assertClose(np.roll(rho, -2 * T0), self.hadron(run, "Mesons", 2))

        for name, root, dirac, quarks in ("qqq", "QQQ", "false", 3), ("dirac", "QQQ", "true", 3), ("qqbar", "QQbar", "false", 2):
            ((document, _),) = found[name][1]
            self.assertEqual((document.tag, outline(document)), (root, "version Dirac_basis ForwardProps Config_info"))
            self.assertEqual((document.findtext("Dirac_basis"), len(document.find("ForwardProps"))), (dirac, quarks))
            self.assertIsNone(document.find("ForwardProps//made"))
        head = "update_no Input ProgramInfo Input Config_info Output_version Observables propIds "
        self.assertEqual(outline(run[5]), head + "barcompFile Propagator_input SinkSmearedProp_correlator")
        self.assertEqual(outline(run[7]), head + "mescompFile Propagator_input" + 2 * " SinkSmearedProp_correlator")
        self.assertEqual(run[5].findtext("Propagator_input/Dirac_basis"), "false")

    def test_blocks(self):
        momenta = [p[::-1] for p in itertools.product((-1, 0, 1), repeat=3) if np.dot(p, p) <= 1]
        expected = {}
        for name, quarks in ("nucleon", (A, A, A)), ("lambda", (A, A, B)), ("sigma", (B, A, A)), ("xi", (A, B, B)):
            q1, q2, q3 = (S.reshape(LT, -1, 4, 3, 12) for S in (spin(Gamma[5]) @ quarks[0], *quarks[1:]))
            diquark = einsum("abc,txjaA,txjbB->txcBA", EPSILON, q1, q2).reshape(LT, -1, 144)
            for p in momenta:
                third = np.einsum("tx,txscC->tsCxc", wave(p).reshape(LT, -1), q3).reshape(LT, 48, -1)
                expected[name, p] = np.roll(SIGN[:, None, None] * (third @ diquark), -T0, 0)
        for name, q1, q2 in ("pion", A, A), ("kaon", A, B), ("kaonbar", B, A):
            for p in momenta:
                expected[name, p] = indexed(from_source(G5 @ adj(q2) @ q1, p)).swapaxes(-2, -3)

        for run in self.on_grids(self.quarks(), hadron_spectrum("a", "b", mom2_max=1), blocks("ab", 1),
                                 blocks("a", qqq_file="nucleon", qqbar_file="pion")):
            head, baryons = self.records("qqq.dat")
            found = {(d.findtext("type"), momentum(d)): data
                     for d, data in baryons + self.records("qqbar.dat")[1]}
            self.assertEqual(list(found), list(expected))
            for key, data in found.items():
                self.assertClose(data, expected[key].ravel())

        for k, p in enumerate(momenta):
            block = found["sigma", p].reshape(LT, 4, 4, 3, 4, 3, 4, 3)
            joined = einsum("tsCcBbAa,abc,AD->tsCBD", block, EPSILON, Gamma[5])
            sigma = einsum("tsCBB,Cs->t", joined, T_MIXED) + einsum("tsCBC,Bs->t", joined, T_MIXED)
            self.assertClose(-sigma, self.hadron(run, "Baryons", 0, k))
            kaon = einsum("tijaa,ji->t", found["kaon", p].reshape(LT, 4, 4, 3, 3), Gamma[15])
            self.assertClose(kaon, self.hadron(run, "Mesons", 15, k))

        self.assertEqual(outline(head), "Output_version ProgramInfo Input Config_info Propagator_info MomNum")
        self.assertEqual((outline(head.find("Input")), head.findtext("MomNum")), ("Param NamedObject qqq_file xml_file", "7"))
        self.assertEqual(list(numbers(run[4], "Propagator_info/Masses")), [0.3, 0.5])
        for name, root in ("nucleon", "qqq_desc"), ("pion", "qqbar_desc"):
            self.assertEqual([(d.tag, d.findtext("type"), d.findtext("sink")) for d, _ in self.records(name)[1]], [(root, name, "POINT")])

    def test_long_lines_and_many_momenta(self):
        """Lines that do not fit one register, and momenta with several components."""
        nrow = (4, 10, 4, 2)
        S = noise(nrow, 12, 12, seed=6)
        self.kestrel(self.quark("s", S, site=(0, 0, 0, 0)), blocks("s", 5), nrow=nrow)
        pions = np.fft.ifftn(indexed(G5 @ adj(S) @ S).swapaxes(-2, -3), axes=(1, 2, 3), norm="forward")
        records = self.records("qqbar.dat")[1]
        self.assertEqual(len(records), 57)
        for document, data in records:
            x, y, z = momentum(document)
            self.assertClose(data, pions[:, z, y, x].ravel())

    def test_static_quarks(self):
        other, g = (0, 3, 4, T0), su3(NROW, seed=5)
        rotated = lambda S, site: color(g) @ S @ adj(color(g[site[::-1]]))
        run = self.run_on_grids(
            self.quarks(), self.quark("far", B, site=other), stored(self.folder, "u", U), stored(self.folder, "gu", transformed(U, g)),
            self.quark("ga", rotated(A, SITE)), self.quark("gb", rotated(B, SITE)), self.quark("gfar", rotated(B, other), site=other),
            static_light("a", "a"), static_light("a", "b"), static_light("a", "far"), static_light("ga", "gb", "gu"),
            static_light("ga", "gfar", "gu"), nrow=NROW)
        alone, together, apart, g_together, g_apart = (run[n].find("Wilson_hadron_measurements/elem") for n in range(-5, 0))
        self.assertEqual(run.console.count("STATIC_LIGHT_SPECTRUM Baryon-Baryon potential not implemented\n"), 5)
        meson, baryons, potential = ("Point_Point_Wilson_" + name for name in ("Qlmeson", "QllBaryons", "QlQlPotential"))
        self.assertEqual(len(alone.findall(meson)), 1)
        self.assertSameOutput(together.find(baryons), g_together.find(baryons))
        self.assertSameOutput(apart.find(potential), g_apart.find(potential))

        def static(site):
            Q = np.zeros((*NROW[::-1], 3, 3), complex)
            Q[site[::-1]] = np.eye(3)
            for t in range(T0 + 1, LT):
                Q[t] = adj(U[t - 1, ..., 3, :, :]) @ Q[t - 1]
            return Q

        def shifted(field):
            for mu in range(3):
                field = ahead(field, mu, other[mu] - SITE[mu])
            return field

        Q1, Q2 = color(static(SITE)), color(static(other))
        P = spin(Gamma[0] + Gamma[8]) / 2
        for group, Q, S in zip(apart.findall(meson), (Q1, Q2), (A, B), strict=True):
            self.assertClose(numbers(group, "HeavyLight"), from_source(tr(Q @ P @ adj(S))))
        for name, n in ("LambdaQ", 5), ("SigmaQx", 11), ("SigmaQy", 8), ("SigmaQz", 14):
            density = einsum("ijk,lmn,tzyxkn,tzyxrisl,tzyxrjsm->tzyx", EPSILON, EPSILON, static(SITE),
                             indexed(A @ spin(Gamma[n])), indexed(spin(Gamma[n]) @ B))
            self.assertClose(numbers(together, f"{baryons}/{name}"), from_source(density))

        X, Y, M0 = shifted(adj(B) @ Q2), shifted(adj(A) @ Q2), (Gamma[5] + Gamma[13]) / 2
        spin_t, tr_color = lambda S: indexed(S).swapaxes(-2, -4).reshape(S.shape), lambda S: np.einsum("...iaja->...ij", indexed(S))
        c = {"A1S0": tr(tr_color(adj(A) @ Q1) @ M0 @ tr_color(spin_t(X)) @ M0.T),
             "A2S0": -tr(Y @ spin(M0) @ spin_t(adj(B)) @ Q1 @ spin(M0))}
        for one, two, S in ("U", "p1", spin(T_MIXED)), ("D", "m1", 2 * P - spin(T_MIXED)):
            c |= {"Meson1" + one: tr(Q1 @ S @ adj(A)), "Meson2" + one: tr(Q2 @ S @ adj(B)),
                  "A1S1S" + two: tr(S @ Q1 @ adj(A)) * tr(S @ X), "A2S1S" + two: -tr(Q1 @ Y @ S @ adj(B) @ S)}
        direct, exchange = c["A1S1Sp1"] + c["A1S1Sm1"], c["A2S1Sp1"] + c["A2S1Sm1"]
        c |= {"Meson1": (c["Meson1U"] + c["Meson1D"]) / 2, "Meson2": (c["Meson2U"] + c["Meson2D"]) / 2, "I1S1": (direct + exchange) / 2,
              "I0S1": (direct - exchange) / 2, "I1S0": c["A1S0"] + c["A2S0"], "I0S0": c["A1S0"] - c["A2S0"]}
        found = {entry.tag: numbers(entry) for entry in apart.find(potential)}
        self.assertEqual(" ".join(found), "Meson1U Meson1D Meson2U Meson2D Meson1 Meson2 A1S1Sp1 A1S1Sm1 A2S1Sp1 A2S1Sm1 A1S0 "
                                          "A2S0 I1S1 I0S1 I1S0 I0S0")
        for name, density in c.items():
            self.assertClose(found[name], from_source(density))
        self.assertClose(found["A1S1Sp1"], found["Meson1U"] * found["Meson2U"])

    def test_records_of_old_versions(self):
        """They say in another form what the newest say."""
        both = {"wave_state": "S_WAVE", "j_decay": 3}
        old = record()
        for group in ({"PropSink": {"version": 4, "sink_type": "POINT_SINK", **both}},
                      {"PropSource": {"version": 5, "source_type": "POINT_SOURCE", "t_source": SITE, **both}}):
            old = re.sub("(?s)<({0})>.*</{0}>".format(*group), xml(group), old)
        steps = [[load, hadron_spectrum(name, name), static_light(name, name, GAUGE),
                  blocks(name, qqq_file=name + "1", qqbar_file=name + "2")]
                 for name, load in (("a", self.quark("a")), ("b", stored(self.folder, "b", A, old)))]
        run = self.kestrel(*steps, nrow=NROW)
        for i in 1, 2:
            groups = [run[i + k].find("Wilson_hadron_measurements") for k in (0, 4)]
            self.assertEqual(*(outline(group[0]) for group in groups))
            self.assertClose(*([numbers(e) for e in group.iter() if "prop" in e.tag and not len(e)] for group in groups))
        for n in "12":
            self.assertClose(*([data for _, data in self.records(name + n)[1]] for name in "ab"))

    def test_another_decay_direction(self):
        """Along z, with the quarks antiperiodic there: the same as along t with the two directions exchanged."""
        swapped = (*SITE[:2], SITE[3], SITE[2])
        along_z = [self.quark(name + "z", S.swapaxes(0, 1), site=swapped, j_decay=2, boundary=(1, 1, -1, 1)) for name, S in (("a", A), ("b", B))]
        steps = [[components("QQQ", [a, b, a], a + "1"), components("QQBAR", [a, b], a + "2"),
                  blocks([a], 1, qqq_file=a + "3", qqbar_file=a + "4"), meson_spectrum([term(a, b)], mom2_max=1)]
                 for a, b in (("a", "b"), ("az", "bz"))]
        run = self.kestrel(self.quarks(), along_z, *steps, nrow=NROW)
        self.assertSameOutput(run[-1].find(".//Mesons"), run[-5].find(".//Mesons"))
        for n in "1234":
            self.assertClose(*([data for _, data in self.records(name + n)[1]] for name in ("a", "az")))

    def test_refusals(self):
        a, plain = self.quark("a"), [point_source("s"), {**stored(self.folder, "p", A, "<Propagator/>")}]
        pair = lambda **params: [a, self.quark("b", **params)]
        static = static_light("a", "a", GAUGE)
        (self.folder / "here").symlink_to(".")
        short_site = record(site=(0, 0, 0)).replace("<t_srce>", "<t_source>0</t_source><t_srce>")
        second_term = meson_spectrum([term("a", "a"), term("a", "b")])
        self.refuses([
            ("/dev/full", [a, components("QQQ", "aaa", "/dev/full")]),
            ("/dev/full", [a, blocks("a", qqbar_file="/dev/full")]),
            ("static quark: the source 1 4 1 2 is no site of the lattice", [self.quark("a", site=(1, 4, 1, 2)), static]),
            ("of extent 6, but the decay direction has 4 slices", [self.quark("a", j_decay=1), static]),
            ("Error!! sink_type must be the same in a pair", [*pair(sink_type="SHELL_SINK"), static_light("a", "b", GAUGE)]),
            ("inserting: gamma should be from 0 to 15 but is 16", [a, meson_spectrum([term("a", "a", ("LEFT", 16))])]),
            ("MESON_SPECTRUM: Caught Exception inserting: Factory error: unknown identifier: id = GAMMA_INSERTION",
             [a, meson_spectrum([{**term("a", "a"), "SinkSpinInsertion": {"SpinInsertionType": "GAMMA_INSERTION", "gamma": 1}}])]),
            ("correlator_terms is empty", [meson_spectrum([])]),
            ("MESON_SPECTRUM: error message: ", [*pair(displaced=False), second_term]),
            ("Error!! t_source must be the same", [*pair(site=(0, 0, 0, 0)), second_term]),
            ("Error!! bc must be the same", [*pair(boundary=(1, 1, 1, 1)), second_term]),
            ("Error on input params - expecting 3 buffers", [a, components("QQQ", "aa", "f")]),
            ("QQQ: error message: ", [*plain, components("QQQ", "ppp", "f")]),
            ("has none for j_decay 3", [self.quark("a", boundary=(1, 1, 1)), components("QQQ", "aaa", "f")]),
            ("QQBAR: Error on input params - expecting 2 filenames", [a, components("QQBAR", "a", "f")]),
            ("QQBAR: caught dynamic cast error", [components("QQBAR", [GAUGE, GAUGE], "f")]),
            ("OOOPS!! Don't know what to do with all theses propagators", [a, blocks("aaa")]),
            ("Error extracting forward_prop header: ", [*plain, blocks("p")]),
            ("invalid resize in 1d", [self.quark("a", boundary=(1, 1, 1)), blocks("a")]),
            ("Error!! sink types must be same", [*pair(sink_type="SHELL_SINK", site=(0, 0, 0, 0)), blocks("ab")]),
            ("QQQ_NUCNUC: unknown sink type = WALL_SINK", [self.quark("a", sink_type="WALL_SINK"), blocks("a")]),
            ("qqq_file and qqbar_file are both f", [blocks("a", qqq_file="f", qqbar_file="./f")]),
            ("qqbar_file and xml_file are both qqbar.dat", [blocks("a", xml_file="qqbar.dat")]),
            ("qqq_file and qqbar_file are both here/f", [blocks("a", qqq_file="here/f", qqbar_file=self.folder / "f")]),
            ("the source of a needs 4 coordinates in t_srce, not 3", [stored(self.folder, "a", A, short_site), blocks("a")]),
            ("Error!! j_decay must be the same", [*pair(j_decay=2), blocks("ab")]),
        ], nrow=NROW)

    def test_no_room_for_the_last_byte(self):
        a = self.quark("a")
        for step in components("QQQ", "aaa", "spins"), blocks("a", qqq_file="spins"):
            self.kestrel(a, step, nrow=NROW)
            room = (self.folder / "spins").stat().st_size - 1
            run = self.start(a, step, nrow=NROW, popen={"preexec_fn": lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (room, room))})
            self.assertRefused(run, "spins")
            self.assertNotIn(step["Name"] + ": ran successfully", run.console)

    def test_unwanted_blocks_may_share_the_null_device(self):
        self.kestrel(self.quark("a"), blocks("a", qqq_file="/dev/null", xml_file="/dev/null"), nrow=NROW)
        self.assertEqual(len(self.records("qqbar.dat")[1]), 1)

    def test_no_blocks_into_the_output(self):
        for step in components("QQBAR", "aa", "out"), blocks("a", qqbar_file="out"):
            self.assertRefused(self.start(step, arguments=("-o", "out")), "qqbar_file out is the run's output file")

    def test_no_potential_between_two_slices(self):
        """The records agree in t_source along z, and the static quarks start at two times."""
        run = self.kestrel(self.quark("a", j_decay=2), self.quark("b", j_decay=2, site=(*SITE[:3], 0)), static_light("a", "b", GAUGE), nrow=NROW)
        self.assertIn("Sources must be at the same time slice\n", run.errors)
        self.assertIsNone(run[2].find(".//Point_Point_Wilson_QlQlPotential"))


main()
