#include "core/instance/host_callbacks.h"

#include "core/instance/instance.h"

ORX_ERROR RunHostCallbacks(ORX_CALLBACK_KIND kind, orxContext& context) {
    // By index: a callback may register another one.
    auto& functions = context.Instance()->callbacks.byKind[kind];
    for (std::size_t i = 0; i < functions.size(); i++) {
        ORX_ERROR answer = reinterpret_cast<ORX_EVENT_CALLBACK>(functions[i])(kind, &context);
        if (answer != 0) return answer;
    }
    return 0;
}
