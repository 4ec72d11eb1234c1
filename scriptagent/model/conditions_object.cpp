#include "scriptagent/model/conditions_object.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "platform/unicode_case.h"
#include "reporting/databases/query/query_error.h"
#include "scriptagent/model/lost_letters.h"
#include "scriptagent/text/condition_format.h"
#include "scriptagent/values/script_values.h"

using mavik::ConditionOperator;
using mavik::Operand;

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
std::size_t PlaceOfWord(const char* const (&names)[count], const char* word, std::size_t unknown) {
    std::string wanted = platform::toLowerUnicode(applicationText(word));
    auto found = std::ranges::find_if(
        names, [&](const char* name) { return platform::toLowerUnicode(name) == wanted; });
    return found == std::end(names) ? unknown : std::size_t(found - std::begin(names));
}

// An operand of an unknown type is left out.
void AddOperand(std::vector<Operand>& operands, const char* values, const char* type) {
    auto known = static_cast<mavik::OperandType>(PlaceOfWord(operandTypeNames, type, 0));
    if (known != mavik::OperandType::none) operands.push_back({known, splitValues(applicationText(values))});
}

}  // namespace

std::vector<OrxRow> ZuConditions::Members() {
    return {
        OrxPropertyGet<&ZuConditions::Count>("Count"),
        OrxPropertyGet<&ZuConditions::Item>("Item").Default(),
        OrxMethod<&ZuConditions::Remove>("Remove"),
        OrxPropertyGet<&ZuConditions::AddObject>("Add"),
        OrxPropertyGet<&ZuConditions::AddValues>("Add"),
        OrxPropertyGet<&ZuConditions::AddTyped>("Add"),
        OrxPropertyGet<&ZuConditions::AddTwo>("Add"),
        OrxPropertyGet<&ZuConditions::AddTwoTyped>("Add"),
        OrxPropertyGet<&ZuConditions::Format>("Format"),
        OrxPropertySet<&ZuConditions::SetFormat>("Format"),
    };
}

std::vector<OrxRow> ZuCondition::Members() {
    return {
        OrxPropertyGet<&ZuCondition::Class>("Class"),
        OrxPropertyGet<&ZuCondition::Object>("Object"),
        OrxPropertyGet<&ZuCondition::Level>("Level"),
        OrxPropertyGet<&ZuCondition::Operator>("Operator"),
        OrxPropertyGet<&ZuCondition::OperandCount>("OperandCount"),
        OrxPropertyGet<&ZuCondition::Operand>("Operand"),
        OrxPropertyGet<&ZuCondition::OperandType>("OperandType"),
    };
}

int32_t ZuConditions::Count(orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    return query ? int32_t(query->conditions.Count()) : 0;
}

ZuCondition* ZuConditions::Item(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    if (!query) return nullptr;
    if (number > 0 && std::size_t(number) <= query->conditions.Count())
        return Describe(std::size_t(number) - 1, context);
    ReportScriptError(context, number <= 0 ? "Index must be > 0 " : "Object does not exist in Universe ");
    return nullptr;
}

ZuCondition* ZuConditions::Describe(std::size_t place, orxContext* context) const {
    const mavik::QueryConditions& conditions = FindQuery(index, context)->conditions;
    const mavik::QueryCondition& condition = conditions.At(place);
    ElementName found = condition.isPredefined ? NameOfCondition(condition.element, context)
                                               : NameOfObject(condition.element, context);
    return new ZuCondition(found.className, found.name, condition, conditions.LevelOf(place));
}

void ZuConditions::Remove(int32_t number, orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    if (!query || number <= 0 || std::size_t(number) > query->conditions.Count()) return;
    ChangeQuery(index, [&](mavik::Query& changed) { changed.conditions.Remove(std::size_t(number) - 1); });
}

ZuCondition* ZuConditions::AddObject(const char* ownerName, const char* name, orxContext* context) {
    return Add(ownerName, name, "", {}, context);
}

ZuCondition* ZuConditions::AddValues(const char* ownerName, const char* name, const char* comparison,
                                     const char* values, orxContext* context) {
    return AddTyped(ownerName, name, comparison, values, "Constant", context);
}

ZuCondition* ZuConditions::AddTyped(const char* ownerName, const char* name, const char* comparison,
                                    const char* values, const char* type, orxContext* context) {
    std::vector<mavik::Operand> operands;
    AddOperand(operands, values, type);
    return Add(ownerName, name, comparison, std::move(operands), context);
}

