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
    return orxIsObjectType(type) ? ORX_VT_OBJECT : DataTypeToVarType(type);
}

// An object knows nothing of the engine's classes: what it gives may be seen by another interface than the
// one that the macro needs. Takes over the reference.
void* asClass(orxContext& context, void* object, uint16_t classHandle) {
    orxInstance& instance = *context.Instance();
    if (!object || IsDerivedFrom(instance, instance.objectClass, classHandle)) return object;
    const orxClass* target = ClassFromType(instance, orxMakeType(orxTypeCode::Class, classHandle));
    auto convert = orxFindMethod<ORX_CVTYPE_METHOD>(context, instance.objectClass, orxSpecialMember::Convert);
    void* converted = target ? convert(object, nullptr, target->type, target->data, &context) : nullptr;
    static_cast<OrxObject*>(object)->DropReference();
    if (!converted) throw orxError(Message::CannotConvertObject);
    return converted;
}

// The arguments of a call as Variants, the last one first.
class Arguments {
public:
    Arguments(orxContext& callersContext, const orxNativeCall& call, const uint8_t* end)
        : context(callersContext), texts(callersContext) {
        const std::vector<ORX_DATATYPE>& types = call.prototype->parameters;
        for (size_t i = 0; i < types.size(); i++) {
            const uint8_t* start = end - orxSlotWidth(call.slotCodes[i]);
            if (IsPassed(types[i])) Add(types[i], start);
            end = start;
        }
    }
    ~Arguments() {
        for (ORX_BSTR text : ownTexts) OrxFreeString(text);
    }
    Arguments(const Arguments&) = delete;

    // Objects that the call left in variables are seen by the interface of the variable's class.
    void TakeObjects() {
        for (const ObjectVariable& variable : objects) {
            void* object = orxReadAddress(variable.address);
            if (object == variable.before) continue;
            orxWriteAddress(variable.address, nullptr);
            orxWriteAddress(variable.address, asClass(context, object, variable.classHandle));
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
        orxTypeCode code = orxTypeCodeOf(type);
        bool isHidden = code == orxTypeCode::Me || code == orxTypeCode::Context;
        return !isHidden && !(type & ORX_DATATYPE_RETVAL);
    }

    void Add(ORX_DATATYPE type, const uint8_t* slot) {
        ORX_VARIANT value = type & ORX_DATATYPE_BYVAL ? Value(type, slot) : Reference(type, slot);
        values.insert(values.begin(), value);  // what a property is set to comes last, too
    }

    ORX_VARIANT Value(ORX_DATATYPE type, const uint8_t* slot) {
        if (orxTypeCodeOf(type) == orxTypeCode::Variant) return orxRead<ORX_VARIANT>(slot);
        ORX_VARIANT value{};
        value.type = varTypeOf(type);
        if (value.type == ORX_VT_STRING) {
            value.asString =
                ownTexts.emplace_back(orxMakeString(orxTextOf(*orxReadAddress<ORX_DESCR>(slot))));
        } else if (value.type == ORX_VT_OBJECT) {
            value.asObject = orxReadAddress(slot);
            value.classHandle = orxTypeHandleOf(type);
        } else {
            std::memcpy(orxValueOf(value), slot, orxValueSize(type));
        }
        return value;
    }

    ORX_VARIANT Reference(ORX_DATATYPE type, const uint8_t* slot) {
        void* address = orxReadAddress(slot);
        ORX_VARIANT value{};
        value.type = varTypeOf(type) | ORX_VT_BYREF;
        value.asReference = address;
        if (value.type == (ORX_VT_STRING | ORX_VT_BYREF)) {
            value.asReference = &static_cast<ORX_DESCR*>(address)->data;
            texts.Add(value);
        } else if (value.type == (ORX_VT_OBJECT | ORX_VT_BYREF)) {
            objects.push_back({address, orxReadAddress(address), orxTypeHandleOf(type)});
        }
        return value;
    }

    orxContext& context;
    orxLentTexts texts;
    std::vector<ORX_BSTR> ownTexts;
    std::vector<ObjectVariable> objects;
};

// Leaves the value as the macro declared it, by the rules of an assignment.
void storeResult(orxContext& context, ORX_DATATYPE type, ORX_VARIANT& result, ORX_CALL& made) {
    orxOleVariantToEngine(context, result);
    if (context.HasError()) return;
    ORX_VARTYPE wanted = varTypeOf(type);
    if (wanted == ORX_VT_VARIANT) {
        made.asVariant = std::exchange(result, {});
    } else if (wanted == ORX_VT_OBJECT) {
        if (result.type != ORX_VT_OBJECT && result.type != ORX_VT_EMPTY)
            throw orxError(Message::TypeMismatch);
        void* object = std::exchange(result, {}).asObject;
        made.asObject = asClass(context, object, orxTypeHandleOf(type));
    } else if (ORX_ERROR error = ChangeVariantType(context, result, result, wanted)) {
        throw orxError(error);
    } else if (wanted == ORX_VT_STRING) {
        made.asString = NewStringDescr(context, orxTextOf(result.asString));
    } else {
        made.asCurrency = result.asCurrency;  // all that the value takes
    }
}

}  // namespace

void orxOleInvokeMember(orxContext& context, const orxNativeCall& call, ORX_CALL& made) {
    constexpr int32_t assigned[] = {ORX_ID_ASSIGNED};
    const orxProcDescriptor& member = *call.prototype;
    auto* object =
        static_cast<OrxAutomationObject*>(static_cast<OrxObject*>(orxReadAddress(made.stack - orxCellSize)));
    orxSignature::Kept kept(object);
    Arguments arguments(context, call, made.stack);
    orxScopedVariant result(context);
    ORX_MEMBER_CALL use{int32_t(member.memberId), member.invokeKind, arguments.values, {}, nullptr};
    if (member.IsPropertyPut()) use.named = assigned;
    if (orxTypeCodeOf(call.resultType) != orxTypeCode::Void) use.result = &result.variant;

    if (!orxOleInvoke(context, *object, use, ":")) return orxOleReportError(context, Message::NoSuchMember);
    arguments.TakeObjects();
    if (use.result) storeResult(context, call.resultType, result.variant, made);
}
