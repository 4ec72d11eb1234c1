/*
 * Checks how loops of joins are found and how aliases and contexts resolve them. Tests describe a
 * schema as a list of key texts, from which the fixture makes tables, columns and joins in that
 * order; the order counts where one of several equal keys is kept. Proposals are compared as
 * texts, applied to the same universe and then looked for again, since an alias can open the next
 * loop. A schema is resolved when no open loop is left.
 */
#include "reporting/universe/open_loops.h"

#include <gtest/gtest.h>

#include <set>

#include "reporting/universe/context_proposals.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/query_joins.h"

namespace reporting {
namespace {

using Lines = std::vector<std::string>;

class OpenLoops : public testing::Test {
protected:
    // Keys as "lesson.coach_id=coach.id", from many rows to one; their tables and columns come by themselves.
    void AddKeys(const Lines& keys, Cardinality cardinality = Cardinality::manyToOne) {
        for (const std::string& key : keys) {
            std::size_t equals = key.find('=');
            AddColumn(key.substr(0, equals), ColumnKey::foreign);
            if (equals != key.npos) AddColumn(key.substr(equals + 1), ColumnKey::primary);
            universe.Joins().Add(makeJoin(universe, key, cardinality));
        }
    }

    // Makes the table on first use and leaves a column alone that is already there. The kind of
    // key it got first therefore stays, even if a later key text has the column on its other side.
    void AddColumn(const std::string& name, ColumnKey key) {
        std::size_t dot = name.find('.');
        std::string table = name.substr(0, dot), column = name.substr(dot + 1);
        if (!universe.FindTable(table)) universe.Tables().Add({.name = table});
        if (universe.FindColumn(*universe.FindTable(table), column)) return;
        universe.Tables().Modify(universe.FindTable(table)->Id(), [&](TableValues& values) {
            values.columns.push_back({.name = column, .key = key});
        });
    }

    // The keys that get an alias, "+" before those that lead to the table as well.
    std::set<std::string> Aliases() {
        // A set, because several loops can propose an alias for the same join and the order of the
        // loops doesn't matter.
        std::set<std::string> found;
        for (const OpenLoop& loop : findOpenLoops(universe)) {
            for (const LoopAlias& alias : loop.aliases)
                found.insert((alias.isBeside ? "+" : "") + (*universe.Joins().Find(alias.join))->text);
        }
        return found;
    }

    // Until no alias is proposed any more.
    void CreateAliases() {
        // The 0 only gets the loop started. Each round searches once and adds the aliases of all
        // loops found; a round without any leaves the set empty and ends it. One round isn't
        // enough, because an alias brings copies of joins that can close a new loop, as from
        // airport2 to country.
        for (std::set<ElementId> known{0}; !known.empty();) {
            known.clear();
            for (const OpenLoop& loop : findOpenLoops(universe)) {
                for (const LoopAlias& alias : loop.aliases) {
                    // Loops can share a join, which must get one alias per round, not one for each
                    // loop.
                    if (known.insert(alias.join).second) addLoopAlias(universe, alias);
                }
            }
        }
    }

    // Gives each context as one line, such as "sale: sale.client_id=client.id
    // sale.product_id=product.id". Tests depend on the order of the joins within a context, but
    // not on that of the contexts.
    std::set<std::string> Contexts() {
        std::set<std::string> found;
        for (const ContextValues& context : proposeContexts(universe)) {
            std::string text = context.name + ':';
            for (ElementId join : context.joins) text += ' ' + (*universe.Joins().Find(join))->text;
            found.insert(text);
        }
        return found;
    }

