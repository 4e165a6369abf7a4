"""Objects of the store, to and from files that this script writes and reads by itself."""
import resource

from object_files import contents, data_of, record_file
from object_steps import FERMION, LINKS, PROP, keep, load, step
from program import *

import gauge_formats

NROW = (4, 2, 4, 8)
VOLUME = int(np.prod(NROW))
FILE_XML, RECORD_XML = "<label><id>7</id></label>", "<made><by>a&amp;b</by></made>"


def noise(*indices, seed=1):
    return np.random.default_rng(seed).normal(size=(VOLUME, *indices, 2)).view(complex)[..., 0]


FIELDS = {PROP: noise(4, 4, 3, 3), FERMION: noise(4, 3), LINKS: noise(4, 3, 3)}
MODES = [("<NumElem><n_vec>2</n_vec></NumElem>", [5.25]), (RECORD_XML, [0.1, -0.3]),
         ("<dummy_record_xml/>", noise(4, 3, seed=2)), ("<dummy_record_xml/>", noise(4, 3, seed=3))]
SU3 = gauge_formats.random_field(NROW)


def file_of(field, record_xml=RECORD_XML):
    return record_file(NROW, FILE_XML, (record_xml, field))


FILES = {**{kind: file_of(field) for kind, field in FIELDS.items()}, "EigenInfo": record_file(NROW, FILE_XML, *MODES)}


class ObjectTest(ProgramTest):
    """The folder has a record file of each type, under the type's name."""

    def setUp(self):
        super().setUp()
        for name, data in FILES.items():
            self.put(name, data)

    def start(self, *measurements, **options):
        return super().start(*measurements, **{"nrow": NROW, **options})

    def put(self, name, data):
        (self.folder / name).write_bytes(data)
        return name

    def get(self, name):
        return (self.folder / name).read_bytes()

    def assertHolds(self, name, expected):
        self.assertTrue(contents(self.get(name)) == contents(expected), name)


