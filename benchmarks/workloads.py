"""Times the macros of workloads/, which do what macros do most.

Beside each stand the milliseconds that Lua 5.4 or Python 3.11, whichever was faster, needed for the same, and how
many times as long the macro may take. They were measured on a machine that sorts NUMBERS in SORTING seconds; others
are compared with it by that.
"""

import math
import time

WORKLOADS = {
    "grow_strings": ("ReDim Preserve by one, texts", 2, 4.0),
    "grow_longs": ("ReDim Preserve by one, numbers", 2, 4.0),
    "grow_records": ("ReDim Preserve by one, records with texts", 4, 2.0),
    "grow_steps": ("ReDim Preserve by 500, texts", 6, 1.5),
    "append_letters": ("build a text letter by letter", 22, 0.5),
    "append_numbers": ("build a list of numbers with &", 145, 0.5),
    "append_element": ("append to elements and records", 146, 0.5),
    "letter_codes": ("checksum with Asc(Mid$())", 54, 1.5),
    "function_on_long_text": ("give a long text to a small Function", 22, 3.0),
    "variant_letters": ("read a long text in a Variant", 16, 2.0),
    "replace_all": ("replace every comma of a text", 42, 0.5),
    "mid_statement": ("change a long text letter by letter", 15, 3.0),
    "csv_getfield": ("split short lines with GetField$", 43, 1.5),
    "write_lines": ("Print # line by line", 33, 2.0),
    "read_lines": ("Line Input #", 39, 3.0),
    "binary_numbers": ("Put and Get of Integers", 43, 1.0),
    "input_blocks": ("read a file in blocks with Input$", 24, 1.0),
    "input_letters": ("read a file letter by letter with Input$", 5, 4.0),
    "log_file": ("open a log, write a line, close it", 52, 3.0),
    "bubble_texts": ("bubble sort of texts", 22, 1.5),
    "hash_table": ("a dictionary by hand", 61, 1.0),
    "variant_array": ("numbers, texts and Empty in an array", 13, 1.5),
    "date_parts": ("DateSerial, Year, Month, Day, Weekday", 45, 0.5),
    "format_numbers": ("Format$", 106, 1.5),
    "deep_recursion": ("recursion 400 deep", 6, 1.0),
    "record_by_reference": ("a Sub changes a record", 27, 1.0),
    "matrix": ("multiply two-dimensional arrays", 10, 1.0),
    "compare_text": ("Option Compare Text", 95, 1.0),
    "trim_and_case": ("UCase$ and Trim$", 29, 1.5),
    "errors_goto": ("On Error GoTo in a Function", 21, 1.0),
    "doevents": ("DoEvents in every round", 2, 2.0),
    "early_object": ("a method of the host's object", 40, 1.0),
    "like": ("Like with *, # and [a-z]", 176, 1.5),
    "like_long": ("Like on a long text without a match", 2, 1.5),
    "rounding": ("Int, Fix, CLng, Abs, Sgn, Mod, \\", 90, 0.5),
    "for_double": ("nested For with Doubles", 12, 1.5),
    "for_variant": ("undeclared variables, numbers in texts", 26, 4.0),
    "many_procedures": ("100 procedures, called in turn", 22, 2.0),
    "local_arrays": ("a Function with arrays of its own", 35, 1.0),
    "print_lines": ("Print to the console", 25, 2.0),
    "fixed_texts": ("String * 20, LSet, RSet", 64, 1.0),
    "new_files": ("write one new file after the other", 64, 1.5),
    "globals_and_static": ("module variables and Static", 26, 1.0),
}
MEAN_GOAL = 1.0
NUMBERS = [i * 7919 % 1000003 / 2 for i in range(200000)]
SORTING = 0.0072
LEAST = 0.002  # seconds; what is faster counts as so many

WORK_PROCEDURE = """Function Work{0}(a As Long, s As String) As Long
Dim i As Long, r As Long
For i = 1 To 10
If i > a Then r = r + Len(s) Else r = r + i
Next
Work{0} = r + {0}
End Function
"""


def write_many_procedures(file):
    numbers = range(1, 101)
    calls = "".join(f't = t + Work{number}(5, "text")\n' for number in numbers)
    file.write_text("".join(map(WORK_PROCEDURE.format, numbers)) +
                    f"Sub Main\nDim i As Long, t As Long\nFor i = 1 To 2000\n{calls}Next\nPrint t\nEnd Sub\n")


def speed_of_machine(rounds):
    """How many times as long as the other machine this one takes."""
    def sort():
        begin = time.process_time()
        sorted(NUMBERS)
        return time.process_time() - begin

    return min(sort() for _ in range(3 * rounds)) / SORTING


def measure_workloads(runner, rounds, print_row, verdict):
    empty = runner.work_folder / "empty.orx"
    empty.write_text("Sub Main\nEnd Sub\n")
    write_many_procedures(runner.work_folder / "many_procedures.orx")
    start = min(runner.run(empty)[0] for _ in range(rounds))
    scale = speed_of_machine(rounds) / 1000
    ratios = []
    print()
    print_row("what macros do most", "macro", "Lua, Python", "ratio")
    for name, (title, milliseconds, goal) in WORKLOADS.items():
        folder = runner.work_folder if name == "many_procedures" else runner.programs.parent / "workloads"
        macro = max(min(runner.run(folder / f"{name}.orx")[0] for _ in range(rounds)) - start, LEAST)
        ratios.append(macro / (milliseconds * scale))
        print_row(title, f"{macro:.3f} s", f"{milliseconds * scale:.3f} s",
                  f"{ratios[-1]:5.2f}  {'':17}  " + verdict(ratios[-1] <= goal, goal))
    mean = math.exp(sum(map(math.log, ratios)) / len(ratios))
    print_row("geometric mean", "", "", f"{mean:5.2f}  {'':17}  " + verdict(mean <= MEAN_GOAL, MEAN_GOAL))
