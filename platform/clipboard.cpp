#include "platform/clipboard.h"

namespace platform {

static Clipboard noClipboard;
static Clipboard* clipboardInUse = &noClipboard;

Clipboard& clipboard() {
    return *clipboardInUse;
}

void replaceClipboard(Clipboard* replacement) {
    clipboardInUse = replacement ? replacement : &noClipboard;
}

}  // namespace platform
