"""Times each program of programs/ as a macro and in Lua, in turn, the macros of workloads/, and the drawing of a
large universe.

measure.py BUILD_FOLDER ROUNDS
"""

import math
import os
import pathlib
import subprocess
import sys
import tempfile
import time

from workloads import measure_workloads

PROGRAMS = {
    "fibonacci": "recursive Fibonacci of 30, 5 times",
    "loops": "100 million steps of nested loops",
    "sieve": "prime sieve over 60,000 elements, 100 times",
    "mandelbrot": "Mandelbrot over 400 x 400 points",
    "text": "build, search, change, split 100,000 lines",
    "sort": "sort 20,000 records by String and Double",
    "variants": "3 million steps with Variants",
    "host_calls": "3 million calls of a host object's method",
}
MEAN_GOAL = 1.0
PROGRAM_GOAL = 1.5
LINES_GOAL = 1_000_000
START_GOAL = 0.010
LONG_RUN_GOAL = 1.25

PROCEDURES = 1000
MACRO_PROCEDURE = """Function Work{0}(count As Integer, factor As Double) As Double
Dim i As Integer, total As Double, label As String
label = "part {0}"
{1}Work{0} = total + Len(label)
End Function
"""
MACRO_BLOCK = """For i = 1 To count
total = total + i * factor - {0}
If total > 1000 Then
total = total / 2
Else
label = Left$(label, 4) + "x"
End If
Next i
"""
LUA_PROCEDURE = """function Work{0}(count, factor)
local total, label = 0.0
label = "part {0}"
{1}return total + #label
end
"""
LUA_BLOCK = """for i = 1, count do
total = total + i * factor - {0}
if total > 1000 then
total = total / 2
else
label = string.sub(label, 1, 4) .. "x"
end
end
"""
BLOCKS = 11
COMMENTS = 7  # make it 100 lines a procedure


def write_long_sources(folder):
    def procedures(procedure, block, comment):
        body = "".join(block.format(i) for i in range(BLOCKS)) + comment * COMMENTS
        return "".join(procedure.format(number, body) for number in range(PROCEDURES))

    macro = procedures(MACRO_PROCEDURE, MACRO_BLOCK, "' and so on\n")
    lua = procedures(LUA_PROCEDURE, LUA_BLOCK, "-- and so on\n")
    (folder / "long.orx").write_text(macro + "Sub Main\nEnd Sub\n")
    (folder / "long.lua").write_text(lua)
    return macro.count("\n") + 2


