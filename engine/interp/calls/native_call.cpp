#include "interp/calls/native_call.h"

#include <algorithm>

#include "core/codes/builtins.h"
#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/threads/rounding_guard.h"
#include "core/threads/thread.h"
#include "core/threads/thread_block.h"
#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "core/values/text_buffer.h"
#include "core/values/variant.h"
#include "interp/calls/automation_call.h"
#include "interp/calls/lent_texts.h"
#include "interp/calls/library_call.h"
#include "interp/interpreter.h"
#include "interp/ops/statement_lock.h"
#include "interp/ops/variants.h"
#include "platform/text.h"
#include "platform/threads.h"
#include "services/automation/object_values.h"

// ---- Finding the routine

// Null for a library's function, which has no prototype in the module.
static const ProcDescriptor* prototypeOf(orxInstance& instance, const Module& module,
                                         const NativeRef& reference) {
    auto kind = ReferenceKind(reference.flags & NativeRef::kindMask);
    switch (kind) {
        case ReferenceKind::RegisteredRoutine:
            return reference.index < module.memberBindings.size() ? module.memberBindings[reference.index]
                                                                  : nullptr;
        case ReferenceKind::VirtualMember:
        case ReferenceKind::DispatchMember: {
            uint16_t handle = module.ClassHandle(typeHandleOf(reference.interface));
            const HostClass* owner = classFromType(instance, makeType(TypeCode::Class, handle));
            if (!owner) return nullptr;
            return kind == ReferenceKind::VirtualMember
                       ? owner->FindMemberById(reference.index)
                       : owner->FindAutomationMember(reference.memberId, reference.invokeKind);
        }
        default: return nullptr;
    }
}

// Called in place of a routine without an adapter, so that the macro fails at the call.
static void callWithoutAdapter(ORX_CALL*) {
    throw orxError(Message::InternalError, "The host registered this routine without an adapter");
}

// The codes end with 0. The item's count of argument bytes isn't used, as it has only 8 bits.
static void readSlots(NativeCall& call, const uint8_t* item, uint32_t size) {
    constexpr uint32_t codesStart = 3;
    for (uint32_t i = codesStart; i < size && item[i]; i++) {
        call.slotCodes.push_back(item[i]);
        call.takesVariants |= SlotCode(item[i]) == SlotCode::VariantByValue;
        call.argumentBytes += uint16_t(slotWidth(item[i]));
        bool isForResult = SlotCode(item[i]) == SlotCode::ResultPlaceholder;
        if (isForResult && call.kind != ReferenceKind::DispatchMember) call.resultCell = call.argumentBytes;
    }
    if (uint8_t(call.argumentBytes) != item[2]) throw orxError(Message::BadModuleFormat);
}

NativeCall findNativeCall(orxInstance& instance, const Module& module, uint16_t reference,
                          const uint8_t* item, uint32_t itemSize) {
    if (reference >= module.callReferences.size()) throw orxError(Message::BadModuleFormat);
    const NativeRef& routine = module.callReferences[reference];
    const ProcDescriptor* prototype = prototypeOf(instance, module, routine);
    NativeCall call;
    call.prototype = prototype;
    call.kind = ReferenceKind(routine.flags & NativeRef::kindMask);
    call.resultType = routine.flags & NativeRef::objectResult
                          ? makeType(TypeCode::Class, module.ClassHandle(routine.type))
                          : routine.type;
    call.takesObject = routine.flags & NativeRef::hasInterface;
    if (routine.convention >= 0 && routine.convention < conventionCount) {
        call.convention = instance.conventions[size_t(routine.convention)];
    }
    switch (call.kind) {
        case ReferenceKind::RegisteredRoutine:
        case ReferenceKind::VirtualMember:
            if (!prototype) throw orxError(Message::ClassMemberNotRegistered);
            call.entry =
                prototype->entry ? prototype->entry : reinterpret_cast<ORX_ENTRY>(callWithoutAdapter);
            call.returnsError = prototype->flags & procedureReturnsError;
            break;
        case ReferenceKind::LibraryFunction:
            if (routine.index >= module.libraryFunctions.size()) throw orxError(Message::BadModuleFormat);
            call.entry = module.libraryFunctions[routine.index].entry;
            break;
        case ReferenceKind::DispatchMember:
            if (!prototype) throw orxError(Message::ClassMemberNotRegistered);
            break;
        default: throw orxError(Message::InternalError);
    }
    if (item) readSlots(call, item, itemSize);
    return call;
}

