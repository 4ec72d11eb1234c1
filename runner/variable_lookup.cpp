/*
 * Finds the variable that a name means at a source line, and describes it for display.
 * findVariable splits the name at its dots: findWhole resolves the first part, and fieldOf goes
 * one record deeper for each further part. findWhole turns the path into a module, the line into a
 * procedure, and the procedure into the level of its running call, because locals belong to a call
 * and not to the source. describeVariable then works on the result alone, reading the value
 * through the address in it.
 */
#include "runner/variable_lookup.h"

#include <algorithm>
#include <cstdint>

#include "platform/letter_case.h"
#include "platform/spelled_names.h"
#include "runner/engine_host.h"
#include "runner/variable_value.h"

namespace {

// Lines outside the procedures search inModule instead and then ask for a global separately.
constexpr uint16_t inProcedure =
    ORX_VARS_LOCALS | ORX_VARS_PARAMETERS | ORX_VARS_MODULE | ORX_VARS_GLOBALS | ORX_VARS_CONSTANTS;
constexpr uint16_t inModule = ORX_VARS_MODULE | ORX_VARS_CONSTANTS;

// The first and last lines of a procedure belong to it. If the procedures can't be enumerated, the
// result is the same as for a line outside them, and the name is then looked up at module level.
std::optional<uint16_t> procedureAround(const EngineHost& host, ORX_MODULE module, int line) {
    orxProcEnumerator* enumerator = nullptr;
    if (OrxBeginEnumProc(host.Instance(), module, &enumerator)) return {};
    std::optional<uint16_t> found;
    ORX_PROC_INFO info{};
    while (!found && OrxGetNextProc(enumerator, &info, sizeof info) == 0)
        if (info.firstLine <= line && line <= info.lastLine) found = info.index;
    OrxEndEnumProc(enumerator);
    return found;
}

// The level of its innermost call; 0: it isn't running.
uint16_t levelOf(const EngineHost& host, orxThread* thread, ORX_MODULE module, uint16_t procedure) {
    // Procedure indexes are counted within a module, so the module has to match too. When a
    // procedure calls itself, the search ends at the first matching frame.
    ORX_CALLFRAME_INFO call{};
    for (int frame = 1; host.calls.GetCallFrame(thread, frame, call) == 0; frame++)
        if (call.moduleHandle == module && call.procedureIndex == procedure) return call.level;
    return 0;
}

bool find(const EngineHost& host, ORX_MODULE module, const std::string& name, uint16_t flags, uint16_t level,
          ORX_VAR_INFO& info) {
    orxThread* thread = host.calls.CurrentThread();
    ORX_ERROR error = OrxGetVarInfo(thread, module, name.c_str(), flags, int16_t(level), &info, sizeof info);
    // The plain request comes first; the thread's object is passed only when the engine answers
    // that it needs one.
    if (error == needsObject)
        error = OrxGetVarInfoObject(thread, module, name.c_str(), flags, int16_t(level), &info, sizeof info,
                                    host.calls.ThreadClientValue(thread));
    return error == 0;
}

// Works on its own copy of the record's info and changes just type and address. Module and scope
// stay the record's, so that a record inside it can be looked up in turn, and so does the name,
// which is why describeVariable takes the name separately.
std::optional<ORX_VAR_INFO> fieldOf(const EngineHost& host, ORX_VAR_INFO variable, std::string_view name) {
    if (isArrayType(variable.type) || typeCode(variable.type) != ORX_DATATYPE_STRUCTURE) return {};
    const auto index = int16_t(variable.type >> 16);
    ORX_TYPE_INFO type{};
    if (OrxGetTypeInfo(host.Instance(), variable.moduleHandle, typeScope(variable.scope), index, &type,
                       sizeof type))
        return {};
    std::vector<ORX_TYPE_MEMBER> fields(type.memberCount);
    if (OrxGetTypeMembers(host.Instance(), variable.moduleHandle, typeScope(variable.scope), index,
                          fields.data(), uint16_t(fields.size() * sizeof(ORX_TYPE_MEMBER))))
        return {};
    auto isWanted = [&](const ORX_TYPE_MEMBER& field) { return platform::equalNoCase(field.name, name); };
    const auto field = std::ranges::find_if(fields, isWanted);
    if (field == fields.end()) return {};
    variable.type = field->type;
    // With a record at address 1000 and a field at offset 8, the result points to 1008.
    variable.value = static_cast<char*>(variable.value.Get()) + field->offset;
    return variable;
}

std::string typeName(const EngineHost& host, const ORX_VAR_INFO& variable) {
    // The array flags are removed first, so that an array is named by the type of its elements.
    switch (typeCode(variable.type & ~(ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC))) {
        case ORX_DATATYPE_INTEGER: return "Integer";
        case ORX_DATATYPE_LONG: return "Long";
        case ORX_DATATYPE_SINGLE: return "Single";
        case ORX_DATATYPE_DOUBLE: return "Double";
        case ORX_DATATYPE_CURRENCY: return "Currency";
        case ORX_DATATYPE_DATE: return "Date";
        case ORX_DATATYPE_STRING: return "String";
        // The upper half of the type is the length: 20 gives "String*20".
        case ORX_DATATYPE_FIXEDSTRING: return "String*" + std::to_string(variable.type >> 16);
        case ORX_DATATYPE_VARIANT: return "Variant";
        case ORX_DATATYPE_CLASS: return "ORX_DATATYPE_CLASS";
        default: break;
    }
    ORX_TYPE_INFO type{};
    OrxGetTypeInfo(host.Instance(), variable.moduleHandle, typeScope(variable.scope),
                   int16_t(variable.type >> 16), &type, sizeof type);
    return type.name;
}

std::string scopeName(const ORX_VAR_INFO& variable) {
    // The scope is a set of bits. Locals and parameters are shown by the name of their procedure.
    if (variable.scope & (ORX_SCOPE_LOCAL | ORX_SCOPE_PARAMETER)) return variable.procedure;
    return variable.scope & ORX_SCOPE_MODULE ? "Module" : "Global";
}

std::string boundsOf(const ORX_VAR_INFO& variable) {
    constexpr uint16_t mostShown = 10;
    const auto* array = static_cast<const ORX_DESCR*>(variable.value.Get());
    ORX_ARRAY_INFO info{};
    ORX_BOUNDS bounds[mostShown];
    // The number of dimensions must be checked before the bounds are fetched, since the buffer has
    // room for ten. With more, the text is empty and describeVariable leaves the line out.
    if (OrxGetArrayInfo(array, &info, sizeof info) || info.dimensions > mostShown) return "";
    if (info.dimensions == 0 || OrxGetArrayBounds(array, bounds, info.dimensions)) return "<undefined>";
    std::string text;
    // Two dimensions, 1 to 10 and 0 to 4, give "[1..10][0..4]".
    for (uint16_t i = 0; i < info.dimensions; i++)
        text += '[' + std::to_string(bounds[i].lower) + ".." + std::to_string(bounds[i].upper) + ']';
    return text;
}

std::string shortened(const std::string& value) {
    constexpr std::size_t longest = 42;
    const bool isShort = platform::readableName(value).size() <= longest;
    // 39 characters and the three dots make up the 42.
    return isShort ? value : platform::beginningOfName(value, longest - 3) + "...";
}

// The lines of an included file belong to no procedure of the module. The call that is shown there has the
// variables.
std::optional<ORX_VAR_INFO> findInIncluded(const EngineHost& host, const std::string& path,
                                           const std::string& name) {
    ORX_VAR_INFO info{};
    const std::optional<ORX_CALLFRAME_INFO> call = host.calls.ShownCallInIncluded(path);
    if (!call || !find(host, call->moduleHandle, name, inProcedure, call->level, info)) return {};
    return info;
}

std::optional<ORX_VAR_INFO> findWhole(const EngineHost& host, const std::string& path, int line,
                                      const std::string& name) {
    ORX_MODULE module = 0;
    ORX_VAR_INFO info{};
    if (host.modules.FindModuleOf(path, module)) return findInIncluded(host, path, name);
    std::optional<uint16_t> procedure = procedureAround(host, module, line);
    if (!procedure) {
        // The module's own variables are tried first, so one of them hides a global of the same
        // name.
        bool isFound = find(host, module, name, inModule, 0, info) ||
                       OrxGetGlobal(host.Instance(), name.c_str(), &info, sizeof info) == 0;
        return isFound ? std::optional(info) : std::nullopt;
    }
    uint16_t level = levelOf(host, host.calls.CurrentThread(), module, *procedure);
    // While the procedure isn't running, not even a module variable or a global is found from its
    // lines.
    if (level == 0 || !find(host, module, name, inProcedure, level, info)) return {};
    return info;
}

}  // namespace

