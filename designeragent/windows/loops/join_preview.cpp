#include "designeragent/windows/loops/join_preview.h"

JoinPreview::~JoinPreview() {
    if (isKept) return;
    std::erase_if(former, [&](auto element) { return !document.Universe().Exists(element); });
    document.Select(former);
}
