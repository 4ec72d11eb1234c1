/*
 * Once a second compares the files of the open macros with the versions last seen, and lets the
 * frame catch up once a changed file has settled. Each tick takes over the result of the previous
 * look, passes the changed paths to Follow and starts the next look in a thread. That thread works
 * on its own Look alone and sets hasEnded last, so the result is read only after it is complete.
 */
#include "editor/windows/file_watch.h"

#include <QApplication>
#include <algorithm>
#include <thread>
#include <utility>

#include "editor/windows/main_frame.h"

FileWatch::FileWatch(MainFrame& mainFrame) : frame(mainFrame) {
    QObject::connect(&timer, &QTimer::timeout, [this] { LookAgain(); });
    timer.start(std::chrono::seconds(1));
}

void FileWatch::KeepLostTexts() {
    seen = OpenFiles();
    for (MacroWindow* editor : frame.Editors()) {
        const auto file = seen.find(editor->Document().GetPath());
        if (file != seen.end() && !file->second.IsAsSeen()) editor->Recovery().UpdateNow();
    }
}

FileWatch::Files FileWatch::OpenFiles() const {
    Files files;
    for (MacroWindow* editor : frame.Editors()) {
        const std::string path = editor->Document().GetPath();
        if (editor->Document().IsUntitled()) continue;
        const auto known = seen.find(path);
        files[path] =
            known == seen.end() ? File{frame.Host().files.NativePath(path).native()} : known->second;
    }
    return files;
}

void FileWatch::LookAgain() {
    // A look that hangs holds back the next ones, so that at most one thread runs at a time.
    if (look && !look->hasEnded) return;
    if (look) {
        seen = std::move(look->files);
        Follow(look->changed);
    }
    look = std::make_shared<Look>();
    look->files = OpenFiles();
    // The thread holds a share of the look, which therefore stays valid even if this object is
    // gone before the disk answers.
    std::thread([present = look] {
        for (auto& [path, file] : present->files) {
            if (file.IsAsSeen()) continue;
            file.version.emplace(file.place);
            present->changed.insert(path);
        }
        present->hasEnded = true;
    }).detach();
}

// Other programs may still be writing: a file is shown once it stays as it is. While a macro runs, the user
// answers a question about the text or draws its dialog, it doesn't change either.
void FileWatch::Follow(const std::set<std::string>& changing) {
    const bool mayFollow =
        frame.Host().runs.Depth() == 0 && frame.isEnabled() && !QApplication::activeModalWidget();
    const bool isAnyReady =
        std::ranges::any_of(behind, [&](const std::string& path) { return !changing.contains(path); });
    std::set<std::string> followed;
    if (mayFollow && isAnyReady) {
        frame.FollowFiles();
        // Empties behind as well. Files that are still changing are put back by the loop below.
        followed.swap(behind);
    }
    for (MacroWindow* editor : frame.Editors()) {
        const std::string path = editor->Document().GetPath();
        // The insertion succeeds only when a path is new in behind, so a file that changes for ten
        // seconds updates the recovery copy once, not at every look.
        const bool isLost = changing.contains(path) && behind.insert(path).second;
        if (isLost || followed.contains(path)) editor->Recovery().UpdateNow();
    }
}
