"""run_fatal_cases.py N PROGRAM: every case that PROGRAM lists ends N processes with status 1 and its text on one of the
two streams."""
import sys

from program import *

processes, program = int(sys.argv[1]), sys.argv[2]
cases = [line.split("\t") for line in subprocess.check_output([program, "--list-fatal"], text=True).splitlines()]


def fails(case):
    name, text = case
    with tempfile.TemporaryDirectory() as folder:  # the cases leave files behind
        status, console, errors = launch(["env", f"TMPDIR={folder}", program, f"--fatal={name}"], processes, timeout=120)
    if status == 1 and (text in errors or text in console):
        return False
    print(f'FAILED {name} on {processes} processes: status {status}, expected 1 and "{text}"\n{console}\n{errors}')
    return True


with ThreadPoolExecutor(3) as pool:  # ending a run is mostly waiting
    failed = sum(pool.map(fails, cases))
print(f"{len(cases) - failed} passed, {failed} failed")
sys.exit(failed > 0 or not cases)
