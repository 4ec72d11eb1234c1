/*
 * Creates, stores, converts and tests references to host objects by calling the special members of
 * their classes. Such calls go out through CallOut, and since a class reports failure by storing
 * an error in the thread, that error is raised afterwards. New references that no variable owns
 * are registered as temporaries. objectVariablesLock protects variables that several threads can
 * reach: readVariable, findObject and store rely on each other to hold it.
 */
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

// References to host objects are counted for variables and temporaries, and not for the working stack.

static const HostClass* classOf(Interpreter& interpreter, uint16_t handle) {
    return classFromType(interpreter.instance, makeType(TypeCode::Class, handle));
}

// Returns null both for a missing class and for a class without the member. The cast isn't
// checked, so Method has to match the signature that belongs to which.
template <typename Method>
static Method specialMember(const HostClass* owner, SpecialMember which) {
    const ProcDescriptor* member = owner ? owner->FindSpecialMember(which) : nullptr;
    return member ? reinterpret_cast<Method>(member->entry) : nullptr;
}

// The instruction holds a number of its module, which has to be mapped to a handle before classOf
// can use it. operand is an offset in bytes: a second class stands at 2.
static uint16_t classOperand(const Stack& stack, int operand = 0) {
    return stack.interpreter.activation->code->module.ClassHandle(stack.Word(operand));
}

// Releases the new reference when the class has stored an error, or another thread has halted the run.
static void raiseStoredError(Interpreter& interpreter, void* object, uint16_t classHandle) {
    try {
        interpreter.thread.RaiseStoredError();
    } catch (...) {
        // The caller won't get to store the reference, so it is handed to the temporaries, or it
        // would leak.
        if (object) interpreter.AddTemporary(Temporary::Object, object, classHandle);
        throw;
    }
}

// ---- Making objects

static void* makeObject(Interpreter& interpreter, uint16_t classHandle) {
    auto make = specialMember<ORX_NEW_METHOD>(classOf(interpreter, classHandle), SpecialMember::New);
    if (!make) throw orxError(Message::ClassWithoutNew);
    orxThread& thread = interpreter.thread;
    // New reads the class to make from the thread. The outer value is kept because a New can
    // itself create objects, and it is put back before a stored error is raised.
    uint16_t outerClass = std::exchange(thread.classOfMe, classHandle);
    void* object = interpreter.CallOut([&] { return make(&thread); });
    thread.classOfMe = outerClass;
    raiseStoredError(interpreter, object, classHandle);
    return object;
}

static void newObject(Stack& stack) {
    uint16_t classHandle = classOperand(stack);
    void* object = makeObject(stack.interpreter, classHandle);
    if (object) stack.interpreter.AddTemporary(Temporary::Object, object, classHandle);
    stack.PushAddress(object);
}

// Keeps an object alive for the statement. The reference is added first, as the temporary gives
// one back later.
void protectObject(Interpreter& interpreter, void* object, uint16_t classHandle) {
    interpreter.CallOut([&] { callClassAddRef(interpreter.thread, object, classHandle); });
    interpreter.AddTemporary(Temporary::Object, object, classHandle);
}

static ObjectCell readVariable(Interpreter& interpreter, const ObjectCell* variable) {
    // A variable on this interpreter's own stack, from StackStart() up to but not including
    // stackEnd, is read without the lock.
    bool isOwn = reinterpret_cast<const uint8_t*>(variable) >= interpreter.StackStart() &&
                 reinterpret_cast<const uint8_t*>(variable) < interpreter.stackEnd;
    if (isOwn || !Interpreter::HasOtherThreads()) return readAt<ObjectCell>(variable);
    LockGuard guard(objectVariablesLock);
    auto cell = readAt<ObjectCell>(variable);
    uint16_t classHandle = cell.classHandle & uint16_t(~ObjectCell::createOnFirstUse);
    // Has to happen while the lock is held. store exchanges the address under the same lock and
    // drops the old reference afterwards, so this reference is counted before another thread can
    // release the last one.
    if (cell.object && classHandle) protectObject(interpreter, cell.object, classHandle);
    return cell;
}

