"""BAR3PTFN, BUILDING_BLOCKS, NOISY_BUILDING_BLOCKS and NPR_VERTEX on a random gauge field: their files against numpy,
and against what the Dirac equation demands."""
import io
import itertools
import resource
import struct
import zlib

from three_point import *

MASS, P, T_SINK = 0.5, (1, 0, -1), 4
ANTIPERIODIC = {"Name": "SIMPLE_FERM_STATE", "FermionBC": {"FermBC": "SIMPLE_FERMBC", "boundary": (1, 1, 1, -1)}}
SPLIT = {1: 0, 14: 0, 2: 1, 13: 1, 4: 2, 11: 2, 8: 3, 7: 3}

# --- Inputs ---


def chain(site=SITE, j_decay=3, boundary=(1, 1, 1, -1), RsdCG=1e-12):
    """The quark "F" and the sequential propagator "Q" of a moving meson."""
    solve = lambda source_id, prop_id: propagator(source_id, prop_id, action(Mass=MASS, boundary=boundary), inverter(RsdCG))
    return [point_source("source", site, j_decay), solve("source", "F"),
            seqsource("a0-rho_x_1", "F", sink_mom=P, j_decay=j_decay, t_sink=T_SINK if j_decay == 3 else 0),
            solve("seqsource", "Q"), save(GAUGE), save("F"), save("Q")]


def bar3ptfn(gammas=(1,), seqprop_id="Q", prop_id="F", file="form", **param):
    seqprops = [{"seqprop_id": seqprop_id, "gamma_insertion": g} for g in gammas]
    return measurement("BAR3PTFN", {"version": 6, "mom2_max": 1, **param}, prop_id=prop_id, seqprops=seqprops,
                       bar3ptfn_file=file)


def backward(name="bb", **entry):
    return {"BkwdPropId": "Q", "BkwdPropG5Format": "G5_B_G5", "GammaInsertion": 1, "Flavor": "U",
            "BBFileNamePattern": name + "%c%d%c%d%c%d", **entry}


def blocks(*entries, log="log", forward="F", **param):
    param = {"version": 5, "use_sink_offset": False, "canonical": False, "time_reverse": False, "translate": False,
             "links_max": 1, "mom2_max": 0, **param}
    return {"Name": "BUILDING_BLOCKS", "Param": param,
            "BuildingBlocks": {"OutFileName": log, "GaugeId": GAUGE, "FrwdPropId": forward, "BkwdProps": list(entries)}}


def noisy(param={"version": 2, "links_max": 0, "mom2_max": 0}, **group):
    return {"Name": "NOISY_BUILDING_BLOCKS", "Param": param,
            "BuildingBlocks": {"OutFileName": "log", "GaugeId": GAUGE, "FrwdPropId": "F", "NoisySrcId": "source",
                               "GammaInsertion": 6, "Flavor": "S", "BBFileNamePattern": "bb%c%d%c%d%c%d", **group}}


def vertices(file="vertices", prop_id="F", **param):
    return measurement("NPR_VERTEX", {"version": 1, "links_max": 1, **param}, prop_id=prop_id, file_name=file)


# --- Files ---


def take(stream, layout):
    return struct.unpack(">" + layout, stream.read(struct.calcsize(">" + layout)))


def take_array(stream, dtype):
    return np.frombuffer(stream.read(take(stream, "i")[0] * np.dtype(dtype).itemsize), dtype)


def read_form_factors(file):
    """The head, and for each sequential propagator its head and {(n, q): (local, point-split)}."""
    stream = io.BytesIO(file.read_bytes())
    head, entries = take(stream, "9i"), []
    for _ in range(take(stream, "i")[0]):
        about, currents = (stream.readline(), *take(stream, "9i")), {}
        for n in range(16):
            gamma, momenta = take(stream, "2i")
            for _ in range(momenta):
                assert gamma == n and take(stream, "i") == (20301,)
                q = tuple(take_array(stream, ">i4"))
                currents[n, q] = take_array(stream, ">c16"), take_array(stream, ">c16")
        entries.append((about, currents))
    assert not stream.read()
    return head, entries


