/*
 * Executes the String instructions and has the helpers with which other code changes the form or
 * the owner of a text. A descriptor normally refers to an ordinary text; takeText replaces it by
 * an engine string and marks this in the flags, and restoreText reverses it. Instructions that
 * make a text put it into a descriptor in the procedure's frame, chosen by an operand.
 */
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

ORX_DESCR* emptyText() {
    static HeapHolder holder("empty text");
    static auto* descriptor = [] {
        // The second half only serves as the place that data points to, so that the address isn't
        // null although there is no text.
        auto* made = static_cast<ORX_DESCR*>(holder.Heap().Alloc(2 * sizeof(ORX_DESCR)));
        made->data = reinterpret_cast<char*>(made + 1);
        return made;
    }();
    return descriptor;
}

void takeText(ORX_DESCR& text) {
    // A second call does nothing, so the engine string isn't wrapped or copied again.
    if (text.flags == descriptorFlag::engineString) return;
    // The copy is made before the old text is freed, as textOf only refers to its characters. The
    // length in the descriptor becomes 0, since restoreText takes it from the engine string.
    ORX_BSTR string = requiredString(textOf(text));
    freeStringDescr(text);
    text = {descriptorFlag::engineString, 0, string};
}

void restoreText(orxContext& context, ORX_DESCR& text) {
    if (text.flags != descriptorFlag::engineString) return;
    char* string = text.data;
    // The descriptor is a valid empty String while the new text is made. The engine string is
    // freed last, as it is the source of the copy.
    text = {};
    text = newStringDescr(context, textOf(string));
    OrxFreeString(string);
}

// The descriptor stands before the characters.
const ORX_DESCR* keepText(Interpreter& interpreter, const ORX_DESCR& text) {
    ORX_BSTR block = OrxAllocStringLen(nullptr, uint16_t(sizeof(ORX_DESCR) + text.length));
    if (!block) throw orxError(Message::OutOfMemory);
    // From here on the temporary owns the block, and thereby the descriptor and the characters
    // together.
    interpreter.AddTemporary(Temporary::String, block);
    char* characters = block + sizeof(ORX_DESCR);
    textOf(text).copy(characters, text.length);
    auto* copy = reinterpret_cast<ORX_DESCR*>(block);
    *copy = {0, text.length, characters};
    return copy;
}

// The old text is released with the other String.
void moveText(orxContext& context, ORX_DESCR& to, ORX_DESCR& from) {
    // Without flags only the descriptors are exchanged and no characters are copied.
    if (to.flags || from.flags)
        setStringDescrCtx(context, to, textOf(from));
    else
        std::swap(to, from);
}

// With a length of 5, "AB" gets three blanks, and "ABCDEFG" is cut to "ABCDE" without any.
void storeFixed(char* to, size_t length, std::string_view text) {
    size_t copied = text.copy(to, length);
    std::memset(to + copied, ' ', length - copied);
}

// ---- Texts of any length

static void join(Stack& stack) {
    const ORX_DESCR* right = stack.PopAddress<ORX_DESCR>();
    const ORX_DESCR* left = stack.PopAddress<ORX_DESCR>();
    concatDescr(stack.interpreter.thread, stack.Descriptor(), textOf(*left), textOf(*right));
}

// The address stays on the stack for the next instruction, hence 0 pops in the table.
static void release(Stack& stack) {
    freeStringDescr(*stack.TopAddress<ORX_DESCR>());
}

static void store(Stack& stack) {
    ORX_DESCR* to = stack.PopAddress<ORX_DESCR>();
    const ORX_DESCR* from = stack.PopAddress<ORX_DESCR>();
    // A null source leaves the target as it is. Assigning a String to itself needs no work.
    if (from && from != to) setStringDescrCtx(stack.interpreter.thread, *to, textOf(*from));
}

static void copyToFrame(Stack& stack) {
    const ORX_DESCR* from = stack.PopAddress<ORX_DESCR>();
    setStringDescrCtx(stack.interpreter.thread, stack.Descriptor(), textOf(*from));
}

static void pushCharacters(Stack& stack) {
    const char* text = stack.PopAddress<ORX_DESCR>()->data;
    // Only instances with this flag get an address for a String without characters; for others
    // null is pushed.
    if (!text && stack.interpreter.instance.HasFlag(ORX_INSTANCE_EMPTY_TEXT)) text = emptyText()->data;
    stack.PushAddress(text);
}

// ---- Texts of fixed length

static void storeFixedString(Stack& stack) {
    char* to = stack.PopAddress<char>();
    storeFixed(to, stack.Word(), textOf(*stack.PopAddress<ORX_DESCR>()));
}

static void copyFixed(Stack& stack) {
    const char* text = stack.PopAddress<char>();
    // The first operand is the length, so the descriptor's offset stands at 2. The table repeats
    // this 2 as the result's operand.
    setStringDescrCtx(stack.interpreter.thread, stack.Descriptor(2), {text, stack.Word()});
}

// The functions with ResultPlace::Descriptor only fill the descriptor, and don't push its address
// themselves.
static const Routines family{
    {Opcode::STRCAT, 2, 0, join, nullptr, ResultPlace::Descriptor},
    {Opcode::FREE_DESCR, 0, 0, release},
    {Opcode::STORE_DESCR, 2, 0, store},
    {Opcode::GENREF_DESCR, 1, 0, copyToFrame, nullptr, ResultPlace::Descriptor},
    {Opcode::DEREF_DESCR, 1, 1, pushCharacters},
    {Opcode::STORE_FIXED, 2, 0, storeFixedString},
    {Opcode::GET_FIXED, 1, 0, copyFixed, nullptr, ResultPlace::Descriptor, 2},
};
