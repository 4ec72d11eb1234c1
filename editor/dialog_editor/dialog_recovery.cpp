#include "editor/dialog_editor/dialog_recovery.h"

#include "platform/file_replacement.h"

void DialogRecovery::Keep(const std::string& text) {
    if (text == kept) return;
    if (text.empty()) {
        file->Remove();
        file.reset();
        kept.clear();
        return;
    }
    if (!file || !file->lock) file = RecoveryFolder("quillon", "dialog").NewFile();
    platform::FileReplacement replacement(file->path.toStdString());
    if (!replacement.Write(text) && !replacement.CommitUnflushed()) kept = text;
}
