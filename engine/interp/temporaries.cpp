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

int orxInterpreter::HolderOf(const void* start, size_t bytes) const {
    const uint8_t* end = activation->frame + activation->code->localBytes;
    uint32_t first = orxCellOf(start);
    for (const uint8_t* cell = stackStart; cell < end; cell += orxCellSize) {
        if (orxRead<uint32_t>(cell) - first >= bytes) continue;
        int level = Depth();
        while (activations[size_t(level)].frame > cell) level--;
        return level;
    }
    return noHolder;
}

void orxInterpreter::KeepArray(const ORX_DESCR& array, int level) {
    keptArrays.push_back({array, level});
    attention = true;
}

// Those that only ended statements had.
void orxInterpreter::ReleaseKeptArrays(int fromLevel) {
    std::erase_if(keptArrays, [&](KeptArray& kept) {
        if (kept.level < fromLevel) return false;
        ApplyDataOpToArray(thread, orxTypesOf(instance, *orxArrayBlock(kept.array)), kept.array,
                           orxDataOperation::Release);
        orxHeap::Free(kept.array.data);
        return true;
    });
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
