#include "reporting/application/universes.h"

#include <gtest/gtest.h>

#include "reporting/files/file_error.h"
#include "temporary_folder.h"

namespace reporting {
namespace {

TEST(Universes, StayOpenUntilTheirFilesChange) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::universes, folder.Path(""));
    auto save = [&](const char* name) {
        UniverseFile file;
        file.Universe().ModifyDefinition(
            [&](UniverseDefinition& definition) { definition.description = name; });
        file.Save(folder.Path("Shop.universe"));
    };
    save("first");
    Universes universes(directories);
    std::shared_ptr<const UniverseFile> first = universes.Open("SHOP");
    EXPECT_EQ(universes.Open("Shop"), first);
    save("second");
    EXPECT_EQ(universes.Open("Shop")->Universe().Definition().description, "second");
    EXPECT_THROW(universes.Open("Missing"), FileError);
    EXPECT_THROW(universes.Open(folder.Path("Shop")), FileError);
}

TEST(Universes, AreFoundByTheirFilesAndByTheirOwnNames) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::universes, folder.Path(""));
    auto save = [&](const char* fileName, const char* name) {
        UniverseFile file;
        file.Universe().ModifyDefinition([&](UniverseDefinition& definition) { definition.name = name; });
        file.Save(folder.Path(fileName));
    };
    save("Garden12.universe", "Garden v1.2");
    save("Trade.universe", "Shop");
    save("Trade2.universe", "Shop");
    folder.Write("Damaged.universe", "x");
    Universes universes(directories);
    using Files = std::vector<std::string>;
    EXPECT_EQ(universes.Find("garden V1.2"), Files{"Garden12"});
    EXPECT_EQ(universes.Find("garden12"), Files{"Garden12"});
    EXPECT_EQ(universes.Find("Shop"), (Files{"Trade", "Trade2"}));
    EXPECT_EQ(universes.Find("Missing"), Files{});
    save("Shop.universe", "Other");
    EXPECT_EQ(universes.Find("Shop"), Files{"Shop"});
}

}  // namespace
}  // namespace reporting
