/*
 * Finds questions close to a refused one that would work, and puts them into a sentence of advice.
 * The links and starting tables in which the ways differ yield aliases to use instead and tables
 * to add, while tables to leave out come from the question itself. Try tests a candidate by making
 * the changed question, finding its ways anew and looking for a route fault, so only changes that
 * pass are named. AdviceFor tries the kinds of change in a fixed order and ends at the first that
 * helps.
 */
#include "reporting/databases/query/other_questions.h"

#include <algorithm>
#include <iterator>

#include "reporting/databases/query/quoted_names.h"
#include "reporting/databases/query/route_faults.h"
#include "reporting/databases/query/routes.h"
#include "reporting/universe/element_ids.h"
#include "reporting/universe/sql_tables.h"
#include "reporting/universe/table_roles.h"

namespace reporting {

namespace {

// An empty list of shown tables stays empty, rather than turn into one that names just the added
// table.
AskedTables withTable(AskedTables asked, ElementId table) {
    asked.all.push_back(table);
    if (!asked.shown.empty()) asked.shown.push_back(table);
    return asked;
}

std::vector<ElementId> tablesOf(const std::vector<TableLink>& links) {
    std::vector<ElementId> tables;
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            if (!has(tables, table)) tables.push_back(table);
        }
    }
    return tables;
}

}  // namespace

std::vector<ElementId> startsOf(const std::vector<JoinTree>& ways) {
    std::vector<ElementId> starts;
    for (const JoinTree& way : ways) {
        if (!has(starts, way.start)) starts.push_back(way.start);
    }
    return starts;
}

// Links are the same if their joins are. Ways with the links a, b and a, c differ in b and c; a
// single way has none apart.
std::vector<TableLink> linksApart(const std::vector<JoinTree>& ways) {
    std::vector<TableLink> apart;
    auto hasLink = [](const std::vector<TableLink>& links, const TableLink& link) {
        return std::ranges::find(links, link.joins, &TableLink::joins) != links.end();
    };
    for (const JoinTree& way : ways) {
        for (const TableLink& link : way.links) {
            auto isHere = [&](const JoinTree& other) { return hasLink(other.links, link); };
            if (!std::ranges::all_of(ways, isHere) && !hasLink(apart, link)) apart.push_back(link);
        }
    }
    return apart;
}

// Finds aliases of asked tables, going up from the roles at the ends of the links. If country is
// asked for, its alias supplier_country qualifies when it lies above such a role.
std::vector<ElementId> aliasesBeside(const Universe& universe, const std::vector<TableLink>& links,
                                     const AskedTables& asked) {
    const std::vector<TableLink> allLinks = linksOf(universe);
    std::vector<ElementId> aliases;
    for (const TableLink& link : links) {
        for (ElementId table : link.tables) {
            // A known link counts only at a table where it leads to one. A link that isn't known
            // is tried at each of its tables.
            if (link.isKnown && !link.LeadsToOne(table)) continue;
            for (ElementId role : rolesAt(universe, endBeside(link, table), table)) {
                for (ElementId other : tablesAbove(allLinks, {role})) {
                    bool isNew = (*universe.Tables().Find(other))->IsAlias() && !has(asked.all, other) &&
                                 !has(aliases, other);
                    ElementId source = sourceOfAlias(universe, other);
                    // An alias in place of a counted table would change what the totals count.
                    if (isNew && has(asked.all, source) && !has(asked.counted, source))
                        aliases.push_back(other);
                }
            }
        }
    }
    return aliases;
}

OtherQuestions::OtherQuestions(const Universe& usedUniverse, const QuestionJoins& usedJoins,
                               const AskedTables& refused, bool areTotalsAsked)
    : universe(usedUniverse), joins(usedJoins), asked(refused), hasTotals(areTotalsAsked) {
    // Advice may name only tables that a visible object reads, since nobody can ask for others.
    for (const Object* object : universe.Objects()) {
        if ((*object)->isHidden) continue;
        for (ElementId table : tablesIn(universe, (*object)->select)) askable.insert(table);
    }
}

// The first change that gives a text wins: replace tables, add one, do this in two steps, then
// make objects in the universe or leave something out. The result begins with a space, to follow
// another sentence, and is empty if nothing helps.
std::string OtherQuestions::AdviceFor(const std::vector<JoinTree>& ways) const {
    const std::vector<ElementId> aliases = AliasesFor(ways);
    if (std::string advice = AdviceToReplaceBy(aliases); !advice.empty()) return advice;
    const std::string add = " Ask for an object of ";
    if (Help more = TryToAdd(asked, ways); !more.tables.empty()) return TextOf(add, more, " as well");
    const TwoSteps replaced = TryToAddAfter(aliases, [&](ElementId alias) { return ReplacedBy(alias); });
    if (!replaced.first.tables.empty())
        return TextOf(" Ask for objects of ", replaced.first,
                      " in their place, and for one of " + NamesOf(replaced.second) + " as well");
    const TwoSteps added =
        TryToAddAfter(startsOf(ways), [&](ElementId start) { return withTable(asked, start); });
    if (!added.first.tables.empty())
        return TextOf(add, added.first, " as well, and for one of " + NamesOf(added.second));
    if (std::string advice = AdviceToMakeObjects(aliases); !advice.empty()) return advice;
    return AdviceToLeaveOut();
}

