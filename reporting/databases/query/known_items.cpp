/*
 * Brings the ids in queries up to date with a universe that may have changed. findItemsAgain sends
 * the ids of results, sorts and conditions through one Finder, which returns the id to use now and
 * notes the item in a new list. That list replaces the known items at the end, so items that no
 * query names drop out.
 */
#include "reporting/databases/query/known_items.h"

#include <algorithm>
#include <utility>

#include "reporting/universe/item_sql.h"
#include "reporting/universe/linked_universes.h"

namespace reporting {

namespace {

constexpr ElementId goneBit = 0x80000000;  // set in the ids of missing items; ids of elements are smaller

class Finder {
public:
    Finder(const Universe& itemsUniverse, const std::vector<KnownItem>& knownItems)
        : universe(itemsUniverse), known(knownItems) {}

    // An id that is neither known nor in the universe comes back unchanged and leaves no entry. A
    // known item that is missing keeps its old origin and path, which a later search needs.
    ElementId Find(ElementId id, bool isCondition) {
        auto isSame = [&](const KnownItem& item) { return item.id == id && item.isCondition == isCondition; };
        auto item = std::ranges::find_if(known, isSame);
        const ElementId present = item == known.end() ? id : PresentId(*item);
        const ElementReference element{KindOf(isCondition), present};
        if (universe.Exists(element))
            found.push_back(
                {present, isCondition, originOf(universe, present), pathOfItem(universe, element)});
        else if (item != known.end())
            found.push_back({present, isCondition, item->origin, item->path});
        return present;
    }

    std::vector<KnownItem> found;

private:
    static ElementKind KindOf(bool isCondition) {
        return isCondition ? ElementKind::condition : ElementKind::object;
    }

    ElementId PresentId(const KnownItem& item) const {
        // Without the bit, a missing item is first sought under its former id: 0x80000007 becomes
        // 7.
        const ElementReference former{KindOf(item.isCondition), item.id & ~goneBit};
        // Another universe can use the same number for another item, so the origin has to match
        // too.
        if (universe.Exists(former) && originOf(universe, former.id) == item.origin) return former.id;
        const ElementReference named = findItem(universe, item.path, item.isCondition);
        return named.id != 0 && named.kind == former.kind ? named.id : former.id | goneBit;
    }

    const Universe& universe;
    const std::vector<KnownItem>& known;
};

}  // namespace

void findItemsAgain(const Universe& universe, std::vector<Query>& queries, std::vector<KnownItem>& known) {
    Finder finder(universe, known);
    for (Query& query : queries) {
        for (ElementId& id : query.results) id = finder.Find(id, false);
        for (Sort& sort : query.sorts) sort.object = finder.Find(sort.object, false);
        for (std::size_t index = 0; index < query.conditions.Count(); ++index) {
            QueryCondition condition = query.conditions.At(index);
            condition.element = finder.Find(condition.element, condition.isPredefined);
            query.conditions.Replace(index, std::move(condition));
        }
    }
    // Only now, since the finder reads the old list by reference until its last search.
    known = std::move(finder.found);
}

}  // namespace reporting
