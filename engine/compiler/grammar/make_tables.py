#!/usr/bin/env python3
"""Makes the parser's tables, the token names and the rules' actions from the grammar.

usage: make_tables.py GRAMMAR TABLES_CPP TOKENS_H ACTIONS_CPP RULE_TEXTS_H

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
PREFERRED_DEFAULT = "opt_stmt_args: %empty"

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


def run_bison(grammar_text):
    """The automaton as XML, and the numbers of conflicts."""
    with tempfile.TemporaryDirectory() as folder:
        grammar, report = os.path.join(folder, "statement.y"), os.path.join(folder, "automaton.xml")
        with open(grammar, "w", encoding="ascii") as file:
            file.write(grammar_text)
        bison = subprocess.run(
            ["bison", "-Dlr.default-reduction=consistent", "--xml=" + report,
             "-o", os.path.join(folder, "unused.c"), grammar],
            env={**os.environ, "LC_ALL": "C"}, stderr=subprocess.PIPE, text=True)
        if bison.returncode != 0:
            sys.exit(bison.stderr)
        conflicts = {kind: int(count) for count, kind in re.findall(r"(\d+) (\S+ conflicts)", bison.stderr)}
        return xml.parse(report).getroot(), conflicts


class Rule:
    def __init__(self, left):
        self.left = left
        self.symbols = []  # (name, label or None)
        self.action = None
        self.line = 0  # of the action
        self.number = None

    def __str__(self):
        return f"{self.left}: {' '.join(name for name, _ in self.symbols) or '%empty'}"

    def place(self, name, end=None):
        """Where a symbol stands, from 1; None when there is none of that name before the end."""
        places = [place for place, symbol in enumerate(self.symbols[:end], 1) if name in symbol]
        if len(places) > 1:
            sys.exit(f"statement.y: ${name} can be several symbols of the rule {self}")
        return places[0] if places else None


RULE_PART = re.compile(r"""/\*.*?\*/ | %empty | %prec\s+\w+ | ;
    | (?P<left>\w+)\s*: | (?P<alternative>\|) | (?P<symbol>'\\?.'|\w+)(\[(?P<label>\w+)\])?
    | \{(?P<action>(?:[^{}]|\{[^{}]*\})*)\}""", re.DOTALL | re.VERBOSE)


class GrammarFile:
    """The rules in their order, with the actions, which bison never sees."""

    def __init__(self, path):
        with open(path, encoding="ascii") as file:
            text = file.read()
        self.path = path
        self.prologue = re.search(r"%\{\n(.*?)%\}", text, re.DOTALL)[1]
        self.rules = []
        begin = text.index("\n%%\n") + 4
        for part in RULE_PART.finditer(text, begin):
            if part["left"] or part["alternative"]:
                self.rules.append(Rule(part["left"] or self.rules[-1].left))
            elif part["symbol"]:
                self.rules[-1].symbols.append((part["symbol"], part["label"]))
            elif part["action"]:
                self.rules[-1].action = part["action"].strip()
                self.rules[-1].line = text.count("\n", 0, part.start()) + 1
        self.text_for_bison = text[:begin] + RULE_PART.sub(
            lambda part: "\n" * part[0].count("\n") if part["action"] else part[0], text[begin:])

    def distance(self, rule, name):
        """Of a symbol's value from those of the rule: 1 is its first symbol, 0 the symbol before it."""
        if place := rule.place(name):
            return place
        found = self.distances_before(rule.left, name, {rule.left})
        if len(found) != 1 or None in found:
            sys.exit(f"statement.y: ${name} has no certain place for the rule {rule}")
        return found.pop()

    def distances_before(self, left, name, seen):
        """The same for every place where the left side is used; None where the name doesn't stand before it."""
        found = set()
        for user in self.rules:
            for place, (symbol, _) in enumerate(user.symbols, 1):
                if symbol != left:
                    continue
                if before := user.place(name, place - 1):
                    found.add(before - place + 1)
                elif place > 1:
                    found.add(None)
                elif user.left not in seen:
                    found |= self.distances_before(user.left, name, seen | {user.left})
        return found


