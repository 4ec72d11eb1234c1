#include "reporting/databases/query/refused_routes.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "reporting/databases/query/other_questions.h"
#include "reporting/databases/query/query_error.h"
#include "reporting/databases/query/quoted_names.h"
#include "reporting/databases/query/routes.h"
#include "reporting/universe/element_ids.h"
#include "reporting/universe/join_text.h"
#include "reporting/universe/open_loops.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

const std::string lastAdvice = " Ask for fewer objects at once.";

std::vector<TableLink> linksOnlyIn(const JoinTree& tree, const JoinTree& other) {
    std::vector<TableLink> links;
    std::ranges::copy_if(tree.links, std::back_inserter(links), [&](const TableLink& link) {
        return std::ranges::find(other.links, link.joins, &TableLink::joins) == other.links.end();
    });
    return links;
}

// Contexts tell apart which rows are meant. For two keys of the same rows there are aliases, though some
// context may lack one of these keys.
bool haveAliases(const Universe& universe, const AskedTables& asked, const JoinTree& one,
                 const JoinTree& other) {
    return one.start == other.start && !aliasesBeside(universe, linksOnlyIn(one, other), asked).empty() &&
           !aliasesBeside(universe, linksOnlyIn(other, one), asked).empty();
}

std::string textsOf(const std::vector<TableLink>& links, const char* separator, const char* lastSeparator) {
    std::string text;
    for (std::size_t i = 0; i < links.size(); ++i) {
        text += i == 0 ? "" : i + 1 < links.size() ? separator : lastSeparator;
        text += (*links[i].joins.front())->text;
    }
    return text;
}

// For each way a join that no other takes. Fewer: some only combine those of others.
std::vector<TableLink> ownLinks(const std::vector<JoinTree>& ways) {
    std::vector<TableLink> own;
    for (const JoinTree& way : ways) {
        auto isOwn = [&](const TableLink& link) {
            return std::ranges::all_of(ways, [&](const JoinTree& other) {
                return &other == &way ||
                       std::ranges::find(other.links, link.joins, &TableLink::joins) == other.links.end();
            });
        };
        auto found = std::ranges::find_if(way.links, isOwn);
        if (found != way.links.end()) own.push_back(*found);
    }
    return own;
}

std::string describe(const Universe& universe, const AskedTables& asked, const std::vector<JoinTree>& trees) {
    constexpr std::array counts = {"Two", "Three", "Four", "Five", "Six"};
    const std::size_t place = trees.size() - 2;
    const std::string count = place < counts.size() ? counts[place] : std::to_string(trees.size());
    const std::string ways =
        count + " ways lead between the tables of this query, and they find other rows: ";
    std::vector<JoinTree> named = trees;
    if (place >= counts.size() || ownLinks(trees).size() < trees.size()) named.resize(2);
    const std::string end = named.size() < trees.size() ? ", and others." : ".";

    const std::vector<ElementId> starts = startsOf(named);
    auto isAsked = [&](ElementId start) { return has(asked.all, start); };
    if (starts.size() == named.size() && std::ranges::none_of(starts, isAsked))
        return ways + "as rows of " + quotedNames(universe, starts, ", or of ") + end;
    const std::vector<TableLink> links = ownLinks(named);
    auto isRole = [&](const TableLink& link) { return link.HasSameTables(links[0]); };
    if (links.size() == trees.size() && std::ranges::all_of(links, isRole))
        return count + " joins connect " + quotedName(universe, links[0].tables[0]) + " and " +
               quotedName(universe, links[0].tables[1]) +
               " in different roles: " + textsOf(links, ", ", " and ") + '.';
    return ways + "one by " +
           textsOf(links, ", one by ", trees.size() == 2 ? ", the other by " : ", one by ") + end;
}

// What ends the loop, if the windows of the universe propose something for it.
std::string adviceForUniverse(const Universe& universe, const JoinTree& one, const JoinTree& other) {
    const std::vector<TableLink> links = linksOnlyIn(one, other), others = linksOnlyIn(other, one);
    for (const std::vector<TableLink>* some : {&links, &others}) {
        if (!std::ranges::all_of(*some, &TableLink::isKnown))
            return " In the universe, these joins need cardinalities, which may tell what is meant.";
    }
    const std::vector<OpenLoop> loops = findOpenLoops(universe);
    auto haveLoop = [&](const std::vector<TableLink>& some, bool hasAliases) {
        return std::ranges::any_of(loops, [&](const OpenLoop& loop) {
            return loop.aliases.empty() != hasAliases &&
                   std::ranges::any_of(some, [&](const TableLink& link) {
                       return has(loop.joins, link.joins.front()->Id());
                   });
        });
    };
    if (haveLoop(links, true) && haveLoop(others, true)) return " In the universe, an alias ends this loop.";
    if (one.start != other.start && haveLoop(links, false) && haveLoop(others, false))
        return " In the universe, contexts tell them apart.";
    return "";
}

