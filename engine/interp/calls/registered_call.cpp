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

bool isMissing(const ORX_VARIANT* given) {
    return !given || (given->type == ORX_VT_ERROR && uint32_t(given->asLong) == parameterNotFound);
}

ORX_VARIANT givenValue(const ORX_VARIANT& given) {
    return given.type & ORX_VT_BYREF ? referencedVariant(given) : given;
}

}  // namespace

RegisteredCall::RegisteredCall(orxContext& callersContext, const ProcDescriptor& registered)
    : context(callersContext), routine(registered) {
    for (ORX_DATATYPE parameter : routine.parameters) arguments.push_back({parameter, nullptr, {}});
}

RegisteredCall::~RegisteredCall() {
    for (Argument& argument : arguments)
        if (argument.value.type != ORX_VT_OBJECT) clearVariant(context, argument.value);  // has no reference
}

// ---- Which argument goes where

bool RegisteredCall::Place(const LateArguments& given) {
    std::vector<Argument*> visible;
    for (Argument& argument : arguments) {
        argument.given = argument.parameter & ORX_DATATYPE_RHS ? given.assigned : nullptr;
        bool isVisible = !isHiddenParameter(argument.parameter) && !(argument.parameter & ORX_DATATYPE_RHS);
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
        return !isMissing(argument->given) || argument->parameter & ORX_DATATYPE_OPTIONAL;
    });
}

bool RegisteredCall::Accepts(const Argument& argument) const {
    TypeCode code = typeCodeOf(argument.parameter);
    if (argument.parameter & (ORX_DATATYPE_ARRAY | ORX_DATATYPE_RETVAL)) return false;
    if (!isObjectType(code))
        return isHiddenParameter(argument.parameter) || isNumericType(code) || code == TypeCode::String ||
               code == TypeCode::Variant;
    if (!(argument.parameter & ORX_DATATYPE_BYVAL)) return false;
    if (isMissing(argument.given)) return true;
    ORX_VARIANT value = givenValue(*argument.given);
    return value.type == ORX_VT_OBJECT &&
           (!value.asObject ||
            isDerivedFrom(*context.Instance(), value.classHandle, typeHandleOf(argument.parameter)));
}

int RegisteredCall::Match(const LateArguments& given) {
    if (!Place(given)) return -1;
    constexpr int same = 2, similar = 1;  // numbers of any types
    int fit = 0;
    for (const Argument& argument : arguments) {
        if (!Accepts(argument)) return -1;
        if (isMissing(argument.given)) continue;
        ORX_VARTYPE wanted = dataTypeToVarType(argument.parameter);
        uint16_t type = givenValue(*argument.given).type;
        bool areNumbers = wanted < ORX_VT_STRING && type < ORX_VT_STRING;
        if (type == wanted)
            fit += same;
        else if (areNumbers)
            fit += similar;
    }
    return fit;
}

// ---- The arguments as the routine reads them

void RegisteredCall::Convert(Argument& argument) {
    TypeCode code = typeCodeOf(argument.parameter);
    if (isHiddenParameter(argument.parameter)) return;
    if (isMissing(argument.given) && code != TypeCode::Variant) {
        argument.value.type = dataTypeToVarType(argument.parameter);
    } else if (code == TypeCode::Variant) {
        static constexpr ORX_VARIANT missing{ORX_VT_ERROR, {}, 0, {.asLong = int32_t(parameterNotFound)}};
        const ORX_VARIANT given = argument.given ? givenValue(*argument.given) : missing;
        if (ORX_ERROR error = copyVariant(context, argument.value, given)) throw orxError(error);
    } else if (isObjectType(code)) {
        argument.value = givenValue(*argument.given);
    } else if (changeVariantType(context, argument.value, *argument.given,
                                 dataTypeToVarType(argument.parameter))) {
        throw orxError(Message::TypeMismatch);
    }
}

