#include <algorithm>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/values/descriptor.h"
#include "platform/letter_case.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/text_argument.h"

// InStr and StrComp.

namespace {

// Positions count from 1; 0 when the text isn't there.
size_t Find(std::string_view text, std::string_view wanted, int16_t start, bool ignoreCase) {
    if (size_t(start) > text.size()) return 0;
    if (!ignoreCase) return text.find(wanted, size_t(start) - 1) + 1;
    auto sameLetter = [](char left, char right) {
        return platform::toLower(left) == platform::toLower(right);
    };
    auto found = std::search(text.begin() + start - 1, text.end(), wanted.begin(), wanted.end(), sameLetter);
    return found == text.end() && !wanted.empty() ? 0 : size_t(found - text.begin()) + 1;
}

int16_t InStrTextFrom(orxContext&, int16_t start, const ORX_DESCR& text, const ORX_DESCR& wanted) {
    if (start <= 0) throw orxError(Message::IllegalFunctionCall);
    return int16_t(Find(orxTextOf(text), orxTextOf(wanted), start, false));
}
int16_t InStrText(orxContext& context, const ORX_DESCR& text, const ORX_DESCR& wanted) {
    return InStrTextFrom(context, 1, text, wanted);
}

ORX_VARIANT InStrFrom(orxContext& context, int16_t start, const ORX_VARIANT& text, const ORX_VARIANT& wanted,
                      int16_t compare) {
    if (start <= 0) throw orxError(Message::IllegalFunctionCall);
    if (text.type == ORX_VT_NULL || wanted.type == ORX_VT_NULL) return orxNullVariant();
    orxTextArgument searched(context, text);
    if (size_t(start) > searched.Text().size()) return orxLongVariant(0);
    orxTextArgument part(context, wanted);
    return orxLongVariant(int32_t(Find(searched.Text(), part.Text(), start, compare != 0)));
}
ORX_VARIANT InStr(orxContext& context, const ORX_VARIANT& text, const ORX_VARIANT& wanted, int16_t compare) {
    return InStrFrom(context, 1, text, wanted, compare);
}

ORX_VARIANT StrComp(orxContext& context, const ORX_VARIANT& first, const ORX_VARIANT& second,
                    int16_t compare) {
    if (first.type == ORX_VT_NULL || second.type == ORX_VT_NULL) return orxNullVariant();
    orxScopedVariant left(context), right(context);
    if (ChangeVariantType(context, left.variant, first, ORX_VT_STRING) ||
        ChangeVariantType(context, right.variant, second, ORX_VT_STRING))
        context.Errors().RaiseError(Message::IllegalArguments, "StrComp");
    if (compare != 0 && compare != 1) throw orxError(Message::IllegalFunctionCall);
    auto function = compare == 0 ? CompareStringsBinary : CompareStringsText;
    int order = function(orxTextOf(left.variant.asString), orxTextOf(right.variant.asString));
    return orxIntegerVariant(int16_t(order));
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::InStr, InStr>,          orxHandler<Id::InStrFrom, InStrFrom>,
    orxHandler<Id::InStrText, InStrText>,  orxHandler<Id::InStrTextFrom, InStrTextFrom>,
    orxHandler<Id::InStrB, InStr>,         orxHandler<Id::InStrBFrom, InStrFrom>,
    orxHandler<Id::InStrBText, InStrText>, orxHandler<Id::InStrBTextFrom, InStrTextFrom>,
    orxHandler<Id::StrComp, StrComp>,
};

}  // namespace
