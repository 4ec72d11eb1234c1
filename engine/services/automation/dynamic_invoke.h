#pragma once

#include "core/orx.h"

// The `_dynamicInvoke` of automation objects: an ORX_DYNAMICINVOKE_METHOD that reaches every member by name.
int32_t oleDynamicInvoke(void* object, uint16_t classHandle, const char* member, int16_t argumentCount,
                         ORX_VARIANT* arguments, int16_t namedCount, const char* const* names,
                         uint16_t invokeKinds, ORX_VARIANT* result, int16_t callFlag, orxContext* context);
