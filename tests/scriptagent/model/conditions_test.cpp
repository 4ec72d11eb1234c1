/*
 * Checks that Conditions.Add takes the name of a condition of the universe where it otherwise
 * takes an object, and that an operator selects the object of the same name.
 */
#include "reporting/files/universe_file.h"
#include "sales_test.h"

using Conditions = SalesTest;

TEST_F(Conditions, OfTheUniverseMayBeNamedAsObjects) {
    reporting::UniverseFile file("Shop.universe");
    reporting::Universe& universe = file.Universe();
    universe.AddObject({.name = "Not shipped", .select = "orders.shipped_date"},
                       universe.Classes().FindByName("Orders")->Id());
    // Saved over the universe that the script asks for, so its query sees the new object.
    file.Save("Shop.universe");
    // InStr gives a position, and a true comparison prints as -1. The first condition is removed
    // before the object's own is added.
    EXPECT_EQ(Run("Dim p As ZuDataProvider\n"
                  "Set p = ActiveDocument.DataProviders.AddQueryTechnique(\"Shop\")\n"
                  "p.Queries(1).Results.Add \"Orders\", \"Order number\"\n"
                  "p.Queries(1).Conditions.Add \"Orders\", \"Not shipped\"\n"
                  "Print InStr(p.SQL, \"shipped_date IS NULL\") > 0\n"
                  "p.Queries(1).Conditions.Remove 1\n"
                  "p.Queries(1).Conditions.Add \"Orders\", \"Not shipped\", \"is not null\", \"\"\n"
                  "Print InStr(p.SQL, \"shipped_date IS NOT NULL\") > 0"),
              "-1 \r\n-1 \r\n");
}
