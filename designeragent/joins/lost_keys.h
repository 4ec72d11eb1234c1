#pragma once

#include <string>
#include <vector>

#include "reporting/universe/universe.h"

// A key that leads to an alias alone. Measures of its rows can be asked by the table itself all the same
// where rows of a third table join both, but those without such a row are missing then: the revenue of
// products that were sold with an option.
struct LostKey {
    reporting::ElementId join;
    std::string measure;  // an object
    std::string table;
    std::string missingJoin;  // "sale.product_id=product.id"
};

std::vector<LostKey> findLostKeys(const reporting::Universe& universe);
