"""End-to-end tests: the program is given an input file, and its output is read as a user would.

    from program import *

    class Pion(ProgramTest):
        def test_is_positive(self):
            out = self.run_on_grids(point_source("src"), propagator("src", "prop"), nrow=(4, 4, 4, 8))
            self.assertTrue((numbers(out[1], "Prop_correlator/prop_corr") > 0).all())

        def test_refusals(self):
            self.refuses([("Kappa must not be 0", [point_source("src"), propagator("src", "prop", action(Kappa=0))]),
                          ("is not positive", document(nrow=(4, 4, 0, 8)))])

    main()

Every test has an empty folder, self.folder, in which the program runs. One process starts without the launcher, which
is twenty times faster. By hand: KESTREL=build/kestrel PYTHONPATH=tests/support /usr/bin/python3 TEST.py [Class.test]
"""
import os
import re
import signal
import subprocess
import tempfile
import time
import unittest
import xml.etree.ElementTree as ElementTree
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path
from unittest import main  # noqa: F401, for the tests

import numpy as np

ROOT = Path(__file__).resolve().parents[2]
KESTREL = Path(os.environ.get("KESTREL", ROOT / "build/kestrel")).resolve()
GAUGE = "default_gauge_field"

# --- Inputs ---


def xml(value):
    """A dict is elements (None leaves one out), a list of dicts is "elem"s, other sequences are lists of numbers."""
    if isinstance(value, dict):
        return "".join(f"<{name}>{xml(v)}</{name}>\n" for name, v in value.items() if v is not None)
    if isinstance(value, (list, tuple, np.ndarray)):
        if len(value) and isinstance(value[0], dict):
            return "".join(xml({"elem": v}) for v in value)
        return " ".join(map(xml, value))
    return str(value).lower() if isinstance(value, bool) else str(value)


def elems(values):
    """One "elem" for each value: lists of texts, or of lists."""
    return "".join(xml({"elem": v}) for v in values)


def document(*measurements, nrow=(4, 4, 4, 8), cfg_type="WEAK_FIELD", cfg_file="none", seed=(11, 0, 0, 0)):
    """The text of an input file. A measurement is a dict, or a list of them."""
    listed = [m for entry in measurements for m in (entry if isinstance(entry, list) else [entry])]
    return xml({"kestrel": {"Param": {"nrow": nrow, "InlineMeasurements": elems(listed)},
                            "RNG": {"Seed": elems(seed)}, "Cfg": {"cfg_type": cfg_type, "cfg_file": cfg_file}}})


def measurement(name, param, **named_object):
    return {"Name": name, "Param": param, "NamedObject": {"gauge_id": GAUGE, **named_object}}


def source(source_id, **group):
    return measurement("MAKE_SOURCE", {"version": 6, "Source": group}, source_id=source_id)


def point_source(source_id, t_srce=(0, 0, 0, 0), j_decay=3):
    return source(source_id, version=2, SourceType="POINT_SOURCE", j_decay=j_decay, t_srce=t_srce)


def action(name="WILSON", boundary=(1, 1, 1, -1), **params):
    mass = {} if "Kappa" in params else {"Mass": 0.3}
    return {"FermAct": name, **mass, "FermionBC": {"FermBC": "SIMPLE_FERMBC", "boundary": boundary}, **params}


def inverter(RsdCG=1e-12, MaxCG=2000, **params):
    return {"invType": "CG_INVERTER", "RsdCG": RsdCG, "MaxCG": MaxCG, **params}


def propagator(source_id, prop_id, fermact=action(), invert=inverter(), **params):
    param = {"version": 10, "quarkSpinType": "FULL", "obsvP": False, "FermionAction": fermact, "InvertParam": invert}
    return measurement("PROPAGATOR", {**param, **params}, source_id=source_id, prop_id=prop_id)


def sink(prop_id, smeared_prop_id, **group):
    """A point sink, unless the group says otherwise."""
    group = {"version": 2, "SinkType": "POINT_SINK", "j_decay": 3, **group}
    return measurement("SINK_SMEAR", {"version": 5, "Sink": group}, prop_id=prop_id, smeared_prop_id=smeared_prop_id)


def hadron_spectrum(first_id, second_id, **params):
    param = {"version": 1, "MesonP": True, "CurrentP": False, "BaryonP": True, "time_rev": False, "mom2_max": 0,
             "avg_equiv_mom": False, **params}
    return measurement("HADRON_SPECTRUM", param, sink_pairs=[{"first_id": first_id, "second_id": second_id}])