std::string OtherQuestions::AdviceToMakeObjects(const std::vector<ElementId>& aliases) const {
    OtherQuestions whole = *this;
    // Only the copy treats the aliases as askable, to test how the question would do if they had
    // objects.
    whole.askable.insert(aliases.begin(), aliases.end());
    const Help help = whole.Try(aliases, [&](ElementId alias) { return ReplacedBy(alias); });
    // Passes the tables without their contexts, so this advice doesn't mention the variable.
    return TextOf(" In the universe, make objects of ", {help.tables}, ", which tell them apart");
}

std::string OtherQuestions::AdviceToReplaceBy(const std::vector<ElementId>& aliases) const {
    const Help help = Try(aliases, [&](ElementId alias) { return ReplacedBy(alias); });
    return TextOf(" Ask for objects of ", help, " in their place");
}

std::string OtherQuestions::AdviceToLeaveOut() const {
    const std::set<ElementId> different(asked.all.begin(), asked.all.end());
    // With fewer than three tables, leaving one out would leave at most one, and nothing to join.
    if (different.size() < 3) return "";
    std::vector<ElementId> others(different.begin(), different.end());
    // The totals need the tables that they count, so these stay.
    std::erase_if(others, [&](ElementId table) { return has(asked.counted, table); });
    const Help help = Try(others, [&](ElementId table) {
        AskedTables fewer = asked;
        std::erase(fewer.all, table);
        std::erase(fewer.shown, table);
        return fewer;
    });
    return TextOf(" Leave out the objects of ", help, "");
}

// Where ways start tells most, and else what they lead over.
OtherQuestions::Help OtherQuestions::TryToAdd(const AskedTables& question,
                                              const std::vector<JoinTree>& ways) const {
    auto add = [&](ElementId table) { return withTable(question, table); };
    Help help = Try(startsOf(ways), add);
    if (help.tables.empty()) help = Try(tablesOf(linksApart(ways)), add);
    return help;
}

// The town of a player, though matches and lessons have players: one of these has to be asked for too.
OtherQuestions::TwoSteps OtherQuestions::TryToAddAfter(const std::vector<ElementId>& tables,
                                                       const Change& change) const {
    TwoSteps steps;
    for (ElementId table : tables) {
        if (!askable.contains(table)) continue;
        const AskedTables changed = change(table);
        const Help help = TryToAdd(changed, joins.Find(changed));
        // The text for two steps names no contexts, so a step that needs one is passed over.
        if (help.tables.empty() || !help.contexts.empty()) continue;
        // The first table that works sets what to add. Later ones join it only if they need the
        // very same additions, because one sentence names both lists: if A and B need m or l, and
        // C only m, C is left out.
        if (steps.first.tables.empty()) steps.second = help;
        if (steps.second.tables == help.tables) steps.first.tables.push_back(table);
    }
    return steps;
}

AskedTables OtherQuestions::ReplacedBy(ElementId alias) const {
    AskedTables instead = asked;
    std::ranges::replace(instead.all, sourceOfAlias(universe, alias), alias);
    std::ranges::replace(instead.shown, sourceOfAlias(universe, alias), alias);
    return instead;
}

std::vector<ElementId> OtherQuestions::AliasesFor(const std::vector<JoinTree>& ways) const {
    return aliasesBeside(universe, linksApart(ways), asked);
}

// Changes that leave exactly one way come first. Those with several ways are looked at only if
// there is no such change, and serve only if a choice of context can settle them.
OtherQuestions::Help OtherQuestions::Try(const std::vector<ElementId>& tables, const Change& change) const {
    constexpr std::size_t most = 4;  // each serves, so nobody needs to read all of them
    Help plain, inContexts;
    std::vector<ElementId> others;  // that may need a context
    for (ElementId table : tables) {
        if (!askable.contains(table)) continue;
        if (plain.tables.size() == most) break;
        const AskedTables other = change(table);
        const std::vector<JoinTree> ways = joins.Find(other);
        if (findRouteFault(universe, joins, other, ways, hasTotals)) continue;
        // No way at all is no help either, even if no fault is found.
        if (!ways.empty()) (ways.size() == 1 ? plain.tables : others).push_back(table);
    }
    if (!plain.tables.empty()) return plain;
    for (ElementId table : others) {
        const AskedTables other = change(table);
        const std::vector<ElementId> contexts = joins.ContextsToChoose(other, joins.Find(other));
        if (contexts.empty()) continue;
        // One sentence can name one list of contexts, so that of the first table decides, and
        // tables with other lists are dropped.
        if (inContexts.tables.empty()) inContexts.contexts = contexts;
        if (inContexts.contexts == contexts) inContexts.tables.push_back(table);
        if (inContexts.tables.size() == most) break;
    }
    return inContexts;
}

std::string OtherQuestions::NamesOf(const Help& help) const {
    return quotedNames(universe, help.tables, " or ");
}

std::string OtherQuestions::TextOf(const std::string& before, const Help& help,
                                   const std::string& after) const {
    // Without tables the text is empty, which AdviceFor takes as the sign to try the next change.
    if (help.tables.empty()) return "";
    std::string text = before + NamesOf(help) + after;
    if (!help.contexts.empty())
        text += std::string(", and give the variable \"") + contextVariable +
                "\" the name of a context: " + quotedContexts(universe, help.contexts, " or ");
    return text + '.';
}

}  // namespace reporting
