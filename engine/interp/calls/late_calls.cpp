#include <vector>

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "core/values/descriptor.h"
#include "interp/calls/late_access.h"
#include "interp/calls/lent_texts.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"
#include "platform/threads.h"

// Late binding: reads, assigns and calls members, and writes back values that were passed by reference.

namespace {

// The origin of a member's value that is passed by reference. It is stored in a descriptor of the frame,
// followed by the member's arguments.
struct Binding {
    ORX_VARIANT owner;
    ORX_DESCR members;  // the text of the chain
    uint16_t position;  // of the owner's member in the chain
    uint16_t argumentCount;

    ORX_VARIANT* Arguments() { return reinterpret_cast<ORX_VARIANT*>(this + 1); }
};

// The operands of an access on the stack.
struct Operands {
    Operands(Stack& stack, int firstOperand, bool assigns) : arguments(stack.Word(firstOperand + 2)) {
        for (ORX_VARIANT& argument : arguments) argument = stack.Pop<ORX_VARIANT>();
        members = stack.PopAddress<ORX_DESCR>();
        object.type = ORX_VT_OBJECT;
        object.classHandle = stack.interpreter.activation->code->module.ClassHandle(stack.Word(firstOperand));
        object.asObject = stack.PopAddress();
        if (!object.asObject) throw orxError(Message::ObjectIsNothing);
        if (assigns) value = stack.Pop<ORX_VARIANT>();
    }

    std::vector<ORX_VARIANT> arguments;
    const ORX_DESCR* members;
    ORX_VARIANT object{};
    ORX_VARIANT value{};
};

}  // namespace

static void lendTexts(LentTexts& texts, const std::vector<ORX_VARIANT>& arguments) {
    for (const ORX_VARIANT& argument : arguments) texts.Add(argument);
}

static void keepForStatement(Interpreter& interpreter, const ORX_VARIANT& value) {
    if (value.type == ORX_VT_OBJECT && value.asObject)
        interpreter.AddTemporary(Temporary::Object, value.asObject, value.classHandle);
    else if (value.type == ORX_VT_STRING && value.asString)
        interpreter.AddTemporary(Temporary::String, value.asString);
}

static void keepBinding(Stack& stack, const Operands& operands, LateAccess& access) {
    ORX_VARIANT owner = access.TakeOwner();
    keepForStatement(stack.interpreter, owner);
    size_t size = sizeof(Binding) + operands.arguments.size() * sizeof(ORX_VARIANT);
    auto* binding = static_cast<Binding*>(stack.interpreter.thread.Heap().Alloc(size));
    if (!binding) throw orxError(Message::OutOfMemory);
    *binding = {owner, *operands.members, uint16_t(access.ownersPosition),
                uint16_t(operands.arguments.size())};
    std::copy(operands.arguments.begin(), operands.arguments.end(), binding->Arguments());
    stack.Descriptor() = {0, uint16_t(size), reinterpret_cast<char*>(binding)};
}

template <AccessMode mode>
static const Instruction* access(Stack& stack) {
    constexpr bool assigns = mode == AccessMode::Let || mode == AccessMode::Set;
    constexpr bool keepsBinding = mode == AccessMode::GetMember;
    Interpreter& interpreter = stack.interpreter;
    if (platform::isStackShort()) throw orxError(Message::OutOfStackSpace);
    if (keepsBinding) freeStringDescr(stack.Descriptor());

    Operands operands(stack, keepsBinding ? 2 : 0, assigns);
    MemberChain chain(textOf(*operands.members), operands.arguments.size());
    LateAccess access(interpreter.thread, chain, operands.arguments, mode);
    LateAccess::Outcome outcome = interpreter.CallOut([&] {
        LentTexts texts(interpreter.thread);
        lendTexts(texts, operands.arguments);
        return access.Run(operands.object, operands.value);
    });
    // After a suspension the same operands are needed again.
    bool hasValue = outcome == LateAccess::Outcome::Done || outcome == LateAccess::Outcome::Borrowed;
    if (hasValue && !assigns && mode != AccessMode::Call) {
        if (outcome == LateAccess::Outcome::Done) {
            keepForStatement(interpreter, operands.value);
            if (keepsBinding) keepBinding(stack, operands, access);
        }
        stack.Push<ORX_VARIANT>(operands.value);
    }
    return interpreter.EndRoutine(stack.instruction);
}

// Objects aren't written back, as the procedure got the member's object itself.
static const Instruction* writeBack(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    ORX_VARIANT value = stack.Pop<ORX_VARIANT>();
    auto* binding = reinterpret_cast<Binding*>(stack.Descriptor().data.Get());
    if (!binding || value.type == ORX_VT_OBJECT) return stack.instruction + 1;
    std::vector<ORX_VARIANT> arguments(binding->Arguments(), binding->Arguments() + binding->argumentCount);
    MemberChain chain(textOf(binding->members), arguments.size());
    LateAccess access(interpreter.thread, chain, arguments, AccessMode::Let);
    interpreter.CallOut([&] {
        LentTexts texts(interpreter.thread);
        lendTexts(texts, arguments);
        access.WriteBack(binding->owner, binding->position, value);
    });
    return interpreter.EndRoutine(stack.instruction);
}

static constexpr Routine routine(Opcode opcode, uint8_t pops, uint8_t pushes,
                                 const Instruction* (*control)(Stack& stack)) {
    return {opcode, pops, pushes, nullptr, control};
}

// The arguments, four cells each, are not counted here.
static const Routines family{
    routine(Opcode::DYNBIND_GET, 2, 4, access<AccessMode::Get>),
    routine(Opcode::DYNBIND_GETREF, 2, 4, access<AccessMode::GetObject>),
    routine(Opcode::DYNBIND_GETNODEFMEM, 2, 4, access<AccessMode::GetMember>),
    routine(Opcode::DYNBIND_LET, 6, 0, access<AccessMode::Let>),
    routine(Opcode::DYNBIND_SET, 6, 0, access<AccessMode::Set>),
    routine(Opcode::DYNBIND_CALL, 2, 0, access<AccessMode::Call>),
    routine(Opcode::DYNBIND_COPYBACK, 4, 0, writeBack),
};
