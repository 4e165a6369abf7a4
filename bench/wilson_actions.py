#!/usr/bin/python3
"""wilson_actions.py [PROCESSES [X Y Z T]]: what an iteration of all twelve columns costs with each Wilson-type action,
and what its propagator costs beyond Wilson's before the first one. From an input file, in about 30 s on one process."""
from timed import *

processes, *nrow = arguments(1, 16, 16, 16, 32)
iterations, rounds = (6, 2) if processes == 1 else (15, 3)  # the best round counts
smeared = {"Name": "SLIC_FERM_STATE", "rho": 0.1, "n_smear": 1, "FermionBC": action()["FermionBC"]}
actions = [action("WILSON"), action("CLOVER", clovCoeff=1), action("PARWILSON", H=0.1),
           action("SLIC", clovCoeff=1, FermState=smeared)]


def solve(fermact, MaxCG):
    return [propagator("source", "prop", fermact, inverter(RsdCG=0, MaxCG=MaxCG)), *erase("prop")]


# The first solve only touches the memory that the others will use.
solves = [solve(actions[-1], 0)] + [solve(fermact, n) for fermact in actions for n in (1, 1 + iterations)] * rounds
run = timed_run(document(point_source("source"), *solves, nrow=nrow), processes)
seconds = printed(run, r"PROPAGATOR: total time = (\S+)")[1:].reshape(rounds, -1, 2).min(0)
each = (seconds[:, 1] - seconds[:, 0]) / iterations
setup = seconds[:, 0] - each

print(f"{processes} processes, lattice {xml(nrow)}\naction     ms/iteration  / Wilson's  extra set-up, in iterations")
for fermact, t, s in zip(actions, each, setup):
    print(f"{fermact['FermAct']:10} {1e3 * t:12.1f} {t / each[0]:11.2f} {(s - setup[0]) / t:13.1f}")
