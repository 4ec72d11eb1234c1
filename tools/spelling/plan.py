"""Decides the new name of every name of the project. Used by `rename`."""
import re
from collections import defaultdict

PUBLIC = ('orx.h', 'orx_class.h', 'orx_automation.h', 'orx_windows.h', 'ref.h', 'orxi.h', 'odbc_functions.inc')
KEYWORDS = set('''alignas alignof and and_eq asm auto bitand bitor bool break case catch char class compl concept
const consteval constexpr constinit const_cast continue co_await co_return co_yield decltype default delete do double
dynamic_cast else enum explicit export extern false float for friend goto if inline int long mutable namespace new
noexcept not not_eq nullptr operator or or_eq private protected public register reinterpret_cast requires return short
signed sizeof static static_assert static_cast struct switch template this thread_local throw true try typedef typeid
typename union unsigned using virtual void volatile wchar_t while xor xor_eq emit signals slots foreach forever'''.split())

STANDARD = ('begin', 'end', 'lock', 'unlock', 'allocate', 'deallocate')  # member functions that its templates call


class Row:
    __slots__ = ('file', 'offset', 'word', 'kind', 'name', 'home', 'declares', 'foreign', 'around', 'signature')


def read_index(lines):
    rows, bases, others = [], defaultdict(set), []
    for line in lines:
        cells = line.rstrip('\n').split('\t')
        if cells[0] == 'B':
            if len(cells) == 3: bases[cells[1]].add(cells[2])
            continue
        if len(cells) < 10: continue
        if cells[3] == 'foreign':
            others.append((cells[0], int(cells[1]), cells[2]))
            continue
        row = Row()
        (row.file, offset, row.word, row.kind, row.name, row.home, declares, foreign, row.around,
         row.signature) = cells
        row.offset = int(offset)
        row.declares = declares == 'D'
        row.foreign = foreign == 'F'
        # a constructor that is a template counts as a function
        parts = row.name.split('::')
        if row.kind == 'method' and len(parts) > 1 and parts[-1].split('<')[0] == parts[-2].split('<')[0]:
            row.kind = 'type'
        rows.append(row)
    return rows, bases, others


def outer_of(name, merged):
    """The scope of a qualified name, with the new names of namespaces."""
    parts = [merged.get(part, part) for part in name.split('::')[:-1]]
    return '::'.join(part for part in parts if part not in ('-', ''))


def read_mapping(path):
    """Lines "kind old new". The old name may have its scopes, or "file:" before it; the new name - keeps it."""
    mapping, files, merged = {}, {}, {}
    for line in open(path):
        line = line.split('#')[0].split()
        if not line: continue
        if line[0] == 'file': files[line[1]] = line[2]
        elif line[0] == 'namespace' : merged[line[1]] = line[2]
        else: mapping[line[0], line[1]] = line[2]
    return mapping, files, merged


def lower_first(word):
    """DDEName gives ddeName, Name gives name, OK gives ok."""
    capitals = re.match(r'[A-Z]+', word)
    if not capitals: return word
    count = len(capitals[0])
    if count > 1 and count < len(word) and word[count].islower(): count -= 1
    return word[:count].lower() + word[count:]


class Plan:
    def __init__(self, rows, bases, mapping, merged, public_words, signals):
        self.rows, self.bases = rows, bases
        self.mapping, self.merged = mapping, merged
        self.public_words = public_words
        self.signals = signals  # (file, offset) of each signal's declaration
        self.signal_names = set()
        self.foreign_names = set()
        for row in rows:
            if row.declares and row.kind == 'method':
                if (row.file, row.offset) in signals: self.signal_names.add(row.name)
            if row.foreign and row.kind == 'method': self.foreign_names.add(row.name)
        self.cache = {}
        self.public_functions = {row.word for row in rows
                                 if row.kind == 'function' and row.file.split('/')[-1] in PUBLIC}

    def new(self, row):
        key = (row.kind, row.name, row.word, row.home)
        if key not in self.cache: self.cache[key] = self._new(row)
        return self.cache[key]

    def _new(self, row):
        word, kind = row.word, row.kind
        if word.startswith('operator') or word.startswith('~'): return word
        file = row.home.split('/')[-1]
        for key in ((kind, f'{file}:{word}'), (kind, row.name), (kind, word)):
            if key in self.mapping:
                new = self.mapping[key]
                return word if new == '-' else new
        if row.home.split('/')[-1] in PUBLIC: return word
        if word.startswith('orx') and word in self.public_words: return word
        if re.match(r'Orxi?[A-Z]|ORX|QUENBY_|LLVM|luaopen_', word) or kind == "function" and word in self.public_functions: return word
        if kind == 'parameter': return word
        if kind == 'namespace':
            if word in self.merged: return '' if self.merged[word] == '-' else self.merged[word]
            return lower_first(word[3:]) if re.match('orx[A-Z]', word) else word
        if row.home.startswith('build') and kind != 'type': return word
        plain = re.sub(r'^orx(?=[A-Z])', '', word)
        if kind == 'type':
            plain = re.sub('^C(?=[A-Z][a-z])', '', plain)
            if re.match('Zu[A-Z]', plain): return plain[2:] + 'Object'
            if '_' in plain or plain.islower() and plain == word: return plain  # as the standard library's
            return plain[0].upper() + plain[1:]
        if kind == 'method':
            if row.name in self.foreign_names or row.foreign or row.name in self.signal_names: return word
            if '_' in plain or plain in STANDARD or re.search('[a-z]Event$|^event$', plain): return plain  # of Qt
            return plain[0].upper() + plain[1:]
        if kind == 'function':
            if row.foreign: return word
            return plain if '_' in plain else lower_first(plain)
        if plain != word: return lower_first(plain)  # variables and constants
        return word


