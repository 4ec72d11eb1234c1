#pragma once

#include <functional>

#include "designeragent/parameters/exchange_records.h"
#include "designeragent/parameters/link_changes.h"

// The parameters of a universe while a user changes them. Store makes one command of it all.
class UniverseParameters {
public:
    explicit UniverseParameters(UniverseDocument& ofDocument);

    DefinitionExchange definition;
    ControlsExchange controls;
    SqlOptionsExchange sqlOptions;
    std::string comments;
    LinkChanges links;

    // With what else is to change as the same command. A UniverseError tells what is refused.
    void Store(const std::function<void(reporting::UniverseDefinition&)>& changeMore = {});

private:
    UniverseDocument& document;
};
