#include "interp/calls/registered_call.h"

#include <algorithm>

#include "core/codes/types.h"
#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/values/descriptor.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"
#include "platform/letter_case.h"

namespace {

constexpr std::size_t storageSize = 16;  // of what a parameter refers to

bool IsHidden(ORX_DATATYPE parameter) {
    orxTypeCode code = orxTypeCodeOf(parameter);
    return code == orxTypeCode::HiddenInteger || code == orxTypeCode::Context || code == orxTypeCode::Me;
}

bool IsMissing(const ORX_VARIANT* given) {
    return !given || (given->type == ORX_VT_ERROR && uint32_t(given->asLong) == orxParameterNotFound);
}

ORX_VARIANT ValueOf(const ORX_VARIANT& given) {
    return given.type & ORX_VT_BYREF ? orxReferencedVariant(given) : given;
}

}  // namespace

orxRegisteredCall::orxRegisteredCall(orxContext& callersContext, const orxProcDescriptor& registered)
    : context(callersContext), routine(registered) {
    for (ORX_DATATYPE parameter : routine.parameters) arguments.push_back({parameter, nullptr, {}});
}

orxRegisteredCall::~orxRegisteredCall() {
    for (Argument& argument : arguments)
        if (argument.value.type != ORX_VT_OBJECT) ClearVariant(context, argument.value);  // has no reference
}

// ---- Which argument goes where

bool orxRegisteredCall::Place(const orxLateArguments& given) {
    std::vector<Argument*> visible;
    for (Argument& argument : arguments) {
        argument.given = argument.parameter & ORX_DATATYPE_RHS ? given.assigned : nullptr;
        bool isVisible = !IsHidden(argument.parameter) && !(argument.parameter & ORX_DATATYPE_RHS);
        if (isVisible) visible.push_back(&argument);
    }
    std::size_t unnamed = given.values.size() - given.names.size();
    if (unnamed > visible.size()) return false;
    for (std::size_t i = 0; i < unnamed; i++) visible[i]->given = &given.values[given.values.size() - 1 - i];
    for (std::size_t i = 0; i < given.names.size(); i++) {
        auto name = std::ranges::find_if(routine.parameterNames, [&](const std::string& candidate) {
            return platform::equalNoCase(candidate, given.names[i]);
        });
        std::size_t index = std::size_t(name - routine.parameterNames.begin());
        if (index >= visible.size() || visible[index]->given) return false;
        visible[index]->given = &given.values[i];
    }
    return std::ranges::all_of(visible, [](const Argument* argument) {
        return !IsMissing(argument->given) || argument->parameter & ORX_DATATYPE_OPTIONAL;
    });
}

bool orxRegisteredCall::Accepts(const Argument& argument) const {
    orxTypeCode code = orxTypeCodeOf(argument.parameter);
    if (argument.parameter & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_RETVAL)) return false;
    if (!orxIsObjectType(code))
        return IsHidden(argument.parameter) || orxIsNumericType(code) || code == orxTypeCode::String ||
               code == orxTypeCode::Variant;
    if (!(argument.parameter & ORX_DATATYPE_BYVAL)) return false;
    if (IsMissing(argument.given)) return true;
    ORX_VARIANT value = ValueOf(*argument.given);
    return value.type == ORX_VT_OBJECT &&
           (!value.asObject ||
            IsDerivedFrom(*context.Instance(), value.classHandle, orxTypeHandleOf(argument.parameter)));
}

int orxRegisteredCall::Match(const orxLateArguments& given) {
    if (!Place(given)) return -1;
    constexpr int same = 2, similar = 1;  // numbers of any types
    int fit = 0;
    for (const Argument& argument : arguments) {
        if (!Accepts(argument)) return -1;
        if (IsMissing(argument.given)) continue;
        ORX_VARTYPE wanted = DataTypeToVarType(argument.parameter);
        uint16_t type = ValueOf(*argument.given).type;
        bool areNumbers = wanted < ORX_VT_STRING && type < ORX_VT_STRING;
        fit += type == wanted ? same : areNumbers ? similar : 0;
    }
    return fit;
}

// ---- The arguments as the routine reads them

void orxRegisteredCall::Convert(Argument& argument) {
    orxTypeCode code = orxTypeCodeOf(argument.parameter);
    if (IsHidden(argument.parameter)) return;
    if (IsMissing(argument.given) && code != orxTypeCode::Variant) {
        argument.value.type = DataTypeToVarType(argument.parameter);
    } else if (code == orxTypeCode::Variant) {
        static constexpr ORX_VARIANT missing{ORX_VT_ERROR, {}, 0, {.asLong = int32_t(orxParameterNotFound)}};
        CopyVariant(context, argument.value, argument.given ? ValueOf(*argument.given) : missing);
    } else if (orxIsObjectType(code)) {
        argument.value = ValueOf(*argument.given);
    } else if (ChangeVariantType(context, argument.value, *argument.given,
                                 DataTypeToVarType(argument.parameter))) {
        throw orxError(Message::TypeMismatch);
    }
}

