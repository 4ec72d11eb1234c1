#pragma once

#include <string>
#include <vector>

#include "outside/mavik/data/catalogue.h"

// The tables of a database, and how universes name them.
struct DatabaseContents {
    std::vector<mavik::CatalogueTable> tables{};
    std::string qualifier{}, owner{};  // names leave them out, as the connection uses them anyway

    DatabaseContents() = default;
    explicit DatabaseContents(mavik::Connection& connection);

    // public.orders, or orders when "public" is the owner above.
    std::string NameOf(const mavik::CatalogueTable& table) const;
};
