"""example.py INPUT: the example gives the same numbers on one process and on four. One whose comment says
"Run OTHER.xml first" finds the files of that one."""
import sys

from program import *

EXAMPLE = Path(sys.argv.pop(1))


class Example(ProgramTest):
    def run_example(self, path, processes):
        text = path.read_text()
        for before in re.findall(r"Run (\w+\.xml) first", text):
            self.run_example(path.with_name(before), processes)
        return self.kestrel(text, processes=processes)

    def test_on_one_and_four(self):
        one, four = (self.run_example(EXAMPLE, processes) for processes in (1, 4))
        self.assertSameOutput(one.root, four.root, tolerance=1e-6, floor=1e-9)  # solvers stop at their residuals


main()
