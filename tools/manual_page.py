"""Writes the manual page of a program from what it answers to --help: manual_page.py PROGRAM PAGE.1.gz

The answer begins with "usage:" and the ways to call the program, tells in a paragraph what it does, and then lists the
options, indented.
"""

import gzip
import pathlib
import subprocess
import sys


def escaped(text):
    return text.replace("\\", "\\e").replace("-", "\\-").replace("'", "\\(aq")


def split_answer(text):
    lines = text.rstrip().splitlines()
    calls = [lines.pop(0).removeprefix("usage: ")]
    while lines and lines[0].startswith("       "):
        calls.append(lines.pop(0).strip())
    described = [line for line in lines if not line.startswith("  ")]
    options = [line for line in lines if line.startswith("  ")]
    return calls, " ".join(described), options


def manual_page(name, version, text):
    calls, description, options = split_answer(text)
    summary = description.split(". ")[0].rstrip(".")
    page = [f'.TH {name.upper()} 1 "" "{version}"', ".SH NAME", f"{name} \\- {escaped(summary)}", ".SH SYNOPSIS", ".nf"]
    page += [escaped(call) for call in calls] + [".fi", ".SH DESCRIPTION", escaped(description)]
    if options:
        page += [".SH OPTIONS", ".nf"] + [escaped(option) for option in options] + [".fi"]
    return "\n".join(page) + "\n"


def answer(program, question):
    return subprocess.run([program, question], check=True, capture_output=True, text=True).stdout


def main():
    program, target = map(pathlib.Path, sys.argv[1:])
    page = manual_page(program.name, answer(program, "--version").strip(), answer(program, "--help"))
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_bytes(gzip.compress(page.encode(), mtime=0))


main()
