/*
 * Builds small universes that refer to each other and checks how links are made, refreshed and
 * refused. Make writes a file, Link adds a link to an opened universe, and refreshLinks takes over
 * what the linked files hold on disk. A change in one universe therefore reaches another only once
 * it has been saved, which explains the calls of Save between the steps. File names without a
 * folder are used as well, so the temporary folder has to be the current one.
 */
#include "reporting/files/universe_links.h"

#include <gtest/gtest.h>

#include "reporting/universe/linked_universes.h"
#include "reporting/universe/names.h"
#include "reporting/universe/universe_error.h"
#include "temporary_folder.h"

using namespace reporting;

namespace {

class UniverseLinks : public testing::Test {
protected:
    // The name serves for the file, the universe and its one table, so FindTable tells whose
    // contents have arrived through links. The default connection is shared, as universes with
    // different ones can't be linked.
    void Make(const std::string& name, const std::string& connection = "DRIVER=SQLite3;DATABASE=data.db") {
        UniverseFile file;
        file.Universe().Tables().Add({.name = name});
        file.Universe().ModifyDefinition([&](UniverseDefinition& definition) {
            definition.name = name;
            definition.connectionText = connection;
        });
        file.Save(folder.Path(name + ".universe"));
    }
    // The opened universe lives until the end of the statement, long enough for addLink. The owner
    // is changed in memory only; a test that needs the link on disk has to save it.
    void Link(UniverseFile& owner, const std::string& path) {
        addLink(owner.Universe(), linkName(owner, path), openToLink(owner, path)->Universe());
    }
    // Tries to open a universe for linking but adds no link, so the owner stays as it is. An empty
    // string means that nothing speaks against the link.
    static std::string RefusalOf(const UniverseFile& owner, const std::string& path) {
        try {
            openToLink(owner, path);
            return "";
        } catch (const UniverseError& refusal) {
            return refusal.what();
        }
    }

    TemporaryFolder folder;
};

}  // namespace

TEST_F(UniverseLinks, StayRelativeWhereTheirFolderIsReachedByALink) {
    std::filesystem::create_directory("real");
    std::filesystem::create_directory_symlink("real", "way");
    UniverseDefinition definition;
    definition.links = {{.file = "base.universe"}, {.file = "../other.universe"}};
    const UniverseDefinition before = definition;
    // Paths that are relative already have to stay as they are, also the one that leads out of the
    // folder.
    makePathsRelative(definition, folder.Path("way"));
    EXPECT_EQ(definition, before);
    makePathsAbsolute(definition, folder.Path("way"));
    EXPECT_NE(definition, before);
    makePathsRelative(definition, folder.Path("way"));
    EXPECT_EQ(definition.links[0].file, "base.universe");
    for (const char* chosen : {"way", "real"}) {
        // The database is named once through the link and once through the real folder. Both are
        // the same place, which a comparison of the paths as texts would miss for real.
        definition.connectionText = "DATABASE=" + folder.Path(chosen) + "/base.db";
        makePathsRelative(definition, folder.Path("way"));
        EXPECT_EQ(definition.connectionText, "DATABASE=base.db") << chosen;
    }
}

TEST_F(UniverseLinks, TakeChangesOverWhenTheyAreRefreshed) {
    Make("base");
    Make("sales");
    UniverseFile sales(folder.Path("sales.universe"));
    Link(sales, folder.Path("base.universe"));
    // The link was given as a full path but is kept relative to the folder of its owner.
    EXPECT_EQ(sales.Universe().Definition().links[0].file, "base.universe");

    UniverseFile base(folder.Path("base.universe"));
    base.Universe().Tables().Add({.name = "more"});
    base.Save(base.Path());
    EXPECT_TRUE(refreshLinks(sales).empty());
    EXPECT_TRUE(sales.Universe().FindTable("more"));

    sales.Save(sales.Path());
    // The copy brings along the link to base.universe, so the file under that name now links to
    // itself.
    std::filesystem::copy_file("sales.universe", "base.universe",
                               std::filesystem::copy_options::overwrite_existing);
    UniverseFile copied(folder.Path("base.universe"));
    const std::vector<std::string> unread{
        "The linked universe base.universe can't be read. What came through links is as it was before."};
    EXPECT_EQ(refreshLinks(copied), unread);  // itself
    // A refresh that fails must not drop the tables that came through the link earlier.
    EXPECT_EQ(copied.Universe().Tables().Count(), sales.Universe().Tables().Count());

    std::filesystem::remove("base.universe");
    // The old file was removed first because create_symlink doesn't replace one. The new entry
    // points to itself, so opening it fails.
    std::filesystem::create_symlink("base.universe", "base.universe");  // which leads nowhere
    EXPECT_EQ(refreshLinks(sales), unread);
    EXPECT_TRUE(sales.Universe().FindTable("more"));
}

