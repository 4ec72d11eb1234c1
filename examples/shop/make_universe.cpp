// Makes Shop.universe: make_universe FILE. A file that a user has saved again stays as it is.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <initializer_list>
#include <string>

#include "designeragent/document/window_placement.h"
#include "reporting/files/file_error.h"
#include "reporting/files/universe_file.h"
#include "reporting/universe/join_text.h"

using namespace reporting;

namespace {

constexpr auto number = ColumnType::number;
constexpr auto text = ColumnType::text;
constexpr auto date = ColumnType::date;
constexpr auto none = ColumnKey::none;
constexpr auto primary = ColumnKey::primary;
constexpr auto foreign = ColumnKey::foreign;

// One object of the universe and the class that it goes into. detailOf names another object of the
// same class; null there makes no detail, and a null format leaves the number format as it is.
struct ObjectRow {
    const char* className;
    const char* name;
    ColumnType type;
    const char* select;
    const char* detailOf = nullptr;
    const char* format = nullptr;
};
// Groups thousands and shows two decimals: 1234.5 becomes 1,234.50.
constexpr const char* money = "#,##0.00";

// The order matters. addClasses goes through the rows from the top and looks up detailOf at once,
// so an object has to stand above its details: Customer above City, Order number above Shipped
// date.
constexpr ObjectRow dimensions[] = {
    {"Geography", "Region", text, "region.region_name"},
    {"Geography", "Country", text, "country.country_name"},
    {"Customers", "Customer", text, "customer.customer_name"},
    {"Customers", "City", text, "customer.city", "Customer"},
    {"Customers", "Customer since", date, "customer.customer_since", "Customer"},
    {"Products", "Category", text, "product.category"},
    {"Products", "Product", text, "product.product_name"},
    {"Products", "Unit price", number, "product.unit_price", "Product", money},
    {"Products", "Supplier", text, "supplier.supplier_name"},
    {"Products", "Supplier country", text, "supplier_country.country_name"},
    {"Orders", "Order number", number, "orders.order_id"},
    {"Orders", "Order date", date, "orders.order_date"},
    {"Orders", "Shipped date", date, "orders.shipped_date", "Order number"},
    {"Orders", "Sold by", text, "employee.last_name"},
};

// The discount is a fraction of the price: 10 pieces at 5.00 with a discount of 0.1 give
// 10*5*(1-0.1) = 45. The number of orders needs its distinct because a join with order_line
// repeats an order for each of its lines; an order with three lines still counts once.
constexpr ObjectRow measures[] = {
    {"Measures", "Quantity", number, "sum(order_line.quantity)"},
    {"Measures", "Revenue", number, "sum(order_line.quantity*product.unit_price*(1-order_line.discount))",
     nullptr, money},
    {"Measures", "Number of orders", number, "count(distinct orders.order_id)"},
};

void addTables(Universe& universe) {
    auto add = [&](const char* name, std::initializer_list<TableColumn> columns) {
        TableValues table{.name = name, .columns = columns};
        for (TableColumn& column : table.columns) {
            // A foreign column that leaves isPrimaryToo out gets a definite false, while
            // order_line.order_id keeps the true that it was given. Columns with another key
            // aren't touched.
            if (column.key == foreign) column.isPrimaryToo = column.isPrimaryToo.value_or(false);
        }
        universe.Tables().Add(std::move(table));
    };
    add("region", {{"region_id", number, primary}, {"region_name", text, none}});
    add("country",
        {{"country_code", text, primary}, {"country_name", text, none}, {"region_id", number, foreign}});
    add("employee", {{"employee_id", number, primary},
                     {"last_name", text, none},
                     {"manager_id", number, foreign},
                     {"salary", number, none}});
    add("customer", {{"customer_id", number, primary},
                     {"customer_name", text, none},
                     {"city", text, none},
                     {"country_code", text, foreign},
                     {"customer_since", date, none}});
    add("supplier",
        {{"supplier_id", number, primary}, {"supplier_name", text, none}, {"country_code", text, foreign}});
    add("product", {{"product_id", number, primary},
                    {"product_name", text, none},
                    {"category", text, none},
                    {"unit_price", number, none},
                    {"supplier_id", number, foreign}});
    add("orders", {{"order_id", number, primary},
                   {"customer_id", number, foreign},
                   {"employee_id", number, foreign},
                   {"order_date", date, none},
                   {"shipped_date", date, none}});
    add("order_line", {{"order_id", number, foreign, true},
                       {"line_number", number, primary},
                       {"product_id", number, foreign},
                       {"quantity", number, none},
                       {"discount", number, none}});
    // An alias needs the id of its table, so both of these follow the real tables. Customers and
    // suppliers each have a country: if both joined the same table, a query with both would find
    // only suppliers from the customer's own country.
    universe.Tables().Add({.name = "supplier_country", .aliasOf = universe.FindTable("country")->Id()});
    // The second name for employee makes it possible to join an employee to another row of the
    // same table.
    universe.Tables().Add({.name = "manager", .aliasOf = universe.FindTable("employee")->Id()});
}

void addJoins(Universe& universe) {
    // The joins are written as text with names of tables and columns, and makeJoin gets the
    // universe to resolve them. The tables and aliases therefore have to be there already.
    auto add = [&](const char* join, Cardinality cardinality, std::uint8_t optionalEnd = 0) {
        JoinValues values = makeJoin(universe, join, cardinality);
        values.optionalEnd = optionalEnd;
        universe.Joins().Add(values);
    };
    // The nine joins connect the ten tables, aliases included, without a loop: region, country,
    // customer, orders, order_line, product, supplier and supplier_country form a chain, and
    // employee and manager branch off from orders. So there is exactly one way between two tables.
    // A further join between them would close a loop and make the way ambiguous.
    add("country.region_id=region.region_id", Cardinality::manyToOne);
    add("customer.country_code=country.country_code", Cardinality::manyToOne);
    add("customer.customer_id=orders.customer_id", Cardinality::oneToMany);
    add("orders.order_id=order_line.order_id", Cardinality::oneToMany);
    add("order_line.product_id=product.product_id", Cardinality::manyToOne);
    add("product.supplier_id=supplier.supplier_id", Cardinality::manyToOne);
    add("supplier.country_code=supplier_country.country_code", Cardinality::manyToOne);
    add("orders.employee_id=employee.employee_id", Cardinality::manyToOne);
    // This is the one join that passes an optional end. The others keep the default of 0.
    add("employee.manager_id=manager.employee_id", Cardinality::manyToOne, 2);
}

void addClasses(Universe& universe) {
    // The classes come first because each row below looks up its class by name. A row with a new
    // class name needs that name in this list too.
    for (const char* name : {"Geography", "Customers", "Products", "Orders", "Measures"})
        universe.AddClass({.name = name});
    auto add = [&](const ObjectRow& row, Qualification qualification) {
        ObjectValues object{.name = row.name, .select = row.select, .type = row.type};
        object.qualification = qualification;
        if (qualification == Qualification::measure) object.aggregate = Aggregate::sum;
        if (row.format) object.format.numberFormat = row.format;
        if (row.detailOf) {
            // Replaces the qualification that was set from the parameter: City comes in as a
            // dimension and becomes a detail. Its parent is searched for in the row's own class,
            // so a detail can't belong to an object of another class.
            object.qualification = Qualification::detail;
            object.detailOf = universe.FindObject(row.className, row.detailOf)->Id();
        }
        universe.AddObject(object, universe.Classes().FindByName(row.className)->Id());
    };
    for (const ObjectRow& row : dimensions) add(row, Qualification::dimension);
    for (const ObjectRow& row : measures) add(row, Qualification::measure);
    // Uses a column directly, not the object Shipped date, so renaming that object doesn't affect
    // the condition.
    universe.AddCondition({.name = "Not shipped", .where = "orders.shipped_date IS NULL"},
                          universe.Classes().FindByName("Orders")->Id());
}

// Reports go into detail from categories to products.
void addHierarchy(Universe& universe) {
    HierarchyValues hierarchy{.name = "Assortment"};
    // The order is the way down: Category first, then Product. Both must have been added by
    // addClasses.
    for (const char* name : {"Category", "Product"}) {
        hierarchy.objects.push_back(universe.FindObject("Products", name)->Id());
    }
    universe.Hierarchies().Add(hierarchy);
    universe.ModifyDefinition([](UniverseDefinition& definition) { definition.usesHierarchies = true; });
}

// The first saved revision is the one that was made here.
bool hasUsersChanges(const std::string& path) {
    try {
        // Reads the whole universe just for its revision. Number 1 may be replaced; a different
        // number keeps the file.
        return UniverseFile(path).Universe().revision.number != 1;
    } catch (const FileError& error) {
        // Without a file there is nothing to keep, and a damaged one is made anew, so main writes
        // over both. Other faults go on to main, which then ends with status 1 and leaves the file
        // alone.
        if (error.Fault() == FileFault::missing || error.Fault() == FileFault::damaged) return false;
        throw;
    }
}

void makeUniverse(const std::string& path) {
    UniverseFile file;
    file.Universe().ModifyDefinition([](UniverseDefinition& definition) {
        definition.name = "Shop";
        definition.description = "Orders of garden supplies, with customers, products and suppliers";
        definition.connectionName = "Shop";
        definition.connectionText = "DRIVER=SQLite3;DATABASE=shop.db";
    });
    // The order of these four is fixed: joins name tables, and the hierarchy looks up objects that
    // addClasses has made.
    addTables(file.Universe());
    addJoins(file.Universe());
    addClasses(file.Universe());
    addHierarchy(file.Universe());
    // The view settings are texts, found by the number of the enumerator, hence the cast and the
    // quoted value.
    file.Universe().view[int(UniverseView::isStructureOpen)] = "1";
    file.Save(path);
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 2) {
        std::fputs("make_universe FILE\n", stderr);
        return 2;
    }
    try {
        if (hasUsersChanges(arguments[1])) {
            std::printf("%s has changes of yours and stays as it is. Delete it to get the example back.\n",
                        arguments[1]);
            // Marks the kept file as current, so that a build which goes by file times doesn't
            // start this program again for it.
            std::filesystem::last_write_time(arguments[1], std::filesystem::file_time_type::clock::now());
        } else {
            makeUniverse(arguments[1]);
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
