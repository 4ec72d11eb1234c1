/*
 * Treats the searchable texts as a ring that begins behind the last match, so that repeated
 * searches step from one match to the next.
 */
#include "designeragent/structure/structure_search.h"

#include <algorithm>
#include <vector>

#include "designeragent/find/match_text.h"

using namespace reporting;

namespace {

struct SearchedElement {
    ElementReference element;
    const std::string* text;
};

// The entries point at texts in the universe, so the list must not outlive a change to it.
std::vector<SearchedElement> searchedElements(const Universe& universe, const DesignerSettings& options) {
    std::vector<SearchedElement> found;
    for (const Table* table : universe.Tables())
        found.push_back({{ElementKind::table, table->Id()}, &(*table)->name});
    if (options.findsInSql)
        for (const Join* join : universe.Joins())
            found.push_back({{ElementKind::join, join->Id()}, &(*join)->text});
    if (options.findsInDescription)
        for (const Note* note : universe.Notes())
            found.push_back({{ElementKind::note, note->Id()}, &(*note)->text});
    return found;
}

}  // namespace

std::optional<ElementReference> StructureSearch::FindNext(const std::string& text,
                                                          const DesignerSettings& options) {
    std::vector<SearchedElement> order = searchedElements(universe, options);
    auto latest = std::ranges::find(order, last, &SearchedElement::element);
    // With A, B and C in the list and B found last, the order becomes C, A, B. B is tried at the
    // end, so a sole match is found again. If the last element isn't in the list, the search
    // begins at the front.
    if (latest != order.end()) std::rotate(order.begin(), latest + 1, order.end());
    const TextSearch search{text, options.matchesCase, options.matchesWord};
    for (const SearchedElement& searched : order) {
        if (matchText(search, *searched.text)) return last = searched.element;
    }
    return std::nullopt;
}
