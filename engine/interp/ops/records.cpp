/*
 * Executes the instructions that copy records, write a value back to its variable or array
 * element, and make a Variant that refers to a String. Addresses and values come from the working
 * stack, while record numbers, offsets and kinds come from the operands in the p-code. The module
 * of the running procedure translates these numbers into sizes, member offsets and types.
 */
#include <cstring>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "core/values/typed_data.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"
#include "interp/ops/routines.h"
#include "interp/ops/strings.h"
#include "interp/ops/variants.h"

// Records, and writing back of values that were passed by reference.

static const Module& moduleOf(const Stack& stack) {
    return stack.interpreter.activation->code->module;
}

// The target's address is on top of the source's. The bytes are copied as they are, so a
// descriptor in the record would be doubled together with its pointer; COPY_RECSTR goes by the
// record's type instead. With memmove both records may overlap.
static void copyBytes(Stack& stack) {
    void* to = stack.PopAddress();
    const void* from = stack.PopAddress();
    std::memmove(to, from, moduleOf(stack).RecordOffset(stack.Word()));
}

static void copyValues(Stack& stack) {
    void* to = stack.PopAddress();
    const void* from = stack.PopAddress();
    DataTypes types = typesOf(moduleOf(stack));
    const ModuleRecord& type = types.Record(makeType(TypeCode::Record, stack.Word()));
    ORX_ERROR error = copyRecord(stack.interpreter.thread, types, type, to, from);
    if (error) throw orxError(error);
}

// The type of value that COPYBK writes back.
enum class CopiedValue : uint8_t { Variant, FixedString, String, Word, Cell, TwoCells, TextOfVariant };

// Must take as many cells from the stack as writeCopied does for the same kind, or later
// instructions would find the stack shifted. A Word also fills a whole cell, and TextOfVariant has
// nothing on the stack.
static void popCopied(Stack& stack, CopiedValue kind) {
    switch (kind) {
        case CopiedValue::Variant: stack.Pop<ORX_VARIANT>(); break;
        case CopiedValue::TwoCells: stack.Pop<uint64_t>(); break;
        case CopiedValue::TextOfVariant: break;
        default: stack.Pop<uint32_t>(); break;
    }
}

static void writeCopied(Stack& stack, CopiedValue kind, uint8_t* to, uint16_t fixedLength) {
    orxContext& context = stack.interpreter.thread;
    auto& text = *reinterpret_cast<ORX_DESCR*>(to);
    switch (kind) {
        case CopiedValue::Variant: {
            auto& variable = *reinterpret_cast<ORX_VARIANT*>(to);
            // The working stack may have the former object of the variable.
            if (variable.type == ORX_VT_OBJECT && variable.asObject)
                protectObject(stack.interpreter, variable.asObject, variable.classHandle);
            assignVariant(stack.interpreter, variable, stack.Pop<ORX_VARIANT>());
            break;
        }
        case CopiedValue::FixedString: {
            // The temporary text may still be an engine string after the call, so it is turned
            // back before its characters are read.
            auto& from = *stack.PopAddress<ORX_DESCR>();
            restoreText(context, from);
            storeFixed(reinterpret_cast<char*>(to), fixedLength, textOf(from));
            break;
        }
        case CopiedValue::String: {
            auto& from = *stack.PopAddress<ORX_DESCR>();
            // If the call got the variable's own descriptor, the text is already in place.
            if (&from != &text) setStringDescrCtx(context, text, textOf(from));
            break;
        }
        case CopiedValue::Word: writeAt<uint16_t>(to, stack.Pop<uint16_t>()); break;
        case CopiedValue::Cell: writeAt<uint32_t>(to, stack.Pop<uint32_t>()); break;
        case CopiedValue::TwoCells: writeAt<uint64_t>(to, stack.Pop<uint64_t>()); break;
        // Here the target itself holds the engine string, and is turned back in place.
        case CopiedValue::TextOfVariant: restoreText(context, text); break;
    }
}

// Finds the element again by its subscripts. The value is dropped if the element doesn't exist any more.
static void copyBack(Stack& stack) {
    CopiedValue kind{stack.Byte(1)};
    // From the top, the stack has the start address, an index and a member for each level, and
    // then the value.
    uint8_t* to = stack.PopAddress<uint8_t>() + stack.Word(2);
    bool exists = true;
    for (int level = 0; level < stack.Byte(0); level++) {
        uint16_t index = stack.Pop<uint16_t>();
        uint16_t member = stack.Pop<uint16_t>();
        // The subscripts of deeper levels are still popped, as the value lies below them.
        if (!exists) continue;
        const auto& array = *reinterpret_cast<ORX_DESCR*>(to);
        ORX_ARRAY_BLOCK* block = arrayBlock(array);
        exists = block && index < array.length;
        // With index 3, elements of 20 bytes and a member at 8, the address is 68 bytes behind the
        // first element. At a further level a descriptor of an inner array is expected there.
        if (exists)
            to =
                block->Elements() + size_t{index} * block->elementSize + moduleOf(stack).RecordOffset(member);
    }
    if (exists)
        writeCopied(stack, kind, to, stack.Word(4));
    else
        popCopied(stack, kind);
}

// The call turns the String into an engine string (LentTexts), not this instruction, so that the macro can
// read it until then.
static void referToString(Stack& stack) {
    ORX_VARIANT reference{};
    reference.type = ORX_VT_STRING | ORX_VT_BYREF;
    // Refers to the descriptor's data field, so that an engine string put there later is found
    // through the same reference.
    reference.asReference = &stack.PopAddress<ORX_DESCR>()->data;
    stack.Push<ORX_VARIANT>(reference);
}

static const Routines family{
    {Opcode::COPY_REC, 2, 0, copyBytes},
    {Opcode::COPY_RECSTR, 2, 0, copyValues},
    {Opcode::COPYBK, 1, 0, copyBack},
    {Opcode::CVT_BYREF_V, 1, 4, referToString},
};
