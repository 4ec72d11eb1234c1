#include "core/instance/host_callbacks.h"

#include "core/instance/instance.h"

ORX_ERROR runHostCallbacks(ORX_CALLBACK_KIND kind, orxContext& context) {
    for (ORX_ENTRY callback : context.Instance()->callbacks.byKind[kind]) {
        ORX_ERROR answer = reinterpret_cast<ORX_EVENT_CALLBACK>(callback)(kind, &context);
        if (answer != 0) return answer;
    }
    return 0;
}