// ---- Calling it

// Stores the result in the cells below the arguments, or at the address in these.
static void storeResult(Interpreter& interpreter, const NativeCall& call, uint8_t* placeEnd,
                        const ORX_CALL& made) {
    uint8_t* cell = placeEnd - cellSize;
    switch (typeCodeOf(call.resultType)) {
        case TypeCode::Integer: writeAt<int16_t>(cell, made.asInteger); break;
        case TypeCode::Long: writeAt<int32_t>(cell, made.asLong); break;
        case TypeCode::Single: writeAt<float>(cell, made.asSingle); break;
        case TypeCode::Double:
        case TypeCode::Date:
        case TypeCode::Currency: writeAt<int64_t>(placeEnd - 2 * cellSize, made.asCurrency); break;
        case TypeCode::String: *readAddress<ORX_DESCR>(cell) = made.asString; break;
        case TypeCode::Variant: {
            auto* variant = readAddress<ORX_VARIANT>(cell);
            clearVariant(interpreter.thread, *variant);
            *variant = made.asVariant;
            interpreter.AddTemporary(Temporary::Variant, variant);
            break;
        }
        case TypeCode::Handle:
        case TypeCode::ObjectOutput:
        case TypeCode::Class:
            writeAddress(readAddress(cell), made.asObject);
            if (made.asObject) {
                interpreter.AddTemporary(Temporary::Object, made.asObject, typeHandleOf(call.resultType));
            }
            break;
        default: break;
    }
}

static void lendTexts(Interpreter& interpreter, LentTexts& texts, const NativeCall& call,
                      uint8_t* argumentEnd) {
    bool copies = interpreter.instance.HasFlag(ORX_INSTANCE_COPY_VARIANTS);
    for (uint8_t slotCode : call.slotCodes) {
        argumentEnd -= slotWidth(slotCode);
        if (SlotCode(slotCode) != SlotCode::VariantByValue) continue;
        auto argument = readAt<ORX_VARIANT>(argumentEnd);
        texts.Add(argument);
        if (!copies) continue;
        protectVariant(interpreter, argument);
        writeAt<ORX_VARIANT>(argumentEnd, argument);
    }
}

// Automation objects take only automation objects as arguments. Throws the error for others.
static void lendVariants(LentVariants& variants, orxContext& context, const NativeCall& call,
                         uint8_t* argumentEnd) {
    for (uint8_t slotCode : call.slotCodes) {
        argumentEnd -= slotWidth(slotCode);
        ORX_VARIANT argument{};
        if (SlotCode(slotCode) == SlotCode::VariantByValue) argument = readAt<ORX_VARIANT>(argumentEnd);
        if (SlotCode(slotCode) == SlotCode::VariantByReference) {
            argument.type = ORX_VT_VARIANT | ORX_VT_BYREF;
            argument.asReference = readAddress(argumentEnd);
        }
        if (!variants.Add(argument)) context.RaiseStoredError();
    }
}

// Whether the text is that of an argument, which belongs to the macro.
static bool isArgumentsText(const NativeCall& call, const uint8_t* argumentEnd, const void* text) {
    auto isTextOf = [text](const ORX_VARIANT& variant) {
        return variant.type == ORX_VT_STRING && variant.asString == text;
    };
    return std::ranges::any_of(call.slotCodes, [&](uint8_t slotCode) {
        argumentEnd -= slotWidth(slotCode);
        const void* address = readAddress(argumentEnd);
        switch (SlotCode(slotCode)) {
            case SlotCode::VariantByValue: return isTextOf(readAt<ORX_VARIANT>(argumentEnd));
            case SlotCode::VariantByReference:
                return address && isTextOf(*static_cast<const ORX_VARIANT*>(address));
            case SlotCode::StringByValue: return address == text;
            case SlotCode::StringByReference:
                return address && static_cast<const ORX_DESCR*>(address)->data == text;
            default: return false;
        }
    });
}