// Pushes the arguments and returns the new top of the stack. Values for parameters by reference get storage
// of their own.
uint8_t* RegisteredCall::Push(Argument& argument, void* object, uint8_t* top, uint8_t*& storage) {
    TypeCode code = typeCodeOf(argument.parameter);
    auto push = [&top](const void* bytes, std::size_t size) {
        top -= roundToCells(int(size));
        std::memcpy(top, bytes, size);
        return top;
    };
    auto pushAddress = [&](const void* address) {
        uint32_t cell = orxCellOf(address);
        return push(&cell, sizeof cell);
    };
    switch (code) {
        case TypeCode::Me: return pushAddress(object);
        case TypeCode::Context: return pushAddress(&context);
        case TypeCode::HiddenInteger: {
            uint16_t value = typeHandleOf(argument.parameter);
            return push(&value, sizeof value);
        }
        default: break;
    }
    bool isVariant = code == TypeCode::Variant, isText = code == TypeCode::String;
    const void* value = isVariant ? &argument.value : valueOf(argument.value);
    std::size_t size = valueSize(argument.parameter);
    if (isVariant) size = sizeof(ORX_VARIANT);
    if (isText || isObjectType(code)) size = sizeof(uint32_t);
    if (argument.parameter & ORX_DATATYPE_BYVAL) return push(value, size);

    uint8_t* place = std::exchange(storage, storage + storageSize);
    if (isText)
        *reinterpret_cast<ORX_DESCR*>(place) = newStringDescr(context, textOf(argument.value.asString));
    else
        std::memcpy(place, value, size);
    return pushAddress(place);
}

// Writes a parameter by reference back to the macro's variable.
void RegisteredCall::WriteBack(const Argument& argument, const uint8_t* place) {
    TypeCode code = typeCodeOf(argument.parameter);
    ScopedVariant changed(context);
    if (code == TypeCode::String) {
        auto text = readAt<ORX_DESCR>(place);
        changed.variant.type = ORX_VT_STRING;
        changed.variant.asString = requiredString(textOf(text));
        freeStringDescr(text);
    } else if (code == TypeCode::Variant) {
        changed.variant = readAt<ORX_VARIANT>(place);
    } else {
        changed.variant.type = dataTypeToVarType(argument.parameter);
        std::memcpy(valueOf(changed.variant), place, valueSize(argument.parameter));
    }
    if (!argument.given || !(argument.given->type & ORX_VT_BYREF)) return;
    auto type = ORX_VARTYPE(argument.given->type & ~ORX_VT_BYREF);
    void* variable = argument.given->asReference;
    if (type == ORX_VT_VARIANT) {
        auto& filled = *static_cast<ORX_VARIANT*>(variable);
        if (ORX_ERROR error = copyVariant(context, filled, changed.variant)) throw orxError(error);
        return;
    }
    if (changeVariantType(context, changed.variant, changed.variant, type))
        throw orxError(Message::TypeMismatch);
    if (type == ORX_VT_STRING)
        std::swap(*static_cast<orxRef<char>*>(variable), changed.variant.asString);
    else if (type < ORX_VT_STRING)
        std::memcpy(variable, valueOf(changed.variant), valueSize(ORX_DATATYPE_INTEGER + type - 2));
}

// ---- Calling

// Copies a result that is the text of an argument.
void RegisteredCall::KeepArgumentsText(ORX_CALL& made, const std::vector<const uint8_t*>& places) const {
    auto isArguments = [&](const void* text) {
        for (std::size_t i = 0; i < arguments.size(); i++) {
            bool isString = arguments[i].value.type == ORX_VT_STRING && arguments[i].value.asString == text;
            bool isReferred = places[i] && typeCodeOf(arguments[i].parameter) == TypeCode::String &&
                              readAt<ORX_DESCR>(places[i]).data == text;
            if (isString || isReferred) return true;
        }
        return false;
    };
    TypeCode code = typeCodeOf(routine.resultType);
    if (code == TypeCode::String && made.asString.data && isArguments(made.asString.data))
        made.asString = newStringDescr(context, textOf(made.asString));
    else if (code == TypeCode::Variant && made.asVariant.type == ORX_VT_STRING && made.asVariant.asString &&
             isArguments(made.asVariant.asString))
        made.asVariant.asString = dupString(made.asVariant.asString);
}

