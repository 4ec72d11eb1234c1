/*
 * Words values and failed number conversions for messages. Special kinds of value get fixed
 * phrases, and the rest goes through the same conversion that macros use.
 */
#include "core/values/value_description.h"

#include "core/values/string.h"
#include "core/values/value_text.h"
#include "platform/character_kinds.h"

std::string quotedText(std::string_view text) {
    constexpr size_t longest = 30;
    bool isCut = text.size() > longest;
    // The marks tell a cut text from a whole one: 31 characters show as 30 and three points.
    return '"' + std::string(text.substr(0, longest)) + (isCut ? "...\"" : "\"");
}

std::string describeValue(const ORX_VARIANT& value, orxInstance& instance) {
    if (value.type == ORX_VT_EMPTY) return "Empty";
    if (value.type == ORX_VT_NULL) return "Null";
    if (value.type == ORX_VT_STRING) return quotedText(textOf(value.asString));
    if (value.type == ORX_VT_ERROR) return "a missing argument";
    if (value.type > ORX_VT_STRING) return "an object";
    TextBuffer text;
    // Only plain values get this far. Their type tells appendValue how to read the bytes at this
    // address.
    appendValue(text, ORX_VARTYPE(value.type), &value.asLong, instance);
    return std::string(text.Text());
}

const char* adviceOnNumber(std::string_view text, char decimalSeparator) {
    const bool wantsComma = decimalSeparator == ',',
               isOfDigits = text.find_first_not_of("0123456789., -") == text.npos;
    // With a decimal comma, "1.5" gets the advice on commas; "12 pieces" has letters and gets the
    // one on Val.
    if (isOfDigits && text.find(wantsComma ? '.' : ',') != text.npos)
        return wantsComma ? "numbers have a comma before their decimals, and no points between thousands"
                          : "numbers have a point before their decimals, and no commas";
    const bool beginsWithDigit = !text.empty() && platform::isDigit(text.front());
    return beginsWithDigit ? "Val gives the one at its beginning" : "";
}
