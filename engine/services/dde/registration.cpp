#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "services/dde/dde_state.h"

// The DDE functions that every instance has, unless its host switches them off.
static ORX_ERROR startDde(orxInstance& instance) {
    constexpr uint16_t keyword = 208;
    if (!instance.Text(Message::ConversationSwitch).empty()) return 0;
    if (ORX_ERROR error = OrxTypeError(OrxRegisterObjects<DdeState>(&instance))) return error;
    auto* state = new (instance.Heap()) DdeState(instance);
    if (ORX_ERROR error = OrxShareObject(&instance, "_DDE", state, unlisted)) {
        state->DropReference();
        return error;
    }
    instance.ddeState = state;
    return OrxRegisterFunctions(&instance, {OrxMethod<DDEAppReturnCode>("DDEAppReturnCode").Keyword(keyword),
                                            OrxMethod<DDEExecute>("DDEExecute").Keyword(keyword),
                                            OrxMethod<DDEInitiate>("DDEInitiate").Keyword(keyword),
                                            OrxMethod<DDEPoke>("DDEPoke").Keyword(keyword),
                                            OrxMethod<DDERequest>("DDERequest").Keyword(keyword),
                                            OrxMethod<DDETerminate>("DDETerminate").Keyword(keyword)});
}

static const InstanceStep start(InstanceMoment::StartDde, startDde);