class Grammar:
    """Numbers the rules: first those with an action."""

    def __init__(self, root, file):
        self.tokens = {token.get("name"): int(token.get("token-number")) for token in root.iter("terminal")}
        in_order = sorted(file.rules, key=lambda rule: rule.action is None)
        self.rules = dict(enumerate(in_order, SYNTAX_ERROR + 1))
        for number, rule in self.rules.items():
            rule.number = number
        self.last_action = SYNTAX_ERROR + sum(rule.action is not None for rule in in_order)
        self.number_of = {"accept": ACCEPT}  # by bison's number
        for rule, from_bison in zip(file.rules, list(root.iter("rule"))[1:], strict=True):
            assert rule.left == from_bison.findtext("lhs")
            assert len(rule.symbols) == len(from_bison.findall("rhs/symbol"))
            self.number_of[from_bison.get("number")] = rule.number
        self.preferred_default = next(rule.number for rule in file.rules if str(rule) == PREFERRED_DEFAULT)

    def left_and_length(self, number):
        rule = self.rules.get(number)
        return (rule.left, len(rule.symbols)) if rule else (None, 0)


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
        return grammar.preferred_default if grammar.preferred_default in rules else rules.most_common(1)[0][0]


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
        left_side, length = grammar.left_and_length(state.default)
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
        _, length = grammar.left_and_length(state.default)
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
    for name in sorted({rule.left for rule in grammar.rules.values()}):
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
    for number, rule in grammar.rules.items():
        has_action = str(rule.action is not None).lower()
        rules[number] = f"{{{len(rule.symbols)},{goto_rows[rule.left]},{defaults[rule.left]},{has_action}}}"

    with open(path, "w", encoding="ascii") as file:
        file.write('#include "compiler/grammar/statement_tables.h"\n\nnamespace statementTables {\n')
        file.write(array("ParserState states", pairs(coded_states)))
        file.write(array("ParserEntry actions", pairs(actions)))
        file.write(array("ParserEntry gotos", pairs(gotos)))
        file.write(array("GrammarRule rules", rules))
        file.write("}\n")


def write_tokens(path, grammar):
    with open(path, "w", encoding="ascii") as file:
        file.write("#pragma once\n\n// Token numbers, made from statement.y. "
                   "A token of a single character is that character.\nenum Token : int {\n")
        for name, number in sorted(grammar.tokens.items(), key=lambda token: token[1]):
            if name.startswith("T_"):
                file.write(f"    {name} = {number},\n")
        file.write("};\n")


def write_actions(path, grammar, grammar_file):
    """A function for each action, and the table of them by the rules' numbers."""
    def value(name, rule):
        return "parser.result" if name == "$" else f"parser.Value({grammar_file.distance(rule, name)})"

    rules = [grammar.rules[number] for number in range(SYNTAX_ERROR + 1, grammar.last_action + 1)]
    with open(path, "w", encoding="ascii") as file:
        file.write(f'#include "compiler/grammar/statement_tables.h"\n{grammar_file.prologue}\n')
        for rule in rules:
            action = re.sub(r"\$(\$|\w+)", lambda name, rule=rule: value(name[1], rule), rule.action)
            file.write(f'#line {rule.line} "{grammar_file.path}"\n'
                       f"static void {rule.left}_{rule.number}(Parser& parser) {{ {action} }}\n")
        names = ["nullptr"] * (SYNTAX_ERROR + 1) + [f"{rule.left}_{rule.number}" for rule in rules]
        file.write("\nnamespace statementTables {\n")
        file.write(array("RuleAction ruleActions", names) + "}\n")


def write_rule_texts(path, grammar):
    texts = ['""'] * (SYNTAX_ERROR + 1) + ['"' + str(rule).replace("\\", "\\\\") + '"'
                                           for rule in grammar.rules.values()]
    with open(path, "w", encoding="ascii") as file:
        file.write("#pragma once\n\n// The rules of statement.y by their numbers, for tests.\n")
        file.write("constexpr const char* ruleTexts[] = {\n" + ",\n".join(texts) + "};\n")


def main():
    grammar_path, tables_path, tokens_path, actions_path, rule_texts_path = sys.argv[1:]
    grammar_file = GrammarFile(grammar_path)
    root, conflicts = run_bison(grammar_file.text_for_bison)
    grammar = Grammar(root, grammar_file)
    states = [State(state, grammar) for state in root.iter("state")]
    check_figures(conflicts, states)
    skip_renaming_states(grammar, states)
    write_tables(tables_path, grammar, number_states(grammar, states))
    write_tokens(tokens_path, grammar)
    write_actions(actions_path, grammar, grammar_file)
    write_rule_texts(rule_texts_path, grammar)


if __name__ == "__main__":
    main()
