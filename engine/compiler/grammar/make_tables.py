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

ACCEPT, SYNTAX_ERROR = 0, -0x8000  # as in statement_tables.h
NO_ROW = -1

# After the reference that begins a statement, a token that can begin no argument ends the arguments.
PREFERRED_DEFAULT = "opt_stmt_args: %empty"

# When the grammar has others, look whether they are settled as meant (bison -Wcounterexamples).
EXPECTED_CONFLICTS = {"30 shift/reduce conflicts", "42 reduce/reduce conflicts"}


def run_bison(grammar_text):
    """The automaton as XML."""
    with tempfile.TemporaryDirectory() as folder:
        grammar, report = os.path.join(folder, "statement.y"), os.path.join(folder, "automaton.xml")
        with open(grammar, "w", encoding="ascii") as file:
            file.write(grammar_text)
        bison = subprocess.run(
            ["bison", "-Dlr.default-reduction=consistent", "--xml=" + report,
             "-o", os.path.join(folder, "unused.c"), grammar],
            env={**os.environ, "LC_ALL": "C"}, stderr=subprocess.PIPE, text=True)
        if set(re.findall(r"\d+ \S+ conflicts", bison.stderr)) != EXPECTED_CONFLICTS:
            sys.exit(bison.stderr)
        return xml.parse(report).getroot()


class Rule:
    def __init__(self, left):
        self.left = left
        self.symbols = []  # (name, label or None)
        self.action = None
        self.line = 0  # of the action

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
        self.rules = []  # bison counts them from 1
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


class State:
    """The actions by token, coded as in statement_tables.h, and the next states by left side."""

    def __init__(self, state, tokens, preferred_default):
        transitions = {step.get("symbol"): int(step.get("state")) for step in state.iter("transition")}
        shifts = {tokens[name]: to for name, to in transitions.items() if name in tokens}
        self.gotos = {name: to for name, to in transitions.items() if name not in tokens}
        reductions = {step.get("symbol"): ACCEPT if step.get("rule") == "accept" else -int(step.get("rule"))
                      for step in state.iter("reduction") if step.get("enabled") == "true"}
        frequent = Counter(reductions.values()).most_common(1)
        if tokens["error"] in shifts or not reductions:
            self.default = SYNTAX_ERROR
        else:
            self.default = preferred_default if preferred_default in reductions.values() else frequent[0][0]
        self.reads_token = bool(shifts) or len(set(reductions.values())) > 1
        self.actions = shifts | {tokens[symbol]: action
                                 for symbol, action in reductions.items() if action != self.default}


def skip_renaming_states(rules, states):
    """Lets no transition lead to a state that does nothing but give its symbol another name, as most of the levels of
    an expression do."""
    def new_name(state):
        rule = rules[-state.default - 1] if not state.reads_token and SYNTAX_ERROR < state.default < ACCEPT else None
        return rule.left if rule and rule.action is None and len(rule.symbols) == 1 else None

    for state in states:
        for transitions in (state.actions, state.gotos):
            for symbol, target in transitions.items():
                while target > 0 and (name := new_name(states[target])):
                    target = state.gotos[name]
                transitions[symbol] = target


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


def make_gotos(rules, states):
    """The default target of each left side, and its other targets by state."""
    defaults, rows = {}, {}
    for name in sorted({rule.left for rule in rules}):
        targets = {number: state.gotos[name] for number, state in enumerate(states) if name in state.gotos}
        defaults[name] = Counter(targets.values()).most_common(1)[0][0] if targets else 0
        rows[name] = {number: target for number, target in targets.items() if target != defaults[name]}
    return defaults, rows


def array(declaration, items):
    return f"constexpr {declaration}[] = {{\n{textwrap.fill(', '.join(items), 110)}}};\n"


def pairs(items):
    return [f"{{{first},{second}}}" for first, second in items]


def write_tables(path, tokens, rules, states):
    actions, action_rows = pack([state.actions for state in states], max(tokens.values()) + 1)
    coded_states = [(row if state.reads_token else NO_ROW, state.default)
                    for state, row in zip(states, action_rows)]

    defaults, rows = make_gotos(rules, states)
    gotos, goto_starts = pack(list(rows.values()), len(states))
    goto_rows = dict(zip(rows, goto_starts))
    coded_rules = [f"{{{len(rule.symbols)},{goto_rows[rule.left]},{defaults[rule.left]},"
                   f"{str(rule.action is not None).lower()}}}" for rule in rules]

    with open(path, "w", encoding="ascii") as file:
        file.write('#include "compiler/grammar/statement_tables.h"\n\nnamespace statementTables {\n')
        file.write(array("ParserState states", pairs(coded_states)))
        file.write(array("ParserEntry actions", pairs(actions)))
        file.write(array("ParserEntry gotos", pairs(gotos)))
        file.write(array("GrammarRule rules", ["{}"] + coded_rules))
        file.write("}\n")


def write_tokens(path, tokens):
    with open(path, "w", encoding="ascii") as file:
        file.write("#pragma once\n\n// Token numbers, made from statement.y. "
                   "A token of a single character is that character.\nenum Token : int {\n")
        for name, number in sorted(tokens.items(), key=lambda token: token[1]):
            if name.startswith("T_"):
                file.write(f"    {name} = {number},\n")
        file.write("};\n")


def write_actions(path, grammar):
    """A function for each action, and the table of them by the rules' numbers."""
    def value(name, rule):
        return "parser.result" if name == "$" else f"parser.Value({grammar.distance(rule, name)})"

    functions = ["nullptr"]
    with open(path, "w", encoding="ascii") as file:
        file.write(f'#include "compiler/grammar/statement_tables.h"\n{grammar.prologue}\n')
        for number, rule in enumerate(grammar.rules, 1):
            functions.append(f"{rule.left}_{number}" if rule.action else "nullptr")
            if rule.action:
                action = re.sub(r"\$(\$|\w+)", lambda name, rule=rule: value(name[1], rule), rule.action)
                file.write(f'#line {rule.line} "{grammar.path}"\n'
                           f"static void {functions[-1]}(Parser& parser) {{ {action} }}\n")
        file.write("\nnamespace statementTables {\n")
        file.write(array("RuleAction ruleActions", functions) + "}\n")


def write_rule_texts(path, rules):
    texts = ['""'] + ['"' + str(rule).replace("\\", "\\\\") + '"' for rule in rules]
    with open(path, "w", encoding="ascii") as file:
        file.write("#pragma once\n\n// The rules of statement.y by their numbers, for tests.\n")
        file.write("constexpr const char* ruleTexts[] = {\n" + ",\n".join(texts) + "};\n")


def main():
    grammar_path, tables_path, tokens_path, actions_path, rule_texts_path = sys.argv[1:]
    grammar = GrammarFile(grammar_path)
    root = run_bison(grammar.text_for_bison)
    tokens = {token.get("name"): int(token.get("token-number")) for token in root.iter("terminal")}
    preferred_default = -next(number for number, rule in enumerate(grammar.rules, 1)
                              if str(rule) == PREFERRED_DEFAULT)
    states = [State(state, tokens, preferred_default) for state in root.iter("state")]
    skip_renaming_states(grammar.rules, states)
    write_tables(tables_path, tokens, grammar.rules, states)
    write_tokens(tokens_path, tokens)
    write_actions(actions_path, grammar)
    write_rule_texts(rule_texts_path, grammar.rules)


if __name__ == "__main__":
    main()