// Writes below the top and gives the new one. What a parameter refers to gets a place of its own.
uint8_t* orxRegisteredCall::Push(Argument& argument, void* object, uint8_t* top, uint8_t*& storage) {
    orxTypeCode code = orxTypeCodeOf(argument.parameter);
    auto push = [&top](const void* bytes, std::size_t size) {
        top -= orxRoundToCells(int(size));
        std::memcpy(top, bytes, size);
        return top;
    };
    auto pushAddress = [&](const void* address) {
        uint32_t cell = orxCellOf(address);
        return push(&cell, sizeof cell);
    };
    switch (code) {
        case orxTypeCode::Me: return pushAddress(object);
        case orxTypeCode::Context: return pushAddress(&context);
        case orxTypeCode::HiddenInteger: {
            uint16_t value = orxTypeHandleOf(argument.parameter);
            return push(&value, sizeof value);
        }
        default: break;
    }
    bool isVariant = code == orxTypeCode::Variant, isText = code == orxTypeCode::String;
    const void* value = isVariant ? &argument.value : orxValueOf(argument.value);
    std::size_t size = isVariant ? sizeof(ORX_VARIANT)
                       : isText  ? sizeof(uint32_t)
                                 : orxValueSize(argument.parameter);
    if (orxIsObjectType(code)) size = sizeof(uint32_t);
    if (argument.parameter & ORX_DATATYPE_BYVAL) return push(value, size);

    uint8_t* place = std::exchange(storage, storage + storageSize);
    if (isText)
        *reinterpret_cast<ORX_DESCR*>(place) = NewStringDescr(context, orxTextOf(argument.value.asString));
    else
        std::memcpy(place, value, size);
    return pushAddress(place);
}

// A variable of the macro gets what the routine made of it.
void orxRegisteredCall::WriteBack(const Argument& argument, const uint8_t* place) {
    orxTypeCode code = orxTypeCodeOf(argument.parameter);
    orxScopedVariant changed(context);
    if (code == orxTypeCode::String) {
        auto text = orxRead<ORX_DESCR>(place);
        changed.variant.type = ORX_VT_STRING;
        changed.variant.asString = orxMakeString(orxTextOf(text));
        orxFreeStringDescr(text);
    } else if (code == orxTypeCode::Variant) {
        changed.variant = orxRead<ORX_VARIANT>(place);
    } else {
        changed.variant.type = DataTypeToVarType(argument.parameter);
        std::memcpy(orxValueOf(changed.variant), place, orxValueSize(argument.parameter));
    }
    if (!argument.given || !(argument.given->type & ORX_VT_BYREF)) return;
    auto type = ORX_VARTYPE(argument.given->type & ~ORX_VT_BYREF);
    void* variable = argument.given->asReference;
    if (type == ORX_VT_VARIANT) {
        CopyVariant(context, *static_cast<ORX_VARIANT*>(variable), changed.variant);
        return;
    }
    if (ChangeVariantType(context, changed.variant, changed.variant, type))
        throw orxError(Message::TypeMismatch);
    if (type == ORX_VT_STRING)
        std::swap(*static_cast<orxRef<char>*>(variable), changed.variant.asString);
    else if (type < ORX_VT_STRING)
        std::memcpy(variable, orxValueOf(changed.variant), orxValueSize(ORX_DATATYPE_INTEGER + type - 2));
}

// ---- Calling

// When the routine returns a text that it was given, that becomes a copy of it.
void orxRegisteredCall::KeepArgumentsText(ORX_CALL& made, const std::vector<const uint8_t*>& places) const {
    auto isArguments = [&](const void* text) {
        for (std::size_t i = 0; i < arguments.size(); i++) {
            bool isString = arguments[i].value.type == ORX_VT_STRING && arguments[i].value.asString == text;
            bool isReferred = places[i] && orxTypeCodeOf(arguments[i].parameter) == orxTypeCode::String &&
                              orxRead<ORX_DESCR>(places[i]).data == text;
            if (isString || isReferred) return true;
        }
        return false;
    };
    orxTypeCode code = orxTypeCodeOf(routine.resultType);
    if (code == orxTypeCode::String && made.asString.data && isArguments(made.asString.data))
        made.asString = NewStringDescr(context, orxTextOf(made.asString));
    else if (code == orxTypeCode::Variant && made.asVariant.type == ORX_VT_STRING &&
             made.asVariant.asString && isArguments(made.asVariant.asString))
        made.asVariant.asString = DupString(made.asVariant.asString);
}

