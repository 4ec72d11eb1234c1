#include "designeragent/print/universe_contents.h"

#include <algorithm>

#include "reporting/databases/date_time.h"

using namespace reporting;

std::string countText(std::size_t count, const char* one, const char* many) {
    return std::to_string(count) + ' ' + (count == 1 ? one : many);
}

std::string namesText(const std::vector<std::string>& names) {
    constexpr std::size_t mostNamed = 8;
    std::string text;
    for (std::size_t i = 0; i < std::min(names.size(), mostNamed); i++) text += (i ? ", " : "") + names[i];
    return names.size() > mostNamed ? text + " and " + std::to_string(names.size() - mostNamed) + " more"
                                    : text;
}

std::vector<std::string> universeContents(const Universe& universe) {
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
    for (const auto& [count, one, many] : contents) texts.push_back(countText(count, one, many));
    return texts;
}

std::string momentAndUser(const std::string& moment, const std::string& user) {
    return (parseDateTime(moment) ? moment : "-") + "  by  " + user;
}
