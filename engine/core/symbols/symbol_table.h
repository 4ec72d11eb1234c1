#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <unordered_map>

#include "core/symbols/symbol.h"

// 16-bit hash of a name. It reaches module files through class signatures, so it never changes.
uint16_t nameHash(std::string_view name, bool caseSensitive);

// Symbols by name. It owns them and remembers their order.
class SymbolTable {
public:
    static constexpr size_t usualLimit = 16324;

    explicit SymbolTable(bool caseSensitiveNames = false, size_t mostSymbols = usualLimit);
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
    std::unique_ptr<Symbol> Remove(Symbol& symbol);  // null when it is not here
    void Clear();
    void MakeCaseSensitive();

    Symbol* First() const { return first; }  // in order of insertion, on through `next`
    size_t Count() const { return count; }
    bool IsCaseSensitive() const { return byName.key_eq().caseSensitive; }

    void UnbindAll();

private:
    struct Hash {
        bool caseSensitive;
        size_t operator()(std::string_view name) const;
    };
    struct IsSame {
        bool caseSensitive;
        bool operator()(std::string_view left, std::string_view right) const;
    };
    using Names = std::unordered_map<std::string_view, Symbol*, Hash, IsSame>;

    void InsertSymbol(std::unique_ptr<Symbol> symbol);

    const size_t limit;
    Names byName;  // the oldest symbol of each name
    size_t count = 0;
    Symbol* first = nullptr;
    Symbol* last = nullptr;
};
