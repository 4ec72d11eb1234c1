/*
 * Checks how the joins between two tables are gathered into key joins, and which of the tables
 * each key join leads to one row of. Tables are written as short texts of column names with marks
 * for their keys, and joins as their usual texts. The results are put into texts as well, so each
 * case reads as a single line.
 */
#include "reporting/universe/key_joins.h"

#include <gtest/gtest.h>

#include <sstream>

#include "reporting/universe/join_text.h"

namespace reporting {
namespace {

// Each column is followed by "!" if it is in the primary key, ">" if in a foreign one, or both. Files of
// former versions don't tell that it is in both.
ElementId addTable(Universe& universe, const std::string& name, const std::string& columns, bool isFormer) {
    TableValues table{.name = name};
    std::istringstream words(columns);
    for (std::string word; words >> word;) {
        TableColumn& column = table.columns.emplace_back();
        // Without a mark nothing is found, and the whole word is the name.
        column.name = word.substr(0, word.find_first_of("!>"));
        const bool isPrimary = word.find('!') != word.npos, isForeign = word.find('>') != word.npos;
        // Foreign wins if a column has both marks, so only isPrimaryToo can tell that it is in the
        // primary key as well. For "id>!" a former file thus leaves a foreign key and an unset
        // isPrimaryToo, which means unknown and not false.
        column.key = isForeign ? ColumnKey::foreign : isPrimary ? ColumnKey::primary : ColumnKey::none;
        if (isForeign && !isFormer) column.isPrimaryToo = isPrimary;
    }
    return universe.Tables().Add(std::move(table)).Id();
}

// How many rows belong together is told by keys where no cardinality is.
TEST(KeyJoins, FindOneRowByPrimaryKeys) {
    struct Case {
        const char *a, *b;
        std::vector<const char*> joins;
        const char *one, *inFormerFile;  // the tables with one row; empty: nothing tells
    };
    // For persons and teachers, a.id and b.id are each the whole primary key, so there is one row
    // on both sides: "ab". A former file doesn't tell this of b.id, which leaves "a". With the key
    // a_id and course_id, the join covers only half of b's key, so b can have several rows. In the
    // last case neither column is in a key, and nothing is told.
    const Case cases[] = {
        {"id! city_id>", "a_id>! no! payee_id>", {"a.id=b.a_id"}, "a", "a"},  // claims and payments
        {"id! city_id>", "a_id written", {"a.id=b.a_id"}, "a", "a"},          // no key is declared
        {"x>! y>! limit", "id! x> y>", {"a.x=b.x", "a.y=b.y"}, "a", "a"},     // covers and claims
        {"x>! y>! no!", "p>! x>! y>! no>!", {"a.x=b.x", "a.y=b.y", "a.no=b.no"}, "a", "a"},
        {"id! city_id>", "id>! rank>", {"a.id=b.id"}, "ab", "a"},                // persons and teachers
        {"id! city_id>", "id>! rank", {"a.id=b.id", "b.rank=1"}, "ab", "a"},     // of one rank
        {"id! city_id>", "a_id>! course_id>!", {"a.id=b.a_id"}, "a", "a"},       // and those of a course
        {"id>! rank>", "x>! no! teacher_id>", {"a.id=b.teacher_id"}, "a", "a"},  // teachers and lessons
        {"code id!", "id! a_code", {"a.code=b.a_code"}, "", ""},
    };
    for (const Case& test : cases) {
        for (bool isFormer : {false, true}) {
            Universe universe;
            const ElementId a = addTable(universe, "a", test.a, isFormer);
            addTable(universe, "b", test.b, isFormer);
            for (const char* join : test.joins) universe.Joins().Add(makeJoin(universe, join));
            const std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
            // All the joins of a case must come together in one key join, also the one that
            // compares a column with a constant.
            ASSERT_EQ(keyJoins.size(), 1u) << test.joins[0];
            std::string one;
            for (const char* name : {"a", "b"}) {
                if (keyJoins[0].LeadsToOne(universe.FindTable(name)->Id())) one += name;
            }
            EXPECT_EQ(one, isFormer ? test.inFormerFile : test.one) << test.a << ", " << test.b;
            const ElementId referred = tableReferredTo(universe, **keyJoins[0].joins[0]);
            // Where only a has one row, the answer may be a or 0 for undecided, but not b.
            EXPECT_TRUE(one != "a" || referred == a || referred == 0) << test.a << ", " << test.b;
        }
    }
}

TEST(KeyJoins, HoldTheColumnsOfAKeyTogether) {
    struct Case {
        const char *a, *b;
        std::vector<const char*> joins;
        const char* keyJoins;
    };
    // Each key join is written as its joins, then "one" and the tables with one row. In the third
    // case a.head leads to b on its own, while site and no together make up the key of a. In the
    // fourth, firm belongs to both primary keys, so the join on firm is in both key joins, and it
    // comes second although it was added first.
    const Case cases[] = {
        {"id! sold> shipped>",
         "id!",
         {"a.sold=b.id", "a.shipped=b.id"},
         "a.sold=b.id one b; a.shipped=b.id one b; "},
        {"id! department>",
         "id! head>",
         {"a.department=b.id", "b.head=a.id"},
         "a.department=b.id one b; b.head=a.id one a; "},
        {"site! no! head>",
         "id! site> no>",
         {"a.head=b.id", "a.site=b.site", "a.no=b.no"},
         "a.head=b.id one b; a.site=b.site a.no=b.no one a; "},
        {"firm>! no! head>",
         "firm>! id! no>",
         {"a.firm=b.firm", "a.head=b.id", "b.no=a.no"},
         "a.head=b.id a.firm=b.firm one b; b.no=a.no a.firm=b.firm one a; "},
        {"firm! id!", "id>! firm>", {"a.firm=b.firm", "a.id=b.id"}, "a.firm=b.firm a.id=b.id one a b; "},
    };
    for (const Case& test : cases) {
        Universe universe;
        addTable(universe, "a", test.a, false);
        addTable(universe, "b", test.b, false);
        for (const char* join : test.joins) universe.Joins().Add(makeJoin(universe, join));
        std::string texts;
        for (const KeyJoin& keyJoin : keyJoinsOf(universe)) {
            for (const Join* join : keyJoin.joins) texts += (*join)->text + ' ';
            texts += "one ";
            for (const char* name : {"a", "b"}) {
                if (keyJoin.LeadsToOne(universe.FindTable(name)->Id())) texts += std::string(name) + ' ';
            }
            // Replaces the last space, whether it follows a table or the word "one".
            texts.back() = ';';
            texts += ' ';
        }
        EXPECT_EQ(texts, test.keyJoins);
    }
}

}  // namespace
}  // namespace reporting
