#pragma once

#include "core/orx.h"

enum class orxSpecialMember;

// References to host objects. The engine knows them only through the reserved methods of their classes.

// A reserved method of a class, or of its nearest ancestor that has it. Null when there is none.
ORX_ENTRY orxFindMethod(orxContext& context, uint16_t classHandle, orxSpecialMember which);

template <typename Method>
Method orxFindMethod(orxContext& context, uint16_t classHandle, orxSpecialMember which) {
    return reinterpret_cast<Method>(orxFindMethod(context, classHandle, which));
}

// A class without the method doesn't count references. Errors that the method stores stay in the context.
void CallClassAddRef(orxContext& context, void* object, uint16_t classHandle);
void CallClassDecRef(orxContext& context, void* object, uint16_t classHandle);
// The same when no statement can have the object without a reference of its own.
void orxDropReference(orxContext& context, void* object, uint16_t classHandle);

// The object that a variable of the class begins with: a new one when the class wants that, else null.
void* orxNewVariableObject(orxContext& context, uint16_t classHandle);

// Gets the value of the object's default member. False when it has none or the value is an object itself.
bool GetObjectDefaultValue(orxContext& context, const ORX_VARIANT& object, ORX_VARIANT& value);
