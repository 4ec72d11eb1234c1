#include "designeragent/structure/structure_search.h"

#include <algorithm>
#include <vector>

#include "designeragent/find/match_text.h"

using namespace mavik;

namespace {

struct SearchedElement {
    ElementReference element;
    const std::string* text;
};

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
    auto start = std::ranges::find(order, last, &SearchedElement::element);
    if (start == order.end()) offset = 0;
    if (start != order.end()) std::rotate(order.begin(), start, order.end());
    if (!order.empty()) order.push_back(order.front());  // what stands before the last place comes at the end
    const TextSearch search{text, options.matchesCase, options.matchesWord};
    for (const SearchedElement& searched : order) {
        auto place = matchText(search, *searched.text, std::exchange(offset, 0));
        if (!place) continue;
        offset = *place + 1;
        return last = searched.element;
    }
    return std::nullopt;
}
