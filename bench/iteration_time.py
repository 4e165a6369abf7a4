#!/usr/bin/python3
"""The time that PROPAGATOR takes for an iteration and column, from two solves that are cut off at different MaxCG.

    bench/iteration_time.py -n 8 --lattice 16 16 16 32
    bench/iteration_time.py --action "<FermAct>CLOVER</FermAct><Mass>0.1</Mass><clovCoeff>1</clovCoeff>
                                      <boundary>1 1 1 -1</boundary>"
"""
import argparse

from timed import *

parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
parser.add_argument("-n", type=int, default=1, help="processes")
parser.add_argument("--lattice", type=int, nargs=4, default=(16, 16, 16, 32))
parser.add_argument("--action", default=action(Mass=0.01), help='what stands inside "FermionAction"')
parser.add_argument("--spins", default="FULL", help='"quarkSpinType"')
parser.add_argument("--iterations", type=int, default=10, help="what the longer solve does more")
parser.add_argument("--repeats", type=int, default=2, help="the least time counts")
args = parser.parse_args()


def solve(MaxCG):
    return [propagator("source", "prop", args.action, inverter(0, MaxCG), quarkSpinType=args.spins), *erase("prop")]


# The first solve of all also pays for the first touch of its memory.
lengths = [1] + [1, 1 + args.iterations] * args.repeats
run = timed_run(document(point_source("source"), *map(solve, lengths), nrow=args.lattice), args.n)
counts = [int(n.text) for n in run.root.iter("ncg_had")]
seconds = printed(run, r"Propagator computed: time= (\S+)")
short, long = min(seconds[1::2]), min(seconds[2::2])
each = (long - short) / (counts[2] - counts[1])
print(f"{args.n} processes, lattice {' '.join(map(str, args.lattice))}: {1e3 * each:.3f} ms an iteration and column, "
      f"and {short - each * counts[1]:.3f} s a propagator besides")
