#!/usr/bin/env python3
"""Makes the parser's tables and the token names from the grammar.

usage: make_tables.py GRAMMAR TABLES_CPP TOKENS_H

bison works out the automaton. Its own parser isn't used: where a token fits no rule of a state, this
language needs other default reductions than bison can be told to choose.
"""

import os
import re
import subprocess
import sys
import tempfile
import textwrap
import xml.etree.ElementTree as xml
from collections import Counter

ACCEPT, SYNTAX_ERROR = 0, 1  # rule numbers that stand for no rule of the grammar
NO_ROW = -1
REDUCING_STATE = 1024  # as in statement_tables.h

# After the reference that begins a statement, a token that can begin no argument ends the arguments.
PREFERRED_DEFAULTS = {133}

# A change of the grammar that changes these may have settled a conflict the wrong way. Look at the conflicts
# (bison -Wcounterexamples), then enter the new figures.
EXPECTED_FIGURES = {
    "shift/reduce conflicts": 30,
    "reduce/reduce conflicts": 42,
    "states": 1108,
    "shifts": 5624,
    "rules reduced without reading a token": 581,
    "tokens with a reduction of their own": 985,
}


def run_bison(grammar):
    """The automaton as XML, and the numbers of conflicts."""
    with tempfile.TemporaryDirectory() as folder:
        report = os.path.join(folder, "automaton.xml")
        bison = subprocess.run(
            ["bison", "-Dlr.default-reduction=consistent", "--xml=" + report,
             "-o", os.path.join(folder, "unused.c"), grammar],
            env={**os.environ, "LC_ALL": "C"}, stderr=subprocess.PIPE, text=True)
        if bison.returncode != 0:
            sys.exit(bison.stderr)
        conflicts = {kind: int(count) for count, kind in re.findall(r"(\d+) (\S+ conflicts)", bison.stderr)}
        return xml.parse(report).getroot(), conflicts


def read_action_numbers(grammar):
    """The action number, or None, of each rule in the order of the file."""
    with open(grammar, encoding="ascii") as file:
        rules = re.sub(r"/\*.*?\*/", "", file.read(), flags=re.DOTALL).split("%%")[1]
    numbers = []
    for part in re.finditer(r"'\\?.'|[:|]|\{\s*(\d+)\s*\}", rules):
        if part[0] in ":|":
            numbers.append(None)
        elif part[1]:
            numbers[-1] = int(part[1])
    return numbers


class Grammar:
    """Rules keep their action's number; those without one are numbered after the last action."""

    def __init__(self, root, action_numbers):
        self.last_action = max(number for number in action_numbers if number)
        self.tokens = {token.get("name"): int(token.get("token-number")) for token in root.iter("terminal")}
        self.rules = {}  # number -> (left side, length)
        self.number_of = {"accept": ACCEPT}  # by bison's number
        next_number = self.last_action + 1
        for rule in list(root.iter("rule"))[1:]:
            number = action_numbers[int(rule.get("number")) - 1]
            if number is None:
                number, next_number = next_number, next_number + 1
            if number in self.rules:
                sys.exit(f"action {number} stands at two rules")
            self.rules[number] = (rule.findtext("lhs"), len(rule.findall("rhs/symbol")))
            self.number_of[rule.get("number")] = number


class State:
    """Actions are coded as in statement_tables.h: the state to shift to, or the negative of a rule."""

    def __init__(self, state, grammar):
        transitions = {step.get("symbol"): int(step.get("state")) for step in state.iter("transition")}
        self.shifts = {grammar.tokens[name]: to for name, to in transitions.items() if name in grammar.tokens}
        self.gotos = {name: to for name, to in transitions.items() if name not in grammar.tokens}
        reductions = {step.get("symbol"): grammar.number_of[step.get("rule")]
                      for step in state.iter("reduction") if step.get("enabled") == "true"}
        self.reads_token = bool(self.shifts) or len(set(reductions.values())) > 1
        self.default = self.choose_default(grammar, reductions)
        self.exceptions = {grammar.tokens[symbol]: -rule
                           for symbol, rule in reductions.items() if rule != self.default}

    def choose_default(self, grammar, reductions):
        if grammar.tokens["error"] in self.shifts or not reductions:
            return SYNTAX_ERROR
        rules = Counter(reductions.values())
        return next(iter(PREFERRED_DEFAULTS & rules.keys()), rules.most_common(1)[0][0])


def check_figures(conflicts, states):
    reduced_at_once = {state.default for state in states if not state.reads_token} - {ACCEPT}
    figures = {
        **conflicts,
        "states": len(states),
        "shifts": sum(len(state.shifts) for state in states),
        "rules reduced without reading a token": len(reduced_at_once),
        "tokens with a reduction of their own": sum(len(state.exceptions) for state in states),
    }
    if figures != EXPECTED_FIGURES:
        differences = (f"  {name}: {figures.get(name, 0)}, expected {expected}"
                       for name, expected in EXPECTED_FIGURES.items() if figures.get(name, 0) != expected)
        sys.exit("The grammar's automaton isn't the expected one:\n" + "\n".join(differences))


