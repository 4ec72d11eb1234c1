#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "reporting/files/universe_file.h"
#include "temporary_folder.h"

namespace reporting {

// A copy of examples/shop/ in a folder of its own.
class Shop {
public:
    Shop() {
        for (const char* name : {"shop.db", "Shop.universe", "sales.document"}) {
            std::filesystem::copy(source / name, folder.Path(name));
        }
        file = std::make_shared<UniverseFile>(folder.Path("Shop.universe"));
    }

    reporting::Universe& Universe() { return file->Universe(); }
    // By its name alone, in whichever class it is.
    ElementId Object(std::string_view name) const { return Find(file->Universe().Objects(), name); }
    ElementId Condition(std::string_view name) const { return Find(file->Universe().Conditions(), name); }

private:
    template <class List>
    static ElementId Find(const List& list, std::string_view name) {
        for (const auto* element : list) {
            if ((*element)->name == name) return element->Id();
        }
        return 0;
    }

protected:
    std::filesystem::path source = std::filesystem::absolute("examples/shop");  // before the folder changes

public:
    TemporaryFolder folder;
    std::shared_ptr<UniverseFile> file;
};

}  // namespace reporting
