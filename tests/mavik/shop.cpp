/*
 * Builds a universe over a copy of the example database, from two constant lists of joins and
 * objects. The constructor works in the order in which things depend on one another: tables,
 * aliases of them, joins between them, then classes with their objects and a condition. Afterwards
 * tests ask for an element by its name and get the id that the universe gave it.
 */
#include "mavik/shop.h"

#include <array>

namespace mavik {

namespace {

// The ends are table names, which the constructor turns into ids. The optional end stays 0 unless
// a row sets it, as the one from employee to manager does.
struct JoinRow {
    const char *left, *right, *text;
    Cardinality cardinality;
    std::uint8_t optionalEnd = 0;
};

constexpr auto toOne = Cardinality::manyToOne;
constexpr auto toMany = Cardinality::oneToMany;

// The aliases supplier_country and manager let country and employee be joined a second time in
// another role. Without the first, a customer's country and a supplier's would have to be the same
// row.
constexpr JoinRow joinRows[] = {
    {"country", "region", "country.region_id=region.region_id", toOne},
    {"customer", "country", "customer.country_code=country.country_code", toOne},
    {"customer", "orders", "customer.customer_id=orders.customer_id", toMany},
    {"orders", "order_line", "orders.order_id=order_line.order_id", toMany},
    {"order_line", "product", "order_line.product_id=product.product_id", toOne},
    {"product", "supplier", "product.supplier_id=supplier.supplier_id", toOne},
    {"supplier", "supplier_country", "supplier.country_code=supplier_country.country_code", toOne},
    {"orders", "employee", "orders.employee_id=employee.employee_id", toOne},
    {"employee", "manager", "employee.manager_id=manager.employee_id", toOne, 2},
};

// With the defaults, a row of three strings is a text dimension; numbers, dates and measures have
// to say so.
struct ObjectRow {
    const char *className, *name, *select;
    ColumnType type = ColumnType::text;
    Qualification qualification = Qualification::dimension;
};

constexpr auto number = ColumnType::number;
constexpr auto date = ColumnType::date;
constexpr auto measure = Qualification::measure;

// A class is created at its first row, so the order here is also the order of the classes. Object
// finds a name's class in this list, which is why a name may occur only once in all classes.
constexpr ObjectRow objectRows[] = {
    {"Geography", "Region", "region.region_name"},
    {"Geography", "Country", "country.country_name"},
    {"Customers", "Customer", "customer.customer_name"},
    {"Customers", "City", "customer.city"},
    {"Customers", "Customer since", "customer.customer_since", date},
    {"Products", "Category", "product.category"},
    {"Products", "Product", "product.product_name"},
    {"Products", "Unit price", "product.unit_price", number},
    {"Products", "Supplier", "supplier.supplier_name"},
    {"Products", "Supplier country", "supplier_country.country_name"},
    {"Orders", "Order number", "orders.order_id", number},
    {"Orders", "Order date", "orders.order_date", date},
    {"Orders", "Shipped date", "orders.shipped_date", date},
    {"Orders", "Sold by", "employee.last_name"},
    {"Orders", "Manager", "manager.last_name"},
    {"Measures", "Quantity", "sum(order_line.quantity)", number, measure},
    {"Measures", "Revenue", "sum(order_line.quantity*product.unit_price*(1-order_line.discount))", number,
     measure},
    {"Measures", "Number of orders", "count(distinct orders.order_id)", number, measure},
};

}  // namespace

Shop::Shop() {
    std::filesystem::copy(source, folder.Path("shop.db"));
    universe.ModifyDefinition([](UniverseDefinition& definition) {
        definition.name = "Shop";
        // The database is named without a folder, which relies on the current folder being the one
        // that holds the copy.
        definition.connectionText = "DRIVER=SQLite3;DATABASE=shop.db";
    });
    for (const char* name :
         {"region", "country", "employee", "customer", "supplier", "product", "orders", "order_line"}) {
        universe.Tables().Add({.name = name});
    }
    // An alias needs the id of its real table, so these two come after the loop above.
    universe.Tables().Add({.name = "supplier_country", .aliasOf = universe.FindTable("country")->Id()});
    universe.Tables().Add({.name = "manager", .aliasOf = universe.FindTable("employee")->Id()});
    for (const JoinRow& row : joinRows) {
        JoinValues values{.text = row.text, .cardinality = row.cardinality, .optionalEnd = row.optionalEnd};
        // The result is used unchecked: each name in a join has to be a table or alias that was
        // added before.
        values.ends[0].table = universe.FindTable(row.left)->Id();
        values.ends[1].table = universe.FindTable(row.right)->Id();
        universe.Joins().Add(values);
    }
    for (const ObjectRow& row : objectRows) {
        // Rows of a class that exists already go into it. Adding it each time would give the
        // universe several classes of that name.
        if (!universe.Classes().FindByName(row.className)) universe.AddClass({.name = row.className});
        universe.AddObject(
            {.name = row.name, .select = row.select, .type = row.type, .qualification = row.qualification},
            universe.Classes().FindByName(row.className)->Id());
    }
    universe.AddCondition({.name = "Not shipped", .where = "orders.shipped_date IS NULL"},
                          universe.Classes().FindByName("Orders")->Id());
}

// Gives 0 for a name that isn't in the list.
ElementId Shop::Object(std::string_view name) const {
    for (const ObjectRow& row : objectRows) {
        if (row.name == name) return universe.FindObject(row.className, name)->Id();
    }
    return 0;
}

// Looks in the class Orders alone, and the name must exist there, since the result is used
// unchecked.
ElementId Shop::Condition(std::string_view name) const {
    return universe.FindConditionIn(universe.Classes().FindByName("Orders")->Id(), name)->Id();
}

}  // namespace mavik
