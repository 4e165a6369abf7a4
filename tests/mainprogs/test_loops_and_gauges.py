"""Wilson loops and gauge fixing against their definitions. A field is an array [x, y, z, t, ...]."""
from itertools import combinations, permutations, product

from object_files import contents, record_file
from program import *

ONE = np.eye(3)


def adj(a):
    return a.conj().swapaxes(-1, -2)


def ahead(f, step):
    return np.roll(f, [-n for n in step], range(4))


def unit(mu, n=1):
    return n * np.eye(4, dtype=int)[mu]


def random_su3(shape, width, seed):
    real, imaginary = np.random.default_rng(seed).normal(size=(2, *shape, 3, 3))
    values, vectors = np.linalg.eigh(real + 1j * imaginary + adj(real + 1j * imaginary))
    return vectors * np.exp(1j * width * (values - values.mean(-1, keepdims=True)))[..., None, :] @ adj(vectors)


def transformed(u, g):
    return np.array([g @ u[mu] @ adj(ahead(g, unit(mu))) for mu in range(4)])


def line(u, *legs):
    """The product of links along legs (direction, signed length), and where it ends."""
    path, end = ONE, np.zeros(4, int)
    for mu, n in legs:
        for _ in range(abs(n)):
            path = path @ (ahead(u[mu], end) if n > 0 else adj(ahead(u[mu], end - unit(mu))))
            end = end + unit(mu, np.sign(n))
    return path, end


def mean_path(u, routes, strides=1):
    paths, ends = zip(*(line(u, *route) for route in routes))
    path = ONE
    for n in range(strides):
        path = path @ ahead(np.mean(paths, 0), n * ends[0])
    return path, strides * ends[0]


def loops(u, sides, axis, lengths):
    """The mean over the sides of the loops of 1 to `lengths` links along the axis."""
    def loop(side, end, n):
        T, _ = line(u, (axis, n))
        return np.einsum("...ii", side @ ahead(T, end) @ adj(T @ ahead(side, unit(axis, n)))).real.mean() / 3
    return [np.mean([loop(*side, n) for side in sides]) for n in range(1, lengths + 1)]


def wilslp(kind=7, j_decay=3, t_dir=3, gauge_id="u", version=3, **param):
    param = {"version": version, "kind": kind, "j_decay": j_decay, "t_dir": t_dir, **param}
    return {"Frequency": 1, **measurement("WILSLP", param, gauge_id=gauge_id)}


def fuzzed(j_decay=3, tmax=100, n_smear=0, gauge_id="u"):
    param = {"j_decay": j_decay, "tmax": tmax, "n_smear": n_smear, "sm_fact": 2.5, "BlkMax": 100, "BlkAccu": 1e-5}
    return measurement("FUZZED_WILSON_LOOP", param, gauge_id=gauge_id)


def gaugefix(j_decay=3, GFAccu=1e-15, GFMax=3000, OrPara=1.7, gauge_id="u", gfix_id="fixed", version=1):
    param = {"version": version, "j_decay": j_decay, "GFAccu": GFAccu, "GFMax": GFMax, "OrDo": OrPara is not None,
             "OrPara": OrPara or 0}
    return measurement("COULOMB_GAUGEFIX", param, gauge_id=gauge_id, gfix_id=gfix_id)


def table(group, path):
    return np.array([numbers(row) for row in group.findall(path)])


def links_file(name, object_id):
    return {"Name": name, "NamedObject": {"object_id": object_id, "object_type": "Multi1dLatticeColorMatrix"},
            "File": {"file_name": object_id, "file_volfmt": "SINGLEFILE"}}


class OnLinks(ProgramTest):
    def measure(self, u, *measurements, **options):
        """The field u[mu] is the stored object "u"; run[1] is the first of the measurements."""
        nrow, sites = u.shape[1:5], u.transpose(4, 3, 2, 1, 0, 5, 6).reshape(-1, 4, 3, 3)
        (self.folder / "u").write_bytes(record_file(nrow, "<file/>", ("<links/>", sites + 0j)))
        run = self.run_on_grids if "grids" in options else self.start
        return run(links_file("IBIS_READ_NAMED_OBJECT", "u"), *measurements, nrow=nrow, cfg_type="UNIT", **options)

    def written(self, object_id, nrow):
        data = next(part for part in contents(self.folder / object_id) if isinstance(part, bytes))
        return np.frombuffer(data, ">c16").reshape(*nrow[::-1], 4, 3, 3).transpose(4, 3, 2, 1, 0, 5, 6)


