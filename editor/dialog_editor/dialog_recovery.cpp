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
    if (!file || !file->lock) file = RecoveryFolder("quillon", "dialog").NewFile();
    platform::FileReplacement replacement(file->path.toStdString());
    if (replacement.Write(former.empty() ? text : text + '\0' + former) || replacement.CommitUnflushed())
        return false;
    kept = text;
    return true;
}
