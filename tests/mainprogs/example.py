"""example.py INPUT 1,4: the example runs on these numbers of processes, with the same results. One whose comment says
"Run OTHER.xml first" finds the files of that one."""
import sys

from program import *

EXAMPLE, PROCESSES = Path(sys.argv.pop(1)), sys.argv.pop(1).split(",")


class Example(ProgramTest):
    def run_example(self, path, processes):
        text = path.read_text()
        for before in re.findall(r"Run (\w+\.xml) first", text):
            self.run_example(path.with_name(before), processes)
        return self.kestrel(text, processes=processes)

    def test_runs(self):
        first, *others = (self.run_example(EXAMPLE, int(processes)) for processes in PROCESSES)
        for other in others:
            self.assertSameOutput(first.root, other.root, tolerance=1e-6, floor=1e-9)  # solvers stop at their residuals


main()
