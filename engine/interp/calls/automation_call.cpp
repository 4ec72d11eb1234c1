/*
 * Calls a member of an automation object by its id, with arguments that lie on the interpreter's
 * stack. The stack slots are turned into Variants that mostly borrow their values, and the call is
 * made with these. Afterwards, objects that the call put into variables, and an object it
 * returned, are exchanged for the interface of the declared class, and the result moves into the
 * call record. The arguments have to live until all this is done, as they own the copied Strings.
 */
#include "interp/calls/automation_call.h"

#include <cstring>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_descriptor.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "interp/calls/lent_texts.h"
#include "services/automation/object_calls.h"
#include "services/automation/object_values.h"

namespace {

ORX_VARTYPE varTypeOf(ORX_DATATYPE type) {
    return isObjectType(type) ? ORX_VT_OBJECT : dataTypeToVarType(type);
}

// The interface of the macro's class for an object that an automation object has returned. Takes over the
// reference.
void* asClass(orxContext& context, void* object, uint16_t classHandle) {
    orxInstance& instance = *context.Instance();
    // A null object, or one whose class already serves as the wanted class, keeps its reference
    // and passes through.
    if (!object || isDerivedFrom(instance, instance.objectClass, classHandle)) return object;
    const HostClass* target = classFromType(instance, makeType(TypeCode::Class, classHandle));
    auto convert = findMethod<ORX_CVTYPE_METHOD>(context, instance.objectClass, SpecialMember::Convert);
    void* converted = target ? convert(object, nullptr, target->type, target->data, &context) : nullptr;
    // Dropped whether or not the conversion worked, as the reference was handed over to this
    // function. It has to come after convert, which still uses the object, and before the throw,
    // which would leak it.
    static_cast<OrxObject*>(object)->DropReference();
    if (!converted) throw orxError(Message::CannotConvertObject);
    return converted;
}

// The arguments of a call as Variants, the last one first.
class Arguments {
public:
    Arguments(orxContext& callersContext, const NativeCall& call, const uint8_t* end)
        : context(callersContext), texts(callersContext) {
        const std::vector<ORX_DATATYPE>& types = call.prototype->parameters;
        // The first argument lies highest. With `end` at 100 and slots of 4 and 8 bytes, the first
        // starts at 96 and the second at 88. Hidden parameters aren't passed on but still take
        // room, so `end` moves past them too.
        for (size_t i = 0; i < types.size(); i++) {
            const uint8_t* start = end - slotWidth(call.slotCodes[i]);
            if (IsPassed(types[i])) Add(types[i], start);
            end = start;
        }
    }
    ~Arguments() {
        // Frees the Strings copied for by-value arguments. The other Variants borrow from the
        // stack or from variables, so clearing them here would release what others own.
        for (ORX_BSTR text : ownTexts) OrxFreeString(text);
    }
    Arguments(const Arguments&) = delete;

    // Objects in variables that the call has changed also need the interface of the variable's class.
    void TakeObjects() {
        for (const ObjectVariable& variable : objects) {
            void* object = readAddress(variable.address);
            // The same pointer as before the call already has the interface of the variable's
            // class.
            if (object == variable.before) continue;
            // Set to null first, because asClass gives up the old reference and may throw; the
            // variable would then keep a pointer to an object it no longer holds.
            writeAddress(variable.address, nullptr);
            writeAddress(variable.address, asClass(context, object, variable.classHandle));
        }
    }

    std::vector<ORX_VARIANT> values;

private:
    struct ObjectVariable {
        void* address;
        void* before;
        uint16_t classHandle;
    };

    static bool IsPassed(ORX_DATATYPE type) {
        TypeCode code = typeCodeOf(type);
        bool isHidden = code == TypeCode::Me || code == TypeCode::Context;
        return !isHidden && !(type & ORX_DATATYPE_RETVAL);
    }

    // Inserting at the front turns the arguments 1, 2, 3 into 3, 2, 1.
    void Add(ORX_DATATYPE type, const uint8_t* slot) {
        ORX_VARIANT value = type & ORX_DATATYPE_BYVAL ? Value(type, slot) : Reference(type, slot);
        values.insert(values.begin(), value);  // the new value of a property, which is the last argument
    }

