#pragma once

#include <span>
#include <vector>

#include "core/orx.h"
#include "core/symbols/procedure_descriptor.h"
#include "core/values/variant.h"

// What a macro that found a member only while it runs gives to it. The last argument of the source comes
// first.
struct LateArguments {
    ORX_VARIANT* assigned = nullptr;  // to a property
    std::span<ORX_VARIANT> values;
    std::span<const char* const> names;  // of the first ones
};

// A call of a routine that the host registered with its types, made with Variants.
class RegisteredCall {
public:
    RegisteredCall(orxContext& context, const ProcDescriptor& routine);
    ~RegisteredCall();
    RegisteredCall(const RegisteredCall&) = delete;
    RegisteredCall& operator=(const RegisteredCall&) = delete;

    // How well the arguments' types fit the parameters'; -1 when the routine can't take them all.
    int Match(const LateArguments& arguments);
    // Throws TypeMismatch for what can't become a parameter's type.
    void Run(void* object, ORX_VARIANT& result);

private:
    struct Argument {
        ORX_DATATYPE parameter;
        ORX_VARIANT* given;  // null: left out, or hidden from macros
        ORX_VARIANT value;   // as the parameter's type, owned
    };

    bool Place(const LateArguments& arguments);
    bool Accepts(const Argument& argument) const;
    void Convert(Argument& argument);
    uint8_t* Push(Argument& argument, void* object, uint8_t* top, uint8_t*& storage);
    void WriteBack(const Argument& argument, const uint8_t* storage);
    void KeepArgumentsText(ORX_CALL& made, const std::vector<const uint8_t*>& places) const;
    void TakeResult(ORX_CALL& made, ORX_VARIANT& result) const;

    orxContext& context;
    const ProcDescriptor& routine;
    std::vector<Argument> arguments;
};
