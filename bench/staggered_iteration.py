#!/usr/bin/python3
"""staggered_iteration.py [PROCESSES [X Y Z T]]: an iteration of an asqtad propagator's three columns, from an input
file. A solve that misses its target ends the run, so this is the difference of two targets. About 10 s."""
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parents[1] / "tests/support"))
from program import *  # noqa: E402

ENVIRONMENT.clear()  # messages travel as in a user's run, not as on the crowded machine of a test
processes = int(sys.argv[1]) if len(sys.argv) > 1 else 1
nrow = sys.argv[2:] or (16, 16, 16, 32)
asqtad = {"FermAct": "ASQTAD", "Mass": 0.4, "u0": 1, "FermState": {"Name": "PERIODIC_FERM_STATE"}}


def solve(RsdCG):
    return [{**propagator("source", "prop", asqtad, inverter(RsdCG)), "Name": "PROPAGATOR_STAG"},
            {"Name": "ERASE_NAMED_OBJECT", "NamedObject": {"object_id": "prop"}}]


with tempfile.TemporaryDirectory() as folder:
    source = {**point_source("source"), "Name": "MAKE_SOURCE_STAG"}
    (Path(folder) / "DATA").write_text(document(source, *[solve(0.1), solve(1e-14)] * 3, nrow=nrow))
    run = Run(*launch([KESTREL], processes, folder), Path(folder) / "XMLDAT")
assert run.status == 0, run
few, many = np.array(re.findall(r"Propagator computed: time= (\S+)", run.console), dtype=float).reshape(-1, 2).min(0)
short, long = (max(int(n.text) for n in run[i].iter("n_count")) for i in (1, 3))
print(f"{processes} processes, lattice {xml(nrow)}: {1e3 * (many - few) / (long - short):.2f} ms an iteration of three "
      f"columns; {long} of them take {many:.2f} s in all")
