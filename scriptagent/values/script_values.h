#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "orx.h"
#include "reporting/databases/query/comparison.h"
#include "reporting/databases/value.h"

// Values of the application as scripts have them.
ORX_VARIANT emptyVariant();
ORX_VARIANT nullValue();
ORX_VARIANT scriptValue(const reporting::Value& value);  // a missing one is Null
std::string textIn(const ORX_VARIANT& variant);          // which has the type of texts

reporting::DateTime scriptDate(ORX_DATE date);

// A value as conditions and answers take it: numbers and dates as databases write them, a text as it stands.
// Throws a std::invalid_argument when an object stands there that has no value.
std::string valueText(const ORX_VARIANT& value);
// The text of a number or a date as databases write it, when the user's settings have it so. Else the text.
std::string databaseText(const std::string& text, reporting::ValueType type);
reporting::ValueReaders scriptReaders();
char decimalSign();  // of the user's settings

// Reads a date as CVDate does. Nothing: it is another text.
std::optional<reporting::DateTime> readScriptDate(std::string_view text);
std::optional<reporting::DateTime> readScriptTime(const std::string& text);  // also of an hour: "18", "6 PM"
std::string scriptDateText(const std::optional<reporting::DateTime>& date);  // as CStr does; "" for nothing

// What a Variant in parentheses behind a collection means: a number is a position, anything else a name. The
// collection answers with its ItemByNumber or ItemByName.
template <typename Collection>
auto itemAt(Collection& collection, ORX_VARIANT position, orxContext* context) {
    bool isName = position.type == ORX_VT_STRING;
    if (isName) return collection.ItemByName(position.asString ? position.asString.Get() : "", context);
    ORX_VARIANT number = emptyVariant();
    bool isNumber = OrxVariantChangeType(&number, &position, 0, ORX_VT_LONG) == 0;
    return collection.ItemByNumber(isNumber ? number.asLong : 0, context);
}
