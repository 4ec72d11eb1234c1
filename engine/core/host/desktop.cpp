/*
 * Supplies the desktop hooks of an instance. The host's table is copied, and its empty places are
 * filled from noDesktop, so that callers such as the clipboard object can call a hook without
 * testing it for null.
 */
#include "core/instance/instance.h"
#include "platform/terminal.h"

// With constinit the table is ready before any constructor of a global runs, in whatever order
// those come.
constinit const ORX_DESKTOP noDesktop = {
    .dispatch = [](orxInstance*) -> int16_t { return 0; },
    .activate = [](orxInstance*, const char*) -> int16_t { return 0; },
    .beep = [](orxInstance*) { platform::soundBell(); },
    .clearClipboard = [](orxInstance*) -> int16_t { return 0; },
    .hasClipboardFormat = [](orxInstance*, int16_t) -> int16_t { return 0; },
    .getClipboardText = [](orxInstance*, char*, uint16_t) -> uint16_t { return 0; },
    .setClipboardText = [](orxInstance*, const char*) {},
};

// Only the hooks named in the template arguments are filled. A new member of ORX_DESKTOP must be
// added to the list in OrxSetDesktop, or it can stay null.
template <auto... hooks>
static void addMissing(ORX_DESKTOP& desktop) {
    ((desktop.*hooks = desktop.*hooks ? desktop.*hooks : noDesktop.*hooks), ...);
}

ORX_ERROR OrxSetDesktop(orxInstance* instance, const ORX_DESKTOP* hooks, uint16_t size) {
    // Null brings the defaults back, and the size doesn't matter then.
    if (hooks && size != sizeof *hooks) return Message::BadHookTableSize;
    ORX_DESKTOP& desktop = instance->callbacks.desktop;
    desktop = hooks ? *hooks : noDesktop;
    addMissing<&ORX_DESKTOP::dispatch, &ORX_DESKTOP::activate, &ORX_DESKTOP::beep,
               &ORX_DESKTOP::clearClipboard, &ORX_DESKTOP::hasClipboardFormat, &ORX_DESKTOP::getClipboardText,
               &ORX_DESKTOP::setClipboardText>(desktop);
    return 0;
}
