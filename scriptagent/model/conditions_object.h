/*
 * Declares the script classes for the conditions of a query. ConditionsObject works on the query
 * itself, which it finds anew through the provider and an index, so its answers follow each
 * change. ConditionObject is a separate copy of one condition with its names and level, and can be
 * read without the query.
 */
#pragma once

#include <vector>

#include "scriptagent/model/provider_object.h"

class ConditionObject;

// The conditions of a query.
class ConditionsObject : public ProviderObject {
public:
    static constexpr const char* className = "ZuConditions";
    static std::vector<OrxRow> Members();

    // The index is only stored; whether the query exists shows when a method looks for it.
    ConditionsObject(const std::weak_ptr<reporting::DataProvider>& owner, std::size_t query)
        : ProviderObject(owner), index(query) {}

    int32_t Count(orxContext* context);
    // Numbers run from 1 to Count.
    ConditionObject* Item(int32_t number, orxContext* context);
    void Remove(int32_t number, orxContext* context);
    // An object alone, or with an operator and up to two operands: their values and whether they are
    // constant.
    ConditionObject* AddObject(const char* className, const char* name, orxContext* context);
    // Without a type, the values are constants.
    ConditionObject* AddValues(const char* className, const char* name, const char* comparison,
                               ORX_VARIANT values, orxContext* context);
    ConditionObject* AddTyped(const char* className, const char* name, const char* comparison,
                              ORX_VARIANT values, const char* type, orxContext* context);
    // The type belongs to the first values; the second ones are constants.
    ConditionObject* AddTwo(const char* className, const char* name, const char* comparison,
                            ORX_VARIANT values, const char* type, ORX_VARIANT secondValues,
                            orxContext* context);
    ConditionObject* AddTwoTyped(const char* className, const char* name, const char* comparison,
                                 ORX_VARIANT values, const char* type, ORX_VARIANT secondValues,
                                 const char* secondType, orxContext* context);
    OrxText Format(orxContext* context);
    // Only rearranges conditions that are already there, so a query without any is reported.
    void SetFormat(const char* format, orxContext* context);

private:
    // Lives for one call of Add. The type is a borrowed pointer to the script's text or a literal,
    // so do not store it.
    struct GivenOperand {
        ORX_VARIANT values;
        const char* type;
    };
    // The common path of all public forms. Null means that nothing was added.
    ConditionObject* Add(const char* className, const char* name, const char* comparison,
                         const std::vector<GivenOperand>& operands, orxContext* context);
    // Changes only the condition passed in, not the query. After false, that condition may be half
    // filled and must not be used.
    static bool TakeOperands(reporting::QueryCondition& condition, const std::vector<GivenOperand>& operands,
                             const reporting::ObjectValues& object, orxContext* context);
    // Needs an existing query and a place below its Count.
    ConditionObject* Describe(std::size_t place, orxContext* context) const;

    // Tells FindQuery and ChangeQuery which of the provider's queries is meant.
    std::size_t index;
};

// A condition as it was when the script asked for it.
class ConditionObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuCondition";
    static std::vector<OrxRow> Members();

    // Takes everything by value and moves it in, so the object owns its data and stays readable
    // after the condition is removed.
    ConditionObject(std::string ownerName, std::string objectName, reporting::QueryCondition described,
                    std::size_t treeLevel)
        : classOfObject(std::move(ownerName)),
          object(std::move(objectName)),
          condition(std::move(described)),
          level(treeLevel) {}

    OrxText Class() { return scriptText(classOfObject); }
    OrxText Object() { return scriptText(object); }
    int32_t Level() { return int32_t(level); }
    OrxText Operator();
    int32_t OperandCount() { return int32_t(condition.operands.size()); }
    OrxText Operand(int32_t number);
    OrxText OperandType(int32_t number);

private:
    // Null when the number is outside 1 to OperandCount. The pointer leads into this object's own
    // copy.
    const reporting::Operand* FindOperand(int32_t number) const;

    std::string classOfObject, object;
    reporting::QueryCondition condition;
    // Kept beside the condition because it comes from the query's tree, which the copy has no link
    // to.
    std::size_t level;
};
