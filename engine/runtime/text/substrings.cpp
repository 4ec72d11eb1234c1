/*
 * Cuts parts out of texts and trims them. The functions at the top work on views alone: they check
 * their numbers and return a piece of the view they got, without copying characters. The template
 * Part wraps such a function into two handlers, one that takes and returns a String and one for
 * Variants, and these make the new string. The table then picks a wrapper for each id.
 */
#include "core/values/descriptor.h"
#include "platform/character_kinds.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/positions.h"
#include "runtime/text/text_argument.h"

// Left, Right, Mid and the Trim functions. All characters are bytes, so the forms that count bytes do the
// same.

namespace {

std::string_view left(std::string_view text, int16_t length) {
    checkLength(length);
    // substr stops at the end of the text, so a length that is too large gives the whole text.
    return text.substr(0, size_t(length));
}

std::string_view right(std::string_view text, int16_t length) {
    checkLength(length);
    // The min keeps the subtraction from going below 0. For abc, a length of 2 starts at index 1
    // and gives bc, while 5 starts at 0 and gives abc.
    return text.substr(text.size() - std::min(text.size(), size_t(length)));
}

std::string_view mid(std::string_view text, int16_t start, int16_t length) {
    checkStart(start);
    checkLength(length);
    // substr throws when its start lies beyond the end, so a start past the text gives an empty
    // part instead. For hello, start 2 and length 3 give ell.
    return size_t(start) > text.size() ? std::string_view() : text.substr(size_t(start) - 1, size_t(length));
}

std::string_view midToEnd(std::string_view text, int16_t start) {
    checkStart(start);
    return size_t(start) > text.size() ? std::string_view() : text.substr(size_t(start) - 1);
}

std::string_view trimRightOf(std::string_view text, std::string_view blanks) {
    // When there are only blanks, the search gives npos, and adding 1 wraps around to 0, so the
    // result is empty.
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}

std::string_view lTrim(std::string_view text) {
    // In a text of blanks only, npos becomes the text's size, which substr accepts and answers
    // with an empty part.
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

// The form for Strings also removes tabs and line ends.
std::string_view rTrim(std::string_view text) {
    return trimRightOf(text, platform::whiteSpace);
}
// Used by Trim and by the Variant form of RTrim, where tabs and line ends stay.
std::string_view rTrimBlanks(std::string_view text) {
    return trimRightOf(text, " ");
}

std::string_view trim(std::string_view text) {
    return lTrim(rTrimBlanks(text));
}

// The String and the Variant form of a function that gives a part of a text.
template <auto part>
struct Part;

// Takes the parameters after the text from the function's own type, so the handlers get the same
// numbers in the same order. A function of another shape doesn't compile, as the general template
// has no body.
template <typename... Numbers, std::string_view (*part)(std::string_view, Numbers...)>
struct Part<part> {
    static ORX_DESCR OfString(orxContext& context, const ORX_DESCR& text, Numbers... numbers) {
        return newStringDescr(context, part(textOf(text), numbers...));
    }
    static ORX_VARIANT OfVariant(orxContext& context, const ORX_VARIANT& argument, Numbers... numbers) {
        TextArgument text(context, argument);
        // Runs for Null too, with an empty text, so that a bad start or length is still an error
        // then.
        std::string_view result = part(text.Text(), numbers...);
        return text.IsNull() ? nullVariant() : stringVariant(result);
    }
};

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::Left, Part<left>::OfString>,
    builtinHandler<Id::LeftVariant, Part<left>::OfVariant>,
    builtinHandler<Id::LeftB, Part<left>::OfString>,
    builtinHandler<Id::LeftBVariant, Part<left>::OfVariant>,
    builtinHandler<Id::Right, Part<right>::OfString>,
    builtinHandler<Id::RightVariant, Part<right>::OfVariant>,
    builtinHandler<Id::RightB, Part<right>::OfString>,
    builtinHandler<Id::RightBVariant, Part<right>::OfVariant>,
    builtinHandler<Id::Mid, Part<mid>::OfString>,
    builtinHandler<Id::MidVariant, Part<mid>::OfVariant>,
    builtinHandler<Id::MidB, Part<mid>::OfString>,
    builtinHandler<Id::MidBVariant, Part<mid>::OfVariant>,
    builtinHandler<Id::MidToEnd, Part<midToEnd>::OfString>,
    builtinHandler<Id::MidToEndVariant, Part<midToEnd>::OfVariant>,
    builtinHandler<Id::MidBToEnd, Part<midToEnd>::OfString>,
    builtinHandler<Id::MidBToEndVariant, Part<midToEnd>::OfVariant>,
    builtinHandler<Id::LTrim, Part<lTrim>::OfString>,
    builtinHandler<Id::LTrimVariant, Part<lTrim>::OfVariant>,
    builtinHandler<Id::RTrim, Part<rTrim>::OfString>,
    builtinHandler<Id::RTrimVariant, Part<rTrimBlanks>::OfVariant>,
    builtinHandler<Id::Trim, Part<trim>::OfString>,
    builtinHandler<Id::TrimVariant, Part<trim>::OfVariant>,
};

}  // namespace