static bool isVariant(orxInstance& instance, const ORX_VARIANT& value) {
    if (value.type != ORX_VT_OBJECT || !value.asObject) return value.type < ORX_VT_VARIANT;
    return classFromType(instance, makeType(TypeCode::Class, value.classHandle));
}

// An object in a Variant that an automation object has returned gets the class `object`.
static void nameClass(orxContext& context, const NativeCall& call, ORX_VARIANT& value) {
    bool isObject = typeCodeOf(call.resultType) == TypeCode::Variant && value.type == ORX_VT_OBJECT;
    if (isObject && isObjectOnlyConvention(call.convention))
        value.classHandle = context.Instance()->objectClass;
}

// The macro owns the result, so a text that is also an argument is copied.
static void ownResult(orxContext& context, const NativeCall& call, const uint8_t* argumentEnd,
                      ORX_CALL& made) {
    TypeCode type = typeCodeOf(call.resultType);
    if (type == TypeCode::String) {
        if (!made.asString.data) made.asString.length = 0;
        if (made.asString.length > TextBuffer::longestText) {
            freeStringDescr(made.asString);
            throw orxError(Message::OutOfStringSpace);
        }
        if (made.asString.data && isArgumentsText(call, argumentEnd, made.asString.data))
            made.asString = newStringDescr(context, textOf(made.asString));
    } else if (type == TypeCode::Variant) {
        nameClass(context, call, made.asVariant);
        if (!isVariant(*context.Instance(), made.asVariant))
            throw orxError(Message::InternalError,
                           "The host returned a Variant whose type or class doesn't exist");
        bool hasText = made.asVariant.type == ORX_VT_STRING && made.asVariant.asString;
        if (hasText && isArgumentsText(call, argumentEnd, made.asVariant.asString))
            made.asVariant.asString = dupString(made.asVariant.asString);
    }
}

// Some hosts' libraries throw pointers. These are reported to the host, and the result is 0.
static void callEntry(Interpreter& interpreter, const NativeCall& call, ORX_CALL& made) {
    try {
        if (call.kind == ReferenceKind::LibraryFunction)
            callLibrary(interpreter.thread, call, made);
        else if (call.kind == ReferenceKind::DispatchMember)
            oleInvokeMember(interpreter.thread, call, made);
        else
            reinterpret_cast<ORX_ADAPTER>(call.entry)(&made);
    } catch (const OrxObjectError& failure) {
        made.asVariant = {};
        interpreter.thread.SetErrorInfo(
            {.code = failure.number, .text = platform::engineTextOf(failure.text)});
    } catch (void* thrown) {
        made.asVariant = {};
        const auto& listeners = interpreter.instance.callbacks.byKind[ORX_CALLBACK_NATIVE_EXCEPTION];
        if (!listeners.empty()) {
            reinterpret_cast<ORX_EXCEPTION_CALLBACK>(listeners.front())(&interpreter.thread, thrown);
        }
    }
}

static void callWithLentVariables(Interpreter& interpreter, const NativeCall& call, uint8_t* stackTop,
                                  ORX_CALL& made) {
    LentTexts texts(interpreter.thread);
    if (call.takesVariants) lendTexts(interpreter, texts, call, stackTop);
    LentVariants variants(interpreter.thread);
    if (isObjectOnlyConvention(call.convention)) lendVariants(variants, interpreter.thread, call, stackTop);
    interpreter.CallHost([&] { callEntry(interpreter, call, made); });
}

