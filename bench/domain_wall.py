#!/usr/bin/python3
"""domain_wall.py [PROCESSES [N5 [X Y Z T]]]: what an iteration takes for each slice, from an input file.

One column is solved to two accuracies, and the solver's own times are subtracted. The figures compare with
those of iteration_time.py for a column, which would take minutes for its twelve five-dimensional ones. The overlap
actions have N5 for their degree, and a slice more if it is even.
"""
from timed import *

processes, N5, *nrow = arguments(1, 8, 16, 16, 16, 32)
wall = dict(OverMass=1.8, Mass=0.01)
rational = dict(wall, RatPolyDeg=N5, b5=1.5, c5=0.5, ApproximationType="TANH_UNSCALED")
actions = [action("DWF", **wall, N5=N5), action("NEF", **wall, N5=N5, b5=1.5, c5=0.5),
           action("OVERLAP_CONTINUED_FRACTION_5D", **rational), action("HT_CONTINUED_FRACTION_5D", **rational),
           action("OVEXT", **rational, TuningStrategy={"Name": "OVEXT_NEUBERGER_STRATEGY"})]

noise = source("source", version=1, SourceType="RAND_DILUTE_ZN_SOURCE", j_decay=3, t_source=0, N=4,
               ran_seed={"Seed": elems((5, 6, 7, 8))}, spatial_mask_size=(1, 1, 1), spatial_mask=elems([(0, 0, 0)]),
               color_mask=(0, 1, 2), spin_mask=(0, 1, 2, 3))
# The first solve of each action only warms the memory.
solves = [{**propagator("source", f"{a['FermAct']}{i}", a, inverter(RsdCG)), "Name": "PROPAGATOR_FERM"}
          for a in actions for i, RsdCG in enumerate((0.5, 0.5, 0.008))]
run = timed_run(document({**noise, "Name": "MAKE_SOURCE_FERM"}, solves, nrow=nrow, cfg_type="DISORDERED"), processes)

seconds = printed(run, r"invcg2_array Performance/CPU: t=(\S+)\(s\)").reshape(-1, 3)
counts = printed(run, r"InvCG: k = (\d+)").astype(int).reshape(-1, 3)
for a, (_, short, long), (_, few, many) in zip(actions, seconds, counts):
    slices = a.get("N5", N5 | 1)
    print(f"{processes} processes, lattice {xml(nrow)}, {a['FermAct']} with N5 {slices}: "
          f"{1e3 * (long - short) / (many - few) / slices:.3f} ms an iteration and slice ({many - few} iterations)")
