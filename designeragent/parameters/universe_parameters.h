#pragma once

#include <functional>

#include "designeragent/parameters/link_changes.h"

// The parameters of a universe, as edited in a dialog. Store writes them to the universe in one command.
class UniverseParameters {
public:
    explicit UniverseParameters(UniverseDocument& ofDocument);

    reporting::UniverseDefinition definition;
    LinkChanges links;
    std::function<void(reporting::UniverseDefinition&)> changeMore;  // further changes in the same command

    void Store();  // throws a UniverseError for values that aren't allowed

private:
    UniverseDocument& document;
};