def read_blocks(folder, name, q):
    """The footer without its checksum, and {(path, n, q): values} in the order of the file."""
    data = (folder / (name + "".join(f"{n:+d}" for n in q[::-1]))).read_bytes()
    *footer, checksum, zero, three = struct.unpack(">hH64sh4H3h3H3hIHH", data[-104:])
    assert (checksum, zero, three) == (zlib.crc32(data[:-8]), 0, 3)
    stream, values = io.BytesIO(data[:-104]), {}
    for _ in range(footer[12]):
        path = take(stream, f"{take(stream, 'H')[0]}H")
        for n, _ in itertools.product(range(16), range(footer[13])):
            key = path, n, take(stream, "3h")
            values[key] = np.frombuffer(stream.read(8 * (footer[10] + 1)), ">c8").astype(complex)
    assert not stream.read()
    return footer, values


def read_vertices(file):
    """The file's document, and {(path, n): matrix} in its order."""
    about, *records = contents(file)
    values = {}
    for record, data in zip(records[0::3], records[1::3]):
        path, n = re.fullmatch(r"<Vertex>(?:<linkDirs/>|<linkDirs>(\d+)</linkDirs>)<gamma>(\d+)</gamma></Vertex>", record).groups()
        values[tuple(map(int, path or "")), int(n)] = matrices(data)
    return ElementTree.fromstring(about), values


# --- The same in numpy ---


def sphere(mom2_max, offset=(0, 0, 0)):
    return [(x + offset[0], y + offset[1], z + offset[2]) for z, y, x in itertools.product(range(-2, 3), repeat=3)
            if x * x + y * y + z * z <= mom2_max]


def paths(u, F, links_max, path=()):
    yield path, F
    for code in range(8 if len(path) < links_max else 0):
        if not path or abs(code - path[-1]) != 4:
            yield from paths(u, (behind if code < 4 else ahead)(u, F, code % 4), links_max, path + (code,))


def densities(B, F, g):
    return np.einsum("nij,...ji->n...", G, F @ G[g] @ adj(B), optimize=True)


def expected_blocks(u, B, F, g, links_max, momenta, origin, j_decay=3):
    return {(path, n, q): slice_sums(density, q, origin, j_decay) for path, carried in paths(u, F, links_max)
            for n, density in enumerate(densities(B, carried, g)) for q in momenta}


def dirac(value):
    """value(path, n) is linear in Gamma(n) F_path: the same of the Wilson operator times F."""
    hops = sum(value((mu,), 0) + value((mu,), 1 << mu) + value((mu + 4,), 0) - value((mu + 4,), 1 << mu) for mu in range(4))
    return (4 + MASS) * value((), 0) - hops / 2


