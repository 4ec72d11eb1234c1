/*
 * Turns the memory of a macro's variable into text, and typed text back into that memory. Strings
 * are copied directly; numbers and dates go through the engine's Variant conversions, with
 * scalarTypes telling which kind of Variant to use and how many bytes to move. changeValue is the
 * way in for writing: it compares with the present text, lets takeValue store the new one, and
 * then either refreshes the shown variables or tells the user what the variable takes.
 */
#include "runner/variable_value.h"

#include <algorithm>
#include <cstring>
#include <iterator>

#include "runner/engine_host.h"

namespace {

// size is the number of bytes copied between the variable and a Variant, so it must fit both type
// and variantType. values completes the message about a refused text.
struct ScalarType {
    ORX_DATATYPE type;
    const char* suffix;
    ORX_VARTYPE variantType;
    std::size_t size;
    const char* values;
    bool hasFractions = false;
};
constexpr ScalarType scalarTypes[] = {
    {ORX_DATATYPE_INTEGER, "%", ORX_VT_INTEGER, 2, "whole numbers from -32768 to 32767"},
    {ORX_DATATYPE_LONG, "&", ORX_VT_LONG, 4, "whole numbers from -2147483648 to 2147483647"},
    {ORX_DATATYPE_SINGLE, "!", ORX_VT_SINGLE, 4, "numbers of up to 38 digits", true},
    {ORX_DATATYPE_DOUBLE, "#", ORX_VT_DOUBLE, 8, "numbers of up to 308 digits", true},
    {ORX_DATATYPE_CURRENCY, "@", ORX_VT_CURRENCY, 8, "amounts of up to 14 digits", true},
    {ORX_DATATYPE_DATE, "", ORX_VT_DATE, 8, "dates"},
};

// Null for Strings, Variants, records and objects, which callers have to handle themselves.
const ScalarType* scalarTypeOf(ORX_DATATYPE type) {
    auto found = std::ranges::find(scalarTypes, typeCode(type), &ScalarType::type);
    return found == std::end(scalarTypes) ? nullptr : found;
}

// A Variant of the host's own.
class HostVariant {
public:
    // The destructor clears what a conversion has put into the Variant. Copying is forbidden
    // because two copies would clear the same string.
    HostVariant() { OrxVariantInit(&value); }
    ~HostVariant() { OrxVariantClear(&value); }
    HostVariant(const HostVariant&) = delete;
    HostVariant& operator=(const HostVariant&) = delete;

    ORX_VARIANT value;
};

std::string convertedText(const EngineHost& host, const ORX_VARIANT& value) {
    HostVariant text;
    if (OrxVariantChangeTypeEx(host.Instance(), &text.value, &value, 0, ORX_VT_STRING)) return "";
    const char* characters = text.value.asString;
    // The length comes from the engine and not from a closing zero, so zeros inside the text are
    // kept. The text is copied before the Variant is cleared.
    return characters ? std::string(characters, OrxStringLen(characters)) : "";
}

std::string otherText(ORX_DATATYPE type) {
    switch (typeCode(type)) {
        case ORX_DATATYPE_VOID: return "ORX_DATATYPE_VOID";
        case ORX_DATATYPE_ANY: return "ORX_DATATYPE_ANY";
        case ORX_DATATYPE_BYVAL: return "ORX_DATATYPE_BYVAL";
        case ORX_DATATYPE_STRUCTURE: return "ORX_DATATYPE_STRUCTURE";
        case ORX_DATATYPE_CLASS: return "ORX_DATATYPE_CLASS";
        default: break;
    }
    char text[32];
    std::snprintf(text, sizeof text, "<unknown> %08x", type);
    return text;
}

bool isText(ORX_DATATYPE type) {
    return typeCode(type) == ORX_DATATYPE_STRING || typeCode(type) == ORX_DATATYPE_FIXEDSTRING;
}

std::string textIn(ORX_DATATYPE type, const void* value) {
    // A fixed string lies in the variable itself, with its length in the upper half of the type;
    // other strings are reached through a descriptor.
    if (typeCode(type) == ORX_DATATYPE_FIXEDSTRING) return {static_cast<const char*>(value), type >> 16};
    ORX_DESCR text;
    std::memcpy(&text, value, sizeof text);
    return text.data ? std::string(text.data, text.length) : "";
}

std::string wholeText(const EngineHost& host, ORX_DATATYPE type, const void* value) {
    if (isText(type)) return textIn(type, value);
    // A plain copy of the macro's bits, deliberately not a HostVariant: clearing it would free a
    // string that the macro's variable still uses.
    ORX_VARIANT variant{};
    if (typeCode(type) == ORX_DATATYPE_VARIANT) {
        std::memcpy(&variant, value, sizeof variant);
        return convertedText(host, variant);
    }
    const ScalarType* scalar = scalarTypeOf(type);
    if (!scalar) return otherText(type);
    variant.type = scalar->variantType;
    std::memcpy(&variant.asInteger, value, scalar->size);
    return convertedText(host, variant);
}

}  // namespace

std::string valueText(const EngineHost& host, ORX_DATATYPE type, const void* value, ValueForm form) {
    constexpr char lineEnd = 1;
    std::string text = wholeText(host, type, value);
    if (form == ValueForm::whole) return text;
    std::ranges::replace(text, '\0', ' ');
    // Both characters are replaced singly, so "\r\n" becomes two characters 1 and the length stays
    // the same.
    std::ranges::replace_if(
        text, [](char character) { return character == '\r' || character == '\n'; }, lineEnd);
    // Goes by the declared type: a Variant that holds a string gets no quotes.
    return isText(type) ? '"' + text + '"' : text;
}

