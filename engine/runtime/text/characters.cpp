#include <algorithm>
#include <string>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "platform/letter_case.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/text_argument.h"

// Codes, letter case, lengths and texts of one repeated character.

namespace {

int16_t Asc(orxContext&, const ORX_DESCR& text) {
    if (!text.length) throw orxError(Message::IllegalFunctionCall);
    return uint8_t(text.data[0]);
}

char CharacterOf(int16_t code) {
    if (code < 0 || code > 255) throw orxError(Message::IllegalFunctionCall);
    return char(code);
}
ORX_DESCR Chr(orxContext& context, int16_t code) {
    char character = CharacterOf(code);
    return NewStringDescr(context, {&character, 1});
}
ORX_VARIANT ChrVariant(orxContext&, int16_t code) {
    char character = CharacterOf(code);
    return orxStringVariant({&character, 1});
}

template <char change(char)>
ORX_DESCR ChangeCase(orxContext& context, const ORX_DESCR& text) {
    ORX_DESCR result = NewStringDescr(context, orxTextOf(text));
    std::transform(result.data.Get(), result.data.Get() + result.length, result.data.Get(), change);
    return result;
}
template <char change(char)>
ORX_VARIANT ChangeCaseVariant(orxContext& context, const ORX_VARIANT& argument) {
    orxTextArgument text(context, argument);
    if (text.IsNull()) return orxNullVariant();
    ORX_VARIANT result = orxStringVariant(text.Text());
    std::transform(text.Text().begin(), text.Text().end(), result.asString.Get(), change);
    return result;
}

int32_t Len(orxContext&, const ORX_DESCR& text) {
    return text.length;
}
ORX_VARIANT LenVariant(orxContext& context, const ORX_VARIANT& argument) {
    orxTextArgument text(context, argument);
    return text.IsNull() ? orxNullVariant() : orxLongVariant(int32_t(text.Text().size()));
}

// A number is a character's code, of which only the low byte counts.
char FillCharacter(orxContext& context, const ORX_VARIANT& argument) {
    if (argument.type == ORX_VT_STRING) {
        std::string_view text = orxTextOf(argument.asString);
        if (text.empty()) throw orxError(Message::IllegalFunctionCall);
        return text[0];
    }
    if (argument.type == ORX_VT_OBJECT) {
        orxScopedVariant value(context);
        if (GetObjectDefaultValue(context, argument, value.variant))
            return FillCharacter(context, value.variant);
    }
    return char(orxIntegerArgument(context, argument));
}

std::string Repeat(int16_t count, char character) {
    if (count < 0) throw orxError(Message::IllegalFunctionCall);
    return std::string(size_t(count), character);
}

ORX_DESCR String(orxContext& context, int16_t count, const ORX_VARIANT& character) {
    return NewStringDescr(context, Repeat(count, FillCharacter(context, character)));
}
ORX_VARIANT StringVariant(orxContext& context, int16_t count, const ORX_VARIANT& character) {
    return orxStringVariant(Repeat(count, FillCharacter(context, character)));
}
ORX_DESCR Space(orxContext& context, int16_t count) {
    return NewStringDescr(context, Repeat(count, ' '));
}
ORX_VARIANT SpaceVariant(orxContext&, int16_t count) {
    return orxStringVariant(Repeat(count, ' '));
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::Asc, Asc>,
    orxHandler<Id::AscB, Asc>,
    orxHandler<Id::Chr, Chr>,
    orxHandler<Id::ChrVariant, ChrVariant>,
    orxHandler<Id::ChrB, Chr>,
    orxHandler<Id::ChrBVariant, ChrVariant>,
    orxHandler<Id::LCase, ChangeCase<platform::toLower>>,
    orxHandler<Id::LCaseVariant, ChangeCaseVariant<platform::toLower>>,
    orxHandler<Id::UCase, ChangeCase<platform::toUpper>>,
    orxHandler<Id::UCaseVariant, ChangeCaseVariant<platform::toUpper>>,
    orxHandler<Id::Len, Len>,
    orxHandler<Id::LenVariant, LenVariant>,
    orxHandler<Id::LenB, Len>,
    orxHandler<Id::LenBVariant, LenVariant>,
    orxHandler<Id::String, String>,
    orxHandler<Id::StringVariant, StringVariant>,
    orxHandler<Id::Space, Space>,
    orxHandler<Id::SpaceVariant, SpaceVariant>,
};

}  // namespace