class ThreePoint(ProgramTest):
    def fields(self):
        return [load(self, object_id) for object_id in (GAUGE, "F", "Q")]

    def assertSameTable(self, found, expected, tolerance):
        self.assertEqual(list(found), list(expected))
        for key in found:
            self.assertClose(found[key], expected[key], tolerance)

    def test_form_factors_are_their_formulas(self):
        for j_decay, param, geom in (3, {}, GRID), (1, {"version": 7, "j_decay": 1}, None):
            run = self.kestrel(chain(j_decay=j_decay), bar3ptfn((1, 6), **param), bar3ptfn((), file="empty"), geom=geom, **FRAME)
            u, S, Q = self.fields()
            A, t0 = G[15] @ Q @ G[15], SITE[j_decay]
            head, entries = read_form_factors(self.folder / "form")
            self.assertEqual(head, (11, 1, j_decay, 4, *L, 4))
            for g, (about, currents) in zip((1, 6), entries, strict=True):
                self.assertEqual(about, (b"a0-rho_x_1\n", t0, T_SINK if j_decay == 3 else 0, 3, *P, g, 1, 16))
                self.assertEqual(list(currents), list(itertools.product(range(16), sphere(1, P))))
                local = densities(A, S, g)
                up, down = zip(*[(densities(ahead(u, A, mu), S, g), densities(A, ahead(u, S, mu), g)) for mu in range(4)])
                for (n, q), (found, split) in currents.items():
                    project = lambda density: np.roll(slice_sums(density, q, SITE, j_decay), -t0)
                    self.assertClose(found, project(local[n]), 1e-11)
                    if (mu := SPLIT.get(n)) is None:
                        self.assertEqual(split.size, 0)
                    else:
                        self.assertClose(split, project(up[mu][0] + up[mu][n] - down[mu][0] + down[mu][n]) / 2, 1e-11)
            self.assertEqual(read_form_factors(self.folder / "empty")[1], [])
            self.assertEqual([(e.tag, e.text) for e in run[7].find("Input/Param")], [("version", "6"), ("mom2_max", "1")])
            self.assertClose(numbers(run[7], "Forward_prop_correlator"), slice_norms(S, j_decay))
            self.assertClose(numbers(run[7], ".//Sequential_source/elem[2]/Backward_prop_correlator"), slice_norms(Q))

    def test_point_split_current_is_conserved_but_at_source_and_sink(self):
        self.kestrel(chain(boundary=(1, 1, 1, 1)), bar3ptfn(mom2_max=3), **FRAME)
        (_, currents), = read_form_factors(self.folder / "form")[1]
        _, F, _ = self.fields()
        meson = tr(G[15] @ adj(F) @ G[15] @ G[1] @ F @ G[1])
        for q in sphere(3, P):
            J = [currents[1 << mu, q][1] for mu in range(4)]
            divergence = J[3] - np.roll(J[3], 1) + sum((1 - np.exp(2j * np.pi * q[j] / L[j])) * J[j] for j in range(3))
            contact = np.zeros(L[3], complex)
            contact[0] = slice_sums(meson, P, SITE)[T_SINK]
            contact[T_SINK - SITE[3]] = -slice_sums(meson, np.add(P, q), SITE)[T_SINK]
            self.assertClose(divergence, contact, 1e-7)

    def test_blocks_are_their_formulas(self):
        formats = {"G5_B": (15, 0), "B_G5": (0, 15), "G5_B_G5": (15, 15), "g5_b": (0, 0), "B": (0, 0), "": (0, 0)}
        entries = [backward(f"f{k}", BkwdPropG5Format=text, Flavor="UDSCBT"[k], GammaInsertion=3 * k)
                   for k, text in enumerate(formats)]
        run = self.run_on_grids(chain(), blocks(backward(), links_max=2, mom2_max=1, use_sink_offset=True),
                                blocks(*entries, links_max=0), blocks(backward("long"), links_max=3), grids=[GRID], **FRAME)
        u, F, Q = self.fields()
        expected = expected_blocks(u, G[15] @ Q @ G[15], F, 1, 2, sphere(1, P), SITE)
        for q in sphere(1, P):
            footer, found = read_blocks(self.folder, "bb", q)
            self.assertEqual(footer, [0, 0, b"a0-rho_x_1".ljust(64, b"\0"), 1, *L, 3, 0, 5, 2, 65, 1, *P])
            self.assertSameTable(found, {key: v for key, v in expected.items() if key[2] == q}, 1e-7)
        self.assertEqual(read_blocks(self.folder, "long", (0, 0, 0))[0][11:], [3, 457, 1, *P])

        for k, (left, right) in enumerate(formats.values()):
            B, out = G[left] @ Q @ G[right], run[8].findall("SequentialSource/elem")[k]
            footer, found = read_blocks(self.folder, f"f{k}", (0, 0, 0))
            expected = expected_blocks(u, B, F, 3 * k, 0, sphere(0), SITE)
            self.assertEqual((footer[0], footer[3]), (k, 3 * k))
            self.assertSameTable(found, expected, 1e-7)
            self.assertClose(number(out, "LoopBackTest/source_value"), tr(adj(B[SITE]) @ G[3 * k]))
            self.assertClose(numbers(out, "BackwardProp/BkwdPropCheck"), slice_norms(Q))
            for n in 0, 8, 15:
                self.assertClose(numbers(out, f"DiagnosticTest/formFactor_G{n}"), expected[(), n, (0, 0, 0)])

    def test_the_footer_counts_paths_modulo_65536(self):
        entry = noisy({"version": 2, "links_max": 6, "mom2_max": 0}, BBFileNamePattern="many")
        self.kestrel(point_source("source"), propagator("source", "F"), entry, nrow=(2, 2, 2, 2))
        by_length = [1] + [8 * 7**n for n in range(6)]
        data = (self.folder / "many").read_bytes()
        self.assertEqual(len(data), 104 + sum(count * (2 + 2 * n + 16 * (6 + 8 * 2)) for n, count in enumerate(by_length)))
        self.assertEqual(struct.unpack(">3H", data[-20:-14]), (6, 156865 % 65536, 1))

    def test_blocks_in_time_and_in_classes_of_momenta(self):
        modes = {(False, False): lambda t: t, (False, True): lambda t: t - 2, (True, True): lambda t: 2 - t,
                 (True, False): lambda t: 4 - t}
        for site, j_decay, geom in ((0, 0, 0, 2), 3, None), ((0, 2, 0, 0), 1, GRID):
            self.kestrel(chain(site, j_decay), *[blocks(backward(f"{r}{t}"), time_reverse=r, translate=t, canonical=True,
                                                       mom2_max=1) for r, t in modes], geom=geom, **FRAME)
            u, F, Q = self.fields()
            moving = [q for q in sphere(1) if any(q)]
            plain = expected_blocks(u, G[15] @ Q @ G[15], F, 1, 1, moving, site, j_decay)
            for (reverse, translate), position in modes.items():
                slices = np.argsort(position(np.arange(L[j_decay])) % L[j_decay])
                codes = {3: 7, 7: 3} if reverse else {}
                expected = {(tuple(codes.get(c, c) for c in path), n, q): v[slices] * (-1 if reverse and n < 8 else 1)
                            for (path, n, q), v in plain.items()}
                footer, found = read_blocks(self.folder, f"{reverse}{translate}", (1, 0, 0))
                self.assertEqual(footer[8:14], [j_decay, 0, L[j_decay] - 1, 1, 9, 6])
                self.assertSameTable(found, expected, 1e-7)

    def test_one_link_obeys_the_dirac_equation_and_gives_the_form_factors(self):
        self.kestrel(chain(), blocks(backward(), FermState=ANTIPERIODIC, translate=True), vertices(FermState=ANTIPERIODIC),
                     blocks(backward("raw"), translate=True), bar3ptfn(mom2_max=2), geom=GRID, **FRAME)
        _, F, Q = self.fields()
        rest = (0, 0, 0)
        found, V = read_blocks(self.folder, "bb", rest)[1], read_vertices(self.folder / "vertices")[1]
        contact = tr(G[15] @ adj(Q[SITE]) @ G[15] @ G[1]) * (np.arange(L[3]) == 0)
        self.assertClose(dirac(lambda path, n: found[path, n, rest]), contact, 1e-5)
        self.assertClose(dirac(lambda path, n: V[path, n]), G[15] @ adj(F[SITE]) @ G[15], 1e-9)

        raw, ((_, currents),) = read_blocks(self.folder, "raw", rest)[1], read_form_factors(self.folder / "form")[1]
        for n, mu in SPLIT.items():
            up, down = raw[(mu,), 0, rest] + raw[(mu,), n, rest], raw[(mu + 4,), 0, rest] - raw[(mu + 4,), n, rest]
            self.assertClose(currents[n, rest][0], raw[(), n, rest], 1e-6)
            self.assertClose(currents[n, rest][1], (np.roll(up, -(mu == 3)) - down) / 2, 1e-5)

    def test_noisy_blocks_are_their_formulas(self):
        noise = source("source", version=1, SourceType="RAND_Z2_WALL_SOURCE", j_decay=3, t_source=2,
                       ran_seed={"Seed": elems((5, 0, 0, 0))})
        param = {"version": 5, "use_sink_offset": True, "canonical": True, "time_reverse": True, "links_max": 1, "mom2_max": 1}
        run = self.run_on_grids(noise, propagator("source", "F"), save(GAUGE), save("F"), save("source"), noisy(param),
                                grids=[GRID], **FRAME)
        u, F, B = (load(self, object_id) for object_id in (GAUGE, "F", "source"))
        plain = expected_blocks(u, B, F, 6, 1, [q for q in sphere(1) if any(q)], (0, 0, 0, 0))
        expected = {(tuple({3: 7, 7: 3}.get(c, c) for c in path), n, q): np.roll(v[::-1], 1) * (-1 if n < 8 else 1)
                    for (path, n, q), v in plain.items()}
        footer, found = read_blocks(self.folder, "bb", (1, 0, 0))
        self.assertEqual(footer, [2, 0, b"RAND_Z2_WALL_SOURCE".ljust(64, b"\0"), 6, *L, 3, 0, 5, 1, 9, 6, 0, 0, 0])
        self.assertSameTable(found, expected, 1e-7)
        self.assertEqual(tags(run[5].find("Input/Param")), "version links_max mom2_max canonical time_reverse FermState".split())
        self.assertEqual(tags(run[5].find("NoisySource")), "NoisySrcId NoisySrcXML NoisySrcRecordXML NoisySrcCheck".split())
        self.assertIn("= F\n\n  Noisy Source                        = source\n  Gamma Insertion  ", (self.folder / "log").read_text())

    def test_vertices_are_their_formulas(self):
        run = self.run_on_grids(chain(), vertices(links_max=2), {**vertices("local", links_max=0), "xml_file": "npr.xml"},
                                grids=[GRID], **FRAME)
        u, F, _ = self.fields()
        B = G[15] @ adj(F) @ G[15]
        BG = [(B @ gamma).transpose(4, 0, 1, 2, 3, 5).reshape(12, -1) for gamma in G]
        about, found = read_vertices(self.folder / "vertices")
        self.assertSameTable(found, {(path, n): BG[n] @ carried.reshape(-1, 12) for path, carried in paths(u, F, 2)
                                     for n in range(16)}, 1e-12)
        self.assertEqual(tags(about), ["Param", "ForwardProp", "PropSource", "Config"])
        self.assertEqual(len(read_vertices(self.folder / "local")[1]), 16)
        self.assertEqual(tags(run[7]), "update_no ProgramInfo Output_version Input Config_info Observables ForwardProp".split())
        self.assertEqual(run[7].findtext("Input/Param/FermState/Name"), "PERIODIC_FERM_STATE")
        self.assertClose(numbers(ElementTree.parse(self.folder / "npr.xml").getroot(), "ForwardProp/PropCheck"), slice_norms(F))
        self.assertIn("BkwdFrwd: LinkDirs = 7 2  gamma = 15\n", run.console)

    def test_files_are_the_same_on_one_and_four_processes(self):
        def files(geom):
            self.kestrel(chain(), bar3ptfn(), blocks(backward(), links_max=2, mom2_max=1), vertices(links_max=2),
                         noisy({"version": 2, "links_max": 2, "mom2_max": 0}, BBFileNamePattern="loop+0+0+0"), geom=geom, **FRAME)
            (_, currents), = read_form_factors(self.folder / "form")[1]
            return [{key: np.concatenate(pair) for key, pair in currents.items()}, read_vertices(self.folder / "vertices")[1],
                    read_blocks(self.folder, "loop", (0, 0, 0))[1], *[read_blocks(self.folder, "bb", q)[1] for q in sphere(1)]]

        for one, four in zip(files(None), files(GRID_IN_TIME)):
            self.assertEqual(list(one), list(four))
            self.assertClose(np.concatenate([*four.values()]), np.concatenate([*one.values()]), 2e-7)

    def test_old_versions_and_the_log(self):
        old = lambda version, **param: {"version": version, "links_max": 0, "mom2_max": 0, **param}
        with_param = lambda param: {**blocks(), "Param": param}
        run = self.kestrel(chain(RsdCG=1e-2), with_param(old(1, canonical=True)), with_param(old(2, use_sink_offset=True)),
                           with_param(old(3, use_sink_offset=True, canonical=True, FermState=ANTIPERIODIC)),
                           with_param(old(4, use_sink_offset=True, canonical=False, translate=True, FermState=ANTIPERIODIC)),
                           noisy(old(2), BBFileNamePattern="two"),
                           noisy(old(3, canonical=True), BBFileNamePattern="three"),
                           blocks(backward("again"), backward("again")), blocks(backward(), translate=True), **FRAME)
        echo = lambda i: " ".join("".join(run[i].find("Input/Param").itertext()).split()[:7])
        self.assertEqual([echo(i) for i in range(7, 13)],
                         ["5 0 0 false false false PERIODIC_FERM_STATE"] * 2 +
                         ["5 0 0 true false false PERIODIC_FERM_STATE", "5 0 0 false false false SIMPLE_FERM_STATE",
                          "5 0 0 false false PERIODIC_FERM_STATE", "5 0 0 true false PERIODIC_FERM_STATE"])
        log = re.sub(r"(?m)^(CVS\w+|average.*|.*check) = .+$", r"\1 = ...", (self.folder / "log").read_text())
        self.assertEqual(log, LOG)

    def test_one_pattern_for_many_files_around_two_sinks(self):
        sinks = (0, 0, 1), (0, 1, 0)
        sequential = [[seqsource("a0-rho_x_1", "F", f"s{i}", sink_mom=p), propagator(f"s{i}", f"Q{i}", invert=inverter(1e-2))]
                      for i, p in enumerate(sinks)]
        around = [blocks(backward(BkwdPropId=f"Q{i}"), use_sink_offset=True, links_max=0) for i in range(2)]
        few_files = {"preexec_fn": lambda: resource.setrlimit(resource.RLIMIT_NOFILE, (80, 1000))}
        self.kestrel(chain(RsdCG=1e-2)[:2], *sequential, around,
                     blocks(backward("many", BkwdPropId="Q0"), links_max=0, mom2_max=8), popen=few_files, **FRAME)
        for name, momenta in ("bb", sinks), ("many", sphere(8)):
            self.assertEqual(len(list(self.folder.glob(name + "*"))), len(momenta))
            for p in momenta:
                read_blocks(self.folder, name, p)

    def test_refusals(self):
        base = chain(RsdCG=1e-2)[:4]
        self.kestrel(chain(RsdCG=1e-2), save("source"), **FRAME)
        outside = altered(self, "F", ">1 3 2 1<", ">1 3 4 1<")
        no_axis = lambda object_id: altered(self, object_id, "<j_decay>3", "<j_decay>4")
        short_momentum = altered(self, "Q", ">1 0 -1<", ">1 0   <")
        self.refuses([
            ("BuildingBlocks: error writing file /dev/full", base + [blocks(backward(BBFileNamePattern="/dev/full"))]),
            ("BAR3PTFN: error writing file /dev/full", base + [bar3ptfn(file="/dev/full")]),
            ("file /dev/full", base + [vertices("/dev/full")]),
            ("BUILDING_BLOCKS: error writing file /dev/full", base + [blocks(log="/dev/full")]),
            ("OutFileName and BBFileNamePattern are both bb+0+0-1", base + [blocks(backward(), log="bb+0+0-1", mom2_max=1)]),
            ("OutFileName and BBFileNamePattern are both bb+0+0+0", [noisy({"version": 4, "use_sink_offset": True, "canonical": False, "links_max": 0, "mom2_max": 0}, OutFileName="bb+0+0+0")]),
            ("BBFileNamePattern and xml_file are both bb+0+0+0", [{**blocks(backward("aa"), backward()), "xml_file": "bb+0+0+0"}]),
            ("OutFileName and xml_file are both log", [{**blocks(), "xml_file": "log"}]),
            ("file_name and xml_file are both vertices", [{**vertices(), "xml_file": "vertices"}]),
            ("Input parameter version 8 unsupported.", [bar3ptfn(version=8)]),
            ("j_decay should be a direction from 0 to 3 but is 4", [bar3ptfn(version=7, j_decay=4)]),
            ("gamma_insertion should be from 0 to 15 but is -1", [bar3ptfn([-1])]),
            ("t_source should be from 0 to 3 but is 5", chain((0, 0, 0, 5), RsdCG=1e-2)[:4] + [bar3ptfn(version=7, j_decay=0)]),
            ("BAR3PTFN: error message: t_srce[2] should be", [outside, bar3ptfn(prop_id="altered")]),
            ("BAR3PTFN: map call failed: ", base + [bar3ptfn(seqprop_id="F")]),
            ("BAR3PTFN: map call failed: sink_mom should", base + [short_momentum, bar3ptfn(seqprop_id="altered")]),
            ("NPR_VERTEX: input parameter version 2 unsupported.", [vertices(version=2)]),
            ("links_max should be from 0 to 65535 but is -1", [vertices(links_max=-1)]),
            ("NPR_VERTEX: map call failed: Factory error", [vertices(FermState={"Name": "NO"})]),
            ("NPR_VERTEX: forward prop: error message: ", base + [vertices(prop_id="Q")]),
            ("BUILDING_BLOCKS: input parameter version 6 unsupported.", [blocks(version=6)]),
            ("InlineBuildingBlocksParams: Caught Exception reading XML: ", [blocks(version=2, use_sink_offset=None)]),
            ("links_max should be from 0 to 65535 but is 65536", [blocks(links_max=65536)]),
            ("mom2_max should not be negative but is -1", [blocks(mom2_max=-1)]),
            ("in this order: bb%s", [blocks(backward(BBFileNamePattern="bb%s"))]),
            ("BBFileNamePattern twice%c%d gives two momenta the name twice+0",
             base + [blocks(backward(BBFileNamePattern="twice%c%d"), mom2_max=1)]),
            ("InlineBuildingBlocks: Gamma insertion out of bounds: 16", base + [blocks(backward(GammaInsertion=16))]),
            ("BUILDING_BLOCKS: invalid flavor tag = UD, should be one of U,D,S,C,T,B", base + [blocks(backward(Flavor="UD"))]),
            ("SftMom: averaging not allowed with non-zero offset", base + [blocks(backward(), canonical=True)]),
            ("BUILDING_BLOCKS: forward prop: error message: t_srce[2] should be", [outside, blocks(forward="altered")]),
            ("j_decay should be a direction", [no_axis("F"), blocks(forward="altered")]),
            ("backward prop: error message: sink_mom should", base + [short_momentum, blocks(backward(BkwdPropId="altered"))]),
            ("NOISY_BUILDING_BLOCKS: noisy source: error message: No appropriate header found", base + [noisy(NoisySrcId="F")]),
            ("j_decay should be a direction", base + [no_axis("source"), noisy(NoisySrcId="altered")]),
            ("InlineNoisyBuildingBlocks: Gamma insertion out of bounds: -1", base + [noisy(GammaInsertion=-1)]),
            ("in this order: %n", [noisy(BBFileNamePattern="%n")]),
        ], on_four=5, **FRAME)
        self.assertEqual(list(self.folder.glob("twice*")), [])

    def test_blocks_that_single_precision_does_not_hold(self):
        smearing = {"wvf_kind": "GAUGE_INV_GAUSSIAN", "wvf_param": 12, "wvfIntPar": 20, "no_smear_dir": 3}
        shell = source("source", version=2, SourceType="SHELL_SOURCE", j_decay=3, t_srce=SITE, SmearingParam=smearing)
        for processes in 1, 4:
            run = self.start(shell, chain(RsdCG=1e-2)[1:4], blocks(backward(), mom2_max=1), processes=processes, **FRAME)
            self.assertRefused(run, "A number is too large for single precision in file bb")
            self.assertEqual(run.errors.count("too large"), 1)

    def test_no_file_is_the_output_of_the_run(self):
        for element, entry in {"bar3ptfn_file": bar3ptfn(file="out"), "file_name": vertices("out"), "OutFileName": blocks(log="out"),
                               "BBFileNamePattern": noisy(BBFileNamePattern="out")}.items():
            self.assertRefused(self.start(entry, arguments=("-o", "out"), **FRAME), element + " out is the run's output file")
        moving = self.start(chain(RsdCG=1e-2)[:4], blocks(backward(), mom2_max=1), arguments=("-o", "bb+1+0+0"), **FRAME)
        self.assertRefused(moving, "BBFileNamePattern bb+1+0+0 is the run's output file")


LOG = """
  NX                                  = 4
  NY                                  = 4
  NZ                                  = 4
  NT                                  = 6
  Forward Propagator                  = F

  Backward Propagator                 = Q
  Backward Propagator Gamma5 Format   = G5_B_G5
  Gamma Insertion                     = 1
  Flavor                              = U
  Building Blocks                     = bb%c%d%c%d%c%d

  Maximum Number of Links             = 1
  Maximum Spatial Momentum Squared    = 0
  Filename Canonicalization           = 0
  Time reverse building blocks        = 0
  Translate building blocks           = 1
  Text Output File Name               = log

CVSBuildingBlocks_hh = ...
CVSBuildingBlocks_cc = ...
CVSBuildingBlocks_hh = ...

Attempt to initialize the gauge field
basic gauge field observables
average plaquette            = ...
average space-like plaquette = ...
average time-like plaquette  = ...
average link trace           = ...
parsing forward propagator F ...\x20
forward propagator check = ...
finished parsing forward propagator F
Loop = 0
parsing backward u propagator Q ...\x20
backward u propagator check = ...
finished reading backward u propagator Q ...\x20
calculating building blocks
finished calculating building blocks for loop = 0

FINISHED

"""

main()
