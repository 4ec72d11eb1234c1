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
#include "core/values/descriptor.h"
#include "core/values/string.h"
#include "core/values/text_buffer.h"
#include "core/values/variant.h"
#include "interp/calls/automation_call.h"
#include "interp/calls/call_locks.h"
#include "interp/calls/lent_texts.h"
#include "interp/calls/library_call.h"
#include "interp/interpreter.h"
#include "interp/ops/variants.h"
#include "platform/threads.h"
#include "services/automation/object_values.h"

// ---- Finding the routine

// Null for a library's function, whose declaration the module doesn't keep.
static const orxProcDescriptor* prototypeOf(orxInstance& instance, const orxModule& module,
                                            const orxNativeRef& reference) {
    auto kind = orxReferenceKind(reference.flags & orxNativeRef::kindMask);
    switch (kind) {
        case orxReferenceKind::RegisteredRoutine:
            return reference.index < module.memberBindings.size() ? module.memberBindings[reference.index]
                                                                  : nullptr;
        case orxReferenceKind::VirtualMember:
        case orxReferenceKind::DispatchMember: {
            uint16_t handle = module.ClassHandle(orxTypeHandleOf(reference.interface));
            const orxClass* owner = ClassFromType(instance, orxMakeType(orxTypeCode::Class, handle));
            if (!owner) return nullptr;
            return kind == orxReferenceKind::VirtualMember
                       ? owner->FindMemberById(reference.index)
                       : owner->FindAutomationMember(reference.memberId, reference.invokeKind);
        }
        default: return nullptr;
    }
}

// Stands in for a routine that can't be called, so that macros fail where they call it.
static void callWithoutAdapter(ORX_CALL*) {
    throw orxError(Message::InternalError, "The host registered this routine without an adapter");
}

// A 0 ends the codes. The item also counts the bytes of the arguments, but in 8 bits only.
static void readSlots(orxNativeCall& call, const uint8_t* item, uint32_t size) {
    constexpr uint32_t codesStart = 3;
    for (uint32_t i = codesStart; i < size && item[i]; i++) {
        call.slotCodes.push_back(item[i]);
        call.takesVariants |= orxSlotCode(item[i]) == orxSlotCode::VariantByValue;
        call.argumentBytes += uint16_t(orxSlotWidth(item[i]));
        bool isForResult = orxSlotCode(item[i]) == orxSlotCode::ResultPlaceholder;
        if (isForResult && call.kind != orxReferenceKind::DispatchMember)
            call.resultCell = call.argumentBytes;
    }
    if (uint8_t(call.argumentBytes) != item[2]) throw orxError(Message::BadModuleFormat);
}

orxNativeCall orxFindNativeCall(orxInstance& instance, const orxModule& module, uint16_t reference,
                                const uint8_t* item, uint32_t itemSize) {
    if (reference >= module.callReferences.size()) throw orxError(Message::BadModuleFormat);
    const orxNativeRef& routine = module.callReferences[reference];
    const orxProcDescriptor* prototype = prototypeOf(instance, module, routine);
    orxNativeCall call;
    call.prototype = prototype;
    call.kind = orxReferenceKind(routine.flags & orxNativeRef::kindMask);
    call.resultType = routine.flags & orxNativeRef::objectResult
                          ? orxMakeType(orxTypeCode::Class, module.ClassHandle(routine.type))
                          : routine.type;
    call.takesObject = routine.flags & orxNativeRef::hasInterface;
    if (routine.convention >= 0 && routine.convention < orxConventionCount) {
        call.convention = instance.conventions[size_t(routine.convention)];
    }
    switch (call.kind) {
        case orxReferenceKind::RegisteredRoutine:
        case orxReferenceKind::VirtualMember:
            if (!prototype) throw orxError(Message::ClassMemberNotRegistered);
            call.entry =
                prototype->entry ? prototype->entry : reinterpret_cast<ORX_ENTRY>(callWithoutAdapter);
            call.returnsError = prototype->flags & orxProcedureReturnsError;
            break;
        case orxReferenceKind::LibraryFunction:
            if (routine.index >= module.libraryFunctions.size()) throw orxError(Message::BadModuleFormat);
            call.entry = module.libraryFunctions[routine.index].entry;
            break;
        case orxReferenceKind::DispatchMember:
            if (!prototype) throw orxError(Message::ClassMemberNotRegistered);
            break;
        default: throw orxError(Message::InternalError);
    }
    if (item) readSlots(call, item, itemSize);
    return call;
}

// ---- Calling it

