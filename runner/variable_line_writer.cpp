/*
 * Writes a section of variables as indented lines, and with each line an item that tells what it
 * stands for. WriteSection walks the engine's enumerator and hands the variables to WriteItem,
 * which writes plain values itself and passes arrays and records on. Their elements and members
 * come back to WriteItem, so nesting has no fixed depth. What the model doesn't hold as open gets
 * one line and isn't looked into. The methods below WriteSection read section, owner, module and
 * scope, which it must have set before.
 */
#include "runner/variable_line_writer.h"

#include <algorithm>

#include "runner/engine_host.h"
#include "runner/variable_value.h"

static constexpr int chunkSize = 10;

void VariableLineWriter::WriteSection(Section kind, Owner whose, ORX_MODULE ofModule,
                                      const std::string& title) {
    // Indexed by kind, so the order must follow the Section enumeration.
    constexpr uint16_t flags[] = {ORX_VARS_GLOBALS | ORX_VARS_CONSTANTS, ORX_VARS_MODULE | ORX_VARS_CONSTANTS,
                                  ORX_VARS_LOCALS | ORX_VARS_PARAMETERS | ORX_VARS_CONSTANTS};
    section = kind;
    owner = whose;
    module = ofModule;
    orxVarEnumerator* enumerator = nullptr;
    ORX_ERROR error = OrxBeginEnumVar(thread, module, flags[kind], int16_t(level), &enumerator);
    if (error == needsObject) {
        void* object = model.host.calls.ThreadClientValue(thread);
        error = OrxBeginEnumVarObject(thread, module, flags[kind], int16_t(level), &enumerator, object);
    }
    if (error) return;
    ORX_VAR_INFO info{};
    bool isOpen = model.openSections[kind];
    // A closed section fetches just its first variable, to learn whether it needs a title; a
    // section without variables writes nothing.
    for (bool isFirst = true; (isFirst || isOpen) && OrxGetNextVar(enumerator, &info, sizeof info) == 0;
         isFirst = false) {
        if (isFirst) AddLine((isOpen ? "-" : "+") + title, true, {});
        scope = info.scope;
        if (isOpen) WriteItem({info.name, info.name, info.type, info.value}, 2);
    }
    OrxEndEnumVar(enumerator);
}

void VariableLineWriter::AddLine(std::string text, bool expandable, const Variable& variable) {
    model.lines.push_back({std::move(text), expandable});
    model.items.push_back({section, owner, variable.path, variable.type, variable.value, scope});
}

// The key is the full path and not the label, since two records may have members of the same name.
bool VariableLineWriter::AddOpenable(const std::string& label, const Variable& variable, int indent) {
    bool isOpen = model.openItems[owner].contains(variable.path);
    AddLine(std::string(std::size_t(indent), ' ') + (isOpen ? '-' : '+') + label, true, variable);
    return isOpen;
}

void VariableLineWriter::WriteItem(const Variable& variable, int indent) {
    if (isArrayType(variable.type)) return WriteArray(variable, indent);
    if (typeCode(variable.type) == ORX_DATATYPE_STRUCTURE) return WriteRecord(variable, indent);
    std::string value = valueText(model.host, variable.type, variable.value, ValueForm::oneLine);
    AddLine(std::string(std::size_t(indent), ' ') + variable.name + typeSuffix(variable.type) + ": " + value,
            false, variable);
}

// ---- Records

void VariableLineWriter::WriteRecord(const Variable& variable, int indent) {
    // The upper half of a record's type is the index of its declaration, and typeScope tells
    // whether that is looked up among the module's or the global ones. A record whose declaration
    // can't be read, or has no members, gets no line.
    ORX_TYPE_INFO type{};
    if (OrxGetTypeInfo(model.host.Instance(), module, typeScope(scope), int16_t(variable.type >> 16), &type,
                       sizeof type))
        return;
    if (type.memberCount == 0) return;
    if (AddOpenable(variable.name + " (" + type.name + ')', variable, indent))
        WriteMembers(variable, type, indent + 2);
}