// Returns the cell of the variable's object and creates the object first if the variable asks for
// that. With isNeeded false, an empty variable isn't an error.
uint32_t findObject(Interpreter& interpreter, ObjectCell* variable, bool isNeeded) {
    ObjectCell cell = readVariable(interpreter, variable);
    bool isChecked = interpreter.instance.HasFlag(ORX_INSTANCE_CHECK_OBJECTS);
    if (cell.object && isChecked && !orxHeap::OwnerOf(cell.object)) {
        // The address no longer belongs to a heap block, so the variable is emptied and later uses
        // find Nothing instead of the stale address.
        writeAddress(variable, nullptr);
        throw orxError(Message::ObjectIsNothing);
    }
    if (!cell.object && cell.classHandle & ObjectCell::createOnFirstUse) {
        uint16_t classHandle = cell.classHandle & uint16_t(~ObjectCell::createOnFirstUse);
        // Runs before the lock is taken, because New is code of the class and may take long or use
        // object variables itself.
        void* object = makeObject(interpreter, classHandle);
        if (!object) throw orxError(Message::ObjectCreationFailed);
        if (cell.isTemporary) interpreter.AddTemporary(Temporary::Object, object, classHandle);
        LockGuard guard(objectVariablesLock);
        // Two threads can both read null and both create an object. The first to get the lock
        // stores its own; the second finds it here, uses it and leaves its own to the temporaries.
        if (void* others = readAddress(variable)) {  // another thread has created it
            interpreter.AddTemporary(Temporary::Object, object, classHandle);
            return orxCellOf(others);
        }
        writeAddress(variable, object);
        return orxCellOf(object);
    }
    if (!cell.object && isNeeded) throw orxError(Message::ObjectIsNothing);
    return orxCellOf(cell.object);
}

// ---- Variables

static void pushMe(Stack& stack) {
    stack.PushAddress(stack.interpreter.activation->object);
}

// The new reference is added before the old one is dropped, so that an object can be assigned to itself.
static void store(Stack& stack) {
    Interpreter& interpreter = stack.interpreter;
    orxThread& thread = interpreter.thread;
    uint16_t classHandle = classOperand(stack);
    void* variable = stack.PopAddress();
    void* object = stack.PopAddress();
    if (object) {
        interpreter.CallOut([&] { callClassAddRef(thread, object, classHandle); });
        // If adding the reference failed, this throws before the variable is touched, so it keeps
        // its old object.
        raiseStoredError(interpreter, object, classHandle);
    }
    void* old = nullptr;
    {
        // Reading and replacing form one step, or two threads could both fetch the same old object
        // and drop its reference twice.
        LockGuard guard(objectVariablesLock);
        old = readAddress(variable);
        writeAddress(variable, object);
    }
    // Outside the lock, because dropping the last reference can run code of the class. Assigning
    // an object to itself takes its count from 1 to 2 and back to 1.
    if (old) interpreter.CallOut([&] { callClassDecRef(thread, old, classHandle); });
    thread.RaiseStoredError();
}

// The reference of an object that a Function has returned belongs to the statement.
static void keepReturned(Stack& stack) {
    // The top of the stack is the address of the place that holds the object. It is read and not
    // popped, so the next instruction still finds it.
    void* object = readAddress(stack.TopAddress());
    if (object) stack.interpreter.AddTemporary(Temporary::Object, object, classOperand(stack));
}

static void checkClass(Stack& stack) {
    auto cell = readAt<ObjectCell>(stack.TopAddress());
    // The flag shares the field with the handle and would make a variable that creates its object
    // on first use fail the comparison. The classes have to be equal; a derived class isn't
    // enough.
    uint16_t handle = cell.classHandle & uint16_t(~ObjectCell::createOnFirstUse);
    if (handle != classOperand(stack)) throw orxError(Message::IllegalFunctionCall);
}

// ---- Conversions

static void* convert(Interpreter& interpreter, void* object, uint16_t source, uint16_t target) {
    if (!object) return nullptr;
    const HostClass* sourceClass = classOf(interpreter, source);
    const HostClass* targetClass = classOf(interpreter, target);
    auto change = specialMember<ORX_CVTYPE_METHOD>(sourceClass, SpecialMember::Convert);
    if (!change || !targetClass) throw orxError(Message::CannotConvertObject);
    void* converted = interpreter.CallOut([&] {
        return change(object, sourceClass->data, targetClass->type, targetClass->data, &interpreter.thread);
    });
    // Comes before the test for null, so that the class's own error is raised rather than the
    // general one.
    raiseStoredError(interpreter, converted, target);
    if (!converted) throw orxError(Message::CannotConvertObject);
    interpreter.AddTemporary(Temporary::Object, converted, target);
    return converted;
}

static void toOtherClass(Stack& stack) {
    void* object = stack.PopAddress();
    stack.PushAddress(convert(stack.interpreter, object, classOperand(stack), classOperand(stack, 2)));
}