std::string typeSuffix(ORX_DATATYPE type) {
    if (typeCode(type) == ORX_DATATYPE_STRING) return "$";
    // A length of 20 gives "$[20]".
    if (typeCode(type) == ORX_DATATYPE_FIXEDSTRING) return "$[" + std::to_string(type >> 16) + ']';
    const ScalarType* scalar = scalarTypeOf(type);
    return scalar ? scalar->suffix : "";
}

// A Variant keeps the kind of its value, unless the new one has more to it.
static bool convertForVariant(const EngineHost& host, const ORX_VARIANT& typed, ORX_VARTYPE kind,
                              ORX_VARIANT& converted) {
    // False makes takeValue store the typed text as a String. That also happens when the Variant
    // held a number and the text isn't one.
    if (kind == ORX_VT_STRING) return false;
    HostVariant number;
    const bool isNumber =
        OrxVariantChangeTypeEx(host.Instance(), &number.value, &typed, 0, ORX_VT_DOUBLE) == 0;
    const bool isOfNumbers = kind != ORX_VT_DATE;
    if (isOfNumbers && !isNumber) return false;
    // An empty or Null Variant has no kind worth keeping, so a typed number becomes a Double.
    if (kind == ORX_VT_EMPTY || kind == ORX_VT_NULL) kind = ORX_VT_DOUBLE;
    HostVariant back;
    // For a Variant that holds an Integer, "12" converts to 12 and back to 12, and stays an
    // Integer. "46.5" comes back as a whole number, and "70000" doesn't fit, so both are stored as
    // Doubles. A date isn't compared this way; if its conversion fails, the text is stored.
    const bool isSame =
        OrxVariantChangeTypeEx(host.Instance(), &converted, isNumber ? &number.value : &typed, 0, kind) ==
            0 &&
        (!isOfNumbers ||
         (OrxVariantChangeTypeEx(host.Instance(), &back.value, &converted, 0, ORX_VT_DOUBLE) == 0 &&
          back.value.asDouble == number.value.asDouble));
    return isSame || (isOfNumbers && OrxVariantCopyEx(host.Instance(), &converted, &number.value) == 0);
}

static bool putIntoFixedString(const ORX_VAR_INFO& variable, const std::string& text) {
    const std::size_t length = variable.type >> 16;
    if (text.size() > length) return false;
    std::string padded = text;
    // Spaces overwrite what is left of the old value: "ab" in a string of length 5 becomes "ab"
    // and three spaces.
    padded.resize(length, ' ');
    std::memcpy(static_cast<void*>(variable.value), padded.data(), length);
    return true;
}

// False: the variable can't have this value.
static bool takeValue(EngineHost& host, const ORX_VAR_INFO& variable, const std::string& text) {
    if (typeCode(variable.type) == ORX_DATATYPE_FIXEDSTRING) return putIntoFixedString(variable, text);
    void* place = variable.value;
    // Loses nothing, since changeValue has refused longer texts before.
    const auto length = static_cast<uint16_t>(text.size());
    if (typeCode(variable.type) == ORX_DATATYPE_STRING) {
        OrxSetStringDescr(host.calls.CurrentThread(), static_cast<ORX_DESCR*>(place), text.data(), length);
        return true;
    }
    HostVariant typed, converted;
    typed.value.type = ORX_VT_STRING;
    typed.value.asString = OrxAllocStringLen(text.data(), length);
    if (typeCode(variable.type) == ORX_DATATYPE_VARIANT) {
        auto* present = static_cast<ORX_VARIANT*>(place);
        const bool isConverted =
            convertForVariant(host, typed.value, static_cast<ORX_VARTYPE>(present->type), converted.value);
        OrxVariantCopyEx(host.Instance(), present, isConverted ? &converted.value : &typed.value);
        return true;
    }
    const ScalarType* scalar = scalarTypeOf(variable.type);
    // Converted in a Variant of its own first, so that a failure leaves the variable untouched.
    if (!scalar ||
        OrxVariantChangeTypeEx(host.Instance(), &converted.value, &typed.value, 0, scalar->variantType))
        return false;
    std::memcpy(place, &converted.value.asInteger, scalar->size);
    return true;
}

// Asked only after takeValue has refused a text, which it doesn't do for Strings and Variants. An
// Integer gives "whole numbers from -32768 to 32767".
static std::string valuesOf(const EngineHost& host, ORX_DATATYPE type) {
    if (typeCode(type) == ORX_DATATYPE_FIXEDSTRING)
        return "texts of up to " + std::to_string(type >> 16) + " characters";
    const ScalarType* scalar = scalarTypeOf(type);
    if (!scalar) return "no values that can be typed";
    if (!scalar->hasFractions) return scalar->values;
    ORX_VARIANT example{};  // shows the decimal point of the settings
    example.type = ORX_VT_DOUBLE;
    example.asDouble = 46.5;
    return scalar->values + (", such as " + convertedText(host, example));
}

bool changeValue(EngineHost& host, const ORX_VAR_INFO& variable, const std::string& text) {
    // Unchanged text isn't written back, so a Double keeps digits that its text may not show.
    if (valueText(host, variable.type, variable.value, ValueForm::whole) == text) return true;
    std::string problem;
    if (text.size() > UINT16_MAX)
        problem = "A text can't have more than 65535 characters.";
    else if (!takeValue(host, variable, text))
        problem = variable.name + (" takes " + valuesOf(host, variable.type)) + '.';
    if (!problem.empty()) return host.ShowMessage(problem), false;
    host.RefreshVariables();
    return true;
}
