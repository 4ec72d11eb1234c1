#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "core/symbols/symbol.h"

// 16-bit hash of a name. It reaches module files through class signatures, so it never changes.
uint16_t nameHash(std::string_view name, bool caseSensitive);
uint32_t nextPrime(uint32_t number);

// Symbols by name. It owns them and remembers their order.
class SymbolTable {
public:
    static constexpr size_t usualLimit = 16324;

    explicit SymbolTable(bool caseSensitiveNames = false, size_t slotLimit = usualLimit)
        : limit(slotLimit), caseSensitive(caseSensitiveNames) {}
    ~SymbolTable();
    SymbolTable(const SymbolTable&) = delete;
    SymbolTable& operator=(const SymbolTable&) = delete;

    // Replaces a placeholder of the same name. Of two entries with one name, Find gives the older.
    template <class Symbol>
    Symbol* Insert(std::unique_ptr<Symbol> symbol) {
        Symbol* inserted = symbol.get();
        InsertSymbol(std::move(symbol));
        return inserted;
    }
    Symbol* Find(std::string_view name) const;
    Symbol* FindHashed(std::string_view name, uint16_t hash) const;
    std::unique_ptr<Symbol> Remove(Symbol& symbol);  // null when it is not here
    void Clear();
    void Rehash();  // names are case-sensitive from now on

    Symbol* First() const { return first; }  // in order of insertion, on through `next`
    size_t Count() const { return used; }
    bool IsCaseSensitive() const { return caseSensitive; }

    void UnbindAll();

private:
    void InsertSymbol(std::unique_ptr<Symbol> symbol);
    bool IsNamed(const Symbol& symbol, std::string_view name, uint16_t hash) const;
    bool Place(std::vector<Symbol*>& into, Symbol& symbol);
    bool Rebuild(size_t size);
    void Rebuild();
    bool Grow(size_t wanted);

    const size_t limit;
    std::vector<Symbol*> slots;  // a prime number of them
    size_t used = 0;
    Symbol* first = nullptr;
    Symbol* last = nullptr;
    bool caseSensitive;
    bool hadRemovals = false;   // an empty slot does not end a search then
    bool hasNamesakes = false;  // some symbols have no slot, because an older one has their name
};