class RecordFiles(ObjectTest):
    def test_every_type_and_volume_format_keeps_every_bit(self):
        cases = [(kind, volfmt, kind + volfmt) for kind in FILES for volfmt in ("SINGLEFILE", "MULTIFILE", "PARTFILE")]
        for _, _, file in cases:
            self.put(file, FILES[FERMION][:-8])  # an old file of the name does not hide new volumes
        steps = [[load("x", kind, kind), keep("x", kind, file, volfmt, "IBIS_WRITE_ERASE"), load("x", kind, file),
                  keep("x", kind, file + ".again"), step("ERASE", "x")] for kind, volfmt, file in cases]
        run = self.kestrel(*steps, geom=(2, 1, 1, 2))
        self.assertIn("Read 2Evals \nEval[0] = 0.1\nEval[1] = -0.3\n", run.console)
        self.assertTrue((self.folder / f"{PROP}MULTIFILE.vol0003").exists())
        for kind, _, file in cases:
            self.assertHolds(file + ".again", FILES[kind])

        for processes in 1, 2, 8:
            self.kestrel(*([load(kind, kind, kind + "SINGLEFILE"), keep(kind, kind, f"{kind}{processes}")]
                           for kind in FILES), processes=processes)
            for kind in FILES:
                self.assertHolds(f"{kind}{processes}", FILES[kind])

    def test_single_precision_is_the_nearest_float(self):
        for kind in PROP, LINKS:
            self.kestrel(load("x", kind + "D", kind), keep("x", kind + "F", "single"), keep("x", kind + "D", "untouched"),
                         load("y", kind + "F", kind), keep("y", kind, "rounded"),
                         load("z", kind, "single"), keep("z", kind, "widened"))
            single = FIELDS[kind].astype(np.complex64)
            self.assertHolds("single", file_of(single))
            self.assertHolds("untouched", FILES[kind])
            self.assertHolds("rounded", file_of(single.astype(complex)))
            self.assertHolds("widened", file_of(single.astype(complex)))

    def test_counts_of_other_writers(self):
        """Links may stand as one object a site. What one object is may not stand as several, nor several as one."""
        def counted(data, size, count, new_size, new_count):
            form = "<typesize>%d</typesize><datacount>%d<"
            changed = data.replace((form % (size, count)).encode(), (form % (new_size, new_count)).encode())
            self.assertTrue(changed != data and len(changed) == len(data))
            return changed

        self.kestrel(load("u", LINKS, self.put("links", counted(FILES[LINKS], 144, 4, 576, 1))), keep("u", LINKS, "again"))
        self.assertHolds("again", FILES[LINKS])
        modes = record_file(NROW, FILE_XML, ("<NumElem><n_vec>10</n_vec></NumElem>", [1.0]), (RECORD_XML, [0.5] * 10))
        self.put("prop", counted(FILES[PROP], 2304, 1, 192, 12))
        self.put("modes", counted(modes, 8, 10, 80, 1))
        self.refuses([("Failed to read data of file prop", load("q", PROP, "prop")),
                      ("Failed to read data of file modes", load("m", "EigenInfo", "modes"))])

    def test_field_without_a_record(self):
        nrow = (2, 2, 2, 4)
        u = gauge_formats.random_field(nrow)
        plaquette = {"Name": "PLAQUETTE", "Param": {"version": 2}, "NamedObject": {"gauge_id": "u"}}
        self.kestrel(keep(GAUGE, LINKS, "a"), load("u", LINKS, "a"), keep("u", LINKS, "b"), plaquette, nrow=nrow,
                     cfg_type="CPPACS", cfg_file=self.put("cppacs", gauge_formats.write_cppacs(u, nrow)))
        self.assertEqual(contents(self.get("b"))[1:3], ["", gauge_formats.pack(u)])
        run = self.kestrel(nrow=nrow, cfg_type="PLOVER", cfg_file="b", processes=2)
        self.assertClose(number(run.root, "Observables/w_plaq"), gauge_formats.plaquette_and_link(u, nrow)[0], 1e-6, 1)

    def test_a_kept_propagator_gives_the_same_correlators(self):
        first = self.kestrel((ROOT / "examples/keep_propagator.xml").read_text())
        second = self.kestrel((ROOT / "examples/reuse_propagator.xml").read_text(), processes=4)
        self.assertSameOutput(first[-2], second[-1], 1e-12)

    def test_sequential_source_hands_its_record_on(self):
        sink_smear = {"version": 5, "Sink": {"SinkType": "POINT_SINK", "j_decay": 3}}
        seq_source = {"version": 1, "seq_src": "pion", "sink_mom": (1, 0, 0), "t_sink": 5}
        record = xml({"SequentialSource": {"SeqSourceSinkSmear": sink_smear, "SeqSource": seq_source, "ForwardProps": "",
                                           "Config_info": {"ensemble": "b6"}}})
        self.kestrel(load("s", PROP, self.put("s", file_of(FIELDS[PROP], record))),
                     propagator("s", "q", invert=inverter(1e-4)), keep("q", PROP, "q"))
        made = ElementTree.fromstring(contents(self.get("q"))[1])
        self.assertEqual(made.tag, "SequentialProp")
        paths = "SeqProp/FermionAction/FermAct", "SeqSource/SeqSource/t_sink", "Config_info/ensemble"
        self.assertEqual([made.findtext(path) for path in paths], ["WILSON", "5", "b6"])