// The macro owns the result.
void RegisteredCall::TakeResult(ORX_CALL& made, ORX_VARIANT& result) const {
    TypeCode code = typeCodeOf(routine.resultType);
    result = {};
    if (code == TypeCode::Void) return;
    if (code == TypeCode::Variant) {
        result = made.asVariant;
        return;
    }
    result.type = dataTypeToVarType(routine.resultType);
    if (code == TypeCode::String) {
        result.asString = requiredString(textOf(made.asString));
        freeStringDescr(made.asString);
    } else if (isObjectType(code)) {
        result.type = ORX_VT_OBJECT;
        result.classHandle = typeHandleOf(routine.resultType);
        result.asObject = made.asObject;
    } else {
        std::memcpy(valueOf(result), &made.asLong, valueSize(routine.resultType));
    }
}

void RegisteredCall::Run(void* object, ORX_VARIANT& result) {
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
        if (typeCodeOf(arguments[i].parameter) == TypeCode::Variant) arguments[i].value = {};
        WriteBack(arguments[i], storages[i]);
    }
    TakeResult(made, result);
}

// ---- What classes answer that hosts made of C++ signatures

static const ProcDescriptor* findForm(orxContext& context, HostClass& type, const char* member, int kinds,
                                      const LateArguments& given, bool& isKnown) {
    const ProcDescriptor* best = nullptr;
    int bestMatch = -1;
    for (HostClass* owner = &type; owner; owner = owner->parent) {
        const ProcedureSymbol* found = owner->FindRegisteredMember(member);
        for (const ProcDescriptor* form = found ? found->overloads.get() : nullptr; form;
             form = form->next.get()) {
            isKnown = true;
            bool isCallable = form->entry && form->bindingKind <= uint16_t(BindingKind::Function) &&
                              form->invokeKind & kinds;
            int match = isCallable ? RegisteredCall(context, *form).Match(given) : -1;
            if (match <= bestMatch) continue;
            best = form;
            bestMatch = match;
        }
    }
    return best;
}

// An object may have more members than the variable's class.
static HostClass* ownClass(orxContext& context, const HostClass& type, void* object) {
    auto typeOf = findMethod<ORX_TYPEOF_METHOD>(context, type.handle, SpecialMember::TypeOf);
    if (!typeOf) return nullptr;
    ORX_DATATYPE found = ORX_DATATYPE_CLASS;
    const char* name = nullptr;
    typeOf(object, &found, &name, &context);
    if (!typeHandleOf(found) && name) found = OrxGetClassEx(context.Instance(), name, 1);
    return classFromType(*context.Instance(), found);
}

int32_t OrxInvokeRegistered(void* object, uint16_t classHandle, const char* member, int16_t argumentCount,
                            ORX_VARIANT* arguments, int16_t namedCount, const char* const* names,
                            uint16_t invokeKinds, ORX_VARIANT* result, int16_t, orxContext* context) {
    HostClass* type = classFromType(*context->Instance(), makeType(TypeCode::Class, classHandle));
    if (!type) return ORX_INVOKE_FAILED;
    LateArguments given;
    std::size_t first = invokeKinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF) ? 1 : 0;
    if (first) given.assigned = arguments;
    given.values = {arguments + first, std::size_t(argumentCount) - first};
    given.names = {names, std::size_t(namedCount)};
    bool isKnown = false;
    const char* name = member ? member : "";
    const ProcDescriptor* form = findForm(*context, *type, name, invokeKinds, given, isKnown);
    if (!isKnown) {
        HostClass* own = ownClass(*context, *type, object);
        if (own) form = findForm(*context, *own, name, invokeKinds, given, isKnown);
    }
    if (!form) return isKnown ? ORX_INVOKE_FAILED : ORX_INVOKE_UNKNOWN;
    ORX_ERROR error = resultOf([&] {
        RegisteredCall call(*context, *form);
        call.Match(given);
        ScopedVariant unwanted(*context);
        call.Run(object, result ? *result : unwanted.variant);
        return 0;
    });
    if (error) context->SetError(error);
    return error ? ORX_INVOKE_FAILED : ORX_INVOKE_DONE;
}
