#include "interp/ops/objects.h"

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/ops/routines.h"

// References to host objects. Those on the stack don't count; variables and the statement's temporaries do.

static const orxClass* classOf(orxInterpreter& interpreter, uint16_t handle) {
    return ClassFromType(interpreter.instance, orxMakeType(orxTypeCode::Class, handle));
}

template <typename Method>
static Method specialMember(const orxClass* owner, orxSpecialMember which) {
    const orxProcDescriptor* member = owner ? owner->SpecialMember(which) : nullptr;
    return member ? reinterpret_cast<Method>(member->entry) : nullptr;
}

static uint16_t classOperand(const orxStack& stack, int operand = 0) {
    return stack.interpreter.activation->code->module.ClassHandle(stack.Word(operand));
}

// ---- Making objects

static void* makeObject(orxInterpreter& interpreter, uint16_t classHandle) {
    auto make = specialMember<ORX_NEW_METHOD>(classOf(interpreter, classHandle), orxSpecialMember::New);
    if (!make) throw orxError(Message::ClassWithoutNew);
    orxThread& thread = interpreter.thread;
    uint16_t outerClass = std::exchange(thread.classOfMe, classHandle);
    void* object = interpreter.CallOut([&] { return make(&thread); });
    thread.classOfMe = outerClass;
    thread.RaiseStoredError();
    return object;
}

static void newObject(orxStack& stack) {
    uint16_t classHandle = classOperand(stack);
    void* object = makeObject(stack.interpreter, classHandle);
    if (object) stack.interpreter.AddTemporary(orxTemporary::Object, object, classHandle);
    stack.PushAddress(object);
}

void orxProtectObject(orxInterpreter& interpreter, void* object, uint16_t classHandle) {
    interpreter.CallOut([&] { CallClassAddRef(interpreter.thread, object, classHandle); });
    interpreter.AddTemporary(orxTemporary::Object, object, classHandle);
}

static orxObjectCell readVariable(orxInterpreter& interpreter, const orxObjectCell* variable) {
    bool isOwn = reinterpret_cast<const uint8_t*>(variable) >= interpreter.StackStart() &&
                 reinterpret_cast<const uint8_t*>(variable) < interpreter.stackEnd;
    if (isOwn || !orxInterpreter::HasCompany()) return orxRead<orxObjectCell>(variable);
    orxLockGuard guard(objectVariablesLock);
    auto cell = orxRead<orxObjectCell>(variable);
    uint16_t classHandle = cell.classHandle & uint16_t(~orxObjectCell::createOnFirstUse);
    if (cell.object && classHandle) orxProtectObject(interpreter, cell.object, classHandle);
    return cell;
}

uint32_t orxFindObject(orxInterpreter& interpreter, orxObjectCell* variable, bool isNeeded) {
    orxObjectCell cell = readVariable(interpreter, variable);
    bool isChecked = interpreter.instance.HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
    if (cell.object && isChecked && !orxHeap::OwnerOf(cell.object)) {
        orxWriteAddress(variable, nullptr);
        throw orxError(Message::ObjectIsNothing);
    }
    if (!cell.object && cell.classHandle & orxObjectCell::createOnFirstUse) {
        uint16_t classHandle = cell.classHandle & uint16_t(~orxObjectCell::createOnFirstUse);
        void* object = makeObject(interpreter, classHandle);
        if (!object) throw orxError(Message::ObjectCreationFailed);
        if (cell.isTemporary) interpreter.AddTemporary(orxTemporary::Object, object, classHandle);
        orxLockGuard guard(objectVariablesLock);
        if (void* others = orxReadAddress(variable)) {  // another thread was faster
            interpreter.AddTemporary(orxTemporary::Object, object, classHandle);
            return orxCellOf(others);
        }
        orxWriteAddress(variable, object);
        return orxCellOf(object);
    }
    if (!cell.object && isNeeded) throw orxError(Message::ObjectIsNothing);
    return orxCellOf(cell.object);
}

// ---- Variables

static void pushMe(orxStack& stack) {
    stack.PushAddress(stack.interpreter.activation->object);
}

// The new reference is taken before the old one is dropped, so an object survives being assigned to itself.
static void store(orxStack& stack) {
    orxInterpreter& interpreter = stack.interpreter;
    orxThread& thread = interpreter.thread;
    uint16_t classHandle = classOperand(stack);
    void* variable = stack.PopAddress();
    void* object = stack.PopAddress();
    if (object) {
        interpreter.CallOut([&] { CallClassAddRef(thread, object, classHandle); });
        thread.RaiseStoredError();
    }
    void* old = nullptr;
    {
        orxLockGuard guard(objectVariablesLock);
        old = orxReadAddress(variable);
        orxWriteAddress(variable, object);
    }
    if (old) interpreter.CallOut([&] { CallClassDecRef(thread, old, classHandle); });
    thread.RaiseStoredError();
}

// A Function of the macro returned an object: the statement has its reference.
static void keepReturned(orxStack& stack) {
    void* object = orxReadAddress(stack.TopAddress());
    if (object) stack.interpreter.AddTemporary(orxTemporary::Object, object, classOperand(stack));
}

