/*
 * Implements the functions that turn characters into codes and back, change letter case, measure
 * texts and repeat a character. A character is one byte here, so the forms that count bytes share
 * their functions with the others. The Variant forms of case and length read their argument
 * through TextArgument and answer Null with Null. The two functions for repeated characters meet
 * in repeat, which checks the count.
 */
#include <algorithm>
#include <string>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "platform/letter_case.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/positions.h"
#include "runtime/text/text_argument.h"

// Codes, letter case, lengths and texts of one repeated character.

namespace {

int16_t asc(orxContext&, const ORX_DESCR& text) {
    if (!text.length) throw illegalCall("the text is empty");
    // Without the cast a byte above 127 could become a negative number; the byte E9 must give 233.
    return uint8_t(text.data[0]);
}

std::string chr(orxContext&, int16_t code) {
    if (code < 0 || code > 255) throw illegalCall("characters have the numbers 0 to 255");
    return std::string(1, char(code));
}

template <char change(char)>
ORX_DESCR changeCase(orxContext& context, const ORX_DESCR& text) {
    // The case is changed in the new string, so the argument keeps its letters.
    ORX_DESCR result = newStringDescr(context, textOf(text));
    std::transform(result.data.Get(), result.data.Get() + result.length, result.data.Get(), change);
    return result;
}
template <char change(char)>
ORX_VARIANT changeCaseVariant(orxContext& context, const ORX_VARIANT& argument) {
    TextArgument text(context, argument);
    if (text.IsNull()) return nullVariant();
    ORX_VARIANT result = stringVariant(text.Text());
    // Writes one byte for each byte read, so the result, made from the same text, has just the
    // right size.
    std::transform(text.Text().begin(), text.Text().end(), result.asString.Get(), change);
    return result;
}

int32_t len(orxContext&, const ORX_DESCR& text) {
    return text.length;
}
ORX_VARIANT lenVariant(orxContext& context, const ORX_VARIANT& argument) {
    TextArgument text(context, argument);
    return text.IsNull() ? nullVariant() : longVariant(int32_t(text.Text().size()));
}

// A number is a character's code, of which only the low byte counts.
char fillCharacter(orxContext& context, const ORX_VARIANT& argument) {
    if (argument.type == ORX_VT_STRING) {
        std::string_view text = textOf(argument.asString);
        if (text.empty()) throw illegalCall("the text is empty");
        return text[0];
    }
    if (argument.type == ORX_VT_OBJECT) {
        ScopedVariant value(context);
        // An object without a default value goes on to the integer conversion below, which decides
        // about it.
        if (getObjectDefaultValue(context, argument, value.variant))
            return fillCharacter(context, value.variant);
    }
    // The cast drops the high byte: 321 is 256 + 65 and gives the character 65, the letter A.
    return char(integerArgument(context, argument));
}

std::string repeat(int16_t count, char character) {
    // Must come before the cast to size_t, which would turn -1 into a huge size. A count of 0
    // gives an empty text.
    checkLength(count);
    return std::string(size_t(count), character);
}
std::string string(orxContext& context, int16_t count, const ORX_VARIANT& character) {
    // The character is worked out first, so an error in it is raised before one in the count.
    return repeat(count, fillCharacter(context, character));
}
std::string space(orxContext&, int16_t count) {
    return repeat(count, ' ');
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::Asc, asc>,
    builtinHandler<Id::AscB, asc>,
    builtinHandler<Id::Chr, chr>,
    builtinHandler<Id::ChrVariant, chr>,
    builtinHandler<Id::ChrB, chr>,
    builtinHandler<Id::ChrBVariant, chr>,
    builtinHandler<Id::LCase, changeCase<platform::toLower>>,
    builtinHandler<Id::LCaseVariant, changeCaseVariant<platform::toLower>>,
    builtinHandler<Id::UCase, changeCase<platform::toUpper>>,
    builtinHandler<Id::UCaseVariant, changeCaseVariant<platform::toUpper>>,
    builtinHandler<Id::Len, len>,
    builtinHandler<Id::LenVariant, lenVariant>,
    builtinHandler<Id::LenB, len>,
    builtinHandler<Id::LenBVariant, lenVariant>,
    builtinHandler<Id::String, string>,
    builtinHandler<Id::StringVariant, string>,
    builtinHandler<Id::Space, space>,
    builtinHandler<Id::SpaceVariant, space>,
};

}  // namespace
