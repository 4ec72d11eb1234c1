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
    std::function<void(reporting::UniverseDefinition&)> changeMore;  // what else belongs to the same command

    void Store();  // a UniverseError tells what is refused

private:
    UniverseDocument& document;
};
