/*
 * Empties a copy of the example universe, makes it anew with the steps of the dialogs and compares
 * the rows of one query before and after. All steps go through one document and are written to its
 * file at the end, from where the second answer is read. The database isn't changed, so a
 * difference can only come from the universe. Tables must be inserted before they are joined.
 */
#include <gtest/gtest.h>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/classes/class_tree.h"
#include "designeragent/items/object_edit.h"
#include "designeragent/joins/join_edit.h"
#include "outside/mavik/data/query/query_sql.h"
#include "tests/temporary_folder.h"

using namespace mavik;

// All that the dialogs of the designer do, one after the other: a universe is made from nothing but its
// database.
class RemadeShopTest : public testing::Test {
protected:
    // Works on copies, so that saving doesn't touch the example. It runs while the fixture's
    // members are being initialised and uses root and folder, which therefore have to be declared
    // before document.
    std::string CopyShop() {
        for (const char* name : {"Shop.universe", "shop.db"})
            std::filesystem::copy_file(root / "examples/shop" / name, folder.Path(name));
        return folder.Path("Shop.universe");
    }

    static std::string Answer(const UniverseDocument& document, Connection& database) {
        const Universe& universe = document.Universe();
        Query query;
        // Looked up by class and name, so the remade universe needs the same three classes. The
        // order here is that of the columns.
        for (auto [className, name] : {std::pair("Geography", "Country"), std::pair("Products", "Category"),
                                       std::pair("Measures", "Revenue")})
            query.results.push_back(universe.FindObject(className, name)->Id());
        // Sorted by country and category, so two answers can be compared as they are, without
        // sorting the lines.
        query.sorts = {{query.results[0]}, {query.results[1]}};
        ResultSet rows = database.Read(querySql(universe, {query}), {}, queryColumns(universe, {query}));
        std::string text;
        for (std::size_t row = 0; row < rows.RowCount(); row++) {
            for (const ResultColumn& column : rows.columns) text += toText(column.At(row)) + '|';
            text += '\n';
        }
        return text;
    }

    // VisitLists hands over the list of one kind of element after the other. The lists differ in
    // type, hence the auto parameter. Everything is collected first and removed in one step, so no
    // list changes while it is being walked through.
    void RemoveEverything() {
        document.Run("Delete", [](Universe& universe) {
            Selection all;
            universe.VisitLists([&](ElementKind kind, auto& list) {
                for (const auto* element : list) all.insert({kind, element->Id()});
            });
            universe.Remove(all);
            return true;
        });
    }

    void InsertTables() {
        DatabaseContents contents(database);
        Catalogue catalogue(database);
        std::vector<TableToInsert> tables;
        for (const CatalogueTable& table : contents.tables)
            tables.push_back({.name = contents.NameOf(table), .columns = catalogue.Columns(table)});
        // The change counts as made if at least one table was inserted.
        document.Run("Insert Tables", [&](Universe& universe) {
            return !insertTables(universe, tables, std::nullopt).empty();
        });
    }

    // The tables are looked up in the document as it is now and must exist. The edit is prepared
    // outside and only Store runs within the change. The column has the same name on both sides.
    void JoinTables(const char* left, const char* right, const char* column) {
        const Universe& universe = document.Universe();
        JoinEdit edit(universe, {}, 0, universe.FindTable(left)->Id(), universe.FindTable(right)->Id());
        for (std::size_t side : {JoinEdit::left, JoinEdit::right}) edit.ChooseColumns(side, {column});
        edit.CheckedValues();
        document.Run("New Join", [&](Universe& changed) {
            edit.Store(changed);
            return true;
        });
    }

    // Each object gets a class of its own. NewClass makes the class the current element, so Rename
    // must follow at once; NewObject then does the same for the object that is opened for editing.
    void AddObject(const char* className, const char* name, const char* select) {
        ClassTree tree(document);
        tree.NewClass();
        tree.Rename(tree.Current(), className);
        tree.NewObject();
        ObjectEdit edit(document);
        edit.Open(tree.Current(), true);
        edit.values.name = name;
        edit.values.select = select;
        edit.SelectChanged();
        edit.Apply();
    }

    // The example files are found from the current folder, so the tests have to be started in the
    // one that contains examples/shop.
    const std::filesystem::path root = std::filesystem::current_path();
    TemporaryFolder folder;
    UniverseDocument document{CopyShop()};
    // The connection text comes from the universe before it is emptied, and its files are looked
    // for in the folder of the copies.
    Connection database{document.Universe().Definition().connectionText, folder.Path("")};
};

TEST_F(RemadeShopTest, GivesTheRowsOfTheFormerOne) {
    std::string before = Answer(document, database);
    EXPECT_NE(before, "");
    RemoveEverything();
    // Shows that the rows compared below can't come from tables left over.
    EXPECT_EQ(document.Universe().Tables().Count(), 0u);

    InsertTables();
    JoinTables("customer", "country", "country_code");
    JoinTables("orders", "customer", "customer_id");
    JoinTables("order_line", "orders", "order_id");
    JoinTables("order_line", "product", "product_id");
    AddObject("Geography", "Country", "country.country_name");
    AddObject("Products", "Category", "product.category");
    AddObject("Measures", "Revenue", "sum(order_line.quantity*product.unit_price*(1-order_line.discount))");
    document.Save();
    // The temporary document lives until the comparison is done, long enough for the reference
    // that Answer takes.
    EXPECT_EQ(Answer(UniverseDocument(document.Path()), database), before);
}