def enclosing(around):
    """The classes around a function named A::B::f()."""
    parts = around.split('::')
    for count in range(len(parts) - 1, 0, -1): yield '::'.join(parts[:count])


def collisions(plan):
    """Where a new name would mean something else than the old one, as texts."""
    found = defaultdict(set)
    locals_of = defaultdict(lambda: defaultdict(list))  # (file, function) -> new name -> (offset, old name)
    members = defaultdict(dict)                         # class -> new name -> (kind, old name)
    in_file = defaultdict(lambda: defaultdict(set))     # file -> (scope, new name) -> (kind, old name)
    in_headers = defaultdict(set)                       # (scope, new name, arguments) -> (kind, old name, header)
    new_functions = defaultdict(set)
    for row in plan.rows:
        if row.declares and row.kind == 'function': new_functions[row.file, row.name + '()'].add(plan.new(row))
    for row in plan.rows:
        new = plan.new(row)
        if new != row.word and new in KEYWORDS: found[f'{row.kind} {row.name} -> {new}'].add('keyword')
        outer = row.name.rsplit('::', 1)[0] if '::' in row.name else ''
        is_local = '()' in outer
        if not is_local and row.kind in ('function', 'variable', 'type', 'enumerator', 'namespace'):
            if outer.split('::')[-1].split('<')[0] != row.word:  # no constructor
                outer_new = outer_of(row.name, plan.merged)
                in_file[row.file][outer_new, new].add((row.kind, row.word))
                if row.declares and row.file.endswith('.h') and row.kind in ('type', 'function'):
                    arguments = row.signature[row.signature.find('('):] if row.signature else ''
                    in_headers[outer_new, new, arguments].add((row.kind, row.word, row.file))
        if not row.declares: continue
        if row.kind == 'parameter':
            if new in new_functions.get((row.file, outer), ()):
                found[f'function {outer} -> {new}'].add('its own template parameter')
        if row.kind in ('variable', 'argument') and is_local:
            locals_of[row.file, row.around][new].append((row.offset, row.word))
        elif row.kind in ('member', 'method', 'enumerator', 'variable', 'type') and outer:
            if outer.split('::')[-1].split('<')[0] != row.word: members[outer].setdefault(new, (row.kind, row.word))

    def ancestors(name, seen):
        if name in seen: return
        seen.add(name)
        yield name
        for base in plan.bases.get(name, ()): yield from ancestors(base.split('<')[0], seen)

    methods = defaultdict(set)
    for row in plan.rows:
        if row.declares and row.kind in ('method', 'member'):
            methods[row.name.rsplit('::', 1)[0], plan.new(row)].add(row.word)
    for (owner, new), words in methods.items():
        if len(words) > 1: found[f'{owner}::{new}'].add(f'members {sorted(words)}')
    variables = defaultdict(set)
    for row in plan.rows:
        if row.declares and row.kind == 'variable' and '()' not in row.name:
            variables[row.file, plan.new(row)].add(row.name)
    for row in plan.rows:
        new = plan.new(row)
        if row.kind == 'function' and new != row.word and (row.file, new) in variables:
            found[f'function {row.name} -> {new}'].add(f'variable {variables[row.file, new]} in {row.file}')
    for row in plan.rows:
        if row.declares or row.kind in ('member', 'method', 'argument', 'parameter'): continue
        new = plan.new(row)
        if new == row.word or not new: continue
        outer = row.name.rsplit('::', 1)[0] if '::' in row.name else ''
        if '()' in outer: continue
        key = f'{row.kind} {row.name} -> {new}'
        for offset, word in locals_of.get((row.file, row.around), {}).get(new, ()):
            if offset < row.offset: found[key].add(f'local {word} in {row.file} {row.around}')
        for owner in enclosing(row.around):
            for ancestor in ancestors(owner, set()):
                hit = members.get(ancestor, {}).get(new)
                if hit and ancestor != outer: found[key].add(f'{hit[0]} of {ancestor} in {row.file}')
    for file, names in in_file.items():
        for (outer, new), olds in names.items():
            if all(kind == 'namespace' for kind, _ in olds): continue
            if len({word for _, word in olds}) > 1 and any(word != new for _, word in olds):
                found[f'{outer}::{new}'].add(f'{file}: ' + ' '.join(sorted(f'{kind}:{word}' for kind, word in olds)))
    for (outer, new, arguments), olds in in_headers.items():
        if len({word for _, word, _ in olds}) > 1:
            found[f'{outer}::{new}{arguments}'].add('headers: ' + str(sorted(olds)))
    return {key: sorted(texts) for key, texts in found.items()}
