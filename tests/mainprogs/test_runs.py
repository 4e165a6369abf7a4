"""Runs of the program as a whole: its starts, its options and its own output."""
import resource
import shutil

from program import *


class Runs(ProgramTest):
    def test_same_numbers_on_any_nodes(self):
        run = self.run_on_grids(grids=[(1, 1, 2, 2), (2, 1, 1, 2)], tolerance=1e-13)
        self.assertClose([number(run.root, "Observables/" + name) for name in ("w_plaq", "link")],
                         [0.994764948925992, 0.379317698946318], 1e-13)

    def test_same_bits_on_any_nodes(self):
        def fingerprints(processes):
            _, console, _ = launch([KESTREL.parent / "tests/mainprogs/start_fingerprint"], processes)
            return re.findall("^fingerprint.*", console, re.M)
        expected = fingerprints(1)
        self.assertEqual(len(expected), 3)
        self.assertEqual([fingerprints(2), fingerprints(6)], [expected, expected])

    def test_can_be_repeated_from_its_output(self):
        first = self.kestrel(cfg_type="DISORDERED", seed=(5, 6, 7, 8), processes=2).root
        again = self.kestrel(ElementTree.tostring(first.find("Input/kestrel"), "unicode"), processes=2).root
        self.assertClose(numbers(again, "Observables/pollp"), numbers(first, "Observables/pollp"), 0)
        self.assertEqual(list(numbers(first, "RNG")), [5, 6, 7, 8])
        self.assertIsNotNone(first.find("Config_info/disordered"))
        self.assertEqual([e.tag for e in first],
                         ["Input", "ProgramInfo", "RNG", "Config_info", "Observables", "InlineObservables"])

    def test_takes_names_from_its_directory(self):
        (self.folder / "sub").mkdir()
        (self.folder / "sub/DATA").write_text(document(cfg_type="UNIT"))
        run = Run(*launch([KESTREL, "--kestrel-cwd", "sub", "-l", "log", "-x"], cwd=self.folder), self.folder / "sub/XMLDAT")
        self.assertIn("KESTREL: ran successfully", run.console)
        self.assertEqual(number(run.root, "Observables/w_plaq"), 1)
        self.assertFalse((self.folder / "sub/log").exists())

    def test_helps_with_status_zero(self):
        for processes in 1, 4:
            status, _, errors = launch([KESTREL, "-i", "a.xml", "--help"], processes)
            self.assertEqual(status, 0)
            self.assertIn("   --kestrel-i   [./a.xml]  xml input file name\n", errors)

    def test_a_full_disk_ends_the_run_before_the_next_measurement(self):
        sources = [point_source(f"s{n}") for n in range(40)]
        for processes in 1, 4:
            run = self.start(sources, processes=processes, arguments=["-o", "/dev/full"])
            self.assertRefused(run, "Error writing file = /dev/full\n")
            self.assertNotIn("Doing elem", run.console)
        size = self.kestrel(sources).output.stat().st_size
        limit = lambda: resource.setrlimit(resource.RLIMIT_FSIZE, (size - 8000, size - 8000))
        run = self.start(sources, popen={"preexec_fn": limit})
        self.assertRefused(run, f"Error writing file = {run.output}\n")
        self.assertIn("Doing elem[2]", run.console)
        self.assertNotIn("Doing elem[40]", run.console)

    def test_measures_on_a_field_without_a_record(self):
        header = (19920410).to_bytes(4, "big") + (b" " * 14 + b"02 04").ljust(1020)
        (self.folder / "unit").write_bytes(header + np.tile(np.eye(3), (4 * 32, 1)).astype(">c16").tobytes())
        road = point_source("s"), propagator("s", "p"), sink("p", "q"), hadron_spectrum("q", "q")
        bare = self.kestrel(*road, nrow=(2, 2, 2, 4), cfg_type="CPPACS", cfg_file="unit", processes=2)
        unit = self.kestrel(*road, nrow=(2, 2, 2, 4), cfg_type="UNIT")
        self.assertEqual(len(bare[3].find("Config_info")), 0)
        mesons = ".//Point_Point_Wilson_Mesons"
        self.assertSameOutput(bare[3].find(mesons), unit[3].find(mesons))

    def test_takes_the_frame_and_the_states_of_the_manual(self):
        def inputs(page):
            return re.findall(r"```xml\n(.*?)```", (ROOT / "docs" / page).read_text(), re.S)

        def applied(group):
            kind = "Gauge" if group.startswith("<Gauge") else "Ferm"
            if not group.startswith(f"<{kind}State>"):
                group = f"<{kind}State><Name>SIMPLE_{kind.upper()}_STATE</Name>{group}</{kind}State>"
            return measurement(f"APPLY_{kind.upper()}_STATE", "<version>1</version>" + group, output_id=hash(group))

        self.assertEqual(self.kestrel(inputs("input.md")[0])[0].tag, "PolyakovLoop")
        run = self.kestrel(*map(applied, inputs("boundaries_and_states.md")), cfg_type="UNIT")
        for i, loops in enumerate([(1, 1, 1, -1), (1j, 1, 1, -1), (1, 1, 1, 1), (1, 1, 1, -1)]):
            self.assertClose(numbers(run[i], "Link_observables/pollp"), loops)