std::optional<ORX_VAR_INFO> findVariable(const EngineHost& host, const std::string& path, int line,
                                         const std::string& name) {
    // Without a dot, find gives npos, which min turns into the length, so the whole name is looked
    // up and the loop is skipped. For "order.price" dot is 5 and "order" is looked up; then start
    // is 6, dot becomes 11, the length, and "price" is the last part.
    std::size_t dot = std::min(name.find('.'), name.size());
    std::optional<ORX_VAR_INFO> found = findWhole(host, path, line, name.substr(0, dot));
    while (found && dot < name.size()) {
        const std::size_t start = dot + 1;
        dot = std::min(name.find('.', start), name.size());
        found = fieldOf(host, *found, std::string_view(name).substr(start, dot - start));
    }
    return found;
}

VariableDescription describeVariable(const EngineHost& host, const ORX_VAR_INFO& variable,
                                     const std::string& name) {
    bool isArray = isArrayType(variable.type);
    bool isConstant = variable.scope & ORX_SCOPE_CONSTANT;
    bool isRecord = typeCode(variable.type) == ORX_DATATYPE_STRUCTURE;
    bool isObject = typeCode(variable.type) == ORX_DATATYPE_CLASS;
    bool hasValue = !isArray && !isRecord;
    std::string type = typeName(host, variable);
    std::string value = hasValue ? valueText(host, variable.type, variable.value, ValueForm::oneLine) : "";

    // An object counts as having a value here, the name of its type, but it can't be changed, and
    // neither can a constant.
    VariableDescription description{{}, hasValue, hasValue && !isObject && !isConstant};
    description.lines = {
        "Name: " + (name.empty() ? std::string(variable.name) : name), "Scope: " + scopeName(variable),
        "Type: " + (isArray ? "array of " + type + 's' : type) + (isConstant ? " (constant)" : ""),
        "Value: " + shortened(value)};
    std::string bounds = isArray ? boundsOf(variable) : "";
    if (!bounds.empty()) description.lines.push_back("Bounds: " + bounds);
    return description;
}
