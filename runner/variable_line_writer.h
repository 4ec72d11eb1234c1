/*
 * Appends the variables of one thread and call level to the lines and items of a VariablesModel, a
 * section for each call of WriteSection. It clears nothing and keeps just a reference and a
 * pointer, so the model and the thread must outlive it.
 */
#pragma once

#include <string>
#include <vector>

#include "runner/variables_model.h"

// Writes the lines of a variables model, once.
class VariableLineWriter {
public:
    VariableLineWriter(VariablesModel& variables, orxThread* shown, int callLevel)
        : model(variables), thread(shown), level(callLevel) {}

    using Section = VariablesModel::Section;
    using Owner = VariablesModel::Owner;
    void WriteSection(Section kind, Owner owner, ORX_MODULE ofModule, const std::string& title);

private:
    // One node of the tree: a variable, a member, an element, or a piece of an array, which has
    // type 0 and no value.
    struct Variable {
        std::string name;  // as it stands on its line
        std::string path;  // with the names around it
        ORX_DATATYPE type;
        void* value;
    };

    void WriteItem(const Variable& variable, int indent);
    void WriteRecord(const Variable& variable, int indent);
    void WriteMembers(const Variable& variable, const ORX_TYPE_INFO& type, int indent);
    void WriteArray(const Variable& variable, int indent);
    void WriteDimension(const Variable& array, const std::vector<ORX_BOUNDS>& bounds,
                        std::vector<int16_t> indexes, int indent);
    void WriteElement(const Variable& array, const std::vector<int16_t>& indexes, int indent);

    bool AddOpenable(const std::string& label, const Variable& variable, int indent);  // whether it is open
    void AddLine(std::string text, bool expandable, const Variable& variable);

    VariablesModel& model;
    orxThread* thread;
    int level;
    ORX_MODULE module = 0;
    Section section = VariablesModel::globals;
    Owner owner;
    // Of the enumerated variable; its members and elements use it to find record types.
    uint16_t scope = 0;
};
