#!/usr/bin/python3
"""spectroscopy.py [PROCESSES [X Y Z T]]: what each measurement of spectra costs beside the propagator that it uses.
From the examples' inputs, in a few seconds."""
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "tests/support"))
from program import *  # noqa: E402

ENVIRONMENT.clear()  # the options of the tests slow messages down
processes = int(sys.argv[1]) if len(sys.argv) > 1 else 1
nrow = xml(sys.argv[2:] or (8, 8, 8, 16))
print(f"{processes} processes, lattice {nrow}\n{'':30} seconds  propagators")
solve = None
for name in "hadron_spectrum", "meson_spectrum", "static_light", "hadron_blocks", "schroedinger_functional":
    text = re.sub("<nrow>.*</nrow>", f"<nrow>{nrow}</nrow>", (ROOT / f"examples/{name}.xml").read_text())
    text = text.replace("<max_p2>1<", "<max_p2>3<")  # 27 momenta
    with tempfile.TemporaryDirectory() as folder:
        (Path(folder) / "DATA").write_text(text)
        status, console, errors = launch([KESTREL], processes, folder)
    assert status == 0, errors
    for measured, seconds in re.findall(r"^(\w+): total time = (\S+)", console, re.M):
        if measured not in ("MAKE_SOURCE", "SINK_SMEAR", "KESTREL") and not (solve and measured == "PROPAGATOR"):
            solve = solve or float(seconds)
            print(f"{measured:30} {float(seconds):7.3f} {float(seconds) / solve:12.2f}")
