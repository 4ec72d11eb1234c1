#include "services/dialogs/variable_check.h"

#include "core/errors/error.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"
#include "interp/verifier/data_map.h"

static KnownCell placeOf(const DataMap& data, const Activation& running, const void* variable) {
    auto offsetFrom = [&](const uint8_t* start) { return static_cast<const uint8_t*>(variable) - start; };
    int64_t inFrame = offsetFrom(running.frame);
    if (inFrame >= 0 && inFrame < running.code->localBytes)
        return data.Resolve({KnownCell::FrameAddress, 0, int32_t(inFrame)});
    int64_t inModule = running.moduleData ? offsetFrom(running.moduleData) : -1;
    bool isThere = inModule >= 0 && inModule < running.code->module.dataSize;
    return isThere ? data.InModule(uint32_t(inModule)) : KnownCell{};
}

void checkDialogVariable(orxThread& thread, const DialogRecord& dialog, const void* variable) {
    const Activation& running = *thread.interpreter->activation;
    DataMap data(*running.code);
    const KnownCell place = placeOf(data, running, variable);
    for (const ControlRecord& control : dialog.controls) {
        if (!control.HasField()) continue;
        KnownCell field = place;
        field.offset += control.field;
        field = data.Member(field);
        ORX_DATATYPE wanted = control.HoldsText() ? ORX_DATATYPE_STRING : ORX_DATATYPE_INTEGER;
        bool fits = field.kind == KnownCell::Place && field.offset == 0 &&
                    typeCodeOf(field.type) == typeCodeOf(wanted);
        if (!fits)
            throw orxError(Message::BadModuleFormat, "A dialog's variable lacks the values of its controls");
    }
}
