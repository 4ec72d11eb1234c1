/*
 * Lets scripts list, add, remove and rearrange the conditions of a query. The public forms of Add
 * supply defaults and meet in the private Add, which finds the object or predefined condition in
 * the universe, lets TakeOperands convert the values and changes the query last, so a refused
 * condition leaves it as it was. Reading goes through FindQuery, writing through ChangeQuery. Item
 * and Add answer with a copy made by Describe, which later changes to the query do not reach.
 * Scripts count from 1, the code from 0.
 */
#include "scriptagent/model/conditions_object.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <optional>

#include "platform/unicode_case.h"
#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"
#include "scriptagent/text/condition_format.h"
#include "scriptagent/values/script_values.h"

using reporting::ConditionOperator;

namespace {

// By their codes.
constexpr const char* operatorNames[] = {"Null",
                                         "Equal to",
                                         "Different from",
                                         "Greater than",
                                         "Greater than or equal to",
                                         "Less than",
                                         "Less than or equal to",
                                         "Between",
                                         "Not between",
                                         "In list",
                                         "Not in list",
                                         "Is null",
                                         "Is not null",
                                         "Matches pattern",
                                         "Different from pattern",
                                         "Both",
                                         "Except",
                                         "None"};
// The order must follow the codes of reporting::OperandType, as places and codes are cast into
// each other. Place 0, the empty name, stands for no type.
constexpr const char* operandTypeNames[] = {"", "Constant", "Prompt"};

// Unknown words count as the given place.
template <std::size_t count>
std::size_t placeOfWord(const char* const (&names)[count], const char* word, std::size_t unknown) {
    // Both sides are put in lower case, so "equal to" and "EQUAL TO" both find place 1 of the
    // operators. The whole word must match.
    std::string wanted = platform::toLowerUnicode(applicationText(word));
    auto found = std::ranges::find_if(
        names, [&](const char* name) { return platform::toLowerUnicode(name) == wanted; });
    return found == std::end(names) ? unknown : std::size_t(found - std::begin(names));
}

// An empty or unknown word gives none, which Add takes as an object without an operator.
ConditionOperator operatorNamed(const char* word) {
    constexpr auto none = std::size_t(ConditionOperator::none);
    return static_cast<ConditionOperator>(placeOfWord(operatorNames, word, none));
}

// The comparison with a missing value (Null): "Is null" or "Is not null". Nothing: the operator has no such
// form.
std::optional<ConditionOperator> comparisonWithMissing(ConditionOperator comparison) {
    using enum ConditionOperator;
    // "In list" with a missing value thus becomes "Is null", and "Different from" becomes "Is not
    // null". "Greater than" has no such form.
    if (comparison == equalTo || comparison == inList) return isNull;
    bool isOther = comparison == differentFrom || comparison == notInList;
    return isOther ? std::optional(isNotNull) : std::nullopt;
}

// Turns a script's value into the texts that an operand stores. There is one text for most uses,
// and one per entry where the operator takes a list for this type of column.
std::vector<std::string> valuesIn(const ORX_VARIANT& given, ConditionOperator comparison,
                                  reporting::ColumnType columnType) {
    const reporting::ValueType type = reporting::valueTypeOf(columnType);
    std::vector<std::string> values = {valueText(given)};
    // An empty text is not split, so it remains as one empty value.
    if (reporting::takesList(comparison, type) && !values[0].empty())
        values = reporting::splitValues(values[0]);
    // Conversion follows the split, because each entry has to fit the column's type by itself.
    for (std::string& value : values) value = databaseText(value, type);
    return values;
}

}  // namespace

// The five rows named Add differ in their number of arguments: two, four, five, six or seven.
std::vector<OrxRow> ConditionsObject::Members() {
    return {
        OrxPropertyGet<&ConditionsObject::Count>("Count"),
        OrxPropertyGet<&ConditionsObject::Item>("Item").Default(),
        OrxMethod<&ConditionsObject::Remove>("Remove"),
        OrxPropertyGet<&ConditionsObject::AddObject>("Add"),
        OrxPropertyGet<&ConditionsObject::AddValues>("Add"),
        OrxPropertyGet<&ConditionsObject::AddTyped>("Add"),
        OrxPropertyGet<&ConditionsObject::AddTwo>("Add"),
        OrxPropertyGet<&ConditionsObject::AddTwoTyped>("Add"),
        OrxPropertyGet<&ConditionsObject::Format>("Format"),
        OrxPropertySet<&ConditionsObject::SetFormat>("Format"),
    };
}

std::vector<OrxRow> ConditionObject::Members() {
    return {
        OrxPropertyGet<&ConditionObject::Class>("Class"),
        OrxPropertyGet<&ConditionObject::Object>("Object"),
        OrxPropertyGet<&ConditionObject::Level>("Level"),
        OrxPropertyGet<&ConditionObject::Operator>("Operator"),
        OrxPropertyGet<&ConditionObject::OperandCount>("OperandCount"),
        OrxPropertyGet<&ConditionObject::Operand>("Operand"),
        OrxPropertyGet<&ConditionObject::OperandType>("OperandType"),
    };
}