    ORX_VARIANT Value(ORX_DATATYPE type, const uint8_t* slot) {
        // Taken bit by bit without a new reference or String, so the Variant in the slot stays the
        // owner.
        if (typeCodeOf(type) == TypeCode::Variant) return readAt<ORX_VARIANT>(slot);
        ORX_VARIANT value{};
        value.type = varTypeOf(type);
        if (value.type == ORX_VT_STRING) {
            value.asString = ownTexts.emplace_back(requiredString(textOf(*readAddress<ORX_DESCR>(slot))));
        } else if (value.type == ORX_VT_OBJECT) {
            value.asObject = readAddress(slot);
            value.classHandle = typeHandleOf(type);
        } else {
            std::memcpy(valueOf(value), slot, valueSize(type));
        }
        return value;
    }

    ORX_VARIANT Reference(ORX_DATATYPE type, const uint8_t* slot) {
        void* address = readAddress(slot);
        ORX_VARIANT value{};
        value.type = varTypeOf(type) | ORX_VT_BYREF;
        value.asReference = address;
        if (value.type == (ORX_VT_STRING | ORX_VT_BYREF)) {
            // The Variant has to refer to the text pointer inside the descriptor, not to the
            // descriptor itself.
            value.asReference = &static_cast<ORX_DESCR*>(address)->data;
            texts.Add(value);
        } else if (value.type == (ORX_VT_OBJECT | ORX_VT_BYREF)) {
            objects.push_back({address, readAddress(address), typeHandleOf(type)});
        }
        return value;
    }

    orxContext& context;
    LentTexts texts;
    std::vector<ORX_BSTR> ownTexts;
    std::vector<ObjectVariable> objects;
};

// Converts the result to its declared type, as an assignment does.
void storeResult(orxContext& context, ORX_DATATYPE type, ORX_VARIANT& result, ORX_CALL& made) {
    oleVariantToEngine(context, result);
    // The conversion reports its error in the context, and the call record is then left alone.
    if (context.HasError()) return;
    ORX_VARTYPE wanted = varTypeOf(type);
    if (wanted == ORX_VT_VARIANT) {
        // Moves the ownership into the call record. The Empty left behind keeps the caller's
        // ScopedVariant from releasing the value.
        made.asVariant = std::exchange(result, {});
    } else if (wanted == ORX_VT_OBJECT) {
        if (result.type != ORX_VT_OBJECT && result.type != ORX_VT_EMPTY)
            throw orxError(Message::TypeMismatch);
        // Emptied before asClass, which takes over the reference and may throw; otherwise the
        // clean-up would release the object a second time.
        void* object = std::exchange(result, {}).asObject;
        made.asObject = asClass(context, object, typeHandleOf(type));
    } else if (ORX_ERROR error = changeVariantType(context, result, result, wanted)) {
        throw orxError(error);
    } else if (wanted == ORX_VT_STRING) {
        made.asString = newStringDescr(context, textOf(result.asString));
    } else {
        made.asCurrency = result.asCurrency;  // all that the value takes
    }
}

}  // namespace

void oleInvokeMember(orxContext& context, const NativeCall& call, ORX_CALL& made) {
    constexpr int32_t assigned[] = {ORX_ID_ASSIGNED};
    const ProcDescriptor& member = *call.prototype;
    // The object stands in the cell right below the end of the stack, the place where Arguments
    // starts reading.
    auto* object =
        static_cast<OrxAutomationObject*>(static_cast<OrxObject*>(readAddress(made.stack - cellSize)));
    orxSignature::Kept kept(object);
    Arguments arguments(context, call, made.stack);
    // Clears whatever storeResult hasn't taken, also when an error is thrown.
    ScopedVariant result(context);
    ORX_MEMBER_CALL use{int32_t(member.memberId), member.invokeKind, arguments.values, {}, nullptr};
    // A property's new value is the last argument and so the first Variant, the one that this
    // named id belongs to.
    if (member.IsPropertyPut()) use.named = assigned;
    if (typeCodeOf(call.resultType) != TypeCode::Void) use.result = &result.variant;

    if (!oleInvoke(context, *object, use, ":")) return oleReportError(context, Message::NoSuchMember);
    arguments.TakeObjects();
    if (use.result) storeResult(context, call.resultType, result.variant, made);
}
