#!/usr/bin/python3
"""stochastic.py [PROCESSES]: the seconds of the stochastic operators for lines of eight dilutions on 8 8 8 16, with
smeared quarks. Time is direction 2, so that eight slices make a line."""
from timed import *
from stochastic_inputs import *

processes, J = arguments(1)[0], 2
lines = [[f"q{seed}.{t}" for t in range(8)] for seed in range(3)]
solves = [solution(lines[seed][t], dilution(seed, J, t), inverter(RsdCG=1e-2)) for seed in range(3) for t in range(8)]
smearing = {**gauss(2.0, J), "wvfIntPar": 20}
cases = {}
for mom2_max in (0, 3):
    cases[f"baryon, mom2_max {mom2_max}"] = baryon("op", lines, mom2_max, SourceQuarkSmearing=smearing,
                                                  SinkQuarkSmearing=smearing)
    cases[f"meson, mom2_max {mom2_max}"] = meson("op", lines[:2], ends(J, smearing, smearing), mom2_max)
run = timed_run(document(*solves, *cases.values(), nrow=(8, 8, 8, 16)), processes)

phases = r"(?:(?:Sources|Operator).*: time=|STOCH_\w+: total time =) (\S+)"
print(f"{'':20}    read   noise  source    sink   write   total")
for name, seconds in zip(cases, printed(run, phases).reshape(len(cases), -1)):
    print(f"{name:20}" + "".join(f"{s:8.3f}" for s in seconds))
