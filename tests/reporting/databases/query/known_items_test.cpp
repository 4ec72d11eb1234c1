/*
 * Checks that findItemsAgain keeps the results of a query on the same objects when a linked
 * universe is refreshed, exchanged or adopted, or the whole universe is replaced. The steps share
 * one query and one list of known items, so each depends on those before it.
 */
#include "reporting/databases/query/known_items.h"

#include <gtest/gtest.h>

#include "reporting/universe/linked_universes.h"
#include "reporting/universe/names.h"

namespace reporting {
namespace {

// Two universes of one name have the same objects in another order.
TEST(KnownItems, AreNeverTakenForOthers) {
    // Objects are added in the order of the names, and the date of creation tells universes of one
    // name apart.
    auto fill = [](Universe& universe, const char* created, std::vector<std::string> names) {
        universe.revision.created = created;
        const ElementId owner = universe.AddClass({.name = "Products"}).Id();
        for (const std::string& name : names) universe.AddObject({.name = name, .select = "1"}, owner);
    };
    Universe user, kernel, other;
    fill(kernel, "2024-01-01", {"Name", "Category", "Price"});
    fill(other, "2024-02-02", {"Category", "Name"});
    std::uint32_t link = addLink(user, "kernel.universe", kernel);
    std::vector<Query> queries(1);
    for (const Object* object : user.Objects()) queries[0].results.push_back(object->Id());
    std::vector<KnownItem> known;
    // Updates the queries and known items in place, then writes the names found, with "-" for an
    // item that has no object now.
    auto found = [&] {
        findItemsAgain(user, queries, known);
        std::string names;
        for (ElementId id : queries[0].results) {
            const Object* object = user.Objects().Find(id);
            names += (object ? (*object)->name : "-") + ' ';
        }
        return names;
    };
    EXPECT_EQ(found(), "Name Category Price ");
    // The renamed object is still the same one, so it is found as "Cost".
    renameElement(kernel, {ElementKind::object, kernel.FindObject("Products", "Price")->Id()}, "Cost");
    link = refreshLink(user, link, kernel);
    EXPECT_EQ(found(), "Name Category Cost ");
    // The order differs here and the third object is missing. Its place has to stay in the query,
    // because the next step brings the object back. The number of the link may change with each
    // call, hence the assignment.
    link = replaceLink(user, link, "other.universe", other);
    EXPECT_EQ(found(), "Name Category - ");
    link = replaceLink(user, link, "kernel.universe", kernel);
    EXPECT_EQ(found(), "Name Category Cost ");
    adoptLink(user, link);
    EXPECT_EQ(found(), "Name Category Cost ");

    Universe anew;  // in place of the whole universe
    fill(anew, "2024-03-03", {"Cost", "Name"});
    user.Restore(anew.TakeSnapshot());
    // The revision is set apart from the snapshot, so that the universe also carries the new date
    // of creation.
    user.revision = anew.revision;
    EXPECT_EQ(found(), "Name - Cost ");
}

}  // namespace
}  // namespace reporting
