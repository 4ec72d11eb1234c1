/*
 * Goes through the tree's items in their shown order and tests up to four texts of each, the name
 * first and the where text last. FindNext turns the list so that the current item leads, and
 * FindIn tests a single item. Between calls, lastItem, text and offset keep the place of the last
 * match, so that the same call repeated moves on to the next one.
 */
#include "designeragent/classes/tree_search.h"

#include <algorithm>

#include "reporting/universe/names.h"

using namespace reporting;

static std::string textOf(const Universe& universe, ElementReference item, SearchedText text) {
    if (text == SearchedText::name) return nameOf(universe, item);
    if (text == SearchedText::description) return descriptionOf(universe, item);
    if (item.kind == ElementKind::object) {
        const ObjectValues& object = **universe.Objects().Find(item.id);
        return text == SearchedText::select ? object.select : object.where;
    }
    bool isCondition = item.kind == ElementKind::condition && text == SearchedText::where;
    return isCondition ? (*universe.Conditions().Find(item.id))->where : "";
}

std::optional<TreeMatch> TreeSearch::FindIn(ElementReference item, const TextSearch& search,
                                            const DesignerSettings& options) const {
    bool goesOn = item == lastItem;
    for (SearchedText searched :
         {SearchedText::name, SearchedText::description, SearchedText::select, SearchedText::where}) {
        if (searched == SearchedText::description && !options.findsInDescription) continue;
        if (searched >= SearchedText::select && !options.findsInSql) continue;
        if (goesOn && searched < text) continue;
        std::size_t from = goesOn && searched == text ? offset : 0;
        if (auto start = matchText(search, textOf(universe, item, searched), from))
            return TreeMatch{item, searched, *start, *start + countCharacters(search.text)};
    }
    return std::nullopt;
}

std::optional<TreeMatch> TreeSearch::FindNext(const std::string& looked, const DesignerSettings& options) {
    TextSearch search{looked, options.matchesCase, options.matchesWord};
    TreeItems::Items order = tree.Items().InOrder();
    auto current = std::ranges::find(order, tree.Current());
    if (current != order.end()) std::rotate(order.begin(), current, order.end());
    // Once another item has become current, the remembered place no longer counts, and that item
    // is searched from its first text.
    if (tree.Current() != lastItem) lastItem = {};
    if (!order.empty()) order.push_back(order.front());  // its texts before the last place come at the end
    for (std::size_t visited = 0; visited < order.size(); visited++) {
        // The first visit alone may go on from the remembered place. The copy of the first item at
        // the end is searched whole, so a text that occurs just once is found again.
        if (visited > 0) lastItem = {};
        auto match = FindIn(order[visited], search, options);
        if (!match) continue;
        lastItem = match->item;
        text = match->text;
        // One behind the start of the match, not behind its end, so overlapping places count:
        // without matchesWord, "aa" in "aaa" is found at 0 and then at 1.
        offset = match->start + 1;
        tree.Select(match->item);
        return match;
    }
    return std::nullopt;
}
