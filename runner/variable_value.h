#pragma once

#include <string>

#include "orx.h"

class EngineHost;

// What asking for a variable gives when its module runs with an object, which must be named then.
constexpr ORX_ERROR needsObject = -2456;

// Texts of the values of macros' variables. Arrays, records and objects have none.

enum class ValueForm {
    oneLine,  // for lists: Strings in quotes, and a character 1 in place of each line end
    whole,    // for changing it
};
std::string valueText(const EngineHost& host, ORX_DATATYPE type, const void* value, ValueForm form);

// What stands behind the name of a variable to tell its type, such as "%".
std::string typeSuffix(ORX_DATATYPE type);

constexpr bool isArrayType(ORX_DATATYPE type) {
    return type & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC);
}
constexpr ORX_DATATYPE typeCode(ORX_DATATYPE type) {
    return type & 0xffff;
}
// Where the type of a record is declared, by the scope of the variable.
constexpr uint16_t typeScope(uint16_t scope) {
    return scope & (ORX_SCOPE_GLOBAL | ORX_SCOPE_DECLARED_GLOBAL) ? ORX_SCOPE_GLOBAL : ORX_SCOPE_MODULE;
}

// Gives a variable of the paused macro the value that the text stands for. False: it can't have that. Nothing
// has changed then, and the user was told why.
bool changeValue(EngineHost& host, const ORX_VAR_INFO& variable, const std::string& text);
