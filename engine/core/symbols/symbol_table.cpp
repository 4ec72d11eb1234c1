/*
 * Keeps symbols in two structures at once: a linked list in order of insertion, which owns them,
 * and a map from each name to its oldest symbol. The map's keys are views of the symbols' own
 * names, so an entry has to go before its symbol is deleted. Inserting and removing update both,
 * while a change to case-sensitive names rebuilds just the map from the list.
 */
#include "core/symbols/symbol_table.h"

#include "core/errors/error.h"
#include "platform/letter_case.h"

static constexpr std::size_t hashedCharacters = 139;  // of names whose case doesn't matter

template <class ValueOf>
static uint16_t hashOf(std::string_view name, ValueOf valueOf) {
    if (name.empty()) return 0;
    uint32_t hash = valueOf(name[0]) << 5 ^ valueOf(name[0]);
    int shift = 8;
    // The shift runs from 8 down to 1 and starts again at 8, so the place of a character counts. A
    // name of one character skips the loop: 'a' gives 0xC20 ^ 0x61 = 0xC41.
    for (char c : name.substr(1)) {
        hash = uint16_t(valueOf(c) ^ (hash + (hash << shift)));
        shift = shift == 1 ? 8 : shift - 1;
    }
    return uint16_t(hash);
}

uint16_t nameHash(std::string_view name, bool caseSensitive) {
    if (caseSensitive) return hashOf(name, [](char c) { return uint8_t(c); });
    return hashOf(name.substr(0, hashedCharacters), [](char c) { return platform::lowerTable[uint8_t(c)]; });
}

std::size_t SymbolTable::Hash::operator()(std::string_view name) const {
    return nameHash(name, caseSensitive);
}

bool SymbolTable::IsSame::operator()(std::string_view left, std::string_view right) const {
    return caseSensitive ? left == right : platform::equalNoCase(left, right);
}

SymbolTable::SymbolTable(bool caseSensitiveNames, std::size_t mostSymbols)
    : limit(mostSymbols), byName(0, Hash{caseSensitiveNames}, IsSame{caseSensitiveNames}) {}

SymbolTable::~SymbolTable() {
    Clear();
}

void SymbolTable::Clear() {
    byName.clear();
    for (Symbol* symbol = first; symbol;) {
        Symbol* following = symbol->next;
        delete symbol;
        symbol = following;
    }
    first = last = nullptr;
    count = 0;
}

Symbol* SymbolTable::Find(std::string_view name) const {
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

void SymbolTable::InsertSymbol(std::unique_ptr<Symbol> symbol) {
    Symbol* former = Find(symbol->name);
    if (former && former->kind == SymbolKind::Placeholder) Remove(*former);
    // Tested after a placeholder has gone, so that a full table can still take its replacement.
    if (count == limit) throw orxError(Message::OutOfMemory);
    byName.try_emplace(symbol->name, symbol.get());
    symbol->next = nullptr;
    (last ? last->next : first) = symbol.get();
    last = symbol.release();
    count++;
}

std::unique_ptr<Symbol> SymbolTable::Remove(Symbol& symbol) {
    Symbol* before = nullptr;
    Symbol** link = &first;
    while (*link && *link != &symbol) {
        before = *link;
        link = &before->next;
    }
    if (!*link) return nullptr;
    *link = symbol.next;
    if (last == &symbol) last = before;
    count--;
    // A newer symbol of the same name isn't in the map, so the entry stays. When the oldest goes,
    // the next one of that name takes over, and the old key must be erased first, or emplace would
    // keep it.
    if (Find(symbol.name) == &symbol) {
        byName.erase(symbol.name);
        Symbol* next = symbol.next;  // another one of its name is newer
        while (next && !byName.key_eq()(next->name, symbol.name)) next = next->next;
        if (next) byName.emplace(next->name, next);
    }
    symbol.next = nullptr;
    return std::unique_ptr<Symbol>(&symbol);
}

void SymbolTable::MakeCaseSensitive() {
    byName = Names(0, Hash{true}, IsSame{true});
    for (Symbol* symbol = first; symbol; symbol = symbol->next) {
        symbol->MakeCaseSensitive();
        // Names that differed just in case, such as Foo and FOO, get an entry each from here on.
        byName.try_emplace(symbol->name, symbol);
    }
}

void SymbolTable::UnbindAll() {
    for (Symbol* symbol = first; symbol; symbol = symbol->next) symbol->Unbind();
}