def save(object_id, object_type=None):
    """Into a record file named like the object, which is a propagator or the default links unless said."""
    object_type = object_type or ("Multi1dLatticeColorMatrix" if object_id == GAUGE else "LatticePropagator")
    return {"Name": "IBIS_WRITE_NAMED_OBJECT", "NamedObject": {"object_id": object_id, "object_type": object_type},
            "File": {"file_name": object_id, "file_volfmt": "SINGLEFILE"}}


def erase(*ids):
    return [{"Name": "ERASE_NAMED_OBJECT", "NamedObject": {"object_id": object_id}} for object_id in ids]


# --- Outputs ---


def tags(element):
    return [child.tag for child in element]


def outline(element):
    return " ".join(tags(element))


def numbers(element, path="."):
    """All numbers below the one element at a path, in their order; pairs of "re" and "im" as complex ones."""
    found = element.findall(path)
    assert len(found) == 1, f"{len(found)} elements at {path}"
    values = np.array(" ".join(found[0].itertext()).split(), dtype=float)
    return values[0::2] + 1j * values[1::2] if found[0].find(".//re") is not None else values


def number(element, path="."):
    (value,) = numbers(element, path)
    return value


class Run:
    """status, console (standard output) and errors; run[i] is the output group of measurement i."""

    def __init__(self, status, console, errors, output):
        self.status, self.console, self.errors, self.output = status, console, errors, output
        self.root = ElementTree.parse(output).getroot() if status == 0 and output.is_file() else None

    def __getitem__(self, i):
        entry = self.root.findall("InlineObservables/elem")[i]
        return entry[0] if len(entry) == 1 else entry

    def __str__(self):
        return f"status {self.status}\n{self.console[-1500:]}\n-- errors:\n{self.errors[:3000]}"


# --- Starting a program ---

ENVIRONMENT = {"OMPI_MCA_pml": "ob1", "OMPI_MCA_btl_vader_single_copy_mechanism": "none", "ASAN_OPTIONS": "detect_leaks=0",
               "UCX_TLS": "^posix"}  # MPICH then starts under a limit on the size of files


def processes_of(session):
    """The names of a session's processes that have not ended, by their numbers."""
    found = {}
    for stat in Path("/proc").glob("[0-9]*/stat"):
        try:
            head, _, tail = stat.read_text().rpartition(")")
        except OSError:
            continue
        state, _, _, its_session = tail.split()[:4]
        if int(its_session) == session and state != "Z":
            found[int(stat.parent.name)] = head.partition("(")[2]
    return found


# Runs a command as somebody whom permissions bind, also where root runs the tests: launch(..., within=AS_USER).
AS_USER = [] if os.geteuid() else ["setpriv", "--bounding-set=-dac_override,-dac_read_search"]


def launch(command, processes=1, cwd=None, timeout=600, look_every=10, within=(), **options):
    """(status, standard output, standard error). The command may run within another one, such as setpriv. The options are
    those of subprocess.Popen."""
    command = [str(word) for word in command]
    with tempfile.TemporaryDirectory() as scratch:
        environment = {**os.environ, **ENVIRONMENT, "OMPI_MCA_orte_tmpdir_base": scratch}
        if processes == 1:
            environment["OMPI_MCA_ess_singleton_isolated"] = "1"
            environment["OMPI_MCA_btl"] = "self"  # Open MPI 5 else makes a file of 16 MB, which a limit on files forbids
        else:
            command = [str(ROOT / "cmake/mpirun"), "-n", str(processes), *command]
        child = subprocess.Popen([*within, *command], cwd=cwd, env=environment, stdin=subprocess.DEVNULL,
                                 stdout=subprocess.PIPE, stderr=subprocess.PIPE, text=True, errors="replace",
                                 start_new_session=True, **options)
        deadline, left_behind = time.monotonic() + timeout, 0
        while True:
            try:
                console, errors = child.communicate(timeout=look_every)
                return child.returncode, console, errors
            except subprocess.TimeoutExpired as running:
                # Open MPI's launcher now and then stays behind when all processes of an aborted run have ended.
                living = processes_of(child.pid)
                aborted = re.search(rb"MPI_ABORT was invoked.*?errorcode:? (\d+)", running.stderr or b"", re.S | re.I)
                alone = aborted and set(living.values()) <= {"bash", "mpirun", "prterun"}
                left_behind = left_behind + 1 if alone else 0
                if left_behind < 3 and time.monotonic() < deadline:
                    continue
            for process in living:
                os.kill(process, signal.SIGKILL)
            console, errors = child.communicate()
            assert alone, f"{command} did not end:\n{console[-1500:]}\n{errors}"
            return int(aborted[1]), console, errors


