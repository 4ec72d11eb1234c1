#include "core/symbols/symbol_table.h"

#include <algorithm>

#include "core/errors/error.h"
#include "platform/letter_case.h"

static constexpr std::size_t firstSize = 13;
static constexpr std::size_t hashedCharacters = 139;  // of names whose case doesn't matter

template <class ValueOf>
static uint16_t hashOf(std::string_view name, ValueOf valueOf) {
    if (name.empty()) return 0;
    uint32_t hash = valueOf(name[0]) << 5 ^ valueOf(name[0]);
    int shift = 8;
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

uint32_t nextPrime(uint32_t number) {
    auto isPrime = [](uint32_t odd) {
        for (uint32_t divisor = 3; divisor * divisor <= odd; divisor += 2)
            if (odd % divisor == 0) return false;
        return true;
    };
    uint32_t candidate = number | 1;
    while (!isPrime(candidate)) candidate += 2;
    return candidate;
}

namespace {

// The slots where a hash may stand, in the order of the search.
class Probe {
public:
    Probe(uint16_t hash, std::size_t tableSize) : size(uint32_t(tableSize)), slot(hash % size) {
        step = slot ? slot : size < 60 ? size / 5 : size / (size / 10);
    }
    static std::size_t Limit(std::size_t tableSize) { return tableSize < 60 ? 5 : tableSize / 10; }

    std::size_t Slot() const { return slot; }
    void Advance() {
        slot += step;
        if (slot >= size) slot -= size;
    }

private:
    uint32_t size, slot, step;
};

std::size_t nextRequest(std::size_t size) {
    return size < 1024 ? size * 2 : size * 3 / 2;
}

}  // namespace

SymbolTable::~SymbolTable() {
    Clear();
}

void SymbolTable::Clear() {
    for (Symbol* symbol = first; symbol;) {
        Symbol* following = symbol->next;
        delete symbol;
        symbol = following;
    }
    slots.clear();
    first = last = nullptr;
    used = 0;
    hadRemovals = hasNamesakes = false;
}

bool SymbolTable::IsNamed(const Symbol& symbol, std::string_view name, uint16_t hash) const {
    if (symbol.hash != hash) return false;
    return symbol.name == name || (!caseSensitive && platform::equalNoCase(symbol.name, name));
}

Symbol* SymbolTable::Find(std::string_view name) const {
    return FindHashed(name, nameHash(name, caseSensitive));
}

Symbol* SymbolTable::FindHashed(std::string_view name, uint16_t hash) const {
    if (slots.empty()) return nullptr;
    Probe probe(hash, slots.size());
    for (std::size_t left = Probe::Limit(slots.size()); left > 0; --left, probe.Advance()) {
        Symbol* symbol = slots[probe.Slot()];
        if (symbol && IsNamed(*symbol, name, hash)) return symbol;
        if (!symbol && !hadRemovals) return nullptr;
    }
    return nullptr;
}

// A symbol with the name of an older one gets no slot, since no search may find it.
bool SymbolTable::Place(std::vector<Symbol*>& into, Symbol& symbol) {
    Probe probe(symbol.hash, into.size());
    for (std::size_t left = Probe::Limit(into.size()); left > 0; --left, probe.Advance()) {
        Symbol*& slot = into[probe.Slot()];
        if (slot && !IsNamed(*slot, symbol.name, symbol.hash)) continue;
        if (slot)
            hasNamesakes = true;
        else
            slot = &symbol;
        return true;
    }
    return false;
}

bool SymbolTable::Rebuild(std::size_t size) {
    std::vector<Symbol*> rebuilt(size);
    for (Symbol* symbol = first; symbol; symbol = symbol->next)
        if (!Place(rebuilt, *symbol)) return false;
    slots.swap(rebuilt);
    hadRemovals = false;
    return true;
}

void SymbolTable::Rebuild() {
    if (!Rebuild(slots.size()) && !Grow(nextRequest(slots.size()))) throw orxError(Message::OutOfMemory);
}

bool SymbolTable::Grow(std::size_t wanted) {
    wanted = std::min(wanted, limit);
    for (int attempts = 4; attempts > 0; --attempts) {
        std::size_t size = nextPrime(uint32_t(wanted));
        if (size <= slots.size()) return false;
        if (Rebuild(size)) return true;
        wanted = nextRequest(size);
    }
    return false;
}

void SymbolTable::InsertSymbol(std::unique_ptr<Symbol> symbol) {
    symbol->hash = nameHash(symbol->name, caseSensitive);
    Symbol* former = FindHashed(symbol->name, symbol->hash);
    if (former && former->kind == SymbolKind::Placeholder) Remove(*former);
    if (slots.empty()) slots.resize(firstSize);
    if (hadRemovals) Rebuild();
    if (used * 4 >= slots.size() * 3) Grow(nextRequest(slots.size()));  // a full table makes searches long
    while (!Place(slots, *symbol))
        if (!Grow(nextRequest(slots.size()))) throw orxError(Message::OutOfMemory);
    symbol->next = nullptr;
    (last ? last->next : first) = symbol.get();
    last = symbol.release();
    ++used;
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
    symbol.next = nullptr;
    --used;
    std::ranges::replace(slots, &symbol, nullptr);
    hadRemovals = true;
    if (hasNamesakes) Rebuild();
    return std::unique_ptr<Symbol>(&symbol);
}

void SymbolTable::Rehash() {
    caseSensitive = true;
    for (Symbol* symbol = first; symbol; symbol = symbol->next) {
        symbol->MakeCaseSensitive();
        symbol->hash = nameHash(symbol->name, true);
    }
    if (!slots.empty()) Rebuild();
}

void SymbolTable::UnbindAll() {
    for (Symbol* symbol = first; symbol; symbol = symbol->next) symbol->Unbind();
}
