/*
 * Turns facts about a universe into short texts: counts of its kinds of elements, and a line that
 * says when and by whom something was done. The order of the counts matters, as contentsText moves
 * one of them by its position.
 */
#include "designeragent/print/universe_contents.h"

#include <algorithm>

#include "platform/lists_in_words.h"
#include "reporting/databases/date_time.h"

using namespace reporting;

std::vector<std::string> universeContents(const Universe& universe) {
    // Tables() holds the aliases too, so they are subtracted from its count below: 5 entries with
    // 2 aliases give "3 tables" and "2 aliases".
    std::size_t aliases = std::size_t(
        std::ranges::count_if(universe.Tables(), [](const Table* table) { return (*table)->IsAlias(); }));
    const struct {
        std::size_t count;
        const char *one, *many;
    } contents[] = {
        {universe.Classes().Count(), "class", "classes"},
        {universe.Objects().Count(), "object", "objects"},
        {universe.Conditions().Count(), "condition", "conditions"},
        {universe.Tables().Count() - aliases, "table", "tables"},
        {aliases, "alias", "aliases"},
        {universe.Joins().Count(), "join", "joins"},
        {universe.Contexts().Count(), "context", "contexts"},
        {universe.Hierarchies().Count(), "hierarchy", "hierarchies"},
    };
    std::vector<std::string> texts;
    for (const auto& [count, one, many] : contents) texts.push_back(platform::countText(count, one, many));
    return texts;
}

std::string momentAndUser(const std::string& moment, const std::string& user) {
    // Parsing only decides whether the moment is valid; the text is printed as it was stored.
    return (parseDateTime(moment) ? moment : "-") + "  by  " + user;
}
