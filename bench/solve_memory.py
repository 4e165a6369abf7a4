#!/usr/bin/python3
"""solve_memory.py: the most memory that a run holds during PROPAGATOR, in propagators, on 16^4 and one process.
Of it, source and result are 2, and the links 1: the gauge field, the state's copy, and the operator's two."""
from timed import *

WATCHER = "import os, sys; print(os.wait4(os.spawnv(os.P_NOWAIT, sys.argv[1], sys.argv[1:]), 0)[2].ru_maxrss)"


def peak(fermact, L):
    with tempfile.TemporaryDirectory() as folder:
        steps = point_source("source"), propagator("source", "prop", fermact, inverter(RsdCG=0.3))
        Path(folder, "DATA").write_text(document(*steps, nrow=(L,) * 4, cfg_type="UNIT"))
        _, console, errors = launch([sys.executable, "-c", WATCHER, KESTREL], cwd=folder)
    assert "KESTREL: ran successfully" in console, errors
    return 1024 * int(console.split()[-1])


for name in "WILSON", "UNPRECONDITIONED_WILSON", "CLOVER":
    fermact = action(name, clovCoeff=1)
    print(f"{name:25} {(peak(fermact, 16) - peak(fermact, 2)) / (2304 * 16 ** 4):.2f}")