int32_t ConditionsObject::Count(orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    return query ? int32_t(query->conditions.Count()) : 0;
}

// PlaceOf needs the number of conditions, so it is asked only when there is a query. No query and
// no place both give null.
ConditionObject* ConditionsObject::Item(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    const auto place = query ? PlaceOf(number, query->conditions.Count(), context) : std::nullopt;
    return place ? Describe(*place, context) : nullptr;
}

// The query must exist and the place must be below its Count, as neither is checked here. Item
// checks both first, and Add passes the condition it has just added.
ConditionObject* ConditionsObject::Describe(std::size_t place, orxContext* context) const {
    const reporting::QueryConditions& conditions = FindQuery(index, context)->conditions;
    const reporting::QueryCondition& condition = conditions.At(place);
    // Predefined conditions and objects are looked up by different functions, so the flag must
    // match the kind of id in element.
    ElementName found = condition.isPredefined ? NameOfCondition(condition.element, context)
                                               : NameOfObject(condition.element, context);
    return new ConditionObject(found.className, found.name, condition, conditions.LevelOf(place));
}

// A number outside 1 to Count is ignored without a report.
void ConditionsObject::Remove(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    if (!query || number <= 0 || std::size_t(number) > query->conditions.Count()) return;
    // FindQuery gives a constant query, so the removal has to go through ChangeQuery. Number 1
    // removes place 0.
    ChangeQuery(index,
                [&](reporting::Query& changed) { changed.conditions.Remove(std::size_t(number) - 1); });
}

// The empty operator matters: with it, Add prefers a predefined condition, and an object is added
// without operands.
ConditionObject* ConditionsObject::AddObject(const char* ownerName, const char* name, orxContext* context) {
    return Add(ownerName, name, "", {}, context);
}

// Values given without a type count as constants.
ConditionObject* ConditionsObject::AddValues(const char* ownerName, const char* name, const char* comparison,
                                             ORX_VARIANT values, orxContext* context) {
    return Add(ownerName, name, comparison, {{values, "Constant"}}, context);
}

ConditionObject* ConditionsObject::AddTyped(const char* ownerName, const char* name, const char* comparison,
                                            ORX_VARIANT values, const char* type, orxContext* context) {
    return Add(ownerName, name, comparison, {{values, type}}, context);
}

// Only the first operand has a type here; the second counts as a constant.
ConditionObject* ConditionsObject::AddTwo(const char* ownerName, const char* name, const char* comparison,
                                          ORX_VARIANT values, const char* type, ORX_VARIANT secondValues,
                                          orxContext* context) {
    return Add(ownerName, name, comparison, {{values, type}, {secondValues, "Constant"}}, context);
}

ConditionObject* ConditionsObject::AddTwoTyped(const char* ownerName, const char* name,
                                               const char* comparison, ORX_VARIANT values, const char* type,
                                               ORX_VARIANT secondValues, const char* secondType,
                                               orxContext* context) {
    return Add(ownerName, name, comparison, {{values, type}, {secondValues, secondType}}, context);
}

// Returns null when nothing was added. The new condition is built completely in a local variable,
// and the query is changed only once all checks have passed.
ConditionObject* ConditionsObject::Add(const char* ownerName, const char* name, const char* comparison,
                                       const std::vector<GivenOperand>& operands, orxContext* context) {
    auto file = FindQuery(index, context) ? Universe(context) : nullptr;
    if (!file) return nullptr;
    const reporting::Universe& universe = file->Universe();
    reporting::QueryCondition added;
    // These are the names used for every lookup below, and for the log if nothing is found.
    auto [owner, wanted] = NameMeant(universe, ownerName, name);
    // An unknown class rules out a predefined condition, but the object is still searched for by
    // the owner's name.
    const reporting::Class* classFound = universe.Classes().FindByName(owner);
    const reporting::PredefinedCondition* condition =
        classFound ? universe.FindConditionIn(classFound->Id(), wanted) : nullptr;
    // Without an operator, a predefined condition comes before an object of the same name.
    const reporting::Object* object =
        condition && !*comparison ? nullptr : universe.FindObject(owner, wanted);
    // If one name belongs to both an object and a predefined condition, AddObject takes the
    // condition, while AddValues with "Equal to" takes the object.
    if (object) {
        added.element = object->Id();
        added.comparison = operatorNamed(comparison);
        // With the operator none, the operands are not looked at.
        bool isDone =
            added.comparison == ConditionOperator::none || TakeOperands(added, operands, **object, context);
        // TakeOperands has already told the script why.
        if (!isDone) return nullptr;
    } else if (condition) {
        // Also reached with an operator if no object has this name. The operator and operands are
        // then not used.
        added.element = condition->Id();
        added.isPredefined = true;
    } else {
        LogExistingNames(universe, {owner, wanted}, context);
        ReportScriptError(context, "Cannot create this Condition, Object does not Exist");
        return nullptr;
    }
    // The condition is moved into the query, so added must not be read afterwards.
    ChangeQuery(index, [&](reporting::Query& query) { query.conditions.Add(std::move(added)); });
    // The query is looked up again to see the change. The new condition is the last: with a Count
    // of 3, it has place 2.
    return Describe(FindQuery(index, context)->conditions.Count() - 1, context);
}

