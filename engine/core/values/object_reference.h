#pragma once

#include "core/orx.h"

enum class SpecialMember;

// References to host objects. The engine knows them only through the reserved methods of their classes.

// A reserved method of a class, or of its nearest ancestor that has it. Null when there is none.
ORX_ENTRY findMethod(orxContext& context, uint16_t classHandle, SpecialMember which);

template <typename Method>
Method findMethod(orxContext& context, uint16_t classHandle, SpecialMember which) {
    return reinterpret_cast<Method>(findMethod(context, classHandle, which));
}

// A class without the method doesn't count references. Errors that the method stores stay in the context.
void callClassAddRef(orxContext& context, void* object, uint16_t classHandle);
void callClassDecRef(orxContext& context, void* object, uint16_t classHandle);
// The same when no statement can have the object without a reference of its own.
void dropReference(orxContext& context, void* object, uint16_t classHandle);

// The object that a variable of the class begins with: a new one when the class wants that, else null.
void* newVariableObject(orxContext& context, uint16_t classHandle);

// Gets the value of the object's default member. False when it has none or the value is an object itself.
bool getObjectDefaultValue(orxContext& context, const ORX_VARIANT& object, ORX_VARIANT& value);
