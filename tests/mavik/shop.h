#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "outside/mavik/universe/universe.h"
#include "temporary_folder.h"

namespace mavik {

// A copy of the example database, and a universe over it, in a folder of its own.
class Shop {
public:
    Shop();

    ElementId Object(std::string_view name) const;  // in whichever class it is
    ElementId Condition(std::string_view name) const;

private:
    std::filesystem::path source =
        std::filesystem::absolute("examples/shop/shop.db");  // before the folder changes

public:
    TemporaryFolder folder;
    Universe universe;
};

}  // namespace mavik
