#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "orx.h"
#include "reporting/application/application.h"
#include "reporting/databases/result_column.h"
#include "reporting/documents/formula.h"

// A value that a script has read from a column means that very value when the script names it in a condition,
// an answer or a formula. Scripts have less of some: no fractions of a second, 15 digits as a text, "7/16/25"
// for 1925. So a Variant carries where the whole value is kept, and a text is looked up among those that were
// read last from the same column. For any other column it means what it says.

// What a script gets of a cell, or of a formula.
ORX_VARIANT readCell(const reporting::ResultColumn& column, std::size_t row);
ORX_VARIANT readResult(const reporting::Value& value);

// An object of the universe that a value is compared with. Columns have the names of their objects.
struct ComparedWith {
    std::string name;
    reporting::ValueType type;
    bool isTimeOfDay = false;
    bool isBehind = false;   // asked for what is greater, or for all up to the value
    bool isUntyped = false;  // only the database knows the type, which counts as text
};

// The value as databases write it, which settings don't change. It may throw an UnclearValue,
// as for an object that stands for none.
std::string meantBy(const reporting::Application& application, const ORX_VARIANT& value,
                    const ComparedWith& object);
// Of a text with ";", "|" or tabs between several values.
std::vector<std::string> listMeantBy(const reporting::Application& application, const ORX_VARIANT& values,
                                     const ComparedWith& object);
// An answer to a question, which doesn't tell what it will be compared with.
void answerWith(const ORX_VARIANT& answer, const reporting::Application& application,
                reporting::Variable& variable);

// The formula with the columns and values that are meant, as any settings read them. Without a data provider,
// it is about the whole document.
std::string formulaMeant(const reporting::Application& application, const reporting::Document& document,
                         const reporting::DataProvider* provider, const std::string& formula);

reporting::ValueReaders scriptReaders();
