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

// Records, and values that a call changed and that go back to where they came from.

static const orxModule& moduleOf(const orxStack& stack) {
    return stack.interpreter.activation->code->module;
}

static void copyBytes(orxStack& stack) {
    void* to = stack.PopAddress();
    const void* from = stack.PopAddress();
    std::memmove(to, from, moduleOf(stack).RecordOffset(stack.Word()));
}

static void copyValues(orxStack& stack) {
    void* to = stack.PopAddress();
    const void* from = stack.PopAddress();
    orxDataTypes types = orxTypesOf(moduleOf(stack));
    const orxModuleRecord& type = types.Record(orxMakeType(orxTypeCode::Record, stack.Word()));
    ORX_ERROR error = orxCopyRecord(stack.interpreter.thread, types, type, to, from);
    if (error) throw orxError(error);
}

// What COPYBK writes.
enum class CopiedValue : uint8_t { Variant, FixedString, String, Word, Cell, TwoCells, TextOfVariant };

static void popCopied(orxStack& stack, CopiedValue kind) {
    switch (kind) {
        case CopiedValue::Variant: stack.Pop<ORX_VARIANT>(); break;
        case CopiedValue::TwoCells: stack.Pop<uint64_t>(); break;
        case CopiedValue::TextOfVariant: break;
        default: stack.Pop<uint32_t>(); break;
    }
}

static void writeCopied(orxStack& stack, CopiedValue kind, uint8_t* to, uint16_t fixedLength) {
    orxContext& context = stack.interpreter.thread;
    auto& text = *reinterpret_cast<ORX_DESCR*>(to);
    switch (kind) {
        case CopiedValue::Variant:
            orxAssignVariant(stack.interpreter, *reinterpret_cast<ORX_VARIANT*>(to),
                             stack.Pop<ORX_VARIANT>());
            break;
        case CopiedValue::FixedString: {
            auto& from = *stack.PopAddress<ORX_DESCR>();
            orxRestoreText(context, from);
            orxStoreFixed(reinterpret_cast<char*>(to), fixedLength, orxTextOf(from));
            break;
        }
        case CopiedValue::String: {
            auto& from = *stack.PopAddress<ORX_DESCR>();
            if (&from != &text) SetStringDescrCtx(context, text, orxTextOf(from));
            break;
        }
        case CopiedValue::Word: orxWrite<uint16_t>(to, stack.Pop<uint16_t>()); break;
        case CopiedValue::Cell: orxWrite<uint32_t>(to, stack.Pop<uint32_t>()); break;
        case CopiedValue::TwoCells: orxWrite<uint64_t>(to, stack.Pop<uint64_t>()); break;
        case CopiedValue::TextOfVariant: orxRestoreText(context, text); break;
    }
}

// Finds the place again through the elements' numbers. When one is gone, so is the value.
static void copyBack(orxStack& stack) {
    CopiedValue kind{stack.Byte(1)};
    uint8_t* to = stack.PopAddress<uint8_t>() + stack.Word(2);
    bool exists = true;
    for (int level = 0; level < stack.Byte(0); level++) {
        uint16_t index = stack.Pop<uint16_t>();
        uint16_t member = stack.Pop<uint16_t>();
        if (!exists) continue;
        const auto& array = *reinterpret_cast<ORX_DESCR*>(to);
        ORX_ARRAY_BLOCK* block = orxArrayBlock(array);
        exists = block && index < array.length;
        if (exists)
            to =
                block->Elements() + size_t{index} * block->elementSize + moduleOf(stack).RecordOffset(member);
    }
    if (exists)
        writeCopied(stack, kind, to, stack.Word(4));
    else
        popCopied(stack, kind);
}

// The call that gets the Variant lends the variable's text (orxLentTexts), so the macro can read it until
// then.
static void referToString(orxStack& stack) {
    ORX_VARIANT reference{};
    reference.type = ORX_VT_STRING | ORX_VT_BYREF;
    reference.asReference = &stack.PopAddress<ORX_DESCR>()->data;
    stack.Push<ORX_VARIANT>(reference);
}

static const orxRoutines family{
    {orxOpcode::COPY_REC, 2, 0, copyBytes},
    {orxOpcode::COPY_RECSTR, 2, 0, copyValues},
    {orxOpcode::COPYBK, 1, 0, copyBack},
    {orxOpcode::CVT_BYREF_V, 1, 4, referToString},
};