void VariableLineWriter::WriteMembers(const Variable& variable, const ORX_TYPE_INFO& type, int indent) {
    std::vector<ORX_TYPE_MEMBER> members(type.memberCount);
    ORX_ERROR error =
        OrxGetTypeMembers(model.host.Instance(), module, typeScope(scope), int16_t(variable.type >> 16),
                          members.data(), uint16_t(members.size() * sizeof members[0]));
    if (error) {
        AddLine(std::string(std::size_t(indent), ' ') + "Can't display - " + std::to_string(error), false,
                {});
        return;
    }
    // A member lies at its offset from the start of the record. It is written under the module and
    // scope of the outermost variable, so the type of a record within a record is looked up there
    // too.
    for (const ORX_TYPE_MEMBER& member : members)
        WriteItem({member.name, variable.path + '.' + member.name, member.type,
                   static_cast<char*>(variable.value) + member.offset},
                  indent);
}

// ---- Arrays, in pieces of ten elements

static std::string subscripts(const std::vector<int16_t>& indexes, const std::string& last) {
    // Indexes {2, 5} and last "11..20" give "(2,5,11..20)"; without indexes it is "(11..20)".
    std::string text = "(";
    for (int16_t index : indexes) text += std::to_string(index) + ',';
    return text + last + ')';
}

void VariableLineWriter::WriteArray(const Variable& variable, int indent) {
    if (!AddOpenable(variable.name, variable, indent)) return;
    auto* array = static_cast<ORX_DESCR*>(variable.value);
    ORX_ARRAY_INFO info{};
    ORX_ERROR error = OrxGetArrayInfo(array, &info, sizeof info);
    std::vector<ORX_BOUNDS> bounds(info.dimensions);
    // An array that has no dimensions yet keeps its own line, with nothing below it.
    if (!error && !bounds.empty()) error = OrxGetArrayBounds(array, bounds.data(), info.dimensions);
    if (error)
        AddLine(std::string(std::size_t(indent) + 2, ' ') + "Can't display - " + std::to_string(error), false,
                {});
    else if (!bounds.empty())
        WriteDimension(variable, bounds, {}, indent + 1);
}

// `indexes` are the subscripts of the dimensions before this one.
void VariableLineWriter::WriteDimension(const Variable& array, const std::vector<ORX_BOUNDS>& bounds,
                                        std::vector<int16_t> indexes, int indent) {
    // The number of indexes so far selects the dimension. Bounds of 1 to 25 give the pieces 1..10,
    // 11..20 and 21..25, and the elements of a closed piece aren't fetched.
    const ORX_BOUNDS range = bounds[indexes.size()];
    bool isLast = indexes.size() + 1 == bounds.size();
    for (int first = range.lower; first <= range.upper; first += chunkSize) {
        int last = std::min<int>(first + chunkSize - 1, range.upper);
        std::string chunk = std::to_string(first) + ".." + std::to_string(last);
        if (!AddOpenable('(' + chunk + "):", {"", array.path + subscripts(indexes, chunk), 0, nullptr},
                         indent))
            continue;
        for (int index = first; index <= last; index++) {
            std::string path = array.path + subscripts(indexes, std::to_string(index));
            // Pushed only after the path was made, because subscripts appends the last index
            // itself. The pop restores the outer subscripts for the next index.
            indexes.push_back(int16_t(index));
            if (isLast)
                WriteElement(array, indexes, indent + 2);
            else if (AddOpenable('(' + std::to_string(index) + ')', {"", path, 0, nullptr}, indent + 2))
                WriteDimension(array, bounds, indexes, indent + 3);
            indexes.pop_back();
        }
    }
}

void VariableLineWriter::WriteElement(const Variable& array, const std::vector<int16_t>& indexes,
                                      int indent) {
    void* element = nullptr;
    if (OrxGetArrayElement(static_cast<ORX_DESCR*>(array.value), indexes.data(), uint16_t(indexes.size()),
                           &element))
        return;
    std::string index = std::to_string(indexes.back());
    std::string path = array.path + subscripts({indexes.begin(), indexes.end() - 1}, index);
    // Without the array flags WriteItem sees a single element; with them it would take the element
    // for an array again. The rest of the type stays, as its upper half holds a record's index or
    // a string's length.
    WriteItem({'(' + index + ')', path, array.type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC), element},
              indent);
}
