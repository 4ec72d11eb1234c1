/*
 * Tests the table that finds symbols by hashed name and also keeps them in a list in the order of
 * insertion. The table owns its symbols, while the tests hold plain pointers to compare with what
 * it finds. Growth, removal, placeholders and the switch to case sensitivity must all leave the
 * oldest symbol of a name the one that is found.
 */
#include "core/symbols/symbol_table.h"

#include <gtest/gtest.h>

#include "core/errors/error.h"

namespace {

// Ownership passes to the table, so the returned pointer is good only while the symbol stays in
// it.
Symbol* add(SymbolTable& table, std::string_view name, SymbolKind kind = SymbolKind::Variable) {
    return table.Insert(std::make_unique<Symbol>(nullptr, name, kind));
}

std::string namesOf(const SymbolTable& table) {
    std::string names;
    for (const Symbol* symbol = table.First(); symbol; symbol = symbol->next) names += symbol->name + " ";
    return names;
}

}  // namespace

// The hashes stand in module files.
TEST(SymbolTable, HashesNames) {
    EXPECT_EQ(nameHash("", false), 0);
    EXPECT_EQ(nameHash("a", false), 3137);
    for (const char* name : {"abc", "ABC", "aBc"}) EXPECT_EQ(nameHash(name, false), 57024) << name;
    EXPECT_EQ(nameHash("abc", true), 57024);
    EXPECT_NE(nameHash("ABC", true), 57024);
    // The names differ only in character 140, which the hash without case does not reach and the
    // case-sensitive one does.
    std::string start(139, 'x');
    EXPECT_EQ(nameHash(start + "1", false), nameHash(start + "2", false));
    EXPECT_NE(nameHash(start + "1", true), nameHash(start + "2", true));
}

TEST(SymbolTable, FindsTheOldestOfANameAndKeepsTheOrder) {
    SymbolTable table;
    Symbol* gap = add(table, "gap");
    Symbol* first = add(table, "Value");
    Symbol* second = add(table, "VALUE");
    std::string order = "Value VALUE ";
    for (int i = 0; i < 3000; ++i) {
        std::string name = "name" + std::to_string(i);
        add(table, name);
        order += name + " ";
        // Removed while the table is still small, so the later growth must not bring it back.
        if (i == 5) table.Remove(*gap);
    }
    EXPECT_EQ(table.Find("value"), first);
    EXPECT_EQ(namesOf(table), order);
    // 3000 numbered names and the two spellings of Value.
    EXPECT_EQ(table.Count(), 3002u);
    for (int i = 0; i < 3000; i += 7) EXPECT_NE(table.Find("NAME" + std::to_string(i)), nullptr);
    EXPECT_EQ(table.Find("gap"), nullptr);
    table.Remove(*second);
    EXPECT_EQ(table.Find("value"), first);
}

TEST(SymbolTable, SurvivesRemovals) {
    SymbolTable table;
    std::vector<Symbol*> older;
    for (int i = 0; i < 200; ++i) {
        add(table, "x" + std::to_string(i));
        older.push_back(add(table, "y" + std::to_string(i)));
    }
    for (int i = 0; i < 200; ++i) table.Remove(*table.Find("x" + std::to_string(i)));
    // These names equal the older y names when case is ignored. They are inserted after the x
    // names have left gaps, and must not be found ahead of the older ones.
    for (int i = 0; i < 200; ++i) add(table, "Y" + std::to_string(i));
    for (int i = 0; i < 200; ++i) EXPECT_EQ(table.Find("y" + std::to_string(i)), older[std::size_t(i)]);
    // Removal goes by the symbol itself, so a stranger with a known name takes nothing out.
    EXPECT_EQ(table.Remove(*std::make_unique<Symbol>(nullptr, "y1")), nullptr);
}

TEST(SymbolTable, RealSymbolsReplacePlaceholders) {
    SymbolTable table;
    add(table, "before");
    add(table, "thing", SymbolKind::Placeholder);
    Symbol* real = add(table, "Thing");
    EXPECT_EQ(table.Find("thing"), real);
    EXPECT_EQ(namesOf(table), "before Thing ");
}

TEST(SymbolTable, BecomesCaseSensitive) {
    SymbolTable table;
    Symbol* first = add(table, "Value");
    Symbol* second = add(table, "VALUE");
    // Both spellings were stored all along, so after the switch each is found under its own.
    table.MakeCaseSensitive();
    EXPECT_EQ(table.Find("Value"), first);
    EXPECT_EQ(table.Find("VALUE"), second);
    EXPECT_EQ(table.Find("value"), nullptr);
}

TEST(SymbolTable, RefusesWhatDoesNotFit) {
    SymbolTable table;
    auto fill = [&] {
        for (int i = 0; i < 20000; ++i) add(table, "n" + std::to_string(i));
    };
    EXPECT_THROW(fill(), orxError);
    EXPECT_GT(table.Count(), 15000u);
    // Running full must not damage what went in before the throw.
    EXPECT_NE(table.Find("n15000"), nullptr);
}