class ProgramTest(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory(prefix="kestrel-test-")
        self.addCleanup(folder.cleanup)
        self.folder = Path(folder.name)

    def start(self, *measurements, processes=1, geom=None, arguments=(), popen={}, **frame):
        """A run of these measurements (frame: see document), or of the text of a whole input, however it ends."""
        whole = len(measurements) == 1 and isinstance(measurements[0], str)
        handle, name = tempfile.mkstemp(".in.xml", dir=self.folder)
        with open(handle, "w") as file:
            file.write(measurements[0] if whole else document(*measurements, **frame))
        output = Path(name.replace(".in.xml", ".out.xml"))
        grid = ["-geom", *geom] if geom else []
        processes = int(np.prod(geom)) if geom else processes
        command = [KESTREL, "-i", name, "-o", output, *grid, *arguments]
        return Run(*launch(command, processes, self.folder, **popen), output)

    def kestrel(self, *measurements, **options):
        """A run that has to succeed."""
        run = self.start(*measurements, **options)
        self.assertEqual(run.status, 0, str(run))
        return run

    def run_on_grids(self, *measurements, grids=((1, 1, 2, 2),), tolerance=1e-9, **frame):
        """Runs on these node grids and last on one process, and compares the outputs. Returns that last run."""
        others = [self.kestrel(*measurements, geom=geom, **frame) for geom in grids]
        run = self.kestrel(*measurements, **frame)
        for other in others:
            self.assertSameOutput(run.root, other.root, tolerance)
        return run

    def assertRefused(self, run, message):
        self.assertEqual(run.status, 1, f"{message}: {run}")
        self.assertIn(message, run.errors, str(run))
        self.assertNotIn("KESTREL: ran successfully", run.console)

    def refuses(self, cases, on_four=2, **frame):
        """Each (message, measurements or input text) ends the run with status 1 and that message on the error stream:
        all on one process, the first few on four too. Returns the runs on one."""
        runs = [(case, 1) for case in cases] + [(case, 4) for case in cases[:on_four]]
        with ThreadPoolExecutor(2) as pool:  # ending a run is mostly waiting
            ended = list(pool.map(lambda run: self.start(run[0][1], processes=run[1], **frame), runs))
        for ((message, _), processes), run in zip(runs, ended):
            with self.subTest(message, processes=processes):
                self.assertRefused(run, message)
        return ended[:len(cases)]

    def assertClose(self, a, b, tolerance=1e-10, scale=None):
        """Within the tolerance times the largest entry of b, which must not be all zeros unless a scale is given."""
        a, b = np.asarray(a), np.asarray(b)
        scale = np.abs(b).max() if scale is None else scale
        self.assertTrue(a.size and scale > 0 and (b.ndim == 0 or a.shape == b.shape), f"cannot compare\n{a}\n{b}")
        self.assertLessEqual(np.abs(a - b).max(), tolerance * scale, f"\n{a}\n{b}")

    # What depends on the machine, the hour, or the iteration at which a solver happens to stop.
    VARYING = re.compile(r"ProgramInfo|time_in_sec|Setgeom|run_date|date|n_count|resid|ncg_had.*|EigSpecRitzKS|n_cg_tot|check_norm.*")

    def assertSameOutput(self, a, b, tolerance=1e-9, floor=1e-11, path=""):
        """Two trees have the same elements and texts; numbers differ by the tolerance times the largest in their list,
        or by the floor."""
        path += "/" + a.tag
        self.assertEqual((a.tag, len(a)), (b.tag, len(b)), path)
        if self.VARYING.fullmatch(a.tag):
            return
        if len(a) and a.find("re") is None and a.find("elem/re") is None:
            for x, y in zip(a, b):
                self.assertSameOutput(x, y, tolerance, floor, path)
            return
        try:
            x, y = numbers(a), numbers(b)
        except ValueError:
            return self.assertEqual(list(a.itertext()), list(b.itertext()), path)
        self.assertEqual(x.shape, y.shape, path)
        if x.size:
            self.assertLessEqual(np.abs(x - y).max(), tolerance * np.abs(x).max() + floor, f"{path}\n{x}\n{y}")
