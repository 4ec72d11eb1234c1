#include "interp/ops/strings.h"

#include <algorithm>
#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/heap_object.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"

ORX_DESCR* orxEmptyText() {
    static orxHeapHolder holder("orxEmptyText");
    static auto* descriptor = [] {
        auto* made = static_cast<ORX_DESCR*>(holder.Heap().Alloc(2 * sizeof(ORX_DESCR)));
        made->data = reinterpret_cast<char*>(made + 1);
        return made;
    }();
    return descriptor;
}

void orxTakeText(ORX_DESCR& text) {
    if (text.flags == orxDescriptorFlag::engineString) return;
    ORX_BSTR string = orxMakeString(orxTextOf(text));
    if (!string && text.length) throw orxError(Message::OutOfMemory);
    orxFreeStringDescr(text);
    text = {orxDescriptorFlag::engineString, 0, string};
}

void orxRestoreText(orxContext& context, ORX_DESCR& text) {
    if (text.flags != orxDescriptorFlag::engineString) return;
    char* string = text.data;
    text = {};
    text = NewStringDescr(context, orxTextOf(string));
    OrxFreeString(string);
}

// The old text goes when the other String gets a new one.
void orxMoveText(orxContext& context, ORX_DESCR& to, ORX_DESCR& from) {
    if (to.flags || from.flags)
        SetStringDescrCtx(context, to, orxTextOf(from));
    else
        std::swap(to, from);
}

void orxStoreFixed(char* to, size_t length, std::string_view text) {
    size_t copied = text.copy(to, length);
    std::memset(to + copied, ' ', length - copied);
}

// ---- Texts of any length

static void join(orxStack& stack) {
    const ORX_DESCR* right = stack.PopAddress<ORX_DESCR>();
    const ORX_DESCR* left = stack.PopAddress<ORX_DESCR>();
    ConcatDescr(stack.interpreter.thread, stack.Descriptor(), orxTextOf(*left), orxTextOf(*right));
}

static void release(orxStack& stack) {
    orxFreeStringDescr(*stack.TopAddress<ORX_DESCR>());
}

static void store(orxStack& stack) {
    ORX_DESCR* to = stack.PopAddress<ORX_DESCR>();
    const ORX_DESCR* from = stack.PopAddress<ORX_DESCR>();
    if (from && from != to) SetStringDescrCtx(stack.interpreter.thread, *to, orxTextOf(*from));
}

static void copyToFrame(orxStack& stack) {
    const ORX_DESCR* from = stack.PopAddress<ORX_DESCR>();
    SetStringDescrCtx(stack.interpreter.thread, stack.Descriptor(), orxTextOf(*from));
}

static void pushCharacters(orxStack& stack) {
    const char* text = stack.PopAddress<ORX_DESCR>()->data;
    if (!text && stack.interpreter.instance.HasFlag(ORX_INSTANCE_EMPTY_TEXT)) text = orxEmptyText()->data;
    stack.PushAddress(text);
}

// ---- Texts of fixed length

static void storeFixed(orxStack& stack) {
    char* to = stack.PopAddress<char>();
    orxStoreFixed(to, stack.Word(), orxTextOf(*stack.PopAddress<ORX_DESCR>()));
}

static void copyFixed(orxStack& stack) {
    const char* text = stack.PopAddress<char>();
    SetStringDescrCtx(stack.interpreter.thread, stack.Descriptor(2), {text, stack.Word()});
}

static const orxRoutines family{
    {orxOpcode::STRCAT, 2, 0, join, nullptr, orxResultPlace::Descriptor},
    {orxOpcode::FREE_DESCR, 0, 0, release},
    {orxOpcode::STORE_DESCR, 2, 0, store},
    {orxOpcode::GENREF_DESCR, 1, 0, copyToFrame, nullptr, orxResultPlace::Descriptor},
    {orxOpcode::DEREF_DESCR, 1, 1, pushCharacters},
    {orxOpcode::STORE_FIXED, 2, 0, storeFixed},
    {orxOpcode::GET_FIXED, 1, 0, copyFixed, nullptr, orxResultPlace::Descriptor, 2},
};