class Runner:
    def __init__(self, build_folder, work_folder):
        here = pathlib.Path(__file__).resolve().parent
        self.programs = here / "programs"
        self.macro_runner = build_folder / "bin" / "macro_runner"
        self.work_folder = work_folder
        self.environment = dict(os.environ, LUA_CPATH=f"{build_folder}/lib/?.so")

    def command(self, source):
        if source.suffix == ".lua":
            return ["lua5.4", source]
        return [self.macro_runner, source, self.work_folder / (source.stem + ".orb")]

    def run(self, source):
        """The seconds of processor time and the KB of memory that a program needs."""
        # `time` stands between, because a process counts the memory of the one that it was forked from.
        memory = self.work_folder / "memory"
        process = subprocess.Popen(
            ["time", "-f", "%M", "-o", memory, *self.command(source)],
            stdout=subprocess.PIPE, stderr=subprocess.STDOUT, env=self.environment, cwd=self.work_folder)
        output = process.stdout.read()
        _, status, usage = os.wait4(process.pid, 0)
        process.returncode = os.waitstatus_to_exitcode(status)
        if process.returncode:
            sys.exit(f"{source.name} failed:\n{output.decode(errors='replace')}")
        return usage.ru_utime + usage.ru_stime, int(memory.read_text().split()[-1])

    def seconds_to_first_output(self, source):
        begin = time.perf_counter()
        process = subprocess.Popen(self.command(source), stdout=subprocess.PIPE, env=self.environment)
        process.stdout.read(1)
        seconds = time.perf_counter() - begin
        process.communicate()
        return seconds

    def compare(self, source, rounds):
        """Of several runs in turn, those with the middle ratio: ((seconds, KB) of the macro, the same of Lua).

        The machine's speed changes from one second to the next, and least between neighbours.
        """
        results = [(self.run(source.with_suffix(".orx")), self.run(source.with_suffix(".lua")))
                   for _ in range(rounds)]
        return sorted(results, key=lambda runs: runs[0][0] / runs[1][0])[rounds // 2]


def verdict(is_met, goal):
    return f"goal {goal}: {'met' if is_met else 'MISSED'}"


def print_row(title, macro, lua, rest=""):
    print(f"{title:45}{macro:>12}{lua:>12}  {rest}".rstrip(), flush=True)


def measure_programs(runner, rounds):
    ratios = []
    for name, title in PROGRAMS.items():
        (macro, macro_memory), (lua, lua_memory) = runner.compare(runner.programs / name, rounds)
        ratios.append(macro / lua)
        print_row(title, f"{macro:.3f} s", f"{lua:.3f} s",
                  f"{ratios[-1]:5.2f}  {macro_memory / 1024:5.1f} MB {lua_memory / 1024:5.1f} MB  "
                  + verdict(ratios[-1] <= PROGRAM_GOAL, PROGRAM_GOAL))
    mean = math.exp(sum(map(math.log, ratios)) / len(ratios))
    print_row("geometric mean", "", "", f"{mean:5.2f}  {'':17}  " + verdict(mean <= MEAN_GOAL, MEAN_GOAL))


def measure_compiling(runner, rounds):
    lines = write_long_sources(runner.work_folder)
    # The goal is a speed of its own, so the fastest run counts: other work on the machine only adds time.
    (macro, macro_memory), (lua, lua_memory) = (
        min(runner.run(runner.work_folder / name) for _ in range(rounds)) for name in ("long.orx", "long.lua"))
    print_row(f"compile {lines:,} lines, lines a second", f"{lines / macro:,.0f}", f"{lines / lua:,.0f}",
              f"{macro / lua:5.2f}  {macro_memory / 1024:5.1f} MB {lua_memory / 1024:5.1f} MB  "
              + verdict(lines / macro >= LINES_GOAL, f"{LINES_GOAL:,}"))


def measure_start(runner, rounds):
    (runner.work_folder / "hello.orx").write_text('Sub Main\nPrint "Hello"\nEnd Sub\n')
    (runner.work_folder / "hello.lua").write_text('print("Hello")\n')
    macro, lua = (min(runner.seconds_to_first_output(runner.work_folder / name) for _ in range(4 * rounds))
                  for name in ("hello.orx", "hello.lua"))
    print_row("from process start to the first Print", f"{macro * 1000:.1f} ms", f"{lua * 1000:.1f} ms",
              f"{macro / lua:5.2f}  {'':17}  " + verdict(macro < START_GOAL, f"{START_GOAL * 1000:.0f} ms"))


def measure_long_runs(build_folder, work_folder):
    print()
    print_row("long runs, by tenths", "first", "last", "ratio  memory")
    sources = pathlib.Path(__file__).parent / "long"
    output = subprocess.run([build_folder / "bin" / "long_runs", sources, work_folder],
                            stdout=subprocess.PIPE, text=True, check=True).stdout
    for line in output.splitlines():
        *numbers, title = line.split(" ", 4)
        first, first_memory, last, last_memory = map(float, numbers)
        ratio = max(last / first, last_memory / first_memory)
        print_row(title, f"{first:.3f} s", f"{last:.3f} s",
                  f"{last / first:5.2f}  {first_memory / 1024:5.1f} MB {last_memory / 1024:5.1f} MB  "
                  + verdict(ratio <= LONG_RUN_GOAL, LONG_RUN_GOAL))


def measure_drawing(build_folder, work_folder):
    program = build_folder / "bin" / "drawing_speed"
    if not program.exists():  # without Qt
        return
    print()
    print_row("the drawing of a large universe", "", "")
    output = subprocess.run([program, work_folder], stdout=subprocess.PIPE, stderr=subprocess.DEVNULL,
                            text=True, check=True).stdout
    for line in output.splitlines():
        seconds, goal, title = line.split(" ", 2)
        print_row(title, f"{float(seconds) * 1000:.1f} ms", "",
                  verdict(float(seconds) <= float(goal), f"{float(goal) * 1000:.0f} ms"))


def main():
    build_folder, rounds = pathlib.Path(sys.argv[1]).resolve(), int(sys.argv[2])
    with tempfile.TemporaryDirectory() as folder:
        runner = Runner(build_folder, pathlib.Path(folder))
        print_row("", "macro", "Lua 5.4", "ratio  peak memory")
        measure_programs(runner, rounds)
        measure_workloads(runner, rounds, print_row, verdict)
        print()
        measure_compiling(runner, rounds)
        measure_start(runner, rounds)
        measure_long_runs(build_folder, runner.work_folder)
        measure_drawing(build_folder, runner.work_folder)


main()
