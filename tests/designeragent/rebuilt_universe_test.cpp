/*
 * Takes the shop's universe apart and builds it again through the designer's own editing classes,
 * then checks that the same query gives the same rows. The fixture holds one document, a class
 * tree on it and a connection to the shop's database, and its methods change that document step by
 * step. Tables have to be there before joins, and a class before objects. The result is saved and
 * read from a new document, so the file is tested along with the edits.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "designeragent/catalogue/database_contents.h"
#include "designeragent/catalogue/table_insertion.h"
#include "designeragent/classes/class_tree.h"
#include "designeragent/items/object_edit.h"
#include "designeragent/joins/join_edit.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/databases/query/query_sql.h"
#include "reporting/shop.h"

using namespace reporting;

namespace {

// The universe of the shop, as a user makes it in the designer from the tables of its database.
class RebuiltUniverse : public testing::Test {
protected:
    // Joins aren't selected: they go with their tables, which the test checks afterwards.
    void DeleteAll() {
        document.Run("Delete", [](Universe& universe) {
            Selection all;
            for (const Class* item : universe.Classes()) all.insert({ElementKind::classKind, item->Id()});
            for (const Table* table : universe.Tables()) all.insert({ElementKind::table, table->Id()});
            universe.Remove(all);
        });
    }

    // The catalogue is read before Run starts, so the change itself only has to insert. It reports
    // success only if every table found was inserted.
    void InsertAllTables() {
        DatabaseContents contents(document.Universe(), database);
        std::vector<TableToInsert> tables;
        for (const CatalogueTable& table : contents.tables)
            tables.push_back({.name = contents.NameOf(table), .columns = Catalogue(database).Columns(table)});
        document.Run("Insert Tables", [&](Universe& universe) {
            return insertTables(universe, tables, std::nullopt).size() == tables.size();
        });
    }

    // Both tables must exist, as the results of FindTable are used unchecked. The columns of both
    // sides come before the detector, since it judges the join that Values gives.
    void AddJoin(const char* leftTable, const char* rightTable, const char* column) {
        const Universe& universe = document.Universe();
        JoinEdit join(universe, {}, 0, universe.FindTable(leftTable)->Id(),
                      universe.FindTable(rightTable)->Id());
        join.ChooseColumns(JoinEdit::left, {column});
        join.ChooseColumns(JoinEdit::right, {column});
        join.TakeCardinality(CardinalityDetector(universe, database).Detect(join.Values()));
        document.Run("New Join", [&](Universe& changed) { join.Store(changed); });
    }

    // NewObject leaves the new object as the current one, which is then opened for editing. The
    // select is set directly, so SelectChanged has to be called by hand before Apply.
    void AddObject(const char* name, const char* select) {
        tree.NewObject();
        ObjectEdit object(document);
        object.Open(tree.Current(), true);
        object.values.name = name;
        object.values.select = select;
        object.SelectChanged();
        object.Apply();
    }

    // Objects are found by name alone, because the rebuilt universe keeps them in one class. The
    // outer loop over the names fixes the order of the columns, whatever order the universe has.
    static std::string Answer(const Universe& universe, Connection& connection) {
        Query query;
        for (const char* name : {"Country", "Category", "Revenue"}) {
            for (const Object* object : universe.Objects()) {
                if ((*object)->name == name) query.results.push_back(object->Id());
            }
        }
        ResultSet rows = connection.Read(querySql(universe, {query}), {}, queryColumns(universe, {query}));
        std::vector<std::string> lines(rows.RowCount());
        for (std::size_t row = 0; row < lines.size(); row++) {
            for (const ResultColumn& column : rows.columns) lines[row] += toText(column.At(row)) + '|';
        }
        // The query asks for no order, so the rows are sorted here to make two answers comparable.
        std::ranges::sort(lines);
        std::string all;
        for (const std::string& line : lines) all += line + '\n';
        return all;
    }

    // The order of these members matters: document and database need the shop's folder, and the
    // tree needs the document.
    Shop shop;
    UniverseDocument document{shop.folder.Path("Shop.universe")};
    ClassTree tree{document};
    Connection database{"DRIVER=SQLite3;DATABASE=shop.db", shop.folder.Path("")};
};

}  // namespace

TEST_F(RebuiltUniverse, GivesTheSameRows) {
    const std::string before = Answer(document.Universe(), database);
    // Two empty answers would be equal too and prove nothing.
    ASSERT_NE(before, "");
    DeleteAll();
    EXPECT_EQ(document.Universe().Joins().Count(), 0u);

    InsertAllTables();
    // The four joins form one chain from country over customer, orders and order_line to product,
    // which the query needs to bring all three objects together.
    AddJoin("customer", "country", "country_code");
    AddJoin("orders", "customer", "customer_id");
    AddJoin("order_line", "orders", "order_id");
    AddJoin("order_line", "product", "product_id");
    tree.NewClass();
    AddObject("Country", "country.country_name");
    AddObject("Category", "product.category");
    AddObject("Revenue", "sum(order_line.quantity*product.unit_price*(1-order_line.discount))");
    document.Save(document.Path());

    UniverseDocument opened(shop.folder.Path("Shop.universe"));
    // The cardinality was detected from the data and has to survive saving.
    EXPECT_EQ(opened.Universe().Joins()[1]->cardinality, Cardinality::manyToOne);
    EXPECT_EQ(Answer(opened.Universe(), database), before);
}
