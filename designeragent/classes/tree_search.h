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

// Finds a text in the items of the tree. Each search begins at the current item, behind the last match in it,
// and wraps around.
class TreeSearch {
public:
    TreeSearch(ClassTree& searchedTree, const reporting::Universe& searchedUniverse)
        : tree(searchedTree), universe(searchedUniverse) {}

    // Selects the found item. Nothing: the text wasn't found.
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