// As many ways lead to the last one as 30 tosses of a coin have results.
TEST_F(UniverseLinks, ReadEachFileOnceByHoweverManyWays) {
    // From 0a there are two choices at each of 29 steps, so 2^29 ways, more than 500 million, lead
    // to the last level. Yet they pass through just 1 + 2 * 29 = 59 files.
    constexpr int depth = 30;
    for (int level = 0; level < depth; level++) {
        for (const char* side : {"a", "b"}) {
            const std::string name = std::to_string(level) + side, next = std::to_string(level + 1);
            Make(name);
            // The last level has no links, which ends the chain.
            if (level + 1 == depth) continue;
            UniverseFile file(folder.Path(name + ".universe"));
            // Sets the links directly instead of calling Link, since the files of the next level
            // don't exist yet.
            file.Universe().ModifyDefinition([&](UniverseDefinition& definition) {
                definition.links = {{.number = 1, .file = next + "a.universe"},
                                    {.number = 2, .file = next + "b.universe"}};
            });
            file.Save(file.Path());
        }
    }
    UniverseFile first(folder.Path("0a.universe"));
    EXPECT_TRUE(refreshLinks(first).empty());
    // The files between were saved with their own table only. For 29b to arrive here, the refresh
    // has to follow the links through all levels itself.
    EXPECT_TRUE(first.Universe().FindTable(std::to_string(depth - 1) + "b"));
    EXPECT_TRUE(hasCurrentLinks(first));

    // The copy of 0a links to level 1 again, so the chain closes to a circle, which has to end in
    // messages and not in endless reading.
    std::filesystem::copy_file("0a.universe", "29a.universe",
                               std::filesystem::copy_options::overwrite_existing);
    EXPECT_FALSE(refreshLinks(first).empty());  // they lead back now
}

TEST_F(UniverseLinks, NamesThatChangeThereAreFollowedHere) {
    Make("base");
    Make("sales");
    UniverseFile base(folder.Path("base.universe")), sales(folder.Path("sales.universe"));
    Universe& world = base.Universe();
    ElementId places = world.AddClass({.name = "Places"}).Id();
    ElementId region = world.AddObject({.name = "Region", .select = "base.region"}, places).Id();
    ElementId upper =
        world.AddObject({.name = "Upper", .select = "upper(@Select(Places\\Region))"}, places).Id();
    base.Save(base.Path());
    Link(sales, base.Path());
    ElementId own = sales.Universe().AddClass({.name = "Own"}).Id();
    // The reference is used again after the refresh, so refreshing must leave the universe's own
    // objects in place. The text refers to a linked object and, with base.id, to a linked table.
    const Object& user =
        sales.Universe().AddObject({.name = "User", .select = "@Select(Places\\Region)||base.id"}, own);

    // Class, object and table all get new names in base, while sales still uses the old ones until
    // it is refreshed.
    renameElement(world, {ElementKind::classKind, places}, "World");
    renameElement(world, {ElementKind::object, region}, "Region name");
    renameElement(world, {ElementKind::table, world.Tables()[0].Id()}, "earth");
    world.Objects().Modify(
        upper, [](ObjectValues& values) { values.select = "lower(@Select(World\\Region name))"; });
    base.Save(base.Path());
    refreshLinks(sales);
    // The sales universe's own object has been rewritten to the new names, while Upper, which came
    // through the link, has the text that base gave it last.
    EXPECT_EQ(user->select, "@Select(World\\Region name)||earth.id");
    EXPECT_EQ((*sales.Universe().FindObject("World", "Upper"))->select, "lower(@Select(World\\Region name))");
}

TEST_F(UniverseLinks, AreRefusedWhereTheyMakeNoSense) {
    Make("base");
    Make("sales");
    Make("other", "DRIVER=PostgreSQL");
    // Another name for the file of sales. It has to be recognised as the same universe although
    // the paths differ.
    std::filesystem::create_symlink("sales.universe", "again.universe");
    UniverseFile sales(folder.Path("sales.universe")), base(folder.Path("base.universe"));
    EXPECT_EQ(RefusalOf(sales, folder.Path("again.universe")), "A universe can't be linked to itself.");
    EXPECT_EQ(RefusalOf(sales, folder.Path("other.universe")),
              "The universe other has another connection. Queries can't use both.");
    EXPECT_EQ(RefusalOf(UniverseFile(), folder.Path("other.universe")),
              "This universe has no connection. Choose the same one as that of other first, with Edit > "
              "Universe Parameters.");
    // The default connection names data.db without a folder, this one with its full path. Both
    // mean the same database, so the link is allowed.
    Make("whole", "DRIVER=SQLite3;DATABASE=" + folder.Path("data.db"));  // the same file
    EXPECT_EQ(RefusalOf(sales, folder.Path("whole.universe")), "");
    Make("top");
    UniverseFile top(folder.Path("top.universe"));
    // Saved before sales gets its link to base, so the file of top shows nothing of base. The way
    // back is found only by reading sales as well.
    Link(top, folder.Path("sales.universe"));
    top.Save(top.Path());
    Link(sales, folder.Path("base.universe"));
    // The checks below read sales from disk, so without this save its link to base would go
    // unnoticed.
    sales.Save(sales.Path());
    EXPECT_EQ(RefusalOf(sales, folder.Path("base.universe")), "The universe base is linked already.");
    EXPECT_EQ(RefusalOf(base, folder.Path("sales.universe")),
              "The links of the universe sales lead back to this one.");
    // Goes back over two steps: top links to sales, and sales links to base.
    EXPECT_EQ(RefusalOf(base, folder.Path("top.universe")),
              "The links of the universe top lead back to this one.");
}