static void checkClass(orxStack& stack) {
    auto cell = orxRead<orxObjectCell>(stack.TopAddress());
    uint16_t handle = cell.classHandle & uint16_t(~orxObjectCell::createOnFirstUse);
    if (handle != classOperand(stack)) throw orxError(Message::IllegalFunctionCall);
}

// ---- Conversions

static void* convert(orxInterpreter& interpreter, void* object, uint16_t source, uint16_t target) {
    if (!object) return nullptr;
    const orxClass* sourceClass = classOf(interpreter, source);
    const orxClass* targetClass = classOf(interpreter, target);
    auto change = specialMember<ORX_CVTYPE_METHOD>(sourceClass, orxSpecialMember::Convert);
    if (!change || !targetClass) throw orxError(Message::CannotConvertObject);
    void* converted = interpreter.CallOut([&] {
        return change(object, sourceClass->data, targetClass->type, targetClass->data, &interpreter.thread);
    });
    interpreter.thread.RaiseStoredError();
    if (!converted) throw orxError(Message::CannotConvertObject);
    interpreter.AddTemporary(orxTemporary::Object, converted, target);
    return converted;
}

static void toOtherClass(orxStack& stack) {
    void* object = stack.PopAddress();
    stack.PushAddress(convert(stack.interpreter, object, classOperand(stack), classOperand(stack, 2)));
}

static void toVariant(orxStack& stack) {
    ORX_VARIANT variant{};
    variant.type = ORX_VT_OBJECT;
    variant.asObject = stack.PopAddress();
    variant.classHandle = classOperand(stack);
    stack.Push<ORX_VARIANT>(variant);
}

static void fromVariant(orxStack& stack) {
    ORX_VARIANT variant = stack.Pop<ORX_VARIANT>();
    bool isObject = variant.type == ORX_VT_OBJECT;
    uint16_t source = isObject ? variant.classHandle : uint16_t{0};
    uint16_t target = classOperand(stack);
    orxInstance& instance = stack.interpreter.instance;
    if (isObject && (!target || IsDerivedFrom(instance, source, target))) {
        stack.PushAddress(variant.asObject);
    } else if (AllowsCheckedObjectConversion(instance, source, target)) {
        bool hasValue = variant.type > ORX_VT_NULL && variant.asLong;
        if (hasValue && !isObject) throw orxError(Message::CannotConvertObject);
        stack.PushAddress(
            convert(stack.interpreter, isObject ? variant.asObject.Get() : nullptr, source, target));
    } else {
        throw orxError(Message::TypeMismatch);
    }
}

// ---- TypeOf x Is T

static bool hasClass(orxInterpreter& interpreter, void* object, uint16_t staticHandle, uint16_t tested) {
    if (!object) throw orxError(Message::ObjectIsNothing);
    const orxClass* staticClass = classOf(interpreter, staticHandle);
    if (staticClass && staticClass->classFlags & orxClassNoSubclasses) return staticHandle == tested;
    auto typeOf = specialMember<ORX_TYPEOF_METHOD>(staticClass, orxSpecialMember::TypeOf);
    if (!typeOf) throw orxError(Message::ClassWithoutTypeOf);
    ORX_DATATYPE type = ORX_DATATYPE_CLASS;
    const char* name = nullptr;
    interpreter.CallOut([&] { typeOf(object, &type, &name, &interpreter.thread); });
    interpreter.thread.RaiseStoredError();
    if (!orxTypeHandleOf(type) && name) {
        orxLockGuard guard(interpreter.instance.namesLock);
        const orxTypeDescriptor* found = LookupType(name, interpreter.instance);
        if (found) type = found->type;
    }
    return orxTypeHandleOf(type) == tested;
}

static void typeOfObject(orxStack& stack) {
    void* object = stack.PopAddress();
    bool holds = hasClass(stack.interpreter, object, classOperand(stack), classOperand(stack, 2));
    stack.Push<int16_t>(holds ? 1 : 0);
}

static void typeOfVariant(orxStack& stack) {
    ORX_VARIANT variant = stack.Pop<ORX_VARIANT>();
    if (variant.type != ORX_VT_OBJECT) throw orxError(Message::TypeOfNonObject);
    bool holds = hasClass(stack.interpreter, variant.asObject, variant.classHandle, classOperand(stack));
    stack.Push<int16_t>(holds ? 1 : 0);
}

static const orxRoutines family{
    {orxOpcode::NEW, 0, 1, newObject},
    {orxOpcode::ME, 0, 1, pushMe},
    {orxOpcode::STORE_OBJ, 2, 0, store},
    {orxOpcode::DECME, 0, 0, keepReturned},
    {orxOpcode::CHK_OBJ_BYREF, 0, 0, checkClass},
    {orxOpcode::CVT_OBJ2OBJ, 1, 1, toOtherClass},
    {orxOpcode::CVT_OBJ2V, 1, 4, toVariant},
    {orxOpcode::CVT_V2OBJ, 4, 1, fromVariant},
    {orxOpcode::TYPEOF, 1, 1, typeOfObject},
    {orxOpcode::TYPEOFVAR, 4, 1, typeOfVariant},
};
