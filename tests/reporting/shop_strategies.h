#pragma once

#include <cstdlib>
#include <fstream>

#include "reporting/shop.h"

namespace reporting {

// The shop, with its strategies as those of the user.
class ShopStrategies : public Shop {
public:
    ShopStrategies() {
        setenv("XDG_CONFIG_HOME", folder.Path("config").c_str(), 1);
        std::filesystem::create_directories(strategies);
        std::filesystem::copy(examples, strategies);
    }
    ~ShopStrategies() { unsetenv("XDG_CONFIG_HOME"); }
    ShopStrategies(const ShopStrategies&) = delete;
    ShopStrategies& operator=(const ShopStrategies&) = delete;

    void Write(const std::string& name, const std::string& text) {
        std::ofstream(strategies / (name + ".sql")) << text;
    }

private:
    // Beside the database, where the shop found it.
    std::filesystem::path examples = std::filesystem::path(source) / "strategies";
    std::filesystem::path strategies = folder.Path("config/orx/strategies");

public:
    Connection connection{Universe().Definition().connectionText, folder.Path("")};
};

}  // namespace reporting
