#include "core/symbols/symbol_table.h"

#include <gtest/gtest.h>

#include "core/errors/error.h"

namespace {

orxSymbol* Add(orxSymbolTable& table, std::string_view name, orxSymbolKind kind = orxSymbolKind::Variable) {
    return table.Insert(std::make_unique<orxSymbol>(nullptr, name, kind));
}

std::string NamesOf(const orxSymbolTable& table) {
    std::string names;
    for (const orxSymbol* symbol = table.First(); symbol; symbol = symbol->next) names += symbol->name + " ";
    return names;
}

}  // namespace

// The hashes stand in module files.
TEST(SymbolTable, HashesNames) {
    EXPECT_EQ(orxNameHash("", false), 0);
    EXPECT_EQ(orxNameHash("a", false), 3137);
    for (const char* name : {"abc", "ABC", "aBc"}) EXPECT_EQ(orxNameHash(name, false), 57024) << name;
    EXPECT_EQ(orxNameHash("abc", true), 57024);
    EXPECT_NE(orxNameHash("ABC", true), 57024);
    std::string start(139, 'x');
    EXPECT_EQ(orxNameHash(start + "1", false), orxNameHash(start + "2", false));
    EXPECT_NE(orxNameHash(start + "1", true), orxNameHash(start + "2", true));
}

TEST(SymbolTable, SizesArePrimes) {
    for (auto [number, prime] : {std::pair(13, 13), {14, 17}, {1024, 1031}, {10240, 10243}, {16324, 16333}})
        EXPECT_EQ(orxNextPrime(uint32_t(number)), uint32_t(prime));
}

TEST(SymbolTable, FindsTheOldestOfANameAndKeepsTheOrder) {
    orxSymbolTable table;
    orxSymbol* gap = Add(table, "gap");
    orxSymbol* first = Add(table, "Value");
    orxSymbol* second = Add(table, "VALUE");
    std::string order = "Value VALUE ";
    for (int i = 0; i < 3000; ++i) {
        std::string name = "name" + std::to_string(i);
        Add(table, name);
        order += name + " ";
        if (i == 5) table.Remove(*gap);
    }
    EXPECT_EQ(table.Find("value"), first);
    EXPECT_EQ(NamesOf(table), order);
    EXPECT_EQ(table.Count(), 3002u);
    for (int i = 0; i < 3000; i += 7) EXPECT_NE(table.Find("NAME" + std::to_string(i)), nullptr);
    EXPECT_EQ(table.Find("gap"), nullptr);
    table.Remove(*second);
    EXPECT_EQ(table.Find("value"), first);
}

// Slots that removals emptied neither hide what was put behind them nor let a newer symbol come first.
TEST(SymbolTable, SurvivesRemovals) {
    orxSymbolTable table;
    std::vector<orxSymbol*> older;
    for (int i = 0; i < 200; ++i) {
        Add(table, "x" + std::to_string(i));
        older.push_back(Add(table, "y" + std::to_string(i)));
    }
    for (int i = 0; i < 200; ++i) table.Remove(*table.Find("x" + std::to_string(i)));
    for (int i = 0; i < 200; ++i) Add(table, "Y" + std::to_string(i));
    for (int i = 0; i < 200; ++i) EXPECT_EQ(table.Find("y" + std::to_string(i)), older[std::size_t(i)]);
    EXPECT_EQ(table.Remove(*std::make_unique<orxSymbol>(nullptr, "y1")), nullptr);
}

TEST(SymbolTable, RealSymbolsReplacePlaceholders) {
    orxSymbolTable table;
    Add(table, "before");
    Add(table, "thing", orxSymbolKind::Placeholder);
    orxSymbol* real = Add(table, "Thing");
    EXPECT_EQ(table.Find("thing"), real);
    EXPECT_EQ(NamesOf(table), "before Thing ");
}

TEST(SymbolTable, BecomesCaseSensitive) {
    orxSymbolTable table;
    orxSymbol* first = Add(table, "Value");
    orxSymbol* second = Add(table, "VALUE");
    table.Rehash();
    EXPECT_EQ(table.Find("Value"), first);
    EXPECT_EQ(table.Find("VALUE"), second);
    EXPECT_EQ(table.Find("value"), nullptr);
}

TEST(SymbolTable, RefusesWhatDoesNotFit) {
    orxSymbolTable table;
    auto fill = [&] {
        for (int i = 0; i < 20000; ++i) Add(table, "n" + std::to_string(i));
    };
    EXPECT_THROW(fill(), orxError);
    EXPECT_GT(table.Count(), 15000u);
    EXPECT_NE(table.Find("n15000"), nullptr);
}
