#include "editor/windows/file_watch.h"

#include <QApplication>
#include <utility>

#include "editor/windows/main_frame.h"

FileWatch::FileWatch(MainFrame& mainFrame) : frame(mainFrame) {
    QObject::connect(&timer, &QTimer::timeout, [this] { Look(); });
    timer.start(std::chrono::seconds(1));
}

bool FileWatch::KeepLostTexts() {
    std::map<std::string, platform::FileVersion> present;
    bool hasChanged = false;
    for (MacroWindow* editor : frame.Editors()) {
        const MacroDocument& document = editor->Document();
        if (document.IsUntitled()) continue;
        const std::string path = frame.Host().files.NativePath(document.GetPath()).native();
        const auto known = seen.find(path);
        if (known != seen.end() && known->second.IsIn(path)) {
            present.insert(*known);
            continue;
        }
        present.emplace(path, path);
        editor->Recovery().UpdateNow();
        hasChanged = true;
    }
    seen = std::move(present);
    return hasChanged;
}

// Other programs may still be writing: a file is shown once it stays as it is. While the user answers a
// question about the text, or draws its dialog, it doesn't change either.
void FileWatch::Look() {
    const bool isChanging = KeepLostTexts();
    isBehind |= isChanging;
    if (isChanging || !isBehind || !frame.isEnabled() || QApplication::activeModalWidget()) return;
    isBehind = false;
    frame.FollowFiles();
}
