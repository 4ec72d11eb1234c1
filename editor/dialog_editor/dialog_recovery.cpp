/*
 * Writes a text to the recovery file only if it differs from the last one kept, and removes the
 * file for an empty text; `kept` changes after success only, so a failed write is tried again at
 * the next call.
 */
#include "editor/dialog_editor/dialog_recovery.h"

#include "platform/file_replacement.h"

bool DialogRecovery::Keep(const std::string& text, const std::string& former) {
    if (text == kept) return true;
    if (text.empty()) {
        file->Remove();
        file.reset();
        kept.clear();
        return true;
    }
    auto write = [&](const std::string& path) {
        platform::FileReplacement replacement(path);
        const std::error_code failure = replacement.Write(former.empty() ? text : text + '\0' + former);
        return failure ? failure : replacement.CommitUnflushed();
    };
    if (RecoveryFolder("quillon", "dialog").Write(file, write)) return false;
    kept = text;
    return true;
}