// Operands without a type are left out. False, and reported: a value or type is invalid.
bool ConditionsObject::TakeOperands(reporting::QueryCondition& condition,
                                    const std::vector<GivenOperand>& operands,
                                    const reporting::ObjectValues& object, orxContext* context) try {
    // The condition is filled in as the loop goes, so after false it may hold some of the operands
    // and must be dropped, as Add does.
    for (const auto& [values, word] : operands) {
        auto type = static_cast<reporting::OperandType>(placeOfWord(operandTypeNames, word, 0));
        // Place 0 stands for both an empty and an unknown word. Only a word that has characters is
        // a mistake to report.
        if (type == reporting::OperandType::none && *word) {
            ReportScriptError(context, ('"' + applicationText(word) +
                                        "\" is no kind of value. \"constant\" stands for values, and " +
                                        "\"prompt\" for a question.")
                                           .c_str());
            return false;
        }
        if (type == reporting::OperandType::none) continue;
        // The text of a prompt is its question, so it is neither split nor converted to the
        // column's type.
        if (type == reporting::OperandType::prompt) {
            condition.operands.push_back({type, {valueText(values)}});
        } else if (values.type != ORX_VT_NULL) {
            // Takes the operator as it stands at this point, since that decides whether the text
            // is a list.
            condition.operands.push_back({type, valuesIn(values, condition.comparison, object.type)});
        } else if (auto comparison = comparisonWithMissing(condition.comparison)) {
            // The operator itself now carries the missing value, so no operand is added: "Equal
            // to" with Null is stored as "Is null".
            condition.comparison = *comparison;
        } else {
            ReportScriptError(context, ("The condition on \"" + object.name +
                                        "\" got a missing value, which nothing can be compared with. " +
                                        "\"is null\" finds the rows that have none.")
                                           .c_str());
            return false;
        }
    }
    return true;
} catch (const std::invalid_argument& error) {
    // A value that cannot be converted thus reaches the script as an error, and Add stops before
    // it changes the query.
    ReportScriptError(context, error.what());
    return false;
}

OrxText ConditionsObject::Format(orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    return query ? scriptText(conditionFormatOf(query->conditions)) : OrxText();
}

// Arranges the existing conditions by a format text. It is parsed completely before the query is
// touched.
void ConditionsObject::SetFormat(const char* format, orxContext* context) {
    constexpr int syntaxError = 2057;
    const reporting::Query* query = FindQuery(index, context);
    if (!query) return;
    // With no conditions there is no count to hold the format's numbers against, so the parser
    // gets the largest one and finds only errors of syntax. With three conditions, the limit is 3.
    constexpr std::size_t anyCount = std::numeric_limits<std::size_t>::max();
    bool isEmpty = query->conditions.Count() == 0;  // a syntax error is told first
    ConditionFormat parsed =
        parseConditionFormat(applicationText(format), isEmpty ? anyCount : query->conditions.Count());
    // A missing root means that parsing failed, and only then is the parser's error text used.
    if (!parsed.root) return ReportScriptError(context, parsed.error.c_str(), syntaxError);
    if (isEmpty) return ReportScriptError(context, "No Conditions in this Query, cannot format");
    try {
        // Arrange can still refuse a format that was parsed, and that error is reported under the
        // same number as a syntax error.
        ChangeQuery(index,
                    [&](reporting::Query& changed) { changed.conditions.Arrange(std::move(*parsed.root)); });
    } catch (const reporting::QueryError& error) {
        ReportScriptError(context, error.what(), syntaxError);
    }
}

// The operator's code is the place in the table, so a new operator needs its name there at the
// same place.
OrxText ConditionObject::Operator() {
    return scriptText(operatorNames[std::size_t(condition.comparison)]);
}

// Number 1 is the first operand. Outside the range this is null, which Operand and OperandType
// turn into an empty text without a report.
const reporting::Operand* ConditionObject::FindOperand(int32_t number) const {
    bool exists = number > 0 && std::size_t(number) <= condition.operands.size();
    return exists ? &condition.operands[std::size_t(number) - 1] : nullptr;
}

// All values come as one text, so a list is joined again after valuesIn has split it.
OrxText ConditionObject::Operand(int32_t number) {
    const reporting::Operand* operand = FindOperand(number);
    return operand ? scriptText(reporting::joinValues(operand->values)) : OrxText();
}

OrxText ConditionObject::OperandType(int32_t number) {
    const reporting::Operand* operand = FindOperand(number);
    return operand ? scriptText(operandTypeNames[std::size_t(operand->type)]) : OrxText();
}