class ProjectFolder(ProgramTest):
    """./run in a small project, whose program is a copy of its source."""

    CMAKE = """cmake_minimum_required(VERSION 3.21)
project(kestrel NONE)
set(source ${PROJECT_SOURCE_DIR})
add_custom_target(kestrel COMMAND ${source}/compile ${source}/source)
"""

    def setUp(self):
        super().setUp()
        self.project, self.tools, self.disk = (self.folder / name for name in ("project", "tools", "disk"))
        (self.project / "cmake").mkdir(parents=True)
        self.tools.mkdir()
        for name in "run", "test", "cmake/prepare.sh", "cmake/mpirun":
            shutil.copy(ROOT / name, self.project / name)
        (self.project / "CMakeLists.txt").write_text(self.CMAKE)
        (self.project / "input.xml").touch()
        self.write(self.project, compile="cp $1 kestrel", source="echo first")
        self.write(self.tools, **{"dpkg-query": "echo install ok installed"})

    def write(self, folder, **scripts):
        """Shell scripts. Those in self.tools come before the machine's commands."""
        for name, lines in scripts.items():
            (folder / name).write_text(f"#!/bin/sh\n{lines}\n")
            (folder / name).chmod(0o755)

    def write_sources(self, cmake, **sources):
        """A program in C++ takes the place of the script: its lines for CMake, and the texts of its NAME.cpp."""
        head = "cmake_minimum_required(VERSION 3.21)\nproject(kestrel CXX)\n"
        (self.project / "CMakeLists.txt").write_text(head + cmake + "\n")
        for name, text in sources.items():
            (self.project / f"{name}.cpp").write_text(text + "\n")

    def run_in(self, project, within=()):
        path = f"PATH={self.tools}:{os.environ['PATH']}"
        return launch(["env", path, project / "run", project / "input.xml"], cwd=self.folder, within=within)

    def assertRuns(self, project, program, *lines, within=()):
        status, console, errors = self.run_in(project, within)
        self.assertEqual(status, 0, console + errors)
        for line in program, *lines:
            self.assertIn(f"{line}\n", console)
        return console

    def test_one_builds_and_the_others_wait(self):
        """Though a process stays behind, as the server of a compiler cache does."""
        self.write(self.project, compile="set -e\nmkdir busy\nsleep 9 >/dev/null 2>&1 &\nsleep 1.5\n"
                                         "cp $1 kestrel\nrmdir busy")
        with ThreadPoolExecutor(3) as pool:
            consoles = list(pool.map(lambda _: self.assertRuns(self.project, "first"), range(3)))
        waiting = "== waiting for another build in build/"
        self.assertEqual(sorted(waiting in console for console in consoles), [False, True, True])
        self.assertNotIn(waiting, self.assertRuns(self.project, "first"))

    def test_who_may_not_write_takes_the_program_as_it_is(self):
        self.project.chmod(0o555)
        if launch([*AS_USER, "test", "-w", self.project])[0] == 0:
            self.skipTest("this user may write to every folder")
        status, _, errors = self.run_in(self.project, AS_USER)
        self.assertEqual((status, errors), (1, "== cannot build: no right to write to build/\n"))
        self.project.chmod(0o755)
        self.assertRuns(self.project, "first")
        self.write(self.project, source="echo second")
        (self.project / "build").chmod(0o555)
        self.assertRuns(self.project, "first", within=AS_USER)
        self.assertEqual(launch([self.project / "test"], within=AS_USER)[0::2], (1, errors))
        (self.project / "build").chmod(0o755)
        self.assertRuns(self.project, "second", within=AS_USER)

    def test_a_build_on_another_disk_follows_its_project_only(self):
        (self.project / "build").symlink_to(self.disk)
        self.assertRuns(self.project, "first")
        copy = shutil.copytree(self.project, self.folder / "copy", symlinks=True)
        self.write(copy, source="echo copy")
        self.assertRuns(copy, "copy", f"== build/ belongs to {self.project}: making a new one")
        self.assertIn("first", (self.disk / "kestrel").read_text())
        neighbour = self.disk / "another project/CMakeCache.txt"
        neighbour.parent.mkdir()
        neighbour.touch()
        moved = self.project.rename(self.folder / "moved")
        self.write(moved, source="echo moved")
        self.assertIn(f"== build/ was made for {self.project}: configuring it anew", self.assertRuns(moved, "moved"))
        self.assertIn("moved", (self.disk / "kestrel").read_text())
        self.assertTrue(neighbour.exists())
        self.write(moved, source="echo theirs")
        theirs = shutil.copytree(moved, self.folder / "theirs", symlinks=True)
        moved.rename(self.folder / "out of sight")
        self.disk.chmod(0o555)
        self.assertRuns(theirs, "theirs", within=AS_USER)

    def test_leaves_a_script_the_list_that_it_reads(self):
        self.write(self.tools, **{"dpkg-query": "exit 1", "apt-get": "cat", "sudo": "cat"})
        self.write(self.project, source="cat\necho first")
        loop = 'seq 3 | while read n; do "$@"; done'
        console = self.assertRuns(self.project, "first", within=["bash", "-c", loop, "loop"])
        self.assertEqual(console.count("first\n"), 3, console)

    def test_a_signal_ends_all_processes_and_a_loop_of_runs(self):
        """Ctrl-C reaches every process in the terminal, `timeout` all those of its command, and `kill` one."""
        started = self.folder / "started"
        waiting = f"touch {started}\nexec sleep 300"
        run = f"PATH={self.tools}:$PATH {self.project}/run {self.project}/input.xml 2"
        loop = f"for n in 1 2; do {run} || echo failed; done"

        def twice(process, number):
            os.kill(process, number)
            time.sleep(0.3)
            os.kill(process, number)

        def firmly(group, number):
            os.killpg(group, number)
            time.sleep(2)
            os.killpg(group, signal.SIGKILL)

        for what, scripts, command, send, number in [
                ("Ctrl-C in a build", {"compile": waiting}, loop, os.killpg, signal.SIGINT),
                ("Ctrl-C", {"compile": "cp $1 kestrel", "source": waiting}, loop, os.killpg, signal.SIGINT),
                ("kill", {}, "exec env " + run, os.kill, signal.SIGTERM),
                ("kill, twice", {}, "exec env " + run, twice, signal.SIGTERM),
                ("timeout -k 2", {}, "exec env " + run, firmly, signal.SIGTERM),
                ("nohup, Ctrl-C", {}, "exec nohup env " + run, os.killpg, signal.SIGINT),
                ("nohup, a closed terminal", {"source": f"touch {started}\nsleep 1"}, "exec nohup env " + run, os.killpg,
                 signal.SIGHUP)]:
            with self.subTest(what):
                self.write(self.project, **scripts)
                started.unlink(missing_ok=True)
                child = subprocess.Popen(["bash", "-c", command], cwd=self.folder, env={**os.environ, **ENVIRONMENT},
                                         stdout=subprocess.PIPE, text=True, start_new_session=True,
                                         preexec_fn=lambda: signal.signal(signal.SIGINT, signal.SIG_DFL))
                while not started.exists() and child.poll() is None:
                    time.sleep(0.1)
                send(child.pid, number)
                try:
                    console, _ = child.communicate(timeout=60)
                    time.sleep(0.2)  # a process closes its output shortly before it has ended
                    status = 0 if number == signal.SIGHUP else -number
                    self.assertEqual((child.returncode, processes_of(child.pid)), (status, {}), console)
                    self.assertNotIn("failed", console)
                finally:
                    for process in processes_of(child.pid):
                        os.kill(process, signal.SIGKILL)

    def test_starts_processes_with_the_mpi_that_it_loads(self):
        near = self.project / "build/mpi/bin"
        near.mkdir(parents=True)
        for library, folder, launcher in [("mpi", self.tools, "mpirun"), ("mpi", near, "mpirun"),
                                          ("mpi", near, "mpirun.openmpi"), ("mpich", near, "mpirun.mpich")]:
            self.write_sources(f"add_library({library} SHARED mpi.cpp)\n"
                               f"set_target_properties({library} PROPERTIES LIBRARY_OUTPUT_DIRECTORY mpi/lib/release)\n"
                               f"add_executable(kestrel kestrel.cpp)\ntarget_link_libraries(kestrel {library})",
                               mpi='#include <cstdio>\nvoid f() { std::puts("first"); }',
                               kestrel="void f();\nint main() { f(); }")
            self.write(folder, **{launcher: f"echo {folder.name}/{launcher}\nshift 2\nexec $@"})
            self.assertRuns(self.project, "first", f"{folder.name}/{launcher}")

    def test_clones_with_one_compiler_cache_build_their_own_headers(self):
        shutil.copy(ROOT / "cmake/compiler.cmake", self.project / "cmake")
        self.write_sources("set(KESTREL_ARCH native)\ninclude(cmake/compiler.cmake)\nadd_executable(kestrel kestrel.cpp)\n"
                           "target_link_libraries(kestrel kestrel_target)\ntarget_include_directories(kestrel PRIVATE .)\n"
                           "target_precompile_headers(kestrel PRIVATE <all.h>)",
                           kestrel="int main() { std::puts(word); }")
        self.project.joinpath("all.h").write_text('#include "word.h"\n#include <cstdio>\n')
        clone = shutil.copytree(self.project, self.folder / "clone")
        cache = ["env", "-u", "CCACHE_DEPEND", f"CCACHE_DIR={self.folder}/cache"]
        for words in ("first", "first"), ("second", "third"):
            for project, word in zip((self.project, clone), words):
                project.joinpath("word.h").write_text(f'constexpr char word[] = "{word}";\n')
                self.assertRuns(project, word, within=cache)

    def test_a_copy_does_not_look_at_its_old_place(self):
        self.write_sources("add_executable(kestrel kestrel.cpp)",
                           kestrel='#include <cstdio>\nint main() { std::puts("first"); }')
        self.assertRuns(self.project, "first")
        copy = shutil.copytree(self.project, self.folder / "copy")
        self.project.chmod(0)
        for _ in range(2):
            self.assertRuns(copy, "first", within=AS_USER)

    def test_builds_without_what_it_cannot_install_or_use(self):
        self.write(self.tools, **{"dpkg-query": "exit 1", "apt-get": "exit 100", "sudo": '[ "$1" = -n ]'},
                   ccache='[ "$CCACHE_DISABLE" ] && exec "$@"')
        self.write(self.project, compile="ccache cp $1 kestrel")
        self.assertIn("trying with what is here", self.assertRuns(self.project, "first"))

    def test_members_of_a_group_build_in_turn(self):
        self.project.chmod(0o2755)
        self.write(self.tools, ccache="")
        self.write(self.project, compile="cp $1 kestrel\necho umask $CCACHE_UMASK")
        self.assertRuns(self.project, "first", "umask 0022", within=["sh", "-c", 'umask 022; exec "$@"', "sh"])
        for name in "CMakeCache.txt", "CMakeFiles":
            self.assertTrue((self.project / "build" / name).stat().st_mode & 0o020, name)


main()
