/*
 * Finds one text in another and compares two texts. The four InStr functions end in find, which
 * works on bytes, so the forms that count bytes use them too. The String forms always heed letter
 * case, while the Variant forms take a compare argument, convert their values to text and answer
 * Null when either is Null.
 */
#include <algorithm>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/values/descriptor.h"
#include "platform/letter_case.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/positions.h"
#include "runtime/text/text_argument.h"

// InStr and StrComp.

namespace {

// Positions count from 1; 0 when the text isn't there.
size_t find(std::string_view text, std::string_view wanted, int16_t start, bool ignoreCase) {
    // Expects a start of 1 or more, which the callers check. An empty text gives 0 here, even when
    // the wanted text is empty too.
    if (size_t(start) > text.size()) return 0;
    // The search counts from 0, and npos + 1 wraps around to 0, the answer for no match. For an in
    // banana from position 3, it finds index 3 and returns 4.
    if (!ignoreCase) return text.find(wanted, size_t(start) - 1) + 1;
    auto sameLetter = [](char left, char right) {
        return platform::toLower(left) == platform::toLower(right);
    };
    auto found = std::search(text.begin() + start - 1, text.end(), wanted.begin(), wanted.end(), sameLetter);
    // The found place is counted from the begin of the whole text, not from start. An empty wanted
    // text is found at start itself.
    return found == text.end() && !wanted.empty() ? 0 : size_t(found - text.begin()) + 1;
}

int16_t inStrTextFrom(orxContext&, int16_t start, const ORX_DESCR& text, const ORX_DESCR& wanted) {
    checkStart(start);
    return int16_t(find(textOf(text), textOf(wanted), start, false));
}
int16_t inStrText(orxContext& context, const ORX_DESCR& text, const ORX_DESCR& wanted) {
    return inStrTextFrom(context, 1, text, wanted);
}

ORX_VARIANT inStrFrom(orxContext& context, int16_t start, const ORX_VARIANT& text, const ORX_VARIANT& wanted,
                      int16_t compare) {
    // Comes before the test for Null, so a bad start is an error even with Null texts.
    checkStart(start);
    if (text.type == ORX_VT_NULL || wanted.type == ORX_VT_NULL) return nullVariant();
    TextArgument searched(context, text);
    // Answers before the wanted value is converted, so a value that can't become text raises no
    // error here.
    if (size_t(start) > searched.Text().size()) return longVariant(0);
    TextArgument part(context, wanted);
    // Any value but 0 ignores case; unlike StrComp, this has no check for 0 or 1.
    return longVariant(int32_t(find(searched.Text(), part.Text(), start, compare != 0)));
}
ORX_VARIANT inStr(orxContext& context, const ORX_VARIANT& text, const ORX_VARIANT& wanted, int16_t compare) {
    return inStrFrom(context, 1, text, wanted, compare);
}

ORX_VARIANT strComp(orxContext& context, const ORX_VARIANT& first, const ORX_VARIANT& second,
                    int16_t compare) {
    if (first.type == ORX_VT_NULL || second.type == ORX_VT_NULL) return nullVariant();
    ScopedVariant left(context), right(context);
    // A nonzero result means that the conversion failed. Converting into own Variants leaves the
    // arguments as they are.
    if (changeVariantType(context, left.variant, first, ORX_VT_STRING) ||
        changeVariantType(context, right.variant, second, ORX_VT_STRING))
        context.Errors().RaiseError(Message::IllegalArguments, "StrComp");
    // Checked after the conversions, so a value that can't become text is reported first.
    if (compare != 0 && compare != 1)
        throw illegalCall("0 compares letter by letter, 1 without regard to case");
    auto function = compare == 0 ? compareStringsBinary : compareStringsText;
    int order = function(textOf(left.variant.asString), textOf(right.variant.asString));
    return integerVariant(int16_t(order));
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::InStr, inStr>,          builtinHandler<Id::InStrFrom, inStrFrom>,
    builtinHandler<Id::InStrText, inStrText>,  builtinHandler<Id::InStrTextFrom, inStrTextFrom>,
    builtinHandler<Id::InStrB, inStr>,         builtinHandler<Id::InStrBFrom, inStrFrom>,
    builtinHandler<Id::InStrBText, inStrText>, builtinHandler<Id::InStrBTextFrom, inStrTextFrom>,
    builtinHandler<Id::StrComp, strComp>,
};

}  // namespace