// The key that leads to the alias alone, if it serves the question once it leads to the table as well.
std::string adviceToAddKey(const Universe& universe, const AskedTables& asked, const RouteFault& fault,
                           bool hasTotals) {
    const std::vector<TableLink> links = linksOf(universe);
    const std::vector<ElementId> above = tablesAbove(links, {fault.rows});
    for (const TableLink& link : links) {
        bool isKey = link.Touches(fault.role) && link.LeadsToOne(fault.role) && link.joins.size() == 1 &&
                     has(above, link.Beside(fault.role));
        if (!isKey) continue;
        const JoinValues& join = **link.joins.front();
        const std::string text =
            replaceTables(universe, join.text, {{fault.role, (*universe.Tables().Find(fault.table))->name}});
        Universe changed;
        changed.Restore(universe.TakeSnapshot());
        changed.Joins().Add(makeJoin(changed, text, join.cardinality));
        const QuestionJoins joins(changed);
        const std::vector<JoinTree> trees = joins.Find(asked);
        if (trees.size() == 1 && !findRouteFault(changed, joins, asked, trees, hasTotals))
            return " In the universe, add the join " + text + '.';
    }
    return "";
}

}  // namespace

void refuseFault(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                 const RouteFault& fault, bool hasTotals) {
    if (fault.role == 0) throw QueryError(fault.text);
    const OtherQuestions others(universe, joins, asked, hasTotals);
    std::string advice = has(asked.all, fault.table) ? others.AdviceToReplaceBy({fault.role}) : "";
    if (advice.empty()) advice = adviceToAddKey(universe, asked, fault, hasTotals);
    if (advice.empty()) advice = others.AdviceToLeaveOut();
    throw QueryError(fault.text + (advice.empty() ? lastAdvice : advice));
}

void refuseApart(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                 const std::map<ElementId, std::string>& objects, bool hasTotals) {
    const std::string advice = " Ask for each in a query of its own.";
    for (std::size_t i = 0; i < asked.all.size(); ++i) {
        for (std::size_t j = i + 1; j < asked.all.size(); ++j) {
            auto one = objects.find(asked.all[i]), other = objects.find(asked.all[j]);
            bool areNamed = one != objects.end() && other != objects.end();
            if (!areNamed || !joins.Find({{asked.all[i], asked.all[j]}}).empty()) continue;
            if (one->second == other->second)
                throw QueryError("The tables of " + one->second + " have no common context.");
            std::string apart = one->second + " and " + other->second + " have no common context.";
            if (apart.front() == 't') apart.front() = 'T';  // the condition
            throw QueryError(apart + advice);
        }
    }
    const std::string fewer = OtherQuestions(universe, joins, asked, hasTotals).AdviceToLeaveOut();
    throw QueryError("No context has all of these tables: " + quotedNames(universe, asked.all) + '.' +
                     (fewer.empty() ? advice : fewer));
}

void refuseAmbiguous(const Universe& universe, const QuestionJoins& joins, const AskedTables& asked,
                     const std::vector<JoinTree>& trees, bool hasTotals) {
    const JoinTree &one = trees[0], &other = trees[1];
    const std::vector<ElementId> contexts = joins.ContextsToChoose(asked, trees);
    if (!contexts.empty() && !haveAliases(universe, asked, one, other)) {
        const bool isOne = contexts.size() == 1;
        const std::string found = isOne ? "This stands in several contexts, of which one answers it: "
                                        : "This can be asked in several contexts: ";
        throw QueryError(found + quotedContexts(universe, contexts) + ". Give the variable \"" +
                         contextVariable + (isOne ? "\" its name." : "\" the name of one."));
    }
    const std::string advice = OtherQuestions(universe, joins, asked, hasTotals).AdviceFor(trees) +
                               adviceForUniverse(universe, one, other);
    throw QueryError(describe(universe, asked, trees) + (advice.empty() ? lastAdvice : advice));
}

}  // namespace reporting
