"""STOCH_MESON and STOCH_BARYON against numpy, from the files of noise and solutions that the program has left."""
import itertools
import shutil

from dense_fields import EPSILON, Gamma, adj, ahead
from stochastic_inputs import *

# Time is direction 1. A slice has more than one block of sites; on the grid it ends within a register.
L, J, T, GRID = (6, 4, 6, 10), 1, 4, (1, 2, 1, 2)
FRAME = {"nrow": L, "cfg_type": "DISORDERED"}
PERMS = [(0, 1, 2), (0, 2, 1), (1, 0, 2), (1, 2, 0), (2, 1, 0), (2, 0, 1)]
MOMENTA = [p[::-1] for p in itertools.product((-1, 0, 1), repeat=3) if np.dot(p, p) <= 2]

DILUTIONS = {f"{line}{t}": dilution(seed, J, t) for seed, line in enumerate("abc", 1) for t in range(T)}
DILUTIONS |= {"b0r": dilution(2, J, 0, color_mask=(0,)), "b0gb": dilution(2, J, 0, color_mask=(1, 2)),
              "c2up": dilution(3, J, 2, spin_mask=(0, 3)),
              **{f"c2z{z}": dilution(3, J, 2, spin_mask=(1, 2), spatial_mask_size=(1, 2, 1),
                                     spatial_mask=elems([(0, z, 0)])) for z in (0, 1)},
              "n3": dilution(1, J, 3, N=3), "late": dilution(1, J, T), "across": dilution(1, 0, L[0])}
A, B, C = ([f"{line}{t}" for t in range(T)] for line in "abc")
FINE = [A, ["b0r", "b1", "b2", "b3", "b0gb"], ["c0", "c1", "c2up", "c3", "c2z0", "c2z1"]]
POINTS = ends(J)


def project(density):
    """[..., x3, x2, x1, x0] to [..., momentum, slice]"""
    x = np.indices(L[::-1])[::-1]
    waves = np.array([np.exp(2j * np.pi * sum(n * x[mu] / L[mu] for n, mu in zip(p, (0, 2, 3)))) for p in MOMENTA])
    return np.einsum("...dctx,pdctx->...pt", density, waves, optimize=True)