class OtherFiles(ObjectTest):
    def test_smew_propagator(self):
        sites = data_of(FIELDS[PROP][gauge_formats.smew_order(NROW)].transpose(0, 2, 1, 4, 3))
        self.put("theirs", data_of(np.array(0.125)) + sites + b"more")
        for geom in (1, 1, 1, 1), (2, 1, 2, 1):
            self.kestrel(step("SMEW_READ", "q", PROP, "theirs"), keep("q", PROP, "q"),
                         step("SMEW_WRITE", "q", PROP, "ours", trunc=True, j_decay=9, t_start=1, t_end=1), geom=geom)
            self.assertTrue(self.get("ours") == bytes(8) + sites)
            self.assertHolds("q", record_file(NROW, "<SMEW/>", ("<smew_prop><Kappa>0.125</Kappa></smew_prop>", FIELDS[PROP])))

    def test_smew_links_whole_and_in_slices(self):
        self.kestrel(step("SMEW_READ", "u", LINKS, self.put("theirs", gauge_formats.write_smew(SU3, NROW))),
                     step("SMEW_WRITE", "u", LINKS, "whole", trunc=False, t_start=6),
                     step("SMEW_WRITE", "u", LINKS, "slices", trunc=True, j_decay=3, t_start=6, t_end=1),
                     keep("u", LINKS, "u"), processes=4)
        u = np.array(gauge_formats.single_precision(SU3))
        np.testing.assert_array_equal(gauge_formats.read_smew(self.get("whole"), NROW), u)
        slices = u.reshape(4, 8, -1, 18)[:, [6, 7, 0, 1]].reshape(4, -1, 18)
        np.testing.assert_array_equal(gauge_formats.read_smew(self.get("slices"), (4, 2, 4, 4)), slices)
        self.assertRegex(" ".join(contents(self.get("u"))[:2]), "^<SMEW/> <smew>")

    def test_archive_has_three_rows_where_two_lose_a_sign(self):
        turned = np.array(SU3)
        turned[3, -1] *= -1  # on the last process alone
        for u, reals in (np.array(SU3), 12), (turned, 18):
            self.kestrel(load("u", LINKS, self.put("u", file_of(u.view(complex).transpose(1, 0, 2).reshape(-1, 4, 3, 3)))),
                         step("NERSC_WRITE", "u", None, "archive"), step("NERSC_READ", "v", None, "archive"),
                         keep("v", LINKS, "v"), processes=4)
            np.testing.assert_array_equal(gauge_formats.read_nersc(self.get("archive"), NROW), u[..., :reals].astype("f"))
            file_xml, record_xml, data, _ = contents(self.get("v"))
            self.assertRegex(file_xml + record_xml, f"^<NERSC/><NERSC><mat_size>{reals}<")
            self.assertClose(gauge_formats.unpack(data, VOLUME), u, 1e-6)

    def test_dumps(self):
        self.kestrel(*([load(kind, kind, kind), step("XML_WRITE", kind, kind, kind + ".txt")] for kind in FIELDS),
                     geom=(2, 1, 1, 2))
        last = "OLattice/elem[@site='255']/"
        for kind, path in ((PROP, last + "Matrix/elem[@row='3'][@col='2']/Matrix/elem[@row='1'][@col='0']"),
                           (FERMION, last + "Vector/elem[@row='3']/Vector/elem[@row='1']"),
                           (LINKS, "elem[4]/" + last + "Matrix/elem[@row='1'][@col='0']")):
            dump = ElementTree.fromstring(self.get(kind + ".txt"))
            self.assertEqual([dump.tag, dump.findtext("FileXML/label/id"), dump.findtext("RecordXML/made/by")], [kind, "7", "a&b"])
            field = FIELDS[kind].swapaxes(0, 1) if kind == LINKS else FIELDS[kind]
            self.assertEqual(" ".join(dump.find("Object").itertext()).split(), ["%.15g" % x for x in field.ravel().view(float)])
            self.assertIsNotNone(dump.find(f"Object/{path}/im"), kind)


