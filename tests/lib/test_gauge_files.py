"""test_gauge_files.py KESTREL CONVERTER N: the program starts from files that this script wrote, in every format,
refuses damaged ones, and writes files that this script reads."""
import itertools
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import gauge_formats as g
from program import launch

kestrel, converter, processes = sys.argv[1:]
extents = (4, 4, 4, 8)
folder = Path(tempfile.mkdtemp(prefix="gauge-files-"))
failures = 0
runs = ThreadPoolExecutor(4)  # starting and ending processes is mostly waiting
numbers = itertools.count()

INPUT = """<?xml version="1.0"?>
<kestrel>
  <Param><nrow>{}</nrow><InlineMeasurements/></Param>
  <Cfg><cfg_type>{}</cfg_type><cfg_file>{}</cfg_file></Cfg>
  <RNG><Seed><elem>11</elem><elem>0</elem><elem>0</elem><elem>0</elem></Seed></RNG>
</kestrel>
"""


def check(name, condition, details=""):
    global failures
    if not condition:
        failures += 1
        print("FAILED", name, details, flush=True)


def run(*arguments):
    return subprocess.CompletedProcess(arguments, *launch(arguments, int(processes)))


def start(cfg_type, data, nrow=extents):
    """Runs the program on a configuration file. Returns the run and its output document."""
    here = folder / str(next(numbers))
    here.mkdir()
    (here / "cfg").write_bytes(data)
    (here / "in.xml").write_text(INPUT.format(" ".join(map(str, nrow)), cfg_type, here / "cfg"))
    result = run(kestrel, "-i", here / "in.xml", "-o", here / "out.xml", "-l", here / "log.xml")
    return result, (here / "out.xml").read_text() if (here / "out.xml").exists() else ""


def observable(document, name):
    return float(document.split("<Observables>")[1].split(f"<{name}>")[1].split(f"</{name}>")[0])


u = g.random_field(extents)
plaquette, link = g.plaquette_and_link(u, extents)

# name: type, file, accuracy, what Config_info holds
files = {
    "NERSC": ("NERSC", g.write_nersc(u, extents, label="a & <b> \xe9"), 1e-7, "a &amp; &lt;b&gt; ?</ensemble_label>"),
    "NERSC, two rows": ("NERSC", g.write_nersc(u, extents, rows=2, boundary=-1), 1e-7, "<boundary>-1 -1 -1 -1<"),
    "NERSC, double": ("NERSC", g.write_nersc(u, extents, real=">d"), 1e-13, "<sequence_number>17<"),
    "NERSC, double, two rows": ("NERSC", g.write_nersc(u, extents, rows=2, real=">d"), 1e-13, "<mat_size>12<"),
    "MILC": ("MILC", g.write_milc(u, extents), 1e-13, "<date>a date &amp; &lt;time&gt;</date>"),
    "MILC, little-endian": ("MILC", g.write_milc(u, extents, "<"), 1e-13, "<nrow>4 4 4 8</nrow>"),
    "KYU": ("KYU", g.write_kyu(u, extents), 1e-13, "kentucky"),
    "CPPACS": ("CPPACS", g.write_cppacs(u, extents), 1e-13, "Config_info"),
    "CPPACS, little-endian": ("CPPACS", g.write_cppacs(u, extents, "<"), 1e-13, "Config_info"),
    "SMEW, version 1": ("SMEW", g.write_smew(u, extents, 1), 1e-7, "<BetaMD>0.25</BetaMD>"),
    "SMEW, version 4": ("SMEW", g.write_smew(u, extents, 4), 1e-7, "<FermTypeP>1</FermTypeP>"),
    "SMEW, version 7": ("SMEW", g.write_smew(u, extents, 7), 1e-7, "<banner>made by &lt;a script&gt;</banner>"),
    "PLOVER": ("PLOVER", g.write_plover(u, extents), 1e-7, "<beta>6</beta>"),
    "PLOVER, double": ("PLOVER", g.write_plover(u, extents, ">d"), 1e-7, "<beta>6</beta>"),
    "PLOVER, ILDG file of another program": ("PLOVER", g.write_ildg(u, extents), 1e-7, "NonPloverRecord"),
    "SMEWIBIS": ("SMEWIBIS", g.write_plover(u, extents), 1e-7, "<beta>6</beta>"),
}


def accept(name):
    cfg_type, data, accuracy, info = files[name]
    result, document = start(cfg_type, data + b"more bytes" * (cfg_type not in ("PLOVER", "SMEWIBIS")))
    ok = result.returncode == 0 and info in document
    ok = ok and abs(observable(document, "w_plaq") - plaquette) < accuracy
    ok = ok and abs(observable(document, "link") - link) < accuracy
    check(name, ok, result.stderr + document)


def refuse(name, cfg_type, data, text, nrow=extents):
    def job():
        result, _ = start(cfg_type, data, nrow)
        ok = result.returncode == 1 and text in result.stderr
        check(name, ok, f"status {result.returncode}, expected {text}\n{result.stderr}")
    jobs.append(runs.submit(job))


jobs = [runs.submit(accept, name) for name in files]

