#include "core/errors/error.h"
#include "core/values/character_kinds.h"
#include "core/values/descriptor.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/text_argument.h"

// Left, Right, Mid and the Trim functions. All characters are bytes, so the forms that count bytes do the
// same.

namespace {

void RefuseUnless(bool isGood) {
    if (!isGood) throw orxError(Message::IllegalFunctionCall);
}

std::string_view Left(std::string_view text, int16_t length) {
    RefuseUnless(length >= 0);
    return text.substr(0, size_t(length));
}

std::string_view Right(std::string_view text, int16_t length) {
    RefuseUnless(length >= 0);
    return text.substr(text.size() - std::min(text.size(), size_t(length)));
}

std::string_view Mid(std::string_view text, int16_t start, int16_t length) {
    RefuseUnless(start > 0 && length >= 0);
    return size_t(start) > text.size() ? std::string_view() : text.substr(size_t(start) - 1, size_t(length));
}

std::string_view MidToEnd(std::string_view text, int16_t start) {
    RefuseUnless(start > 0);
    return size_t(start) > text.size() ? std::string_view() : text.substr(size_t(start) - 1);
}

std::string_view TrimRightOf(std::string_view text, std::string_view blanks) {
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::string_view LTrim(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

// The String form alone takes tabs and line ends away too.
std::string_view RTrim(std::string_view text) {
    return TrimRightOf(text, orxWhiteSpace);
}
std::string_view RTrimBlanks(std::string_view text) {
    return TrimRightOf(text, " ");
}

std::string_view Trim(std::string_view text) {
    return LTrim(RTrimBlanks(text));
}

// The String and the Variant form of a function that gives a part of a text.
template <auto part>
struct Part;

template <typename... Numbers, std::string_view (*part)(std::string_view, Numbers...)>
struct Part<part> {
    static ORX_DESCR OfString(orxContext& context, const ORX_DESCR& text, Numbers... numbers) {
        return NewStringDescr(context, part(orxTextOf(text), numbers...));
    }
    static ORX_VARIANT OfVariant(orxContext& context, const ORX_VARIANT& argument, Numbers... numbers) {
        orxTextArgument text(context, argument);
        std::string_view result = part(text.Text(), numbers...);
        return text.IsNull() ? orxNullVariant() : orxStringVariant(result);
    }
};

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::Left, Part<Left>::OfString>,
    orxHandler<Id::LeftVariant, Part<Left>::OfVariant>,
    orxHandler<Id::LeftB, Part<Left>::OfString>,
    orxHandler<Id::LeftBVariant, Part<Left>::OfVariant>,
    orxHandler<Id::Right, Part<Right>::OfString>,
    orxHandler<Id::RightVariant, Part<Right>::OfVariant>,
    orxHandler<Id::RightB, Part<Right>::OfString>,
    orxHandler<Id::RightBVariant, Part<Right>::OfVariant>,
    orxHandler<Id::Mid, Part<Mid>::OfString>,
    orxHandler<Id::MidVariant, Part<Mid>::OfVariant>,
    orxHandler<Id::MidB, Part<Mid>::OfString>,
    orxHandler<Id::MidBVariant, Part<Mid>::OfVariant>,
    orxHandler<Id::MidToEnd, Part<MidToEnd>::OfString>,
    orxHandler<Id::MidToEndVariant, Part<MidToEnd>::OfVariant>,
    orxHandler<Id::MidBToEnd, Part<MidToEnd>::OfString>,
    orxHandler<Id::MidBToEndVariant, Part<MidToEnd>::OfVariant>,
    orxHandler<Id::LTrim, Part<LTrim>::OfString>,
    orxHandler<Id::LTrimVariant, Part<LTrim>::OfVariant>,
    orxHandler<Id::RTrim, Part<RTrim>::OfString>,
    orxHandler<Id::RTrimVariant, Part<RTrimBlanks>::OfVariant>,
    orxHandler<Id::Trim, Part<Trim>::OfString>,
    orxHandler<Id::TrimVariant, Part<Trim>::OfVariant>,
};

}  // namespace
