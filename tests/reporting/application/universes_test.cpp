/*
 * Checks Universes, which opens universe files by name from their directory and shares each open
 * one until something on the disk changes. Find leads from a name to the files that it may mean,
 * by file name or by the name inside. Several tests save files while the Universes object is in
 * use, so its answers must follow the directory and not an earlier look at it.
 */
#include "reporting/application/universes.h"

#include <gtest/gtest.h>

#include "reporting/files/file_error.h"
#include "reporting/files/universe_links.h"
#include "reporting/universe/linked_universes.h"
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
    // The same object, not an equal one: the file hasn't changed, and letter case doesn't matter
    // here.
    EXPECT_EQ(universes.Open("Shop"), first);
    save("second");
    EXPECT_EQ(universes.Open("Shop")->Universe().Definition().description, "second");
    EXPECT_THROW(universes.Open("Missing"), FileError);
    // Open wants a name within the directory. A path is refused, even one that leads to the
    // existing file.
    EXPECT_THROW(universes.Open(folder.Path("Shop")), FileError);
}

// Also through another one, and with nobody saving those between.
TEST(Universes, HaveWhatLinkedOnesSayToday) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::universes, folder.Path(""));
    UniverseFile base;
    base.Universe().Tables().Add({.name = "first"});
    base.Save(folder.Path("Base.universe"));
    auto link = [&](const char* name, const char* linked) {
        UniverseFile file;
        // The first Save gives the file its path, which the second one uses after the link is
        // added.
        file.Save(folder.Path(name));
        addLink(file.Universe(), linked, openToLink(file, linked)->Universe());
        file.Save(file.Path());
    };
    link("Middle.universe", "Base.universe");
    // Top links to the file of Middle, so that one has to be written first.
    link("Top.universe", "Middle.universe");
    Universes universes(directories);
    std::shared_ptr<const UniverseFile> top = universes.Open("Top");
    EXPECT_EQ(universes.Open("Top"), top);
    base.Universe().Tables().Add({.name = "second"});
    base.Save(base.Path());
    // Neither Top nor Middle was saved again. Open has to notice the change of Base through both
    // links, instead of returning the object that it has.
    EXPECT_TRUE(universes.Open("Top")->Universe().FindTable("second"));
    std::filesystem::remove(base.Path());
    top = universes.Open("Top");
    // A missing linked file doesn't keep Top from opening. Its tables remain, and the problem is
    // told beside the link.
    EXPECT_TRUE(top->Universe().FindTable("first"));
    EXPECT_FALSE(top->linkedFiles.back().problem.empty());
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
    // A file that can't be read must not keep Find from the others.
    folder.Write("Damaged.universe", "x");
    Universes universes(directories);
    using Files = std::vector<std::string>;
    EXPECT_EQ(universes.Find("garden V1.2"), Files{"Garden12"});
    EXPECT_EQ(universes.Find("garden12"), Files{"Garden12"});
    // Two files call themselves Shop, so Find returns both and leaves the choice to the caller.
    EXPECT_EQ(universes.Find("Shop"), (Files{"Trade", "Trade2"}));
    EXPECT_EQ(universes.Find("Missing"), Files{});
    save("Shop.universe", "Other");
    // A file of that name comes before names inside files: Trade and Trade2 still say Shop, but
    // are no longer listed.
    EXPECT_EQ(universes.Find("Shop"), Files{"Shop"});
}

TEST(Universes, OfTheVeryNameComeBeforeThoseInOtherLetterCase) {
    TemporaryFolder folder;
    Directories directories;
    directories.Set(Directory::universes, folder.Path(""));
    Universes universes(directories);
    auto save = [&](const char* fileName) {
        UniverseFile file;
        // Each file has its own full name inside, so that opened() tells which of them was read.
        file.Universe().ModifyDefinition([&](UniverseDefinition& definition) { definition.name = fileName; });
        file.Save(folder.Path(fileName));
    };
    auto opened = [&](const char* name) { return universes.Open(name)->Universe().Definition().name; };
    using Files = std::vector<std::string>;
    save("SHOP.UNIVERSE");  // as other systems write it
    EXPECT_EQ(universes.Find("shop"), Files{"SHOP"});
    EXPECT_EQ(opened("shop"), "SHOP.UNIVERSE");
    save("Shop.universe");
    // Neither file is spelled exactly "shop", so both are possible, and Open throws rather than
    // choose one. An exact spelling still opens its file.
    EXPECT_EQ(universes.Find("shop"), (Files{"SHOP", "Shop"}));
    EXPECT_THROW(universes.Open("shop"), FileError);
    EXPECT_EQ(opened("Shop"), "Shop.universe");
    save("shop.universe");
    // Now one file has exactly this name and wins over the other two, which stay within reach by
    // their own spelling.
    EXPECT_EQ(universes.Find("shop"), Files{"shop"});
    EXPECT_EQ(opened("shop"), "shop.universe");
    EXPECT_EQ(opened("SHOP"), "SHOP.UNIVERSE");
}

}  // namespace
}  // namespace reporting
