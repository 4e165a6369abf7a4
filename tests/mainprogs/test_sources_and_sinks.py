"""Smeared links, every kind of source and sink, and the measurements on fermions, sums and files of propagators."""
import re

from object_files import contents, record_file
from object_steps import rewrite
from program import *

NROW = (4, 4, 4, 4)
APE = {"LinkSmearingType": "APE_SMEAR", "link_smear_num": 2, "link_smear_fact": 2.5, "no_smear_dir": 3}
HYP = {"LinkSmearingType": "HYP_SMEAR", "version": 2, "alpha1": 0.75, "alpha2": 0.6, "alpha3": 0.3}
STOUT = {**APE, "LinkSmearingType": "STOUT_SMEAR", "link_smear_fact": 0.1}
GAUSS = {"wvf_kind": "GAUGE_INV_GAUSSIAN", "wvf_param": 1.0, "wvfIntPar": 5, "no_smear_dir": 3}
SLICE = {"version": 1, "j_decay": 3, "t_source": 1}
DERIVATIVES = re.findall(r"`(\w+-DERIV)`", (ROOT / "docs/smearing.md").read_text())


def link_smear(new_id, param, **changes):
    return measurement("LINK_SMEAR", {**param, **changes}, linksmear_id=new_id)


def shell(source_id, **group):
    group = {"version": 2, "j_decay": 3, "t_srce": (1, 2, 3, 1), "SmearingParam": GAUSS, **group}
    return source(source_id, SourceType="SHELL_SOURCE", **group)


def on_slice(source_id, kind, **group):
    return source(source_id, SourceType=kind, **{**SLICE, **group})


def noise(source_id, **group):
    group = {"ran_seed": {"Seed": elems((5, 6, 7, 8))}, "N": 4, "spatial_mask_size": (1, 1, 1),
             "spatial_mask": elems([(0, 0, 0)]), "color_mask": (0, 1, 2), "spin_mask": (0, 1, 2, 3), **group}
    return {**on_slice(source_id, "RAND_DILUTE_ZN_SOURCE", **group), "Name": "MAKE_SOURCE_FERM"}


def solve_fermion(source_id, prop_id, *arguments, **entry):
    return {**propagator(source_id, prop_id, *arguments), "Name": "PROPAGATOR_FERM", **entry}


def displacement(kind, **elements):
    return {"version": 1, "DisplacementType": kind, **elements}


def add(a, propA, b, propB, result):
    return {"Name": "QPROPADD", "NamedObject": dict(factorA=a, propA=propA, factorB=b, propB=propB, propApB=result)}


def load(name):
    return {"Name": "IBIS_READ_NAMED_OBJECT", "NamedObject": {"object_id": name, "object_type": "LatticeFermion"},
            "File": {"file_name": name}}


def norms(group):
    return numbers(group, "Source_correlator/source_corr")