// The macro takes over what the routine gives.
void orxRegisteredCall::TakeResult(ORX_CALL& made, ORX_VARIANT& result) const {
    orxTypeCode code = orxTypeCodeOf(routine.resultType);
    result = {};
    if (code == orxTypeCode::Void) return;
    if (code == orxTypeCode::Variant) {
        result = made.asVariant;
        return;
    }
    result.type = DataTypeToVarType(routine.resultType);
    if (code == orxTypeCode::String) {
        result.asString = orxMakeString(orxTextOf(made.asString));
        orxFreeStringDescr(made.asString);
    } else if (orxIsObjectType(code)) {
        result.type = ORX_VT_OBJECT;
        result.classHandle = orxTypeHandleOf(routine.resultType);
        result.asObject = made.asObject;
    } else {
        std::memcpy(orxValueOf(result), &made.asLong, orxValueSize(routine.resultType));
    }
}

void orxRegisteredCall::Run(void* object, ORX_VARIANT& result) {
    for (Argument& argument : arguments) Convert(argument);
    std::size_t places = arguments.size() * storageSize;
    auto* block = static_cast<uint8_t*>(context.Heap().Alloc(2 * places + storageSize));
    if (!block) throw orxError(Message::OutOfMemory);
    struct Owner {
        void* block;
        ~Owner() { orxHeap::Free(block); }
    } owner{block};

    uint8_t *top = block + places, *storage = top;
    ORX_CALL made{top, {}};
    std::vector<const uint8_t*> storages;
    for (Argument& argument : arguments) {
        const uint8_t* before = storage;
        top = Push(argument, object, top, storage);
        storages.push_back(storage == before ? nullptr : before);
    }
    reinterpret_cast<ORX_ADAPTER>(routine.entry)(&made);
    KeepArgumentsText(made, storages);
    for (std::size_t i = 0; i < arguments.size(); i++) {
        if (!storages[i]) continue;
        // A Variant that the routine changed has another text now.
        if (orxTypeCodeOf(arguments[i].parameter) == orxTypeCode::Variant) arguments[i].value = {};
        WriteBack(arguments[i], storages[i]);
    }
    TakeResult(made, result);
}

// ---- What classes answer that hosts made of C++ signatures

static const orxProcDescriptor* findForm(orxContext& context, orxClass& type, const char* member, int kinds,
                                         const orxLateArguments& given, bool& isKnown) {
    const orxProcDescriptor* best = nullptr;
    int bestMatch = -1;
    for (orxClass* owner = &type; owner; owner = owner->parent) {
        const orxProcedureSymbol* found = owner->FindRegisteredMember(member);
        for (const orxProcDescriptor* form = found ? found->overloads.get() : nullptr; form;
             form = form->next.get()) {
            isKnown = true;
            bool isCallable = form->entry && form->bindingKind <= uint16_t(orxBindingKind::Function) &&
                              form->invokeKind & kinds;
            int match = isCallable ? orxRegisteredCall(context, *form).Match(given) : -1;
            if (match <= bestMatch) continue;
            best = form;
            bestMatch = match;
        }
    }
    return best;
}

// An object may have more members than the variable's class.
static orxClass* ownClass(orxContext& context, const orxClass& type, void* object) {
    auto typeOf = orxFindMethod<ORX_TYPEOF_METHOD>(context, type.handle, orxSpecialMember::TypeOf);
    if (!typeOf) return nullptr;
    ORX_DATATYPE found = ORX_DATATYPE_CLASS;
    const char* name = nullptr;
    typeOf(object, &found, &name, &context);
    if (!orxTypeHandleOf(found) && name) found = OrxGetClassEx(context.Instance(), name, 1);
    return ClassFromType(*context.Instance(), found);
}

int32_t OrxInvokeRegistered(void* object, uint16_t classHandle, const char* member, int16_t argumentCount,
                            ORX_VARIANT* arguments, int16_t namedCount, const char* const* names,
                            uint16_t invokeKinds, ORX_VARIANT* result, int16_t, orxContext* context) {
    orxClass* type = ClassFromType(*context->Instance(), orxMakeType(orxTypeCode::Class, classHandle));
    if (!type) return ORX_INVOKE_FAILED;
    orxLateArguments given;
    std::size_t first = invokeKinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF) ? 1 : 0;
    if (first) given.assigned = arguments;
    given.values = {arguments + first, std::size_t(argumentCount) - first};
    given.names = {names, std::size_t(namedCount)};
    bool isKnown = false;
    const char* name = member ? member : "";
    const orxProcDescriptor* form = findForm(*context, *type, name, invokeKinds, given, isKnown);
    if (!isKnown) {
        orxClass* own = ownClass(*context, *type, object);
        if (own) form = findForm(*context, *own, name, invokeKinds, given, isKnown);
    }
    if (!form) return isKnown ? ORX_INVOKE_FAILED : ORX_INVOKE_UNKNOWN;
    ORX_ERROR error = orxResultOf([&] {
        orxRegisteredCall call(*context, *form);
        call.Match(given);
        orxScopedVariant unwanted(*context);
        call.Run(object, result ? *result : unwanted.variant);
        return 0;
    });
    if (error) context->SetError(error);
    return error ? ORX_INVOKE_FAILED : ORX_INVOKE_DONE;
}