class Stochastic(ProgramTest):
    @classmethod
    def setUpClass(cls):
        maker = cls()
        maker.setUp()
        cls.addClassCleanup(maker.doCleanups)
        maker.kestrel(save(GAUGE), *(solution(*entry) for entry in DILUTIONS.items()), **FRAME)
        cls.solved = maker.folder

    def setUp(self):
        super().setUp()
        if hasattr(self, "solved"):
            shutil.copytree(self.solved, self.folder, dirs_exist_ok=True)

    def field(self, name, *site):
        return np.frombuffer(contents(self.folder / name)[2], ">c16").astype(complex).reshape(*L[::-1], *site)

    def smeared(self, line, suffix, width):
        u, q = self.field(GAUGE, 4, 3, 3), np.array([self.field(name + suffix, 4, 3) for name in line])
        q = np.moveaxis(q, 0, -2).reshape(*L[::-1], -1, 3).swapaxes(-1, -2)
        for _ in range(3):
            hops = sum(u[..., mu, :, :] @ ahead(q, mu) + ahead(adj(u[..., mu, :, :]) @ q, mu, -1) for mu in (0, 2, 3))
            q = q + width ** 2 / 12 * (hops - 6 * q)
        return np.moveaxis(q.reshape(*L[::-1], 3, 4, len(line)), (-1, -2), (0, -2))

    def test_nucleon(self):
        expected = []
        for suffix, width in ((".eta", 0.8), ("", 1.1)):
            q = [self.smeared(line, suffix, width) for line in FINE]
            numbers_ = [[6, 5 + 6j, 4 + 4j, len(MOMENTA) + T * 1j]]
            for a, b, c in PERMS:
                pair = np.einsum("i...sa,j...sb,abc->ij...c", q[a], Gamma[5] @ q[b], EPSILON, optimize=True)
                numbers_.append(project(np.einsum("ij...c,k...sc->ijks...", pair, q[c], optimize=True)).ravel())
            expected.append(np.concatenate(numbers_))

        entry = baryon("op", FINE, 2, SourceQuarkSmearing=gauss(0.8, J), SinkQuarkSmearing=gauss(1.1, J))
        for geom in (GRID, None):
            run = self.kestrel(entry, geom=geom, **FRAME)
            about, documents, data = operator_file(self.folder / "op")
            for found, wanted in zip(data, expected):
                self.assertEqual(list(found[:4]), list(wanted[:4]))
                self.assertClose(found[4:], wanted[4:], 1e-12)

        self.assertEqual((about.tag, outline(about)), ("baryon_operator", "BaryonOperator Config_info"))
        self.assertEqual([d.tag for d in documents], ["SourceBaryonOperator", "SinkBaryonOperator"])
        for d in documents:
            self.assertEqual(outline(d), "version mom2_max j_decay seed_l seed_m seed_r perms")
            self.assertEqual([d.findtext(f"seed_{s}/Seed/elem") for s in "lmr"], ["1", "2", "3"])
            self.assertEqual([tuple(map(int, e.text)) for e in d.find("perms")], PERMS)
        self.assertEqual(outline(run[0]), "update_no ProgramInfo Input Config_info Output_version Observables Norms "
                                       "OperatorA OperatorB")
        self.assertEqual(outline(run[0].find("Input/Param")), "version mom2_max")
        self.assertRegex(run.console, r"Operator B: ordering = 5\nOperator B computed: .*\nOperators written: ")

    def test_meson(self):
        expected = []
        for left, right, width in ((FINE[1], A, 0.8), (A, FINE[1], 1.1)):
            eta, psi = self.smeared(left, ".eta", width), self.smeared(right, "", width)
            spins = project(np.einsum("i...sc,j...rc->ijsr...", eta.conj(), psi, optimize=True))
            expected.append(np.concatenate([[16, len(left) + 1j * len(right), len(MOMENTA) + T * 1j],
                                            np.einsum("gsr,ijsrpt->gijpt", Gamma, spins).ravel()]))
        for geom in (GRID, None):
            self.kestrel(meson("op", FINE[:2], ends(J, gauss(0.8, J), gauss(1.1, J)), 2), geom=geom, **FRAME)
            about, documents, data = operator_file(self.folder / "op")
            for found, wanted in zip(data, expected):
                self.assertEqual(list(found[:3]), list(wanted[:3]))
                self.assertClose(found[3:], wanted[3:], 1e-12)

        self.assertEqual((about.tag, outline(about)), ("meson_operator", "Config_info"))
        for d, side, seeds in zip(documents, ("Source", "Sink"), ("21", "12")):
            self.assertEqual((d.tag, outline(d)),
                             (side + "MesonOperator", "version mom2_max j_decay seed_l seed_r smearing_l smearing_r"))
            self.assertEqual("".join(d.findtext(f"seed_{s}/Seed/elem") for s in "lr"), seeds)
            self.assertEqual([outline(d.find("smearing_" + s)) for s in "lr"], [side] * 2)

    def test_identities(self):
        spreading = ends(J, gauss(1.0, 0), gauss(1.0, 0))  # also in time
        self.kestrel(meson("meson", [A, B], POINTS), meson("spread", [A, B], spreading), baryon("coarse", [A, B, C]),
                     baryon("fine", FINE), **FRAME)
        source_, sink_ = (d[3:].reshape(16, T, T, T).sum(-1) for d in operator_file(self.folder / "meson")[2])
        self.assertClose(source_[15], adj(sink_[15]), 1e-9)  # gamma_5 M^-1 is Hermitian

        for d in operator_file(self.folder / "spread")[2]:  # only the slice of the noise counts
            self.assertTrue(((d[3:].reshape(16, T, T, T) != 0) == np.eye(T, dtype=bool)[:, None]).all())

        b, c = (np.eye(T)[[DILUTIONS[name]["t_source"] for name in line]] for line in FINE[1:])
        for coarse, fine in zip(*(operator_file(self.folder / name)[2] for name in ("coarse", "fine"))):
            first = fine[4:].reshape(6, 4, 5, 6, -1)[0]
            self.assertClose(np.einsum("ijkn,jb,kc->ibcn", first, b, c), coarse[4:].reshape(6, T, T, T, -1)[0], 1e-9)

    def test_the_last_line_leaves_the_random_numbers(self):
        run = self.kestrel(meson("op1", [A, C], POINTS), point_source("ac"), meson("op2", [C, A], POINTS),
                           point_source("ca"), baryon("op3", [B, A, C]), point_source("bac"), **FRAME)
        ac, ca, bac = (list(numbers(run[i], "RNG")) for i in (1, 3, 5))
        self.assertEqual(ac, bac)
        self.assertNotEqual(ac, ca)

    def test_refusals(self):
        for name, old, new in (("other", b"RAND_DILUTE_ZN_SOURCE", b"RAND_DILUTE_XX_SOURCE"), ("bare", b"ForwardProp", b"ForwardPrep"),
                               ("maskless", b"spin_mask", b"spun_mask")):
            (self.folder / name).write_bytes((self.folder / "a0").read_bytes().replace(old, new))
        group = {"Name": "g", "version": 2, "LattSize": L, "Baryon_type": "N", **POINTS,
                 "LinkSmearing": {"LinkSmearingType": "NONE"}, "InputFileName": "none"}
        nucleon = lambda **operator: [baryon("op", [A, B, C], **operator)]
        elemental = lambda **param: nucleon(BaryonOperatorType="GROUP_BARYON", Param=group | param,
                                            Cfg={"cfg_type": "UNIT", "cfg_file": "none"})
        no_sink = {"version": 5, "Sink": {"version": 2, "SinkType": "NO_SINK", "j_decay": 1}}
        pion = lambda *lines: [meson("op", lines, POINTS)]
        self.refuses([
            ("Noise not saturated by all potential solutions: dcnt=4320", pion(A, B[1:])),
            ("STOCH_MESON: t_source 4 of late lies outside the lattice", pion(A + ["late"], B)),
            ("STOCH_MESON: across has j_decay 0, the first dilution 1", pion(A + ["across"], B)),
            ("Noise not saturated by all potential solutions: dcnt=1728000", pion(A + 20 * ["a0"], B)),
            ("quark source=1  dilution=1 seed does not match", pion(A, ["b0", "n3"])),
            ("quark source=0  dilution=3 N does not match", pion(A[:3] + ["n3"], B)),
            ("Expected source_type = RAND_DILUTE_ZN_SOURCE", pion(["other"], B)),
            ("Error extracting headers: ", pion(["bare"], B)),
            (": Caught Exception creating source: ", pion(["maskless"], B)),
            ("operator_file and xml_file are both op", [{**baryon("op", [A, B, C]), "xml_file": "./op"}]),
            ("InlineStochMesonParams: Caught Exception reading XML: ", pion(A, [])),
            ("creating source smearing: Factory error: unknown identifier: id = NO_SOURCE", [meson("op", [A, B], {**POINTS, "SourceSmearing": {
                "version": 6, "Source": {"version": 2, "SourceType": "NO_SOURCE", "j_decay": 1}}})]),
            ("unknown identifier: id = NO_SINK", [meson("op", [A, B], {**POINTS, "SinkSmearing": no_sink})]),
            ("expecting 2 quarks but have num quarks= 3", pion(A, B, C)),
            ("expecting 3 quarks but have num quarks= 0", [baryon("op", [])]),
            ("meson op seeds are the same", pion(B, FINE[1])),
            ("baryon op seeds are the same", [baryon("op", [A, B, FINE[1]])]),
            ("NUCLEON: parameter version 1 unsupported.", nucleon(version=1)),
            ("NUCLEON: Caught Exception in params: ", nucleon(version=None)),
            ("unknown identifier: id = PROTON", nucleon(BaryonOperatorType="PROTON")),
            ("NUCLEON: Caught Exception smearing: ", nucleon(SinkQuarkSmearing={"wvf_kind": "WHAT"})),
            ("GROUP_BARYON: an elemental without its three quarks", elemental()),
            ("g: parameter version 1 unsupported.", elemental(version=1)),
            (": Caught Exception smearing: Factory error: unknown identifier: id = NO_SINK", elemental(SinkSmearing=no_sink)),
            ("cannot hold more than 2^31 - 1 values", [baryon("op", FINE, 1600)]),
            ("failed to open file nowhere/op", [baryon("nowhere/op", [A, B, C])]),
        ], on_four=3, **FRAME)

    def test_no_operators_into_the_output(self):
        for entry in meson("out", [A, B], POINTS), baryon("out", [A, B, C]):
            self.assertRefused(self.start(entry, arguments=("-o", "out"), **FRAME), "operator_file out is the run's output file")

    def test_a_failed_write_ends_the_run(self):
        run = self.start(meson("/dev/full", [A, B], POINTS), **FRAME)
        self.assertEqual(run.status, 1, str(run))
        self.assertIn("Operator A computed", run.console)
        self.assertNotIn("Operators written", run.console)


main()
