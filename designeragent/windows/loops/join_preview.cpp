/*
 * Ends a preview by putting back the former selection, without elements that no longer exist.
 */
#include "designeragent/windows/loops/join_preview.h"

JoinPreview::~JoinPreview() {
    if (isKept) return;
    std::erase_if(former, [&](auto element) { return !universe.Document().Universe().Exists(element); });
    universe.Document().Select(former);
}
