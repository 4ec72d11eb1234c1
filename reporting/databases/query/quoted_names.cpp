/*
 * Writes the names of tables or contexts as a quoted list, looking up each id in the collection
 * that belongs to it. Names keep the order of the ids, and no ids give an empty text.
 */
#include "reporting/databases/query/quoted_names.h"

namespace reporting {

static std::string quoted(const auto& elements, const std::vector<ElementId>& ids,
                          const char* lastSeparator) {
    std::string text;
    for (std::size_t i = 0; i < ids.size(); ++i) {
        // For three names, i=1 takes the comma, as 2 < 3, and i=2 the last separator. Two names
        // have only the last separator between them.
        text += i == 0 ? "" : i + 1 < ids.size() ? ", " : lastSeparator;
        text += '"' + (*elements.Find(ids[i]))->name + '"';
    }
    return text;
}

std::string quotedName(const Universe& universe, ElementId table) {
    return quotedNames(universe, {table});
}

std::string quotedNames(const Universe& universe, const std::vector<ElementId>& tables,
                        const char* lastSeparator) {
    return quoted(universe.Tables(), tables, lastSeparator);
}

std::string quotedContexts(const Universe& universe, const std::vector<ElementId>& contexts,
                           const char* lastSeparator) {
    return quoted(universe.Contexts(), contexts, lastSeparator);
}

}  // namespace reporting