// The place above the stack for a result of any type, which may need an alignment of 8.
static uint8_t* alignedBehind(uint8_t* stackTop) {
    constexpr uintptr_t alignment = 8;
    return stackTop + (-reinterpret_cast<uintptr_t>(stackTop) & (alignment - 1));
}

// The result is an error number, 0 for success.
static bool takeError(orxContext& context, const ORX_CALL& made) {
    if (!made.asLong) return false;
    if (!context.HasError()) context.SetError(made.asInteger ? made.asInteger : Message::ObjectError);
    return true;
}

// For a routine that writes its result to the address in an argument.
static void takeResultFromArgument(orxContext& context, const uint8_t* result, const NativeCall& call,
                                   ORX_CALL& made) {
    bool hasFailed = takeError(context, made);
    made.asVariant = hasFailed ? ORX_VARIANT{} : readAt<ORX_VARIANT>(result);
    if (hasFailed) return;
    nameClass(context, call, made.asVariant);
    if (isObjectType(call.resultType)) made.asObject = readAddress(result);
}

// Locks the variables that are passed by reference during a call, in place of those that the statement has
// locked. `selectors` are the operands of the call's MAKE_LOCKLIST, or null.
class CallLocks {
public:
    CallLocks(const Interpreter& interpreter, const uint8_t* selectors)
        : set(ThreadBlock::Current().lockSet) {
        if (!set.IsEmpty()) Use();
        for (uint8_t selector : lockSelectors(selectors)) {
            ReentrantLock* lock = selectedLock(interpreter, selector);
            if (!lock) continue;
            Use();
            set.Add(lock);
        }
        if (isUsed) set.AcquireAll();
    }
    ~CallLocks() {
        if (isUsed) set.Restore();
    }
    CallLocks(const CallLocks&) = delete;
    CallLocks& operator=(const CallLocks&) = delete;

private:
    void Use() {
        if (!isUsed) set.Save();
        isUsed = true;
    }

    LockSet& set;
    bool isUsed = false;
};

const Instruction* callNative(Interpreter& interpreter, const NativeCall& call, uint8_t* stackTop,
                              const Instruction* instruction) {
    if (call.takesObject && !readAt<uint32_t>(stackTop - cellSize)) throw orxError(Message::ObjectIsNothing);
    if (platform::isStackShort())
        throw orxError(Message::OutOfStackSpace);  // by routines that call macros back
    interpreter.activation->next = instruction;
    uint8_t* result = alignedBehind(stackTop);
    if (call.resultCell) {
        writeAt<ORX_VARIANT>(result, {});
        writeAddress(stackTop - call.resultCell, result);
    }
    ORX_CALL made{stackTop, {}};
    {
        CallLocks locks(interpreter, call.lockSelectors);
        if (call.takesVariants || isObjectOnlyConvention(call.convention))
            callWithLentVariables(interpreter, call, stackTop, made);
        else
            interpreter.CallHost([&] { callEntry(interpreter, call, made); });
    }
    bool suspends = interpreter.thread.suspendState & orxThread::Suspended;
    if (!suspends && call.resultCell)
        takeResultFromArgument(interpreter.thread, result, call, made);
    else if (!suspends && call.returnsError)
        takeError(interpreter.thread, made);
    else if (!suspends)
        ownResult(interpreter.thread, call, stackTop, made);
    if (!suspends) storeResult(interpreter, call, stackTop - call.argumentBytes, made);
    return interpreter.EndRoutine(instruction);
}

const Instruction* callLockedBuiltin(Interpreter& interpreter, uint8_t* stackTop,
                                     const Instruction* instruction) {
    interpreter.activation->next = instruction;
    {
        CallLocks locks(interpreter, interpreter.activation->code->pcode + instruction->c);
        builtinEntries[size_t(instruction->a)].call(interpreter.thread, stackTop);
    }
    bool hasEnded = !interpreter.thread.HasError() && !interpreter.thread.suspendState;
    return hasEnded ? instruction + 1 : interpreter.EndRoutine(instruction);
}