// Stores the result as a caller in a macro expects it: in the place below the arguments, or where that
// points.
static void storeResult(orxInterpreter& interpreter, const orxNativeCall& call, uint8_t* placeEnd,
                        const ORX_CALL& made) {
    uint8_t* cell = placeEnd - orxCellSize;
    switch (orxTypeCodeOf(call.resultType)) {
        case orxTypeCode::Integer: orxWrite<int16_t>(cell, made.asInteger); break;
        case orxTypeCode::Long: orxWrite<int32_t>(cell, made.asLong); break;
        case orxTypeCode::Single: orxWrite<float>(cell, made.asSingle); break;
        case orxTypeCode::Double:
        case orxTypeCode::Date:
        case orxTypeCode::Currency: orxWrite<int64_t>(placeEnd - 2 * orxCellSize, made.asCurrency); break;
        case orxTypeCode::String: *orxReadAddress<ORX_DESCR>(cell) = made.asString; break;
        case orxTypeCode::Variant: {
            auto* variant = orxReadAddress<ORX_VARIANT>(cell);
            ClearVariant(interpreter.thread, *variant);
            *variant = made.asVariant;
            interpreter.AddTemporary(orxTemporary::Variant, variant);
            break;
        }
        case orxTypeCode::Handle:
        case orxTypeCode::ObjectOutput:
        case orxTypeCode::Class:
            orxWriteAddress(orxReadAddress(cell), made.asObject);
            if (made.asObject) {
                interpreter.AddTemporary(orxTemporary::Object, made.asObject,
                                         orxTypeHandleOf(call.resultType));
            }
            break;
        default: break;
    }
}

static void lendTexts(orxInterpreter& interpreter, orxLentTexts& texts, const orxNativeCall& call,
                      uint8_t* argumentEnd) {
    bool copies = interpreter.instance.HasFlag(ORX_INSTANCE_COPY_VARIANTS);
    for (uint8_t slotCode : call.slotCodes) {
        argumentEnd -= orxSlotWidth(slotCode);
        if (orxSlotCode(slotCode) != orxSlotCode::VariantByValue) continue;
        auto argument = orxRead<ORX_VARIANT>(argumentEnd);
        texts.Add(argument);
        if (!copies) continue;
        orxProtectVariant(interpreter, argument);
        orxWrite<ORX_VARIANT>(argumentEnd, argument);
    }
}

// Automation objects take every object for one of their kind. Throws the error for another one.
static void lendVariants(orxLentVariants& variants, orxContext& context, const orxNativeCall& call,
                         uint8_t* argumentEnd) {
    for (uint8_t slotCode : call.slotCodes) {
        argumentEnd -= orxSlotWidth(slotCode);
        ORX_VARIANT argument{};
        if (orxSlotCode(slotCode) == orxSlotCode::VariantByValue)
            argument = orxRead<ORX_VARIANT>(argumentEnd);
        if (orxSlotCode(slotCode) == orxSlotCode::VariantByReference) {
            argument.type = ORX_VT_VARIANT | ORX_VT_BYREF;
            argument.asReference = orxReadAddress(argumentEnd);
        }
        if (!variants.Add(argument)) context.RaiseStoredError();
    }
}

// Whether the text lies in an argument, and so belongs to the macro.
static bool isArgumentsText(const orxNativeCall& call, const uint8_t* argumentEnd, const void* text) {
    auto isTextOf = [text](const ORX_VARIANT& variant) {
        return variant.type == ORX_VT_STRING && variant.asString == text;
    };
    return std::ranges::any_of(call.slotCodes, [&](uint8_t slotCode) {
        argumentEnd -= orxSlotWidth(slotCode);
        const void* address = orxReadAddress(argumentEnd);
        switch (orxSlotCode(slotCode)) {
            case orxSlotCode::VariantByValue: return isTextOf(orxRead<ORX_VARIANT>(argumentEnd));
            case orxSlotCode::VariantByReference:
                return address && isTextOf(*static_cast<const ORX_VARIANT*>(address));
            case orxSlotCode::StringByValue: return address == text;
            case orxSlotCode::StringByReference:
                return address && static_cast<const ORX_DESCR*>(address)->data == text;
            default: return false;
        }
    });
}

static bool isVariant(orxInstance& instance, const ORX_VARIANT& value) {
    if (value.type != ORX_VT_OBJECT || !value.asObject) return value.type < ORX_VT_VARIANT;
    return ClassFromType(instance, orxMakeType(orxTypeCode::Class, value.classHandle));
}

// Automation objects don't know the engine's classes.
static void nameClass(orxContext& context, const orxNativeCall& call, ORX_VARIANT& value) {
    bool isObject = orxTypeCodeOf(call.resultType) == orxTypeCode::Variant && value.type == ORX_VT_OBJECT;
    if (isObject && orxIsObjectOnlyConvention(call.convention))
        value.classHandle = context.Instance()->objectClass;
}

