#include <algorithm>
#include <cstring>
#include <span>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"

// LSet, RSet and Mid as statements: the target keeps its length. All characters are bytes, so the forms that
// count bytes do the same. The value may be the target itself.

namespace {

using Target = std::span<char>;

Target TargetOf(ORX_DESCR& string) {
    return {string.data.Get(), string.length};
}

// The argument addresses the characters themselves.
Target TargetOfFixed(ORX_DESCR& characters, int16_t length) {
    return {reinterpret_cast<char*>(&characters), size_t(uint16_t(length))};
}

Target TargetOfVariant(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_NULL) throw orxError(Message::IllegalUseOfNull);
    if (variant.type != ORX_VT_STRING) {
        if (ORX_ERROR error = ChangeVariantType(context, variant, variant, ORX_VT_STRING))
            throw orxError(error);
    }
    return {variant.asString.Get(), orxTextOf(variant.asString).size()};
}

void AlignLeft(std::string_view text, Target target) {
    size_t copied = std::min(text.size(), target.size());
    if (copied) std::memmove(target.data(), text.data(), copied);
    std::fill(target.begin() + copied, target.end(), ' ');
}

void AlignRight(std::string_view text, Target target) {
    if (text.size() >= target.size()) return AlignLeft(text, target);
    size_t blanks = target.size() - text.size();
    if (!text.empty()) std::memmove(target.data() + blanks, text.data(), text.size());
    std::fill(target.begin(), target.begin() + blanks, ' ');
}

void ReplacePart(std::string_view text, int length, int16_t start, Target target) {
    if (start <= 0 || size_t(start) > target.size() || length <= 0)
        throw orxError(Message::IllegalFunctionCall);
    size_t copied = std::min({size_t(length), text.size(), target.size() - size_t(start) + 1});
    if (copied) std::memmove(target.data() + start - 1, text.data(), copied);
}

template <void align(std::string_view, Target)>
void Align(orxContext&, const ORX_DESCR& text, ORX_DESCR& target) {
    align(orxTextOf(text), TargetOf(target));
}
template <void align(std::string_view, Target)>
void AlignFixed(orxContext&, const ORX_DESCR& text, int16_t length, ORX_DESCR& target) {
    align(orxTextOf(text), TargetOfFixed(target, length));
}
template <void align(std::string_view, Target)>
void AlignVariant(orxContext& context, const ORX_DESCR& text, ORX_VARIANT& target) {
    align(orxTextOf(text), TargetOfVariant(context, target));
}

void Mid(orxContext&, const ORX_DESCR& text, int16_t length, int16_t start, ORX_DESCR& target) {
    ReplacePart(orxTextOf(text), length, start, TargetOf(target));
}
void MidToEnd(orxContext&, const ORX_DESCR& text, int16_t start, ORX_DESCR& target) {
    ReplacePart(orxTextOf(text), text.length, start, TargetOf(target));
}
void MidFixed(orxContext&, const ORX_DESCR& text, int16_t length, int16_t start, int16_t size,
              ORX_DESCR& target) {
    ReplacePart(orxTextOf(text), length, start, TargetOfFixed(target, size));
}
void MidToEndFixed(orxContext&, const ORX_DESCR& text, int16_t start, int16_t size, ORX_DESCR& target) {
    ReplacePart(orxTextOf(text), text.length, start, TargetOfFixed(target, size));
}
void MidVariant(orxContext& context, const ORX_DESCR& text, int16_t length, int16_t start,
                ORX_VARIANT& target) {
    ReplacePart(orxTextOf(text), length, start, TargetOfVariant(context, target));
}
void MidToEndVariant(orxContext& context, const ORX_DESCR& text, int16_t start, ORX_VARIANT& target) {
    ReplacePart(orxTextOf(text), text.length, start, TargetOfVariant(context, target));
}
// Here an empty value is no error.
void MidBToEndVariant(orxContext& context, const ORX_DESCR& text, int16_t start, ORX_VARIANT& target) {
    ReplacePart(orxTextOf(text), 32767, start, TargetOfVariant(context, target));
}

using Id = orxBuiltinId;

const orxBuiltinHandlers handlers{
    orxHandler<Id::LSet, Align<AlignLeft>>,
    orxHandler<Id::LSetFixed, AlignFixed<AlignLeft>>,
    orxHandler<Id::LSetVariant, AlignVariant<AlignLeft>>,
    orxHandler<Id::RSet, Align<AlignRight>>,
    orxHandler<Id::RSetFixed, AlignFixed<AlignRight>>,
    orxHandler<Id::RSetVariant, AlignVariant<AlignRight>>,
    orxHandler<Id::MidAssign, Mid>,
    orxHandler<Id::MidAssignToEnd, MidToEnd>,
    orxHandler<Id::MidAssignFixed, MidFixed>,
    orxHandler<Id::MidAssignToEndFixed, MidToEndFixed>,
    orxHandler<Id::MidAssignVariant, MidVariant>,
    orxHandler<Id::MidAssignToEndVariant, MidToEndVariant>,
    orxHandler<Id::MidBAssign, Mid>,
    orxHandler<Id::MidBAssignToEnd, MidToEnd>,
    orxHandler<Id::MidBAssignFixed, MidFixed>,
    orxHandler<Id::MidBAssignToEndFixed, MidToEndFixed>,
    orxHandler<Id::MidBAssignVariant, MidVariant>,
    orxHandler<Id::MidBAssignToEndVariant, MidBToEndVariant>,
};

}  // namespace
