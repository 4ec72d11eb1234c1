#include "scriptagent/model/conditions_object.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "platform/unicode_case.h"
#include "reporting/databases/query/query_error.h"
#include "scriptagent/model/lost_letters.h"
#include "scriptagent/text/condition_format.h"
#include "scriptagent/values/script_values.h"

using reporting::ConditionOperator;
using reporting::Operand;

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
constexpr const char* operandTypeNames[] = {"", "Constant", "Prompt"};

// Unknown words count as the given place.
template <std::size_t count>
std::size_t placeOfWord(const char* const (&names)[count], const char* word, std::size_t unknown) {
    std::string wanted = platform::toLowerUnicode(applicationText(word));
    auto found = std::ranges::find_if(
        names, [&](const char* name) { return platform::toLowerUnicode(name) == wanted; });
    return found == std::end(names) ? unknown : std::size_t(found - std::begin(names));
}

// An operand of an unknown type is left out.
void addOperand(std::vector<Operand>& operands, const char* values, const char* type) {
    auto known = static_cast<reporting::OperandType>(placeOfWord(operandTypeNames, type, 0));
    if (known != reporting::OperandType::none)
        operands.push_back({known, splitValues(applicationText(values))});
}

ConditionOperator operatorNamed(const char* word) {
    constexpr auto none = std::size_t(ConditionOperator::none);
    return static_cast<ConditionOperator>(placeOfWord(operatorNames, word, none));
}

}  // namespace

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

ConditionObject* ConditionsObject::Item(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    if (!query) return nullptr;
    if (number > 0 && std::size_t(number) <= query->conditions.Count())
        return Describe(std::size_t(number) - 1, context);
    ReportScriptError(context, number <= 0 ? "Index must be > 0 " : "Object does not exist in Universe ");
    return nullptr;
}

ConditionObject* ConditionsObject::Describe(std::size_t place, orxContext* context) const {
    const reporting::QueryConditions& conditions = FindQuery(index, context)->conditions;
    const reporting::QueryCondition& condition = conditions.At(place);
    ElementName found = condition.isPredefined ? NameOfCondition(condition.element, context)
                                               : NameOfObject(condition.element, context);
    return new ConditionObject(found.className, found.name, condition, conditions.LevelOf(place));
}

void ConditionsObject::Remove(int32_t number, orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    if (!query || number <= 0 || std::size_t(number) > query->conditions.Count()) return;
    ChangeQuery(index,
                [&](reporting::Query& changed) { changed.conditions.Remove(std::size_t(number) - 1); });
}

ConditionObject* ConditionsObject::AddObject(const char* ownerName, const char* name, orxContext* context) {
    return Add(ownerName, name, "", {}, context);
}

ConditionObject* ConditionsObject::AddValues(const char* ownerName, const char* name, const char* comparison,
                                             const char* values, orxContext* context) {
    return AddTyped(ownerName, name, comparison, values, "Constant", context);
}

ConditionObject* ConditionsObject::AddTyped(const char* ownerName, const char* name, const char* comparison,
                                            const char* values, const char* type, orxContext* context) {
    std::vector<reporting::Operand> operands;
    addOperand(operands, values, type);
    ConditionOperator known = operatorNamed(comparison);
    bool isForOne = known == ConditionOperator::equalTo || known == ConditionOperator::differentFrom;
    reporting::Application* application = reporting::Application::Current();
    if (application && isForOne && !operands.empty())
        operands.front().values = valuesMeant(*application, applicationText(values));
    return Add(ownerName, name, comparison, std::move(operands), context);
}

ConditionObject* ConditionsObject::AddTwo(const char* ownerName, const char* name, const char* comparison,
                                          const char* values, const char* type, const char* secondValues,
                                          orxContext* context) {
    return AddTwoTyped(ownerName, name, comparison, values, type, secondValues, "Constant", context);
}

