"""Writes a manual page: manual_page.py PROGRAM PAGE.1.gz, or manual_page.py BOOK.md PAGE.7.gz VERSION

That of a program is made from what it answers to --help. The answer begins with "usage:" and the ways to call the
program, tells in a paragraph what it does, and then lists the options, indented. A book of the help becomes a page with
a section for each of its pages.
"""

import gzip
import itertools
import pathlib
import re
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
    page += [".SH SEE ALSO", "orx(7) has the settings, and where the examples are."]
    return "\n".join(page) + "\n"


def split_fences(lines):
    """Each line with whether it stands as it is written: in a fence, indented or in a table."""
    is_fenced = False
    for line in lines:
        if line.startswith("```"):
            is_fenced = not is_fenced
        elif not re.match(r"@ |\| ---", line):
            yield is_fenced or line.startswith(("    ", "|")), line


def plain(text):
    text = re.sub(r"\[.*?\]\(<example:(.*?)>\)", r"\1", text)  # nobody can click there: the file says more
    text = re.sub(r"\[(.*?)\]\(<.*?>\)", r"\1", text).replace("`", "")
    return "\\&" + escaped(text)


def table(lines):
    """Each row of two cells becomes a paragraph with its first one beside it. Wider tables are short: they stand as is."""
    rows = [[cell.strip() for cell in line.strip("|").split("|")] for line in lines]
    if len(rows[0]) == 2:
        return [line for cells in rows[1:] for line in (".TP 16", *map(plain, cells))]
    return [".PP", ".nf", *(plain("".join(f"{cell:12} " for cell in cells).rstrip()) for cells in rows), ".fi"]


def manual_of_book(name, version, book):
    title, *pages = book.split("\n## ")
    page = [f'.TH {name.upper()} 7 "" "{version}"', ".SH NAME", f"{name} \\- {title.removeprefix('# ').strip().lower()}"]
    for written in pages:
        heading, *lines = written.splitlines()
        page.append(f".SH {heading.split(': ', 1)[1].upper()}")
        for is_verbatim, block in itertools.groupby(split_fences(lines), lambda line: line[0]):
            texts = [line for _, line in block if line]
            if texts and texts[0].startswith("|"):
                page += table(texts)
            elif texts:
                texts = map(plain, texts)
                page += [".PP", ".nf", *texts, ".fi"] if is_verbatim else [".PP", "\n.PP\n".join(texts)]
    return "\n".join(page) + "\n"


def answer(program, question):
    return subprocess.run([program, question], check=True, capture_output=True, text=True).stdout


def main():
    source, target = map(pathlib.Path, sys.argv[1:3])
    if source.suffix == ".md":
        name = target.name.split(".")[0]
        page = manual_of_book(name, f"{name} {sys.argv[3]}", source.read_text())
    else:
        page = manual_page(source.name, answer(source, "--version").strip(), answer(source, "--help"))
    target.parent.mkdir(parents=True, exist_ok=True)
    target.write_bytes(gzip.compress(page.encode(), mtime=0))


main()