class Store(ObjectTest):
    def test_noise_is_normal_and_the_same_on_every_grid(self):
        found = []
        for processes in 1, 4:
            self.kestrel(*([step("GAUSSIAN_INIT", name, kind), keep(name, kind, name)]
                           for name, kind in (("p", PROP), ("q", PROP), ("u", LINKS))), processes=processes)
            found.append([contents(self.get(name)) for name in "pqu"])
        self.assertTrue(found[0] == found[1])
        self.assertEqual([file[:2] for file in found[0]], 3 * [["<FileXML/>", "<RecordXML/>"]])
        x = np.frombuffer(b"".join(file[2] for file in found[0]), ">f8")
        self.assertEqual(len(set(x)), VOLUME * (288 + 288 + 72))
        self.assertClose([x.mean(), x.var()], [0, 1], 0.015)

    def test_console_and_output(self):
        def lines(name, action, *others):
            return [f"{name}_NAMED_OBJECT: {action}", *others, f"{name}_NAMED_OBJECT: ran successfully"]

        reading, writing = "Attempt to read object name = ", "Attempt to write object name = "
        written = "Object successfully written: time= T secs"
        cases = [
            (step("GAUSSIAN_INIT", "q", PROP), "gaussian init"),
            (step("SMEW_WRITE", "q", PROP, "f"), "object writer", writing + "q", written),
            (step("SMEW_READ", "Z", PROP, "f"), "object reader", reading + "Z", "Attempt to read file name = f",
             "SMEW Object successfully read: time= T secs"),
            (keep("q", PROP, "f"), "object writer", writing + "q", written),
            (keep("q", PROP, "f", name="IBIS_WRITE_ERASE"), "object writer",
             "Attempt to write then delete an object name = q", written, "Object erased"),
            (load("r", PROP, "f"), "object reader", reading + "r", "Reading Double Precision", "Ibis_read_finished",
             "Object successfully read: time= T secs"),
            (step("NERSC_WRITE", GAUGE, None, "f"), "object writer", writing + GAUGE, written),
            (step("XML_WRITE", GAUGE, LINKS, "f"), "object writer", writing + GAUGE, written),
            (step("ERASE", GAUGE), "object erase", "Attempt to erase object name = " + GAUGE, "Object erased"),
            (step("LIST"), "object list", "Attempt to list all object names", "Available Keys are : ", "Z", "r")]
        run = self.kestrel(*({**case[0], "xml_file": "unused"} for case in cases))
        console = re.sub(r"time= \S+ secs", "time= T secs", re.sub(r"(?m)^Ibis_\w+\(.*\n", "", run.console))
        for i, (entry, *expected) in enumerate(cases):
            name = entry["Name"].removesuffix("_NAMED_OBJECT")
            self.assertIn("\n".join(lines(name, *expected)), console)
            ids = [] if name in ("LIST", "GAUSSIAN_INIT") else [("object_id", entry["NamedObject"]["object_id"])]
            self.assertEqual((run[i].tag, [(e.tag, e.text) for e in run[i]]),
                             (name.lower() + "_named_obj", [("update_no", "0"), *ids]))

    def test_refusals(self):
        unknown = "FunctionMap error: unknown identifier: id = "
        self.refuses([
            ("IBIS_READ_NAMED_OBJECT: map call failed: NamedObjectMap::create : duplicate id = " + GAUGE, load(GAUGE, LINKS, LINKS)),
            ("IBIS_WRITE_ERASE_NAMED_OBJECT: cast error", keep(GAUGE, PROP, "f", name="IBIS_WRITE_ERASE")),
            (unknown + "LatticeStaggeredPropagator", load("x", "LatticeStaggeredPropagator", PROP)),
            ("XML_WRITE_NAMED_OBJECT: error message: " + unknown, step("XML_WRITE", GAUGE, LINKS + "F", "f")),
            ("IBIS_WRITE_NAMED_OBJECT: error message: NamedObjectMap::get : unknown id = x", keep("x", PROP, "f")),
            ("ERASE_NAMED_OBJECT: error message: NamedObjectMap::erase : erasing unknown id = x", step("ERASE", "x")),
            ("InlineSmewWriteNamedObjParams: caught Exception reading XML: ", step("SMEW_WRITE", GAUGE, LINKS, "f", trunc=True)),
            ("invalid t_end=8", step("SMEW_WRITE", GAUGE, LINKS, "f", trunc=True, t_start=0, t_end=8, j_decay=3)),
            ("WrenFileReader: failed to open file f", load("x", PROP, "f")),
            ("Failed to read data", load("x", PROP, FERMION))])
        self.assertFalse((self.folder / "f").exists())


