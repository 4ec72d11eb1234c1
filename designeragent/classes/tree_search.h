#pragma once

#include <optional>

#include "designeragent/classes/class_tree.h"
#include "designeragent/find/match_text.h"
#include "designeragent/settings/designer_settings.h"

enum class SearchedText { name, description, select, where };

struct TreeMatch {
    reporting::ElementReference item;
    SearchedText text;
    std::size_t start, end;  // in characters
};

// Looks through the texts of the tree's items, from the current one on and around. Each search goes on behind
// the place that the last one has found.
class TreeSearch {
public:
    TreeSearch(ClassTree& searchedTree, const reporting::Universe& searchedUniverse)
        : tree(searchedTree), universe(searchedUniverse) {}

    // What is found becomes the current item. Nothing: the text is nowhere.
    std::optional<TreeMatch> FindNext(const std::string& text, const DesignerSettings& options);

private:
    std::optional<TreeMatch> FindIn(reporting::ElementReference item, const TextSearch& search,
                                    const DesignerSettings& options) const;

    ClassTree& tree;
    const reporting::Universe& universe;
    reporting::ElementReference lastItem;
    SearchedText text = SearchedText::name;  // where the search goes on in the last item
    std::size_t offset = 0;
};