class Loops(OnLinks):
    def test_against_products_of_links(self):
        for nrow, j_decay, t_dir, space, line_of_space, grids in [
                ((4, 4, 4, 8), 3, 3, (0, 1, 2), "0 1 2 1", [(1, 1, 1, 4), (2, 2, 1, 1)]),
                ((6, 4, 4, 4), 0, 0, (1, 2, 3), "1 2 3 1", [(3, 1, 1, 1)]),
                ((2, 5, 3, 5), 2, 0, (1, 3), "1 3 1 1", [(1, 1, 3, 1)]),
                ((4, 2, 4, 6), 3, 3, (0, 2), "0 2 1 1", [])]:
            u = random_su3((4, *nrow), 0.15, 1)
            u = transformed(u, random_su3(nrow, 1, 2))
            run = self.measure(u, wilslp(7, j_decay, t_dir), grids=grids)
            self.assertIn(f"nspace = {len(space)}  space_dir = {line_of_space}\n", run.console)
            R, T, planes = nrow[space[0]] // 2, nrow[j_decay] // 2, list(combinations(space, 2))

            spatial = [[loops(u, [line(u, (b, r + 1))], a, R) for r in range(R)] for b, a in planes]
            self.assertClose(table(run[1], "wils_loop1/wloop1/elem/loop"), np.mean(spatial, 0).T, 1e-13)
            planar = [loops(u, [line(u, (b, r + 1)) for b in space], j_decay, T) for r in range(R)]
            self.assertClose(table(run[1], "wils_loop2/wloop2/elem/loop"), planar, 1e-13)

            diagonals = [[(b, 1), (c, s)] for b, c in planes for s in (1, -1)]
            knights = [[(b, 2), (c, s)] for b, c in permutations(space, 2) for s in (1, -1)]
            bodies = [list(zip(space, (1, *signs))) for signs in product((1, -1), repeat=2)] if len(space) == 3 else []
            off_axis = [loops(u, [mean_path(u, permutations(legs), n + 1) for legs in steps], j_decay, T)
                        for steps, count in ((diagonals, R), (knights, R // 2), (bodies, R)) if steps
                        for n in range(count)]
            self.assertClose(table(run[1], "wils_loop3/wloop3/elem/loop"), off_axis, 1e-13)

    def test_fuzzed_against_products_of_smeared_links(self):
        for nrow, j_decay, tmax, grid in ((4, 4, 4, 6), 3, 2, (1, 2, 1, 2)), ((4, 6, 4, 4), 1, 9, (1, 3, 1, 1)):
            ape = {"LinkSmearingType": "APE_SMEAR", "version": 2, "link_smear_num": 2, "link_smear_fact": 2.5,
                   "no_smear_dir": j_decay, "BlkMax": 100, "BlkAccu": 1e-5}
            run = self.measure(random_su3((4, *nrow), 0.2, 3), fuzzed(j_decay, tmax, 2),
                               measurement("LINK_SMEAR", ape, gauge_id="u", linksmear_id="smeared"),
                               links_file("IBIS_WRITE_NAMED_OBJECT", "smeared"), grids=[grid])
            u, space, T = self.written("smeared", nrow), {0, 1, 2, 3} - {j_decay}, min(tmax, 3)
            self.assertEqual(" using lengtht = 2\n" in run.console, tmax == 2)
            planar = [loops(u, [line(u, (b, r)) for b in space], j_decay, T) for r in (1, 2)]
            self.assertClose(table(run[1], "fuz_wlp1/wloopr"), planar, 1e-13)
            off_axis = [loops(u, [mean_path(u, permutations([(b, r), (c, sign * s)]))
                                  for b, c in permutations(space, 2) for sign in (1, -1)], j_decay, T)
                        for r, s in ((1, 1), (2, 1), (2, 2))]
            self.assertClose(table(run[1], "fuz_wlp2/wlooprs"), off_axis, 1e-13)

    def test_sides_across_several_nodes(self):
        """They end at every depth of a node's piece."""
        u = random_su3((4, 2, 2, 2, 12), 0.15, 10)
        planar = loops(u, [line(u, (b, 1)) for b in range(3)], 3, 6)
        run = self.measure(u, *(fuzzed(tmax=tmax) for tmax in range(1, 7)), grids=[(1, 1, 1, 3), (1, 1, 1, 6)])
        for tmax in range(1, 7):
            self.assertClose(numbers(run[tmax], "fuz_wlp1/wloopr"), planar[:tmax], 1e-13)

    def test_area_law_of_a_uniform_flux(self):
        """Through the planes of x and t only; a loop's area is that of its shadow there."""
        nrow, flux = (6, 6, 6, 6), 2 * np.pi / 6
        u = np.zeros((4, *nrow, 3, 3), complex) + ONE
        for x in range(6):
            u[3, x] = np.diag(np.exp(1j * flux * x * np.array([1, -1, 0])))
        run = self.measure(transformed(u, random_su3(nrow, 1, 4)), wilslp(6), fuzzed())
        W = lambda *shadows: np.mean([(1 + 2 * np.cos(flux * r * np.arange(1, 4))) / 3 for r in shadows], 0)
        planar = [W(r, 0, 0) for r in (1, 2, 3)]
        self.assertClose(table(run[1], "wils_loop2/wloop2/elem/loop"), planar, 1e-13)
        self.assertClose(table(run[2], "fuz_wlp1/wloopr"), planar, 1e-13)
        self.assertClose(table(run[1], "wils_loop3/wloop3/elem/loop"),
                         [W(r, r, 0) for r in (1, 2, 3)] + [W(2, 1, 0)] + [W(r) for r in (1, 2, 3)], 1e-13)
        self.assertClose(table(run[2], "fuz_wlp2/wlooprs"),
                         [W(r, s, 0) for r in (1, 2, 3) for s in range(1, r + 1)], 1e-13)

    def test_smallest_loops_are_the_plaquettes_of_the_state(self):
        state = {"Name": "STOUT_GAUGE_STATE", "rho": 0.1, "n_smear": 1, "orthog_dir": 4,
                 "GaugeBC": {"Name": "PERIODIC_GAUGEBC"}}
        run = self.kestrel(wilslp(3, gauge_id=GAUGE, GaugeState=state),
                           measurement("PLAQUETTE", {"version": 2, "GaugeState": state}), cfg_type="DISORDERED")
        self.assertClose([table(run[0], f"wils_loop{n}/wloop{n}/elem/loop")[0, 0] for n in (1, 2)],
                         [number(run[1], "s_plaq"), number(run[1], "t_plaq")], 1e-12)

    def test_empty_tables(self):
        run = self.kestrel(wilslp(7, 0, 0, GAUGE), wilslp(8, gauge_id=GAUGE), nrow=(4, 1, 1, 1))
        self.assertEqual([len(run[0].find(f"wils_loop{n}/wloop{n}")) for n in (1, 2, 3)], [0, 0, 0])
        self.assertEqual([e.tag for e in run[1]], ["update_no", "decay_dir", "t_dir"])
        self.assertEqual(table(self.kestrel(fuzzed(tmax=0, gauge_id=GAUGE))[0], "fuz_wlp2/wlooprs").shape, (3, 0))

    def test_refusals(self):
        self.refuses([("Wrong lattice size for space-like Wilson loops", [wilslp(1, gauge_id=GAUGE)]),
                      ("j_decay should be a direction from 0 to 3 but is 4", [wilslp(j_decay=4)]),
                      ("t_dir should be a direction from 0 to 3 but is -1", [wilslp(t_dir=-1)]),
                      ("Wrong lattice size for off-axis Wilson loops", [wilslp(4, gauge_id=GAUGE)]),
                      ("InlineWilsonLoopParams::Param_t: 2 unsupported.", [wilslp(version=2)]),
                      ("Caught Exception reading XML: ", [{**wilslp(), "Frequency": None}]),
                      ("WILSLP: caught error: NamedObjectMap::get : unknown id = u", [wilslp()]),
                      ("Wrong lattice size for Wilson loops", [fuzzed(gauge_id=GAUGE)]),
                      ("j_decay should be a direction from 0 to 3 but is -1", [fuzzed(j_decay=-1)]),
                      ("tmax should not be negative but is -1", [fuzzed(tmax=-1)]),
                      ("Input version 2 unsupported.", [gaugefix(version=2)]),
                      ("duplicate id = " + GAUGE, [gaugefix(GFMax=1, gauge_id=GAUGE, gfix_id=GAUGE)])],
                     nrow=(4, 2, 6, 8))


def relaxed(u, directions, sweeps, omega):
    """One subgroup and checkerboard after the other, each from all links anew."""
    g = np.zeros_like(u[0]) + ONE
    parity = np.indices(g.shape[:4]).sum(0) % 2
    for _, cb, pair in product(range(sweeps), (0, 1), ([0, 1], [1, 2], [0, 2])):
        G = transformed(u, g)
        w = sum(G[mu] + adj(ahead(G[mu], -unit(mu))) for mu in directions)[..., pair, :][..., pair]
        a, b = w[..., 0, 0].conj() + w[..., 1, 1], w[..., 1, 0].conj() - w[..., 0, 1]
        a, b = np.array([a, b]) / np.hypot(abs(a), abs(b))
        angle = np.arccos(a.real)
        scale = np.sin(omega * angle) / np.sin(angle)
        a, b = np.cos(omega * angle) + 1j * scale * a.imag, scale * b
        rotation = np.moveaxis([[a, b], [-b.conj(), a.conj()]], (0, 1), (-2, -1))
        g[..., pair, :] = np.where((parity == cb)[..., None, None], rotation @ g[..., pair, :], g[..., pair, :])
    return transformed(u, g)


class GaugeFixing(OnLinks):
    def fix(self, u, grids=(), **param):
        run = self.measure(u, gaugefix(**param), links_file("IBIS_WRITE_NAMED_OBJECT", "fixed"), grids=grids)
        lines = re.findall(r"COULGAUGE: iter= \d+  tgfold= (\S+)  tgfnew= (\S+)  tgf_s= (\S+)  tgf_t= (\S+)", run.console)
        self.assertEqual(number(run[1], "Gauge_fixing_parameters/iterations"), len(lines))
        return self.written("fixed", u.shape[1:5]), np.array(lines, float)

    def test_path_of_the_iteration(self):
        for nrow, j_decay, omega, grids in [((4, 4, 6, 2), 3, 1.7, [(2, 1, 1, 2)]), ((4, 2, 4, 6), 1, None, []),
                                            ((2, 4, 4, 4), -1, 2.9, [(1, 2, 2, 1)]), ((4, 3, 2, 5), 4, 1.5, [(2, 1, 1, 1)]),
                                            ((2, 2, 2, 3), 3, 1.5, [(1, 1, 1, 3)])]:
            u, directions = random_su3((4, *nrow), 1, 5), sorted({0, 1, 2, 3} - {j_decay})
            fixed, lines = self.fix(u, grids, j_decay=j_decay, GFMax=2, OrPara=omega)
            self.assertClose(fixed, relaxed(u, directions, 2, omega or 1), 1e-9)
            before, after = (np.einsum("m...ii->m...", v).real.mean((1, 2, 3, 4)) / 3 for v in (u, fixed))
            self.assertClose([lines[0, 0], *lines[1, 1:]],
                             [before[directions].mean(), after[directions].mean(),
                              after[[mu for mu in directions if mu != 3]].mean(), after[3] * (j_decay != 3)], 1e-12)

    def test_reaches_the_gauge_condition(self):
        u = transformed(random_su3((4, 4, 4, 4, 6), 0.1, 6), random_su3((4, 4, 4, 6), 1, 7))
        for j_decay, omega in (3, 1.7), (0, None), (4, 1.7):
            fixed, lines = self.fix(u, j_decay=j_decay, OrPara=omega)
            self.assertGreater((lines[:, 1] - lines[:, 0]).min(), -1e-14)
            w = sum(fixed[mu] - ahead(fixed[mu], -unit(mu)) for mu in range(4) if mu != j_decay)
            divergence = w - adj(w) - np.einsum("...ii", w - adj(w))[..., None, None] * ONE / 3
            self.assertClose(divergence, 0, 1e-5, scale=1)

    def test_pure_gauges_become_the_unit_field(self):
        ones = np.zeros((4, 4, 4, 4, 4, 3, 3)) + ONE
        for u in transformed(ones, random_su3((4, 4, 4, 4), 0.3, 8)), ones * [-1, -1, 1]:
            self.assertClose(self.fix(u, j_decay=4)[1][-1, 1], 1, 1e-12)
        self.assertEqual(len(self.fix(ones)[1]), 1)

    def test_no_sweep_changes_nothing(self):
        u = random_su3((4, 2, 2, 2, 2), 1, 9)
        for limit in {"GFMax": 0}, {"GFAccu": 1}:
            self.assertClose(self.fix(u, **limit)[0], u, 0)

    def test_links_whose_products_are_no_numbers(self):
        u = random_su3((4, 2, 2, 2, 2), 1, 9)
        u[1, 1, 1, 1, 1] = 1e200
        self.assertRefused(self.measure(u, gaugefix()), "Unitarity violated")


main()
