#include "core/host/desktop.h"

#include "core/instance/instance.h"
#include "platform/terminal.h"

constinit const ORX_DESKTOP orxNoDesktop = {
    .dispatch = [](orxInstance*) -> int16_t { return 0; },
    .activate = [](orxInstance*, const char*) -> int16_t { return 0; },
    .beep = [](orxInstance*) { platform::soundBell(); },
    .clearClipboard = [](orxInstance*) -> int16_t { return 0; },
    .hasClipboardFormat = [](orxInstance*, int16_t) -> int16_t { return 0; },
    .getClipboardText = [](orxInstance*, char*, uint16_t) -> uint16_t { return 0; },
    .setClipboardText = [](orxInstance*, const char*) {},
};

ORX_ERROR OrxSetDesktop(orxInstance* instance, const ORX_DESKTOP* hooks, uint16_t size) {
    constexpr ORX_ERROR badTable = -1071;
    if (hooks && size != sizeof *hooks) return badTable;
    instance->callbacks.desktop = hooks ? *hooks : orxNoDesktop;
    return 0;
}
