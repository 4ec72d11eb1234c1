#include <utility>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"
#include "core/values/typed_data.h"
#include "core/values/variant.h"
#include "interp/interpreter.h"
#include "interp/modules/data_types.h"

// What a statement leaves behind, and the variables of a procedure that ends.

void orxInterpreter::AddTemporary(orxTemporary::Kind kind, void* value, uint16_t classHandle) {
    temporaries.push_back({value, kind, classHandle});
    temporaryCount = uint32_t(temporaries.size());
    attention = true;
}

void orxInterpreter::ReleaseTemporaries() {
    for (uint32_t i = activation->firstTemporary; i < temporaryCount; i++) Release(temporaries[i]);
    temporaries.resize(activation->firstTemporary);
    temporaryCount = activation->firstTemporary;
}

void orxInterpreter::Release(orxTemporary temporary) {
    switch (temporary.kind) {
        case orxTemporary::Object:
            LeaveInterpreter();
            CallClassDecRef(thread, temporary.value, temporary.classHandle);
            EnterInterpreter();
            break;
        case orxTemporary::Variant: {
            ORX_ERROR error = ClearVariant(thread, *static_cast<ORX_VARIANT*>(temporary.value));
            if (error) thread.SetError(error);
            break;
        }
        case orxTemporary::String: OrxFreeString(static_cast<char*>(temporary.value)); break;
    }
}

// ---- Arrays that were replaced while a procedure had one of their elements

static bool hasAddressIn(const uint8_t* cell, const uint8_t* end, const ORX_DESCR& array) {
    ORX_ARRAY_BLOCK& block = *orxArrayBlock(array);
    uint32_t first = orxCellOf(block.Elements()), bytes = uint32_t{array.length} * block.elementSize;
    for (; cell < end; cell += orxCellSize)
        if (orxRead<uint32_t>(cell) - first < bytes) return true;
    return false;
}

bool orxInterpreter::IsInUse(const ORX_DESCR& array) const {
    if (!activation->code) return false;
    return hasAddressIn(stackStart, activation->frame - orxFrameStart + activation->code->stackNeed, array);
}

void orxInterpreter::KeepArray(const ORX_DESCR& array) {
    keptArrays.push_back(array);
    attention = true;
}

void orxInterpreter::ReleaseKept() {
    const uint8_t* end = activation->code ? activation->frame + activation->code->localBytes : stackStart;
    std::erase_if(keptArrays, [&](ORX_DESCR& array) {
        if (hasAddressIn(stackStart, end, array)) return false;
        ApplyDataOpToArray(thread, orxTypesOf(instance, *orxArrayBlock(array)), array,
                           orxDataOperation::Release);
        orxHeap::Free(array.data);
        return true;
    });
    for (orxTemporary& kept : std::exchange(keptObjects, {})) Release(kept);  // those in use come back
}

// ---- Objects that a procedure drops while its caller passes them

bool orxInterpreter::HasCallerWith(const void* object) const {
    for (const orxActivation* caller = activations.get() + 1; caller < activation; caller++) {
        const uint8_t* cell = caller->frame + caller->code->localBytes;
        const uint8_t* end = caller[1].frame - orxFrameStart;
        for (; cell < end; cell += orxCellSize)
            if (orxReadAddress(cell) == object) return true;
    }
    return false;
}

bool orxInterpreter::KeepObject(void* object, uint16_t classHandle) {
    if (!HasCallerWith(object)) return false;
    keptObjects.push_back({object, orxTemporary::Object, classHandle});
    attention = true;
    return true;
}

// ---- Variables of a procedure

void orxInterpreter::InitialiseLocals() {
    const orxPreparedCode& code = *activation->code;
    uint8_t* frame = activation->frame;
    ORX_ERROR error = ApplyDataOpToBlock(thread, orxTypesOf(code.module), code.frameVariables, frame,
                                         frame + code.descriptorsStart, orxDataOperation::Initialise);
    if (error) throw orxError(error);
}

ORX_ERROR orxInterpreter::ReleaseLocals() {
    const orxPreparedCode& code = *activation->code;
    if (!code.releasesLocals) return 0;
    uint8_t* frame = activation->frame;
    return ApplyDataOpToBlock(thread, orxTypesOf(code.module), code.frameVariables, frame,
                              frame + code.descriptorsStart, orxDataOperation::Release);
}
