#!/usr/bin/python3
"""staggered.py [PROCESSES [X Y Z T]]: an iteration of an asqtad propagator's three columns, from an input
file. A solve that misses its target ends the run, so this is the difference of two targets. About 10 s."""
from timed import *

processes, *nrow = arguments(1, 16, 16, 16, 32)
asqtad = {"FermAct": "ASQTAD", "Mass": 0.4, "u0": 1, "FermState": {"Name": "PERIODIC_FERM_STATE"}}


def solve(RsdCG):
    return [{**propagator("source", "prop", asqtad, inverter(RsdCG)), "Name": "PROPAGATOR_STAG"}, *erase("prop")]


point = {**point_source("source"), "Name": "MAKE_SOURCE_STAG"}
run = timed_run(document(point, *[solve(0.1), solve(1e-14)] * 3, nrow=nrow), processes)
few, many = printed(run, r"Propagator computed: time= (\S+)").reshape(-1, 2).min(0)
short, long = (max(int(n.text) for n in run[i].iter("n_count")) for i in (1, 3))
print(f"{processes} processes, lattice {xml(nrow)}: {1e3 * (many - few) / (long - short):.2f} ms an iteration of three "
      f"columns; {long} of them take {many:.2f} s in all")
