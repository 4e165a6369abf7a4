#!/usr/bin/python3
"""spectroscopy.py [PROCESSES [X Y Z T]]: what each measurement of spectra costs beside the propagator that it uses.
From the examples' inputs, in a few seconds."""
from timed import *

processes, *extents = arguments(1, 8, 8, 8, 16)
nrow = xml(extents)
print(f"{processes} processes, lattice {nrow}\n{'':30} seconds  propagators")
solve = None
for name in "hadron_spectrum", "meson_spectrum", "static_light", "hadron_blocks", "schroedinger_functional":
    text = re.sub("<nrow>.*</nrow>", f"<nrow>{nrow}</nrow>", (ROOT / f"examples/{name}.xml").read_text())
    text = text.replace("<max_p2>1<", "<max_p2>3<")  # 27 momenta
    console = timed_run(text, processes).console
    for measured, seconds in re.findall(r"^(\w+): total time = (\S+)", console, re.M):
        if measured not in ("MAKE_SOURCE", "SINK_SMEAR", "KESTREL") and not (solve and measured == "PROPAGATOR"):
            solve = solve or float(seconds)
            print(f"{measured:30} {float(seconds):7.3f} {float(seconds) / solve:12.2f}")