static void toVariant(Stack& stack) {
    ORX_VARIANT variant{};
    variant.type = ORX_VT_OBJECT;
    variant.asObject = stack.PopAddress();
    // The handle travels with the object, as fromVariant and typeOfVariant have no other way to
    // know its class.
    variant.classHandle = classOperand(stack);
    stack.Push<ORX_VARIANT>(variant);
}

static void fromVariant(Stack& stack) {
    ORX_VARIANT variant = stack.Pop<ORX_VARIANT>();
    bool isObject = variant.type == ORX_VT_OBJECT;
    uint16_t source = isObject ? variant.classHandle : uint16_t{0};
    uint16_t target = classOperand(stack);
    orxInstance& instance = stack.interpreter.instance;
    // The object fits as it is if the target names no class or the source derives from it, so the
    // same address is pushed and no conversion runs.
    if (isObject && (!target || isDerivedFrom(instance, source, target))) {
        stack.PushAddress(variant.asObject);
    } else if (allowsCheckedObjectConversion(instance, source, target)) {
        // Where this conversion is allowed, a Long of 0 becomes Nothing, while a Long of 5 raises
        // CannotConvertObject.
        bool hasValue = variant.type > ORX_VT_NULL && variant.asLong;
        if (hasValue && !isObject) throw orxError(Message::CannotConvertObject);
        stack.PushAddress(
            convert(stack.interpreter, isObject ? variant.asObject.Get() : nullptr, source, target));
    } else {
        throw orxError(Message::TypeMismatch);
    }
}

// ---- TypeOf x Is T

static bool hasClass(Interpreter& interpreter, void* object, uint16_t staticHandle, uint16_t tested) {
    if (!object) throw orxError(Message::ObjectIsNothing);
    const HostClass* staticClass = classOf(interpreter, staticHandle);
    // Without subclasses the declared class is the real one, so the handles decide and the object
    // isn't asked.
    if (staticClass && staticClass->classFlags & classNoSubclasses) return staticHandle == tested;
    auto typeOf = specialMember<ORX_TYPEOF_METHOD>(staticClass, SpecialMember::TypeOf);
    if (!typeOf) throw orxError(Message::ClassWithoutTypeOf);
    ORX_DATATYPE type = ORX_DATATYPE_CLASS;
    const char* name = nullptr;
    interpreter.CallOut([&] { typeOf(object, &type, &name, &interpreter.thread); });
    interpreter.thread.RaiseStoredError();
    // The class may answer with a name instead of a handle. An unknown name leaves type unchanged,
    // so the final comparison fails for a tested class with a handle.
    if (!typeHandleOf(type) && name) {
        LockGuard guard(interpreter.instance.namesLock);
        const TypeDescriptor* found = lookupType(name, interpreter.instance);
        if (found) type = found->type;
    }
    // Tests for the same class: an object of a class derived from the tested one gives False.
    return typeHandleOf(type) == tested;
}

static void typeOfObject(Stack& stack) {
    void* object = stack.PopAddress();
    bool holds = hasClass(stack.interpreter, object, classOperand(stack), classOperand(stack, 2));
    stack.Push<int16_t>(holds ? 1 : 0);
}

static void typeOfVariant(Stack& stack) {
    ORX_VARIANT variant = stack.Pop<ORX_VARIANT>();
    // Tested before hasClass, because asObject and classHandle have a meaning only for this type.
    if (variant.type != ORX_VT_OBJECT) throw orxError(Message::TypeOfNonObject);
    bool holds = hasClass(stack.interpreter, variant.asObject, variant.classHandle, classOperand(stack));
    stack.Push<int16_t>(holds ? 1 : 0);
}

static const Routines family{
    {Opcode::NEW, 0, 1, newObject},
    {Opcode::ME, 0, 1, pushMe},
    {Opcode::STORE_OBJ, 2, 0, store},
    {Opcode::DECME, 0, 0, keepReturned},
    {Opcode::CHK_OBJ_BYREF, 0, 0, checkClass},
    {Opcode::CVT_OBJ2OBJ, 1, 1, toOtherClass},
    {Opcode::CVT_OBJ2V, 1, 4, toVariant},
    {Opcode::CVT_V2OBJ, 4, 1, fromVariant},
    {Opcode::TYPEOF, 1, 1, typeOfObject},
    {Opcode::TYPEOFVAR, 4, 1, typeOfVariant},
};