def skip_renaming_states(grammar, states):
    """Lets no transition lead to a state that does nothing but give its symbol another name."""
    def new_name(state):
        left_side, length = grammar.rules.get(state.default, (None, 0))
        is_renaming = not state.reads_token and state.default > grammar.last_action and length == 1
        return left_side if is_renaming else None

    for state in states:
        for transitions in (state.shifts, state.gotos):
            for symbol, target in transitions.items():
                while name := new_name(states[target]):
                    target = state.gotos[name]
                transitions[symbol] = target


def number_states(grammar, states):
    """Drops the states that are left at once for the one before. Only the rule that they reduce matters."""
    def stays(state):
        _, length = grammar.rules.get(state.default, (None, 0))
        return state.reads_token or length == 0

    kept = [state for state in states if stays(state)]
    assert len(kept) <= REDUCING_STATE
    place = {state: number for number, state in enumerate(kept)}
    numbers = [place.get(state, REDUCING_STATE + state.default) for state in states]
    for state in kept:
        state.shifts = {symbol: numbers[target] for symbol, target in state.shifts.items()}
        state.gotos = {symbol: numbers[target] for symbol, target in state.gotos.items()}
    return kept


def pack(rows, key_count):
    """Lays rows {key: value} over each other. Gives the entries, and the start of each row in them: the entry
    at start + key belongs to the row when it bears the key."""
    rows = [tuple(sorted(row.items())) for row in rows]
    entries, starts = {}, {}
    for row in sorted(set(rows), key=lambda row: (-len(row), row)):
        start = 0
        while start in starts.values() or any(start + key in entries for key, _ in row):
            start += 1
        starts[row] = start
        entries.update({start + key: (key, value) for key, value in row})
    size = max(starts.values()) + key_count
    return [entries.get(i, (-1, 0)) for i in range(size)], [starts[row] for row in rows]


def make_gotos(grammar, states):
    """The default target of each left side, and its other targets by state."""
    defaults, rows = {}, {}
    for name in sorted({name for name, _ in grammar.rules.values()}):
        targets = {number: state.gotos[name] for number, state in enumerate(states) if name in state.gotos}
        defaults[name] = Counter(targets.values()).most_common(1)[0][0] if targets else 0
        rows[name] = {number: target for number, target in targets.items() if target != defaults[name]}
    return defaults, rows


def array(declaration, items):
    return f"constexpr {declaration}[] = {{\n{textwrap.fill(', '.join(items), 110)}}};\n"


def pairs(items):
    return [f"{{{first},{second}}}" for first, second in items]


def write_tables(path, grammar, states):
    actions, action_rows = pack([{**state.exceptions, **state.shifts} for state in states],
                                max(grammar.tokens.values()) + 1)
    coded_states = [(row if state.reads_token else NO_ROW, -state.default)
                    for state, row in zip(states, action_rows)]

    defaults, rows = make_gotos(grammar, states)
    gotos, goto_starts = pack(list(rows.values()), len(states))
    goto_rows = dict(zip(rows, goto_starts))
    rules = ["{0,0,0,false}"] * (max(grammar.rules) + 1)
    left_sides = ["nullptr"] * len(rules)
    for number, (name, length) in grammar.rules.items():
        has_action = str(number <= grammar.last_action).lower()
        rules[number] = f"{{{length},{goto_rows[name]},{defaults[name]},{has_action}}}"
        left_sides[number] = f'"{name}"'

    with open(path, "w", encoding="ascii") as file:
        file.write('#include "compiler/grammar/statement_tables.h"\n\nnamespace orxStatementTables {\n')
        file.write(array("orxParserState states", pairs(coded_states)))
        file.write(array("orxParserEntry actions", pairs(actions)))
        file.write(array("orxParserEntry gotos", pairs(gotos)))
        file.write(array("orxGrammarRule rules", rules))
        file.write(array("const char* leftSides", left_sides))
        file.write(f"constexpr int lastRuleWithAction = {grammar.last_action};\n}}\n")


def write_tokens(path, grammar):
    with open(path, "w", encoding="ascii") as file:
        file.write("#pragma once\n\n// Token numbers, made from statement.y. "
                   "A token of a single character is that character.\nenum orxToken : int {\n")
        for name, number in sorted(grammar.tokens.items(), key=lambda token: token[1]):
            if name.startswith("T_"):
                file.write(f"    {name} = {number},\n")
        file.write("};\n")


def main():
    grammar_path, tables_path, tokens_path = sys.argv[1:]
    root, conflicts = run_bison(grammar_path)
    grammar = Grammar(root, read_action_numbers(grammar_path))
    states = [State(state, grammar) for state in root.iter("state")]
    check_figures(conflicts, states)
    skip_renaming_states(grammar, states)
    write_tables(tables_path, grammar, number_states(grammar, states))
    write_tokens(tokens_path, grammar)


if __name__ == "__main__":
    main()
