#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "core/errors/error.h"
#include "core/orx.h"

class HostClass;
class Symbol;
class SymbolTable;
struct ProcDescriptor;

// What the functions share with which a host registers names and takes them back.

// Whether the names of a compile are none of the calling thread's business.
bool otherThreadCompiles(const orxInstance& instance);
// Whether a name registered now stays, or holds for the running compile only.
bool registersPermanently(const orxInstance& instance);
// The table that receives it.
SymbolTable& registrationNames(orxInstance& instance);

void checkName(const char* name);  // throws BadProcedureArgument for none
// Throws what is wrong with a type that a host gives: the error that stands in its place, or InvalidType for
// none.
void checkType(orxInstance& instance, ORX_DATATYPE type);
// Raises InvalidType for a parameter that no call could fill.
void checkParameters(const ProcDescriptor& form);
Symbol* findRegistered(const SymbolTable& table, std::string_view name);  // not a placeholder

// A type that goes with the running compile. What stays must not need it.
bool isTemporaryType(orxInstance& instance, ORX_DATATYPE type);

// Removes everything that depends on unregistered types, then the types.
void finishUnregistrations(orxInstance& instance, ORX_UNREGISTER_CALLBACK notice = nullptr);

// Another form of a procedure that is registered already, or a new one. Throws IllegalRedefinition when the
// name is taken.
void registerProcedure(orxInstance& instance, std::string_view name, std::unique_ptr<ProcDescriptor> form);
// Object parameters that are not passed by value receive an object.
void markObjectOutputs(ProcDescriptor& form);

inline constexpr std::size_t mostParameters = 32;

// Registers the rows as members of the class, or as plain functions when it is null. At the first row that is
// wrong it stops and answers its error; the rows before it stay.
ORX_ERROR registerRows(orxInstance& instance, HostClass* owner, std::span<const ORX_METHOD> rows,
                       int16_t* failingRow);

// For functions that answer with a type: an error comes in the type's place.
template <typename Work>
ORX_DATATYPE typeOrError(Work&& work) {
    ORX_DATATYPE type = 0;
    ORX_ERROR error = resultOf([&]() -> ORX_ERROR {
        type = work();
        return 0;
    });
    return error ? OrxMakeTypeError(error) : type;
}
