/*
 * Tests what saving a universe means for others: documents that refresh, files named relative to
 * its folder, symbolic links, and the memory that undo steps take. Each test has a shop of its own
 * and edits its universe through a UniverseDocument. Several use bare file names next to full
 * paths, which works only while the shop's folder is the current one.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include "designeragent/classes/class_tree.h"
#include "reporting/application/application.h"
#include "reporting/application/refreshes.h"
#include "reporting/files/file_error.h"
#include "reporting/shop.h"
#include "reporting/universe/universe_text.h"

using namespace reporting;

// Needs at least one row, since it reads row 0 of each column.
static std::string firstRow(const DataProvider& provider) {
    std::string text;
    for (const ResultColumn& column : provider.Rows().columns) text += toText(column.At(0)) + '|';
    return text;
}

TEST(SavedUniverse, IsWhatDocumentsUseAtTheirNextRefresh) {
    Shop shop;
    Application application("reporter");
    application.directories.Set(Directory::documents, shop.folder.Path(""));
    application.directories.Set(Directory::universes, shop.folder.Path(""));
    std::shared_ptr<Document> sales = application.documents.Open("sales.document");
    ASSERT_TRUE(refreshDocument(application, sales));
    // This first refresh gives the rows of the unchanged universe, so the second one has to notice
    // the newly saved file.
    EXPECT_EQ(firstRow(*sales->DataProviders().at(0)), "Brazil|Pots|112.86|22|");

    UniverseDocument designer(shop.folder.Path("Shop.universe"));
    ClassTree tree(designer);
    const ElementReference country{ElementKind::object, shop.Object("Country")};
    // MoveTo is told only where to move, so the object has to be selected before.
    tree.Select(country);
    designer.Run("Edit Text", [&](Universe& universe) {
        universe.Objects().Modify(
            country.id, [](ObjectValues& object) { object.select = "upper(" + object.select + ")"; });
    });
    // The document was saved with the old name and class, and must still find the object after
    // both have changed.
    EXPECT_TRUE(tree.Rename(country, "Land"));
    tree.MoveTo({{ElementKind::classKind, designer.Universe().Classes().FindByName("Customers")->Id()}});
    designer.Save(designer.Path());

    ASSERT_TRUE(refreshDocument(application, sales));
    EXPECT_EQ(firstRow(*sales->DataProviders().at(0)), "BRAZIL|Pots|112.86|22|");
}

TEST(SavedUniverse, FindsItsFilesFromAnotherFolder) {
    Shop shop;
    std::filesystem::copy("Shop.universe", "Other.universe");
    std::filesystem::create_directory("elsewhere");
    UniverseDocument designer(shop.folder.Path("Shop.universe"));
    designer.Link("Other.universe");
    designer.Save(shop.folder.Path("Copy.universe"));
    // Saving isn't a step to undo, so the link is still the last one; the failed save below must
    // leave it that way too.
    EXPECT_EQ(designer.UndoName(), "Link Universe");
    EXPECT_THROW(designer.Save(shop.folder.Path("missing/Shop.universe")), FileError);
    EXPECT_EQ(designer.UndoName(), "Link Universe");

    // From this folder the linked file and the database lie elsewhere, so the names kept in the
    // universe have to be adapted.
    designer.Save(shop.folder.Path("elsewhere/Shop.universe"));
    EXPECT_FALSE(designer.IsModified());
    UniverseDocument moved(shop.folder.Path("elsewhere/Shop.universe"));
    EXPECT_TRUE(moved.LinkProblems().empty());
    EXPECT_NO_THROW(moved.Connect()->Read("SELECT * FROM region"));
    // The undone state dates from before the move to the other folder, yet it has to find the
    // database from there as well.
    designer.Undo();
    EXPECT_NO_THROW(designer.Connect()->Read("SELECT * FROM region"));
    designer.Redo();
    EXPECT_FALSE(designer.IsModified());
}

TEST(SavedUniverse, FindsItsFilesWhenSavedThroughASymbolicLink) {
    Shop shop;
    std::filesystem::create_directory("elsewhere");
    std::filesystem::create_symlink("../Shop.universe", "elsewhere/Link.universe");
    // The target doesn't exist yet, which a symbolic link allows. Targets are relative to the
    // folder of the link, so the one above leads back to the shop's own universe.
    std::filesystem::create_symlink("elsewhere/Copy.universe", "Link.universe");
    UniverseDocument designer(shop.folder.Path("elsewhere/Link.universe"));
    const std::string relative = designer.Universe().Definition().connectionText;
    designer.Save(designer.Path());
    // The real file lies in the shop's folder. Going by the folder of the link would change the
    // text.
    EXPECT_EQ(designer.Universe().Definition().connectionText, relative);

    std::filesystem::copy("Shop.universe", "elsewhere/Copy.universe");
    designer.Save(shop.folder.Path("Link.universe"));
    // Opened by its real path, the file must name the database as seen from elsewhere.
    EXPECT_NO_THROW(UniverseDocument(shop.folder.Path("elsewhere/Copy.universe"))
                        .Connect()
                        ->Read("SELECT * FROM region"));
}

TEST(SavedUniverse, TakesLittleMemoryForEachChange) {
    Shop shop;
    UniverseDocument designer(shop.folder.Path("Shop.universe"));
    ClassTree tree(designer);
    const std::string before = describeUniverse(designer.Universe());
    const ElementReference region{ElementKind::object, shop.Object("Region")};
    // Measured after tree and description are made, so that only the changes count. The limit
    // allows 4000 bytes for each of the 1000 names.
    const std::size_t used = mallinfo2().uordblks;
    for (int i = 0; i < 1000; i++) tree.Rename(region, "Region " + std::to_string(i));
    EXPECT_LT(mallinfo2().uordblks, used + 4'000'000);
    while (!designer.UndoName().empty()) designer.Undo();
    // The steps may be small, but together they must lead back to the very beginning.
    EXPECT_EQ(describeUniverse(designer.Universe()), before);
}