class SourcesAndSinks(ProgramTest):
    def stored(self, name, *shape):
        """The documents of the file and of the record, and the field [site, ...]."""
        file_xml, record_xml, data, _ = contents(self.folder / name)
        return file_xml, record_xml, np.frombuffer(data, ">c16").reshape(-1, *shape)

    def test_smeared_links_are_smoother_and_can_be_used(self):
        kinds = [APE, HYP, STOUT, {"LinkSmearingType": "NONE"}]
        on_fat = shell("on_fat")
        on_fat["NamedObject"]["gauge_id"] = "fat0"
        run = self.run_on_grids([link_smear(f"fat{i}", kind) for i, kind in enumerate(kinds)], on_fat,
                                shell("own", LinkSmearing=APE), shell("thin"), nrow=NROW, grids=[(2, 1, 1, 2)])
        self.assertEqual(tags(run[0]), "update_no Input Config_info Output_version Observables Link_observables".split())
        gain = [number(run[i], "Link_observables/s_plaq") - number(run[i], "Observables/s_plaq") for i in range(4)]
        self.assertTrue(min(gain[:3]) > 0 == gain[3], gain)
        self.assertClose(norms(run[4]), norms(run[5]), 1e-15)
        self.assertNotEqual(norms(run[5])[1], norms(run[6])[1])
        self.assertEqual(list(norms(run[6]) > 0), [False, True, False, False])
        self.assertIn("Shell source\nLink smearing type = APE_SMEAR\nAPE Smear gauge field\nGauge field APE-smeared!\n"
                      "Quark smearing type = GAUGE_INV_GAUSSIAN\nDisplacement type = NONE\ncolor = 0\n", run.console)

    def test_every_source_and_every_displacement_of_the_manual(self):
        self.assertEqual(len(set(DERIVATIVES)), 32)
        moves = [displacement(kind, deriv_dir=1, deriv_length=1) for kind in sorted(set(DERIVATIVES))]
        moves += [displacement("GAMMA_INSERTION", gamma=5)]
        run = self.run_on_grids(
            on_slice("wall", "WALL_SOURCE"), on_slice("z2", "RAND_Z2_WALL_SOURCE"),
            on_slice("line", "PARTIAL_WALL_SOURCE", FixedDirs=[{"dir": 0, "coord": 3}, {"dir": 2, "coord": 2}]),
            on_slice("wave", "MOMENTUM_VOLUME_SOURCE", t_dir=3, mom=(0, -1, 0, 1)), noise("zN", spin_mask=[2]),
            [shell(f"moved{i}", Displacement=move) for i, move in enumerate(moves)], nrow=NROW, grids=[(1, 2, 2, 1)])
        expected = [(0, 768, 0, 0), (0, 768, 0, 0), (48, 48, 48, 48), (128, 0, 128, 0), (0, 192, 0, 0)]
        for i, norm in enumerate(expected):
            self.assertClose(norms(run[i]), norm, 1e-13)
        for i in range(len(moves)):
            self.assertGreater(norms(run[5 + i])[1], 1e-6)

    def test_smearing_either_end_gives_the_same_pion(self):
        """On the unit field a convolution moves from one end of the quark line to the other."""
        run = self.run_on_grids(
            shell("shell"), propagator("shell", "from_shell"), sink("from_shell", "SP"), hadron_spectrum("SP", "SP"),
            point_source("point", (1, 2, 3, 1)), propagator("point", "from_point"),
            sink("from_point", "PS", SinkType="SHELL_SINK", SmearingParam=GAUSS), hadron_spectrum("PS", "PS"),
            sink("from_point", "adjoint", SinkType="SHELL_SOURCE", SmearingParam=GAUSS),
            sink("from_point", "same", SinkType="POINT_SOURCE"), nrow=NROW, cfg_type="UNIT")
        smeared = [numbers(run[i], "SinkSmearedProp_correlator/sink_smeared_prop_corr") for i in (2, 6, 8, 9)]
        self.assertClose(smeared[0], smeared[1])
        self.assertClose(smeared[2], smeared[1], 1e-15)
        self.assertClose(smeared[3], numbers(run[5], "Prop_correlator/prop_corr"), 1e-15)
        pion = ".//{}_Wilson_Mesons/elem[16]/momenta/elem/mesprop"
        self.assertClose(numbers(run[3], pion.format("Shell_Point")), numbers(run[7], pion.format("Point_Shell")))
        self.assertIn("Shell sink\nQuark smearing type = GAUGE_INV_GAUSSIAN\nDisplacement type = NONE\n", run.console)

    def test_a_wall_stands_at_the_origin_of_its_slice(self):
        def spectrum(name, **site):
            return [on_slice(name, "WALL_SOURCE", **site), propagator(name, name + "p"), sink(name + "p", name + "s"),
                    hadron_spectrum(name + "s", name + "s", mom2_max=1)]
        run = self.kestrel(spectrum("a"), spectrum("b", t_srce=(0, 0, 0, 1)), spectrum("c", t_srce=(1, 0, 0, 1)), nrow=NROW)
        a, b, c = ([numbers(m) for m in run[i].findall(".//Wall_Point_Wilson_Mesons//mesprop")] for i in (3, 7, 11))
        self.assertClose(a, b, 1e-15)
        self.assertGreater(np.abs(np.array(a) - c).max(), 1e-6)

    def test_a_fermion_is_solved_as_a_column_of_a_propagator(self):
        """Z(1) noise of one colour and spin is a column of the wall."""
        run = self.run_on_grids(
            noise("eta", N=1, color_mask=[2], spin_mask=[1]), solve_fermion("eta", "psi", StateInfo={"kept": 7}),
            on_slice("wall", "WALL_SOURCE"), propagator("wall", "prop"), save("prop"),
            save("eta", "LatticeFermion"), save("psi", "LatticeFermion"), nrow=NROW)
        _, record, psi = self.stored("psi", 4, 3)
        self.assertClose(psi, self.stored("prop", 4, 4, 3, 3)[2][:, :, 1, :, 2])
        self.assertEqual(tags(ElementTree.fromstring(record)), "ForwardProp StateInfo PropSource RNG Config_info".split())
        self.assertIn("<StateInfo><kept>7</kept></StateInfo>", record)
        self.assertEqual(tags(ElementTree.fromstring(self.stored("eta", 4, 3)[1])), ["PropSource", "RNG", "Config_info"])
        self.assertEqual(tags(run[1])[-3:], ["Source_correlator", "Relaxation_Iterations", "Prop_correlator"])

    def test_a_fermion_keeps_the_record_of_a_sequential_source(self):
        eta = np.random.default_rng(2).normal(size=(256, 4, 6)).view(complex)
        for name, root in ("seq", "SequentialSource"), ("plain", "MakeSource"), ("bare", "Other"):
            (self.folder / name).write_bytes(record_file(NROW, "<f/>", (f"<{root}><a>1</a><b>2</b></{root}>", eta)))
        self.kestrel(*([load(name), solve_fermion(name, name + "p", StateInfo={"kept": 7}),
                        save(name + "p", "LatticeFermion")] for name in ("seq", "plain")), nrow=NROW)
        _, record, psi = self.stored("seqp", 4, 3)
        root = ElementTree.fromstring(record)
        self.assertEqual((root.tag, tags(root)), ("SequentialProp", ["SeqProp", "a", "b"]))
        self.assertClose(psi, self.stored("plainp", 4, 3)[2], 1e-15)
        self.assertRefused(self.start(load("bare"), solve_fermion("bare", "p"), nrow=NROW),
                           "PROPAGATOR_FERM: error extracting source_header: No appropriate header found")

    def test_a_sum_has_the_documents_of_its_first_term(self):
        self.run_on_grids(shell("a"), on_slice("b", "RAND_Z2_WALL_SOURCE"), add(0.5, "a", -3, "b", "sum"),
                          [save(name) for name in ("a", "b", "sum")], nrow=NROW)
        a, b, total = (self.stored(name, 144) for name in ("a", "b", "sum"))
        self.assertClose(total[2], 0.5 * a[2] - 3 * b[2], 1e-15)
        self.assertEqual(total[:2], a[:2])

    def test_a_file_is_rewritten_in_double_precision_even_in_its_place(self):
        field = np.random.default_rng(1).normal(size=(256, 4, 4, 3, 6)).astype(np.float32).view(np.complex64)
        documents = "<file><id>4</id></file>", "<record><how>byhand</how></record>"
        for processes in 1, 4:
            (self.folder / "prop").write_bytes(record_file(NROW, documents[0], (documents[1], field)))
            run = self.kestrel(rewrite("prop", "parts", "MULTIFILE"), rewrite("parts", "prop"), rewrite("prop", "prop"),
                               nrow=NROW, processes=processes)
            *texts, data = self.stored("prop", 4, 4, 3, 3)
            self.assertEqual(tuple(texts), documents)
            self.assertTrue((data == field).all())
            self.assertClose(numbers(run[0], "Prop_correlator/prop_corr"), (abs(data) ** 2).reshape(4, -1).sum(1), 1e-13)
            self.assertEqual(run[2].findtext("Plover_propagator/Record_xml/record/how"), "byhand")
        self.assertRefused(self.start(rewrite("prop", "/dev/full"), nrow=NROW), "/dev/full")
        self.assertRefused(self.start(rewrite("prop", "out"), arguments=["-o", "out"], nrow=NROW), "prop_out_file")

    def test_a_taken_id_is_found_after_the_solve_of_a_fermion(self):
        run = self.start(noise("eta"), solve_fermion("eta", "eta"), nrow=NROW)
        self.assertRefused(run, "PROPAGATOR_FERM: error extracting prop_header: NamedObjectMap::create : duplicate id")
        self.assertIn("Propagator computed", run.console)

    def test_a_bad_site_is_named_once(self):
        run = self.start(shell("s", t_srce=(0, 4, 0, 0)), processes=4, nrow=NROW)
        self.assertRefused(run, "inside the lattice, not 0 4 0 0")
        self.assertEqual(run.errors.count("inside the lattice"), 1)

    def test_refusals(self):
        def moved(kind, **elements):
            return [shell("s", Displacement=displacement(kind, **{"deriv_length": 1, **elements}))]

        def wave(**group):
            return [on_slice("s", "MOMENTUM_VOLUME_SOURCE", **{"t_dir": 4, "mom": (0, 0, 0, 0), **group})]

        self.refuses([
            ("Unitarity violated", [link_smear("u", STOUT, link_smear_fact=1e308)]),
            ("SHELL_SOURCE: Caught Exception smearing: GAUGE_INV_GAUSSIAN: the smeared field is not finite",
             [shell("s", SmearingParam={**GAUSS, "wvf_param": 1e100})]),
            ("the links are not finite after STOUT_SMEAR", [shell("s", LinkSmearing={**STOUT, "link_smear_fact": 1e308})]),
            ("the links are not finite after APE_SMEAR", [shell("s", LinkSmearing={**APE, "link_smear_fact": 1e308})]),
            ("the links are not finite after APE smearing", [measurement("FUZZED_WILSON_LOOP", dict(
                j_decay=3, tmax=1, n_smear=1, sm_fact=1e308, BlkMax=9, BlkAccu=1e-5))]),
            ("the links are not finite after stout smearing", [measurement("PLAQUETTE", {"version": 2, "GaugeState": dict(
                Name="STOUT_GAUGE_STATE", rho=1e308, n_smear=1, GaugeBC={"Name": "PERIODIC_GAUGEBC"})})]),
            ("SHELL_SOURCE: Caught Exception smearing: Factory error", [shell("s", SmearingParam={**GAUSS, "wvf_kind": ""})]),
            ("needs an N other than 0", [noise("s", N=0)]),
            ("inside the lattice, not 0 0 0", [shell("s", t_srce=(0, 0, 0), t_source=0)]),
            ("link smearing: no_smear_dir should be a direction from 0 to 3 but is -1",
             [link_smear("u", STOUT, no_smear_dir=-1)]),
            ("smear_dirs should have 4 flags but has 3", [link_smear("u", STOUT, version=3, smear_dirs=[True] * 3)]),
            ("Error in reading array smear_dirs", [link_smear("u", STOUT, version=3, smear_dirs="1 0 yes 1")]),
            ("STOUT_SMEAR: Input version 1 unsupported.", [link_smear("u", STOUT, version=1)]),
            ("Input parameter version 3 unsupported.", [link_smear("u", APE, version=3)]),
            ("Input parameter version 6 unsupported.", [link_smear("u", HYP, version=6)]),
            ("KESTREL: Caught Exception: NamedObjectMap::create : duplicate id", [link_smear(GAUGE, APE)]),
            ("Params: parameter version 4 unsupported.", [shell("s", version=4)]),
            ("SHELL_SOURCE: Caught Exception smearing: gamma should be from 0 to 15", moved("GAMMA_INSERTION", gamma=16)),
            ("displace: invalid direction: dir=4", moved("NABLA-DERIV", deriv_dir=4)),
            ("symTensor3d: indices out of bounds", moved("D-DERIV", deriv_dir=3)),
            ("ETensor3d: indices out of bounds", moved("A1xD_E-DERIV", deriv_dir=2)),
            ("ParamsDir: parameter version 2 unsupported.", moved("RHOxD_T1-DERIV", deriv_dir=2, version=2)),
            ("dimension out of bounds", [on_slice("s", "WALL_SOURCE", j_decay=4)]),
            ("dimension out of bounds", [on_slice("s", "RAND_Z2_WALL_SOURCE", j_decay=-1)]),
            ("dimension out of bounds", [noise("s", j_decay=4)]),
            ("invalid direction, dir=4", [on_slice("s", "PARTIAL_WALL_SOURCE", FixedDirs=[{"dir": 4, "coord": 0}])]),
            ("invalid coordinate, coord=4", [on_slice("s", "PARTIAL_WALL_SOURCE", FixedDirs=[{"dir": 3, "coord": 4}])]),
            ("t_dir should be a direction from 0 to 3 but is 4", wave()),
            ("wrong size of mom array: expected length=4", wave(mom=(1, 0, 0))),
            ("spatial mask size incorrect 1", [noise("s", spatial_mask_size=(1, 1))]),
            ("spatial mask incorrect 2", [noise("s", spatial_mask="")]),
            ("spatial mask incorrect 3", [noise("s", spatial_mask=elems([(0, 0)]))]),
            ("color mask incorrect 6", [noise("s", color_mask=[3])]),
            ("spin mask incorrect 7", [noise("s", spin_mask=[-1])]),
            ("spatial_mask_size should have no entry 0", [noise("s", spatial_mask_size=(1, 0, 1))]),
            ("A Seed has four limbs", [noise("s", ran_seed={"Seed": elems((1, 2, 3))})]),
            ("MAKE_SOURCE_FERM: Caught Exception creating source: Factory error",
             [{**point_source("s"), "Name": "MAKE_SOURCE_FERM"}]),
            ("PROPAGATOR_FERM: caught dynamic cast error", [point_source("s"), solve_fermion("s", "p")]),
            ("QPROPADD: caught dynamic cast error", [point_source("s"), add(1, "s", 1, GAUGE, "sum")]),
            ("QPROPADD: NamedObjectMap::create : duplicate id = s", [point_source("s"), add(1, "s", 1, "s", "s")]),
            ("Input parameter version 2 unsupported.", [rewrite("a", "b", version=2)]),
        ], on_four=3, nrow=NROW)


main()