ZuCondition* ZuConditions::AddTwo(const char* ownerName, const char* name, const char* comparison,
                                  const char* values, const char* type, const char* secondValues,
                                  orxContext* context) {
    return AddTwoTyped(ownerName, name, comparison, values, type, secondValues, "Constant", context);
}

ZuCondition* ZuConditions::AddTwoTyped(const char* ownerName, const char* name, const char* comparison,
                                       const char* values, const char* type, const char* secondValues,
                                       const char* secondType, orxContext* context) {
    std::vector<mavik::Operand> operands;
    AddOperand(operands, values, type);
    AddOperand(operands, secondValues, secondType);
    return Add(ownerName, name, comparison, std::move(operands), context);
}

ZuCondition* ZuConditions::Add(const char* ownerName, const char* name, const char* comparison,
                               std::vector<mavik::Operand> operands, orxContext* context) {
    auto file = FindQuery(index, context) ? Universe(context) : nullptr;
    if (!file) return nullptr;
    const mavik::Universe& universe = file->Universe();
    constexpr auto none = std::size_t(ConditionOperator::none);
    mavik::QueryCondition added;
    added.comparison = static_cast<ConditionOperator>(PlaceOfWord(operatorNames, comparison, none));
    if (added.comparison != ConditionOperator::none) added.operands = std::move(operands);
    try {
        for (mavik::Operand& operand : added.operands)
            for (std::string& value : operand.values) value = valueMeant(*CurrentApplication(context), value);
    } catch (const AmbiguousValue& error) {
        ReportScriptError(context, error.what());
        return nullptr;
    }

    std::string owner = applicationText(ownerName), wanted = applicationText(name);
    const mavik::Class* classFound = universe.Classes().FindByName(owner);
    if (const mavik::Object* object = universe.FindObject(owner, wanted)) {
        added.element = object->Id();
    } else if (const mavik::PredefinedCondition* condition =
                   classFound ? universe.FindConditionIn(classFound->Id(), wanted) : nullptr) {
        added.element = condition->Id();
        added.isPredefined = true;
        added.comparison = ConditionOperator::none;
        added.operands.clear();
    } else {
        ReportScriptError(context, "Cannot create this Condition, Object does not Exist");
        return nullptr;
    }
    ChangeQuery(index, [&](mavik::Query& query) { query.conditions.Add(std::move(added)); });
    return Describe(FindQuery(index, context)->conditions.Count() - 1, context);
}

OrxText ZuConditions::Format(orxContext* context) {
    const mavik::Query* query = FindQuery(index, context);
    return query ? scriptText(conditionFormatOf(query->conditions)) : OrxText();
}

void ZuConditions::SetFormat(const char* format, orxContext* context) {
    constexpr int syntaxError = 2057;
    const mavik::Query* query = FindQuery(index, context);
    if (!query) return;
    constexpr std::size_t anyCount = std::numeric_limits<std::size_t>::max();
    bool isEmpty = query->conditions.Count() == 0;  // a syntax error is told first
    ConditionFormat parsed =
        parseConditionFormat(applicationText(format), isEmpty ? anyCount : query->conditions.Count());
    if (!parsed.root) return ReportScriptError(context, parsed.error.c_str(), syntaxError);
    if (isEmpty) return ReportScriptError(context, "No Conditions in this Query, cannot format");
    try {
        ChangeQuery(index,
                    [&](mavik::Query& changed) { changed.conditions.Arrange(std::move(*parsed.root)); });
    } catch (const mavik::QueryError& error) {
        ReportScriptError(context, error.what(), syntaxError);
    }
}

OrxText ZuCondition::Operator() {
    return scriptText(operatorNames[std::size_t(condition.comparison)]);
}

const mavik::Operand* ZuCondition::FindOperand(int32_t number) const {
    bool exists = number > 0 && std::size_t(number) <= condition.operands.size();
    return exists ? &condition.operands[std::size_t(number) - 1] : nullptr;
}

OrxText ZuCondition::Operand(int32_t number) {
    const mavik::Operand* operand = FindOperand(number);
    return operand ? scriptText(joinValues(operand->values)) : OrxText();
}

OrxText ZuCondition::OperandType(int32_t number) {
    const mavik::Operand* operand = FindOperand(number);
    return operand ? scriptText(operandTypeNames[std::size_t(operand->type)]) : OrxText();
}
