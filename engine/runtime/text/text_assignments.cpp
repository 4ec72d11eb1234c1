/*
 * Overwrites characters in place in a string, a fixed-length string or a Variant. The three
 * targetOf functions turn these targets into a span of writable characters, and alignLeft,
 * alignRight and replacePart then work on the span alone, so none of them can change its length.
 * The handlers only join a target with one of these operations. As value and target may share
 * memory, characters are copied by memmove, and blanks are filled in after that.
 */
#include <algorithm>
#include <cstring>
#include <span>

#include "core/errors/error.h"
#include "core/values/descriptor.h"
#include "core/values/variant.h"
#include "runtime/builtins/adapter.h"
#include "runtime/text/positions.h"

// LSet, RSet and Mid as statements: the target keeps its length. All characters are bytes, so the forms that
// count bytes do the same. The value may be the target itself.

namespace {

using Target = std::span<char>;

Target targetOf(ORX_DESCR& string) {
    return {string.data.Get(), string.length};
}

// The argument addresses the characters themselves.
Target targetOfFixed(ORX_DESCR& characters, int16_t length) {
    // Here the reference is not to a descriptor, so none of its members may be read. The cast to
    // uint16_t gives back lengths above 32767, which arrive as negative numbers: -25536 means
    // 40000.
    return {reinterpret_cast<char*>(&characters), size_t(uint16_t(length))};
}

Target targetOfVariant(orxContext& context, ORX_VARIANT& variant) {
    if (variant.type == ORX_VT_NULL) throw orxError(Message::IllegalUseOfNull);
    if (variant.type != ORX_VT_STRING) {
        // Converts the caller's variable itself, so a number becomes a string and stays one after
        // the statement. The length to keep is that of the converted text.
        if (ORX_ERROR error = changeVariantType(context, variant, variant, ORX_VT_STRING))
            throw orxError(error);
    }
    return {variant.asString.Get(), textOf(variant.asString).size()};
}

void alignLeft(std::string_view text, Target target) {
    size_t copied = std::min(text.size(), target.size());
    // The test is needed because memmove must not get null pointers, even for 0 characters.
    if (copied) std::memmove(target.data(), text.data(), copied);
    // For ab in a target of 5 characters, this fills the last 3. A text that is too long leaves
    // nothing to fill.
    std::fill(target.begin() + copied, target.end(), ' ');
}

void alignRight(std::string_view text, Target target) {
    // A text that doesn't fit keeps its first characters, not its last: abcdef in 4 characters
    // gives abcd. This also keeps the subtraction below from wrapping around.
    if (text.size() >= target.size()) return alignLeft(text, target);
    size_t blanks = target.size() - text.size();
    if (!text.empty()) std::memmove(target.data() + blanks, text.data(), text.size());
    // Must follow the copy: when the value lies in the target, the blanks could overwrite
    // characters not yet moved. For ab in 5 characters, 3 blanks come before it.
    std::fill(target.begin(), target.begin() + blanks, ' ');
}

void replacePart(std::string_view text, int length, int16_t start, Target target) {
    checkStart(start);
    // An empty target always fails here, as start is at least 1.
    if (size_t(start) > target.size())
        throw illegalCall("the text ends before position " + std::to_string(start) +
                          ", and keeps its length");
    // The length is the one asked for, or the value's own in most forms without a length. So an
    // empty value is an error in those, but not when a positive length is given.
    if (length <= 0) throw illegalCall("there is nothing to put into the text");
    // The smallest of the wanted length, the value's size and the room from start to the end.
    // Putting wxyz with length 4 at position 5 of abcdef leaves room for 6 - 5 + 1 = 2, which
    // gives abcdwx.
    size_t copied = std::min({size_t(length), text.size(), target.size() - size_t(start) + 1});
    if (copied) std::memmove(target.data() + start - 1, text.data(), copied);
}

template <void align(std::string_view, Target)>
void alignString(orxContext&, const ORX_DESCR& text, ORX_DESCR& target) {
    align(textOf(text), targetOf(target));
}
template <void align(std::string_view, Target)>
void alignFixed(orxContext&, const ORX_DESCR& text, int16_t length, ORX_DESCR& target) {
    align(textOf(text), targetOfFixed(target, length));
}
template <void align(std::string_view, Target)>
void alignVariant(orxContext& context, const ORX_DESCR& text, ORX_VARIANT& target) {
    // The conversion of the target can fail, and then nothing has been aligned yet.
    align(textOf(text), targetOfVariant(context, target));
}

void mid(orxContext&, const ORX_DESCR& text, int16_t length, int16_t start, ORX_DESCR& target) {
    replacePart(textOf(text), length, start, targetOf(target));
}
void midToEnd(orxContext&, const ORX_DESCR& text, int16_t start, ORX_DESCR& target) {
    replacePart(textOf(text), text.length, start, targetOf(target));
}
void midFixed(orxContext&, const ORX_DESCR& text, int16_t length, int16_t start, int16_t size,
              ORX_DESCR& target) {
    // Here length is the number of characters to replace, and size is that of the whole target;
    // both are int16_t, so a mix-up would compile.
    replacePart(textOf(text), length, start, targetOfFixed(target, size));
}
void midToEndFixed(orxContext&, const ORX_DESCR& text, int16_t start, int16_t size, ORX_DESCR& target) {
    replacePart(textOf(text), text.length, start, targetOfFixed(target, size));
}
void midVariant(orxContext& context, const ORX_DESCR& text, int16_t length, int16_t start,
                ORX_VARIANT& target) {
    replacePart(textOf(text), length, start, targetOfVariant(context, target));
}
void midToEndVariant(orxContext& context, const ORX_DESCR& text, int16_t start, ORX_VARIANT& target) {
    replacePart(textOf(text), text.length, start, targetOfVariant(context, target));
}
// Here an empty value is no error.
void midBToEndVariant(orxContext& context, const ORX_DESCR& text, int16_t start, ORX_VARIANT& target) {
    // The largest int16_t stands in for the value's length, so the check for a positive length
    // passes. The value's own size still limits the copy, and an empty value changes no
    // characters. The start is checked as in the other forms.
    replacePart(textOf(text), 32767, start, targetOfVariant(context, target));
}

using Id = BuiltinId;

const BuiltinHandlers handlers{
    builtinHandler<Id::LSet, alignString<alignLeft>>,
    builtinHandler<Id::LSetFixed, alignFixed<alignLeft>>,
    builtinHandler<Id::LSetVariant, alignVariant<alignLeft>>,
    builtinHandler<Id::RSet, alignString<alignRight>>,
    builtinHandler<Id::RSetFixed, alignFixed<alignRight>>,
    builtinHandler<Id::RSetVariant, alignVariant<alignRight>>,
    builtinHandler<Id::MidAssign, mid>,
    builtinHandler<Id::MidAssignToEnd, midToEnd>,
    builtinHandler<Id::MidAssignFixed, midFixed>,
    builtinHandler<Id::MidAssignToEndFixed, midToEndFixed>,
    builtinHandler<Id::MidAssignVariant, midVariant>,
    builtinHandler<Id::MidAssignToEndVariant, midToEndVariant>,
    builtinHandler<Id::MidBAssign, mid>,
    builtinHandler<Id::MidBAssignToEnd, midToEnd>,
    builtinHandler<Id::MidBAssignFixed, midFixed>,
    builtinHandler<Id::MidBAssignToEndFixed, midToEndFixed>,
    builtinHandler<Id::MidBAssignVariant, midVariant>,
    builtinHandler<Id::MidBAssignToEndVariant, midBToEndVariant>,
};

}  // namespace
