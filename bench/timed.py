"""What the scripts that time the program from an input file share. They take the program from build/, or from
KESTREL in the environment, and write their inputs with the tests' functions."""
import sys
from pathlib import Path

sys.path += [str(Path(__file__).resolve().parents[1] / "tests" / folder) for folder in ("support", "mainprogs")]
from program import *  # noqa: E402

ENVIRONMENT.clear()  # messages travel as in a user's run, not as on the crowded machine of a test


def arguments(*defaults):
    """The integers of the command line, filled up."""
    given = [int(word) for word in sys.argv[1:]]
    return given + list(defaults[len(given):])


def timed_run(text, processes):
    with tempfile.TemporaryDirectory() as folder:
        Path(folder, "DATA").write_text(text)
        run = Run(*launch([KESTREL], processes, folder, timeout=86400), Path(folder, "XMLDAT"))
    if run.status:
        sys.exit(str(run))
    return run


def printed(run, pattern):
    """The number in every console line that matches."""
    return np.array(re.findall(pattern, run.console), dtype=float)