# Half a file is none, whatever the format, and so is half a header.
read_error = f"error reading file {folder}/"
for name in ("NERSC", "MILC", "KYU", "CPPACS, little-endian", "SMEW, version 7"):
    cfg_type, data = files[name][:2]
    refuse(name + ", half a file", cfg_type, data[:len(data) // 2], read_error)
    refuse(name + ", one byte short", cfg_type, data[:-1], read_error)
refuse("MILC, half a header", "MILC", files["MILC"][1][:50], read_error)
refuse("SMEW, half a header", "SMEW", files["SMEW, version 7"][1][:200], read_error)
refuse("PLOVER, half a file", "PLOVER", files["PLOVER"][1][:90000], "Failed to read data")
refuse("NERSC, half a header", "NERSC", files["NERSC"][1][:200], "incorrectly parsed header line")

# A file of another format, and one that lists its sites.
for name in "MILC", "CPPACS":
    refuse(name + ", another format", name, files["KYU"][1], f"read{name}: unexpected magic number in file {folder}/")
listed = files["MILC"][1][:84] + b"\1" + files["MILC"][1][85:]
refuse("MILC, listed sites", "MILC", listed, f"readMILC: only support non-sitelist format in file {folder}/")

# A flipped bit.
flip = lambda data: data[:-5000] + bytes([data[-5000] ^ 1]) + data[-4999:]
refuse("NERSC, a flipped bit", "NERSC", flip(files["NERSC"][1]), "readArchiv: checksum mismatch")
refuse("PLOVER, a flipped bit", "PLOVER", flip(files["PLOVER"][1]), "Failed to read data")

# One link on the last process that is no number, infinite, or so where a record file is rounded to single precision.
def with_last(value):
    return u[:3] + [u[3][:-1] + [(value,) + u[3][-1][1:]]]


not_finite = f"A link is not finite in file {folder}/"
for value in float("nan"), float("-inf"):
    bad = with_last(value)
    for cfg_type, write in {"MILC": g.write_milc, "KYU": g.write_kyu, "CPPACS": g.write_cppacs, "SMEW": g.write_smew,
                            "PLOVER": g.write_ildg, "SMEWIBIS": g.write_plover}.items():
        refuse(f"{cfg_type}, {value}", cfg_type, write(bad, extents), not_finite)
refuse("NERSC, nan", "NERSC", g.write_nersc(with_last(float("nan")), extents), "readArchiv: plaquette out of bounds: new=nan")
refuse("PLOVER, 1e39", "PLOVER", g.write_ildg(with_last(1e39), extents),
       f"A number is too large for single precision in file {folder}/")
files["MILC, 1e200"] = "MILC", g.write_milc(with_last(1e200), extents), float("inf"), "MILC"
jobs.append(runs.submit(accept, "MILC, 1e200"))

# Another lattice.
for name, text in {"NERSC": "archive lattice size does not agree",
                   "MILC": f"readMILC: unexpected lattice size: header.nrow[2]=4 in file {folder}/",
                   "CPPACS": f"readCPPACS: NZ mismatch  8 4 in file {folder}/", "SMEW, version 4": "nrow[2]=4",
                   "PLOVER": "WrenFileReader: failed to open file"}.items():
    refuse(name + ", another lattice", *files[name][:2], text, (4, 4, 8, 8))
for job in jobs:
    job.result()

# What the program writes, on several node grids: the bytes of the links do not depend on them.
extents = (4, 2, 6, 4)
u = g.random_field(extents, 2)
single = g.single_precision(u)
two_rows = [[link[:12] for link in links] for links in single]


def part(field, direction, slices):
    """The slices of a direction, as a field of its own."""
    box = [len(slices) if mu == direction else n for mu, n in enumerate(extents)]
    place = lambda x: g.site([slices[c] if mu == direction else c for mu, c in enumerate(x)], extents)
    return [[links[place(x)] for x in g.coordinates(box)] for links in field], box


(folder / "field.kyu").write_bytes(g.write_kyu(u, extents))
grids = {"1": ["1 1 1 1"], "4": ["1 1 2 2", "2 2 1 1", "1 1 1 4"]}.get(processes, [])
for grid in grids:
    for old in folder.glob("written.*"):
        old.unlink()
    result = run(converter, folder, *extents, "-geom", *grid.split())
    check("converter on " + grid, result.returncode == 0, result.stderr)
    smew_parts = {"smew": (single, extents), "smew_trunc": part(single, 3, [2, 3, 0, 1]),
                  "smew_trunc0": part(single, 0, [1, 2]), "smew_replica": part(single, 1, [0, 1] * 3)}
    expected = {"kyu": (g.read_kyu, u, extents), "nersc": (g.read_nersc, two_rows, extents),
                "nersc3x3": (g.read_nersc, single, extents), "lime": (g.read_ildg, single, extents),
                "lime64": (g.read_ildg, u, extents)}
    expected |= {name: (g.read_smew, *value) for name, value in smew_parts.items()}
    for name, (read, field, box) in expected.items():
        try:
            found = read((folder / ("written." + name)).read_bytes(), box)
            check(f"{name} written on {grid}", [list(map(tuple, links)) for links in found] == field, "other links")
        except Exception as error:
            check(f"{name} written on {grid}", False, repr(error))

# Each of these starts a run.
def restart(name, cfg_type):
    result, document = start(cfg_type, (folder / ("written." + name)).read_bytes(), extents)
    ok = result.returncode == 0 and abs(observable(document, "w_plaq") - g.plaquette_and_link(u, extents)[0]) < 1e-7
    check("start from written " + name, ok, result.stderr)


list(runs.map(restart, ("kyu", "nersc", "nersc3x3", "smew", "lime", "lime64"),
              ("KYU", "NERSC", "NERSC", "SMEW", "PLOVER", "SMEWIBIS")))

if failures:
    sys.exit(f"{failures} failures; files are in {folder}")
subprocess.run(["rm", "-r", folder])
print("passed")
