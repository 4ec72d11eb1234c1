#pragma once

#include <optional>
#include <string>

#include "designeragent/settings/designer_settings.h"
#include "reporting/universe/universe.h"

// Looks through the names of tables, the joins and the notes. Each search goes on behind the element that
// the last one has found, and around.
class StructureSearch {
public:
    explicit StructureSearch(const reporting::Universe& searchedUniverse) : universe(searchedUniverse) {}

    // Nothing: the text is nowhere.
    std::optional<reporting::ElementReference> FindNext(const std::string& text,
                                                        const DesignerSettings& options);

private:
    const reporting::Universe& universe;
    reporting::ElementReference last;
};