def writers(file):
    """Each with the step that makes its object."""
    return [*([load("x", kind, kind), keep("x", kind, file, name="IBIS_WRITE_ERASE")] for kind in (LINKS, "EigenInfo")),
            [load("x", PROP, PROP), step("SMEW_WRITE", "x", PROP, file)], [step("SMEW_WRITE", GAUGE, LINKS, file)],
            [step("NERSC_WRITE", GAUGE, None, file)], [step("XML_WRITE", GAUGE, LINKS, file)]]


class Damage(ObjectTest):
    def assertNotWritten(self, steps, file, **options):
        run = self.start(steps, **options)
        self.assertRefused(run, file)
        self.assertNotRegex(run.console, f"successfully written|Object erased|{steps[-1]['Name']}: ran successfully")

    def test_full_disk(self):
        for steps in writers("/dev/full"):
            self.assertNotWritten(steps, "/dev/full", processes=2)

    def test_no_object_goes_into_the_output(self):
        for steps in writers("./out.xml"):
            self.assertNotWritten(steps, "file_name ./out.xml is the run's output file", arguments=["-o", "out.xml"])

    def test_full_disk_of_one_process(self):
        (self.folder / "links.vol0002").symlink_to("/dev/full")
        self.assertNotWritten([keep(GAUGE, LINKS, "links", "MULTIFILE", "IBIS_WRITE_ERASE")], "file links", processes=4)

    def test_the_process_that_fails_names_its_volume(self):
        writing, reading = keep(GAUGE, LINKS, "links", "MULTIFILE"), load("u", LINKS, "links")
        self.kestrel(writing, processes=4)

        def assertNamed(action, entry, node=2):
            run = self.start(entry, processes=4)
            self.assertRefused(run, " links")
            self.assertEqual(re.findall(r"\S+ error: cannot .*", run.errors),
                             [f"m{node},n4@{os.uname().nodename} error: cannot {action} volume links.vol000{node}"])

        # In the data and the list of sites; the first volume holds a record's documents and its checksum too.
        for node, lengths in (0, (-20, -2000, 1700, 500, 100)), (2, (-2000, 900, 100)):
            volume = self.folder / f"links.vol000{node}"
            whole = volume.read_bytes()
            for length in lengths:
                volume.write_bytes(whole[:length])
                assertNamed("read", reading, node)
            volume.write_bytes(whole)
        for frame in {"processes": 2}, {"processes": 8}, {"processes": 4, "nrow": (4, 4, 4, 4)}:  # none is damaged
            run = self.start(reading, **frame)
            self.assertRefused(run, "failed to open file links")
            self.assertNotIn("volume", run.errors)
        volume.unlink()
        assertNamed("read", reading)
        for elsewhere in "/dev/full", "/none/volume":
            volume.symlink_to(elsewhere)
            assertNamed("write", writing)
            volume.unlink()

    def test_no_room_for_the_last_byte(self):
        for steps in writers("kept"):
            self.kestrel(steps)
            room = len(self.get("kept")) - 1
            limit = lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (room, room))
            self.assertNotWritten(steps, " kept", popen={"preexec_fn": limit})

    def test_numbers_that_single_precision_does_not_hold(self):
        def with_last(kind, value):
            field = FIELDS[kind].copy()
            field[-1] *= value  # on the last process alone
            return field

        for kind in PROP, LINKS:
            self.put("large", file_of(with_last(kind, 1e39)))
            steps = [keep("x", kind + "F", "old", name="IBIS_WRITE_ERASE")]
            if kind == LINKS:
                steps += [step("SMEW_WRITE", "x", LINKS, "old"), step("NERSC_WRITE", "x", None, "old")]
            for last in steps:
                self.put("old", b"old")
                self.assertNotWritten([load("x", kind, "large"), last], "too large for single precision in file old", processes=4)
                self.assertEqual(self.get("old"), b"old")
            self.assertRefused(self.start(load("x", kind + "F", "large"), processes=4), "too large for single precision in file large")

        for value in np.inf, np.nan:
            with np.errstate(invalid="ignore"):
                field = with_last(PROP, value)
            self.kestrel(load("x", PROP, self.put("x", file_of(field))), keep("x", PROP + "F", "single"), load("y", PROP + "F", "x"))
            np.testing.assert_array_equal(np.frombuffer(contents(self.get("single"))[2], ">c8"), field.astype("c8").ravel())

    def test_smearing_that_amplifies(self):
        def shell(wvf_param, wvfIntPar):
            return source("s", version=2, SourceType="SHELL_SOURCE", j_decay=3, t_srce=(0, 0, 0, 0), SmearingParam={
                "wvf_kind": "GAUGE_INV_GAUSSIAN", "wvf_param": wvf_param, "wvfIntPar": wvfIntPar, "no_smear_dir": 3})

        self.assertNotWritten([shell(20, 50), keep("s", PROP + "F", "f", name="IBIS_WRITE_ERASE")], "single precision in file f")
        run = self.kestrel(shell(50, 50), keep("s", PROP, "s"), propagator("s", "q"), sink("q", "p"), hadron_spectrum("p", "p"))
        self.assertIn("nan", "".join(run[-1].itertext()))

    def test_links_that_are_not_finite(self):
        links = FIELDS[LINKS].copy()
        links[-1, 3, 2, 2] = np.nan
        u = links.transpose(1, 0, 2, 3).reshape(4, VOLUME, 9).view(float).tolist()
        self.put("links", file_of(links))
        self.put("smew", gauge_formats.write_smew(u, NROW))
        for entry in load("u", LINKS, "links"), load("u", LINKS + "F", "links"), step("SMEW_READ", "u", LINKS, "smew"):
            self.assertRefused(self.start(entry, processes=4), "A link is not finite in file " + entry["File"]["file_name"])

    def test_cut_files_and_flipped_bits(self):
        def flipped(data, at):
            return data[:at] + bytes([data[at] ^ 1]) + data[at + 1:]

        def modes(n_vec):
            return record_file(NROW, FILE_XML, (f"<NumElem><n_vec>{n_vec}</n_vec></NumElem>", [1.0]), *MODES[1:])

        archive, smew = gauge_formats.write_nersc(SU3, NROW), gauge_formats.write_smew(SU3, NROW)
        cases = [("Failed to read", "IBIS_READ", kind, data[:-1000]) for kind, data in FILES.items()]
        cases += [("Failed to read data", "IBIS_READ", kind, flipped(data, -1000)) for kind, data in FILES.items()]
        cases += [("Failed to read the Record Info", "IBIS_READ", "EigenInfo", record_file(NROW, FILE_XML, *MODES[:-1])),
                  ("Caught Exception while reading XML: ", "IBIS_READ", "EigenInfo", modes(-1)),
                  ("Caught Exception while reading XML: ", "IBIS_READ", "EigenInfo", modes("many")),
                  ("Failed to read", "IBIS_READ", "EigenInfo", modes(0)),
                  ("readSmewQprop: error reading file bad", "SMEW_READ", PROP, bytes(8 + 2304 * VOLUME - 1)),
                  ("readSmew: error reading file bad", "SMEW_READ", LINKS, smew[:-1]),
                  ("readArchiv: error reading file bad", "NERSC_READ", None, archive[:-1]),
                  ("readArchiv: checksum mismatch", "NERSC_READ", None, flipped(archive, -1000)),
                  ("incorrectly parsed header line", "NERSC_READ", None, archive[:100]),
                  ("Missing BEGIN_HEADER", "NERSC_READ", None, b""),
                  ("apparently wrong SMEW configuration file", "SMEW_READ", LINKS, flipped(smew, 0)),
                  ("Failed to read data", "IBIS_READ", PROP, FILES[PROP][:FILES[PROP].rindex(b"plover-checksum") - 16]),
                  ("cannot be read", "IBIS_READ", PROP, file_of(FIELDS[PROP], "<made><by></made>")),
                  ("Failed to read data", "IBIS_READ", "EigenInfo", modes(3))]
        runs = self.refuses([(message, step(name, "x", kind, self.put(f"bad{i}", data)))
                             for i, (message, name, kind, data) in enumerate(cases)])
        for i, run in enumerate(runs):
            self.assertIn(f"file bad{i}", run.errors)


main()
