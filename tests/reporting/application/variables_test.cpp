/*
 * Checks that a name keeps the first variable added under it, that another letter case makes
 * another variable, and that removing one destroys it and moves the next to its place.
 */
#include "reporting/application/variables.h"

#include <gtest/gtest.h>

namespace reporting {
namespace {

TEST(Variables, KeepTheFirstOfAName) {
    Variables variables;
    std::weak_ptr<Variable> year = variables.Add({.name = "Year", .text = "2023;2024"});
    variables.Add({.name = "year"});
    EXPECT_EQ(variables.Add({.name = "Year", .text = "other"}), year.lock());
    EXPECT_EQ(variables.Count(), 2u);
    EXPECT_EQ(variables.Find("Year")->text, "2023;2024");
    variables.Remove("Year");
    EXPECT_TRUE(year.expired());
    EXPECT_EQ(variables.Find("Year"), nullptr);
    EXPECT_EQ(variables.At(0)->name, "year");
}

}  // namespace
}  // namespace reporting