// The macro takes the result over. When a routine returns a text that it was given, that is a copy of it.
static void ownResult(orxContext& context, const orxNativeCall& call, const uint8_t* argumentEnd,
                      ORX_CALL& made) {
    orxTypeCode type = orxTypeCodeOf(call.resultType);
    if (type == orxTypeCode::String) {
        if (!made.asString.data) made.asString.length = 0;
        if (made.asString.length > orxTextBuffer::longestText) {
            orxFreeStringDescr(made.asString);
            throw orxError(Message::OutOfStringSpace);
        }
        if (made.asString.data && isArgumentsText(call, argumentEnd, made.asString.data))
            made.asString = NewStringDescr(context, orxTextOf(made.asString));
    } else if (type == orxTypeCode::Variant) {
        nameClass(context, call, made.asVariant);
        if (!isVariant(*context.Instance(), made.asVariant))
            throw orxError(Message::InternalError,
                           "The host returned a Variant whose type or class doesn't exist");
        bool hasText = made.asVariant.type == ORX_VT_STRING && made.asVariant.asString;
        if (hasText && isArgumentsText(call, argumentEnd, made.asVariant.asString))
            made.asVariant.asString = DupString(made.asVariant.asString);
    }
}

// Some hosts' libraries throw pointers. The host hears of them, and the result is 0.
static void callEntry(orxInterpreter& interpreter, const orxNativeCall& call, ORX_CALL& made) {
    try {
        if (call.kind == orxReferenceKind::LibraryFunction)
            orxCallLibrary(interpreter.thread, call, made);
        else if (call.kind == orxReferenceKind::DispatchMember)
            orxOleInvokeMember(interpreter.thread, call, made);
        else
            reinterpret_cast<ORX_ADAPTER>(call.entry)(&made);
    } catch (const OrxObjectError& failure) {
        made.asVariant = {};
        interpreter.thread.SetErrorInfo({.code = failure.number, .text = failure.text});
    } catch (void* thrown) {
        made.asVariant = {};
        const auto& listeners = interpreter.instance.callbacks.byKind[ORX_CALLBACK_NATIVE_EXCEPTION];
        if (!listeners.empty()) {
            reinterpret_cast<ORX_EXCEPTION_CALLBACK>(listeners.front())(&interpreter.thread, thrown);
        }
    }
}

static void callWithLentVariables(orxInterpreter& interpreter, const orxNativeCall& call, uint8_t* stackTop,
                                  ORX_CALL& made) {
    orxLentTexts texts(interpreter.thread);
    if (call.takesVariants) lendTexts(interpreter, texts, call, stackTop);
    orxLentVariants variants(interpreter.thread);
    if (orxIsObjectOnlyConvention(call.convention))
        lendVariants(variants, interpreter.thread, call, stackTop);
    interpreter.CallHost([&] { callEntry(interpreter, call, made); });
}

// Where a routine can write any value.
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

// Such a routine writes its result where an argument points.
static void takeResultFromArgument(orxContext& context, const uint8_t* result, const orxNativeCall& call,
                                   ORX_CALL& made) {
    bool hasFailed = takeError(context, made);
    made.asVariant = hasFailed ? ORX_VARIANT{} : orxRead<ORX_VARIANT>(result);
    if (hasFailed) return;
    nameClass(context, call, made.asVariant);
    if (orxIsObjectType(call.resultType)) made.asObject = orxReadAddress(result);
}

const orxInstruction* orxCallNative(orxInterpreter& interpreter, const orxNativeCall& call, uint8_t* stackTop,
                                    const orxInstruction* instruction) {
    if (call.takesObject && !orxRead<uint32_t>(stackTop - orxCellSize))
        throw orxError(Message::ObjectIsNothing);
    if (platform::isStackShort())
        throw orxError(Message::OutOfStackSpace);  // by routines that call macros back
    interpreter.activation->next = instruction;
    uint8_t* result = alignedBehind(stackTop);
    if (call.resultCell) {
        orxWrite<ORX_VARIANT>(result, {});
        orxWriteAddress(stackTop - call.resultCell, result);
    }
    ORX_CALL made{stackTop, {}};
    {
        orxCallLocks locks(interpreter, call.lockSelectors);
        if (call.takesVariants || orxIsObjectOnlyConvention(call.convention))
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

const orxInstruction* orxCallLockedBuiltin(orxInterpreter& interpreter, uint8_t* stackTop,
                                           const orxInstruction* instruction) {
    interpreter.activation->next = instruction;
    {
        orxCallLocks locks(interpreter, interpreter.activation->code->pcode + instruction->c);
        orxBuiltinEntries[size_t(instruction->a)].call(interpreter.thread, stackTop);
    }
    bool hasEnded = !interpreter.thread.HasError() && !interpreter.thread.suspendState;
    return hasEnded ? instruction + 1 : interpreter.EndRoutine(instruction);
}
