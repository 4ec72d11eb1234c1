#pragma once

#include <optional>
#include <string>

#include "designeragent/settings/designer_settings.h"
#include "reporting/universe/universe.h"

// Finds a text in the names of tables, in joins and in notes. Each search begins behind the last found
// element and wraps around.
class StructureSearch {
public:
    explicit StructureSearch(const reporting::Universe& searchedUniverse) : universe(searchedUniverse) {}

    // Nothing: the text wasn't found.
    std::optional<reporting::ElementReference> FindNext(const std::string& text,
                                                        const DesignerSettings& options);

private:
    const reporting::Universe& universe;
    reporting::ElementReference last;
};