    Universe universe;
};

TEST_F(OpenLoops, AreThoseThatLeaveAQuestionTwoWays) {
    const struct {
        const char* what;
        Lines keys;
        // As Aliases() gives them: without a sign the key itself moves to the alias, with "+" it
        // stays and the alias comes in addition. Of sale.sold and sale.shipped only the second
        // moves; department and employee lead to each other, and both keys stay.
        std::set<std::string> aliases;
    } cases[] = {
        {"a nearer way counts",
         {"sale.client_id=client.id", "client.town_id=town.id", "sale.town_id=town.id"},
         {}},
        {"the key named after its table keeps it",
         {"lesson.substitute_id=teacher.id", "lesson.teacher_id=teacher.id"},
         {"lesson.substitute_id=teacher.id"}},
        {"also when its name is the table's alone",
         {"task.creator=members.id", "task.member=members.id"},
         {"task.creator=members.id"}},
        {"or else the first one", {"sale.sold=day.id", "sale.shipped=day.id"}, {"sale.shipped=day.id"}},
        {"also of a list of codes",
         {"person.gender=code.id", "person.origin=code.id", "person.status=code.id"},
         {"person.origin=code.id", "person.status=code.id"}},
        {"tables refer to each other",
         {"department.head_id=employee.id", "employee.department_id=department.id"},
         {"+department.head_id=employee.id", "+employee.department_id=department.id"}},
        {"round over a third table",
         {"department.head_id=employee.id", "team.department_id=department.id", "employee.team_id=team.id"},
         {"+department.head_id=employee.id", "+team.department_id=department.id",
          "+employee.team_id=team.id"}},
        {"no table loses its only key",
         {"lesson.coach_id=coach.id", "lesson.player_id=player.id", "coach.town_id=town.id",
          "player.town_id=town.id", "town.country_id=country.id"},
         {"+coach.town_id=town.id", "+player.town_id=town.id"}},
        {"but not who changed each row",
         {"sale.client_id=client.id", "client.shop_id=shop.id", "sale.changed_by=staff.id",
          "client.changed_by=staff.id", "shop.changed_by=staff.id"},
         {}},
        {"rows that refer to each other have a town in common",
         {"department.head_id=employee.id", "employee.department_id=department.id",
          "employee.town_id=town.id", "department.town_id=town.id"},
         {"+department.head_id=employee.id", "+employee.department_id=department.id"}},
        {"others lead to both of them",
         {"shop.manager_id=staff.id", "staff.shop_id=shop.id", "sale.staff_id=staff.id",
          "sale.client_id=client.id", "client.shop_id=shop.id"},
         {"+shop.manager_id=staff.id", "+staff.shop_id=shop.id", "+client.shop_id=shop.id"}},
        {"keys of the moved key's table don't count twice",
         {"sale.sold=day.id", "sale.shipped=day.id", "day.year_id=year.id"},
         {"sale.shipped=day.id"}},
    };
    for (const auto& [what, keys, aliases] : cases) {
        // The universe lasts for the whole test, so the state of an empty one clears away the
        // tables and joins of the case before.
        universe.Restore(Universe().TakeSnapshot());
        AddKeys(keys);
        EXPECT_EQ(Aliases(), aliases) << what;
        CreateAliases();
        EXPECT_TRUE(findOpenLoops(universe).empty()) << what;
        // A moved key is no longer found by its old text, the others are. Entries with "+" never
        // equal a key's text, so those joins must still be found. For sale.shipped=day.id,
        // findJoin gives null and contains gives true, which differ as expected.
        for (const std::string& key : keys)
            EXPECT_NE(findJoin(universe, key) != nullptr, aliases.contains(key));
    }
}

// Sales and refunds lead to makers over the product.
TEST_F(OpenLoops, LeaveOutWhatChainsHaveInCommon) {
    AddKeys({"factory.maker_id=maker.id", "sale.client_id=client.id", "sale.product_id=product.id",
             "refund.client_id=client.id", "refund.product_id=product.id", "product.maker_id=maker.id"});
    std::vector<OpenLoop> loops = findOpenLoops(universe);
    ASSERT_EQ(loops.size(), 1u);
    // Both chains go on from product to maker, so that join is no part of the loop, and factory
    // only leads to maker from outside. Of six joins, the four between sale, refund, client and
    // product remain.
    EXPECT_EQ(loops[0].joins.size(), 4u);
    EXPECT_EQ(pathOfLoop(universe, loops[0].joins), "sale>>client>>refund>>product>>sale");
}

TEST_F(OpenLoops, KeepTheColumnsThatTwoKeysShare) {
    // Start and end are two keys of two columns each, and both use trip.firm. When the second
    // moves to stop2, the firm join has to stay for stop and be copied for stop2, at the end of
    // the list. Without the copy, a trip would also find end stops of other firms that have the
    // same number.
    AddKeys({"trip.firm=stop.firm", "trip.start_no=stop.no", "trip.end_no=stop.no"});
    CreateAliases();
    std::string texts;
    for (const Join* join : universe.Joins()) texts += (*join)->text + ' ';
    EXPECT_EQ(texts, "trip.firm=stop.firm trip.start_no=stop.no trip.end_no=stop2.no trip.firm=stop2.firm ");
}

TEST_F(OpenLoops, TakeAllColumnsOfAKeyTogether) {
    // The result has to be the same when the joins don't say which side has many rows.
    for (Cardinality cardinality : {Cardinality::manyToOne, Cardinality::unknown}) {
        universe.Restore(Universe().TakeSnapshot());
        AddKeys({"trip.year=calendar.year", "trip.day=calendar.day"}, cardinality);
        // Year and day make up one key, so two joins between the same two tables are no loop yet.
        EXPECT_TRUE(findOpenLoops(universe).empty());
        AddKeys({"trip.end_year=calendar.year", "trip.end_day=calendar.day"}, cardinality);
        std::vector<OpenLoop> loops = findOpenLoops(universe);
        ASSERT_EQ(loops.size(), 1u);
        EXPECT_EQ(pathOfLoop(universe, loops[0].joins), "trip>>calendar>>trip");
        // Both joins of the second key must lead to the same calendar2; an alias for each column
        // would tear the key apart.
        CreateAliases();
        std::string texts;
        for (const Join* join : universe.Joins()) texts += (*join)->text + ' ';
        EXPECT_EQ(texts,
                  "trip.year=calendar.year trip.day=calendar.day "
                  "trip.end_year=calendar2.year trip.end_day=calendar2.day ");
        EXPECT_TRUE(findOpenLoops(universe).empty());
    }
}

TEST_F(OpenLoops, GoOnToWhatAliasesReferTo) {
    AddKeys({"route.start_id=airport.id", "route.end_id=airport.id", "airport.country_id=country.id",
             "country.area_id=area.id"});
    EXPECT_EQ(Aliases(), std::set<std::string>{"route.end_id=airport.id"});
    // The next loop shows only once this alias exists: airport2 gets a join to country of its own,
    // and then both airports lead there.
    addLoopAlias(universe, findOpenLoops(universe)[0].aliases[0]);
    EXPECT_EQ(Aliases(),
              (std::set<std::string>{"+airport.country_id=country.id", "+airport2.country_id=country.id"}));
    CreateAliases();
    for (const char* join : {"airport.country_id=country.id", "airport2.country_id=country3.id",
                             "country3.area_id=area3.id", "country.area_id=area.id"})
        EXPECT_TRUE(findJoin(universe, join)) << join;
}

TEST_F(OpenLoops, GiveAliasesWhatDescribesTheirTable) {
    AddKeys({"sale.product_id=product.id", "sale.gift_id=product.id", "text.product_id=product.id",
             "product.maker_id=maker.id"});
    AddColumn("text.language_id", ColumnKey::primary);
    // AddKeys has made product_id foreign, and AddColumn would leave it so. It is the first column
    // because that key created the table; together with language_id it forms the primary key.
    universe.Tables().Modify(universe.FindTable("text")->Id(),
                             [](TableValues& text) { text.columns[0].key = ColumnKey::primary; });
    // These two joins name a single table and only limit its rows. The alias needs them as well,
    // or gifts would come with texts in every language.
    universe.Joins().Add(makeJoin(universe, "text.language_id=1"));
    universe.Joins().Add(makeJoin(universe, "product.id>0"));
    CreateAliases();
    for (const char* join :
         {"sale.gift_id=product2.id", "product2.id>0", "text2.product_id=product2.id", "text2.language_id=1"})
        EXPECT_TRUE(findJoin(universe, join)) << join;
    EXPECT_TRUE(findJoin(universe, "product2.maker_id=maker.id"));
}

TEST_F(OpenLoops, EndInContextsWhereSeveralTablesJoinTheSame) {
    AddKeys({"sale.client_id=client.id", "sale.product_id=product.id", "refund.client_id=client.id",
             "refund.product_id=product.id", "option.sale_id=sale.id", "option.colour_id=colour.id",
             "product.group_id=group.id", "shelf.product_id=product.id", "shelf.hall_id=hall.id"});
    EXPECT_EQ(findOpenLoops(universe).size(), 1u);
    // A context goes from its table along the keys to what they refer to, here as far as group.
    // option and shelf lead to these tables from the side with many rows and stay out.
    const std::string sale =
        "sale: sale.client_id=client.id sale.product_id=product.id product.group_id=group.id";
    const std::string refund =
        "refund: refund.client_id=client.id refund.product_id=product.id product.group_id=group.id";
    EXPECT_EQ(Contexts(), (std::set{sale, refund}));
    std::vector<ContextValues> proposed = proposeContexts(universe);
    universe.Contexts().Add(proposed[0]);
    EXPECT_EQ(proposeContexts(universe), std::vector{proposed[1]});
    universe.Contexts().Add(proposed[1]);
    EXPECT_TRUE(findOpenLoops(universe).empty());

    // One context of all joins doesn't help: it still has both ways from client to product, over
    // sale and over refund. So the loop stays open and the same two contexts are proposed.
    std::vector<ElementId> all;
    for (const Join* join : universe.Joins()) all.push_back(join->Id());
    universe.Contexts().Remove({universe.Contexts()[0].Id(), universe.Contexts()[1].Id()});
    universe.Contexts().Add({.name = "All", .joins = all});
    EXPECT_EQ(findOpenLoops(universe).size(), 1u);
    EXPECT_EQ(Contexts(), (std::set{sale, refund}));

    AddKeys({"sale.gift_id=product.id"});
    EXPECT_TRUE(proposeContexts(universe).empty());  // before an alias is there
}

// Guests by dish are those who ate it, once meals are chosen, and not those who like it best.
TEST_F(OpenLoops, EndInContextsWithoutKeysOfOtherRoles) {
    // Built along with the joins, since Contexts() keeps their order: first the four keys of meal
    // or complaint, then guest.town_id, which is added last.
    std::set<std::string> expected;
    for (const std::string table : {"meal", "complaint"}) {
        std::string context = table + ':';
        for (const char* other : {"guest", "dish", "waiter", "town"}) {
            AddKeys({table + '.' + other + "_id=" + other + ".id"});
            context += ' ' + table + '.' + other + "_id=" + other + ".id";
        }
        expected.insert(context + " guest.town_id=town.id");
    }
    // Only town_id is expected in the contexts; favourite_dish_id would tie guests to dishes a
    // second time, beside the meal.
    AddKeys({"guest.favourite_dish_id=dish.id", "guest.town_id=town.id"});
    EXPECT_EQ(Contexts(), expected);
}

// A context that lacks some other key of the sales joins clients and products by them all the same.
TEST_F(OpenLoops, AreLeftByContextsThatHaveBothWays) {
    AddKeys({"sale.client_id=client.id", "sale.product_id=product.id", "refund.client_id=client.id",
             "refund.product_id=product.id"});
    // Collected before the keys to shop and reason exist, so these are just the four joins of the
    // loop.
    std::vector<ElementId> ways;
    for (const Join* join : universe.Joins()) ways.push_back(join->Id());
    AddKeys({"sale.shop_id=shop.id", "refund.reason_id=reason.id"});
    const std::set<std::string> proposed = Contexts();
    EXPECT_EQ(proposed.size(), 2u);
    ways.push_back(findJoin(universe, "refund.reason_id=reason.id")->Id());
    universe.Contexts().Add({.name = "Both", .joins = ways});
    EXPECT_EQ(findOpenLoops(universe).size(), 1u);
    EXPECT_EQ(Contexts(), proposed);
}

TEST_F(OpenLoops, GiveTablesThatNeedSeveralContextsOneOfTheirOwn) {
    // letter needs the joins of refund, through claim, and those of visit, and both lead to client
    // and product. A context for refund or visit alone would cut off the other half.
    AddKeys({"sale.client_id=client.id", "sale.product_id=product.id", "refund.client_id=client.id",
             "refund.product_id=product.id", "refund.sale_id=sale.id", "claim.refund_id=refund.id",
             "visit.client_id=client.id", "visit.product_id=product.id", "letter.claim_id=claim.id",
             "letter.visit_id=visit.id"});
    std::vector<ContextValues> proposed = proposeContexts(universe);
    EXPECT_FALSE(proposed.empty());
    for (const Table* table : universe.Tables()) {
        // What the table leads to by all keys. Some context must reach as many tables; it has only
        // a part of the same keys, so equal counts mean that nothing was cut off.
        std::vector<ElementId> above = tablesAbove(keyJoinsOf(universe), {table->Id()});
        EXPECT_TRUE(std::ranges::any_of(proposed, [&](const ContextValues& context) {
            std::vector<KeyJoin> keyJoins = keyJoinsOf(universe);
            // The first join is enough to look at, as each key in this schema has a single column.
            std::erase_if(keyJoins, [&](const KeyJoin& keyJoin) {
                return !has(context.joins, keyJoin.joins.front()->Id());
            });
            return tablesAbove(keyJoins, {table->Id()}).size() == above.size();
        })) << (*table)->name;
    }
}

TEST_F(OpenLoops, EndInContextsWhateverElseLeadsToTheirTables) {
    AddKeys({"faculty.town_id=town.id", "subject.faculty_id=faculty.id", "student.term_id=term.id",
             "student.tutor_id=lecturer.id", "student.subject_id=subject.id",
             "lecturer.faculty_id=faculty.id", "course.term_id=term.id", "course.lecturer_id=lecturer.id",
             "course.subject_id=subject.id", "title.course_id=course.id", "title.language_id=language.id",
             "exam.course_id=course.id", "exam.day_id=day.id", "entry.course_id=course.id",
             "entry.day_id=day.id", "entry.student_id=student.id", "mark.exam_id=exam.id",
             "mark.student_id=student.id"});
    // Aliases come before contexts, because they change the joins that contexts list.
    CreateAliases();
    for (const ContextValues& context : proposeContexts(universe)) universe.Contexts().Add(context);
    EXPECT_TRUE(findOpenLoops(universe).empty());
    // Marks by the titles of courses can still be asked for.
    const AskedTables asked{{universe.FindTable("mark")->Id(), universe.FindTable("title")->Id()}};
    // mark leads to course over exam, title leads there directly, and exactly one result is
    // expected for the two.
    EXPECT_EQ(QueryJoins(universe).Find(asked).size(), 1u);
}

}  // namespace
}  // namespace reporting
