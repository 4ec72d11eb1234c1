#pragma once

#include <span>
#include <vector>

#include "core/orx.h"
#include "core/symbols/procedure_descriptor.h"
#include "core/values/variant.h"

// The arguments of a late-bound call, in reverse order.
struct LateArguments {
    ORX_VARIANT* assigned = nullptr;  // to a property
    std::span<ORX_VARIANT> values;
    std::span<const char* const> names;  // of the first ones
};

// Calls a routine that the host has registered with its prototype, with arguments in Variants.
class RegisteredCall {
public:
    RegisteredCall(orxContext& context, const ProcDescriptor& routine);
    ~RegisteredCall();
    RegisteredCall(const RegisteredCall&) = delete;
    RegisteredCall& operator=(const RegisteredCall&) = delete;

    // How well the types of the arguments match the parameters. -1: too many arguments.
    int Match(const LateArguments& arguments);
    // Throws TypeMismatch for an argument that can't be converted.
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