ConditionObject* ConditionsObject::AddTwoTyped(const char* ownerName, const char* name,
                                               const char* comparison, const char* values, const char* type,
                                               const char* secondValues, const char* secondType,
                                               orxContext* context) {
    std::vector<reporting::Operand> operands;
    addOperand(operands, values, type);
    addOperand(operands, secondValues, secondType);
    return Add(ownerName, name, comparison, std::move(operands), context);
}

ConditionObject* ConditionsObject::Add(const char* ownerName, const char* name, const char* comparison,
                                       std::vector<reporting::Operand> operands, orxContext* context) {
    auto file = FindQuery(index, context) ? Universe(context) : nullptr;
    if (!file) return nullptr;
    const reporting::Universe& universe = file->Universe();
    reporting::QueryCondition added;
    added.comparison = operatorNamed(comparison);
    if (added.comparison != ConditionOperator::none) added.operands = std::move(operands);
    try {
        for (reporting::Operand& operand : added.operands)
            for (std::string& value : operand.values) value = valueMeant(*CurrentApplication(context), value);
    } catch (const AmbiguousValue& error) {
        ReportScriptError(context, error.what());
        return nullptr;
    }

    std::string owner = applicationText(ownerName), wanted = applicationText(name);
    const reporting::Class* classFound = universe.Classes().FindByName(owner);
    if (const reporting::Object* object = universe.FindObject(owner, wanted)) {
        added.element = object->Id();
    } else if (const reporting::PredefinedCondition* condition =
                   classFound ? universe.FindConditionIn(classFound->Id(), wanted) : nullptr) {
        added.element = condition->Id();
        added.isPredefined = true;
        added.comparison = ConditionOperator::none;
        added.operands.clear();
    } else {
        ReportScriptError(context, "Cannot create this Condition, Object does not Exist");
        return nullptr;
    }
    ChangeQuery(index, [&](reporting::Query& query) { query.conditions.Add(std::move(added)); });
    return Describe(FindQuery(index, context)->conditions.Count() - 1, context);
}

OrxText ConditionsObject::Format(orxContext* context) {
    const reporting::Query* query = FindQuery(index, context);
    return query ? scriptText(conditionFormatOf(query->conditions)) : OrxText();
}

void ConditionsObject::SetFormat(const char* format, orxContext* context) {
    constexpr int syntaxError = 2057;
    const reporting::Query* query = FindQuery(index, context);
    if (!query) return;
    constexpr std::size_t anyCount = std::numeric_limits<std::size_t>::max();
    bool isEmpty = query->conditions.Count() == 0;  // a syntax error is told first
    ConditionFormat parsed =
        parseConditionFormat(applicationText(format), isEmpty ? anyCount : query->conditions.Count());
    if (!parsed.root) return ReportScriptError(context, parsed.error.c_str(), syntaxError);
    if (isEmpty) return ReportScriptError(context, "No Conditions in this Query, cannot format");
    try {
        ChangeQuery(index,
                    [&](reporting::Query& changed) { changed.conditions.Arrange(std::move(*parsed.root)); });
    } catch (const reporting::QueryError& error) {
        ReportScriptError(context, error.what(), syntaxError);
    }
}

OrxText ConditionObject::Operator() {
    return scriptText(operatorNames[std::size_t(condition.comparison)]);
}

const reporting::Operand* ConditionObject::FindOperand(int32_t number) const {
    bool exists = number > 0 && std::size_t(number) <= condition.operands.size();
    return exists ? &condition.operands[std::size_t(number) - 1] : nullptr;
}

OrxText ConditionObject::Operand(int32_t number) {
    const reporting::Operand* operand = FindOperand(number);
    return operand ? scriptText(joinValues(operand->values)) : OrxText();
}

OrxText ConditionObject::OperandType(int32_t number) {
    const reporting::Operand* operand = FindOperand(number);
    return operand ? scriptText(operandTypeNames[std::size_t(operand->type)]) : OrxText();
}
