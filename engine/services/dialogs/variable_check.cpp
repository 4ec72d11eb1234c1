#include "services/dialogs/variable_check.h"

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"
#include "interp/verifier/data_map.h"

static orxKnownCell placeOf(const orxDataMap& data, const orxActivation& running, const void* variable) {
    auto offsetFrom = [&](const uint8_t* start) { return static_cast<const uint8_t*>(variable) - start; };
    int64_t inFrame = offsetFrom(running.frame);
    if (inFrame >= 0 && inFrame < running.code->localBytes)
        return data.Resolve({orxKnownCell::FrameAddress, 0, int32_t(inFrame)});
    int64_t inModule = running.moduleData ? offsetFrom(running.moduleData) : -1;
    bool isThere = inModule >= 0 && inModule < running.code->module.dataSize;
    return isThere ? data.InModule(uint32_t(inModule)) : orxKnownCell{};
}

void orxCheckDialogVariable(orxThread& thread, const orxDialogRecord& dialog, const void* variable) {
    const orxActivation& running = *thread.interpreter->activation;
    orxDataMap data(*running.code);
    const orxKnownCell place = placeOf(data, running, variable);
    for (const orxDialogControl& control : dialog.controls) {
        if (!control.HasField()) continue;
        orxKnownCell field = place;
        field.offset += control.field;
        field = data.Member(field);
        ORX_DATATYPE wanted = control.HoldsText() ? ORX_DATATYPE_STRING : ORX_DATATYPE_INTEGER;
        bool fits = field.kind == orxKnownCell::Place && field.offset == 0 &&
                    orxTypeCodeOf(field.type) == orxTypeCodeOf(wanted);
        if (!fits)
            throw orxError(Message::BadModuleFormat, "A dialog's variable lacks the values of its controls");
    }
}
