#pragma once

#include <functional>

#include "designeragent/parameters/exchange_records.h"
#include "designeragent/parameters/link_changes.h"

// The parameters of a universe, as edited in a dialog. Store writes them to the universe in one command.
class UniverseParameters {
public:
    explicit UniverseParameters(UniverseDocument& ofDocument);

    DefinitionExchange definition;
    ControlsExchange controls;
    SqlOptionsExchange sqlOptions;
    std::string comments;
    LinkChanges links;
    std::function<void(reporting::UniverseDefinition&)> changeMore;  // further changes in the same command

    void Store();  // throws a UniverseError for values that aren't allowed

private:
    UniverseDocument& document;
};
