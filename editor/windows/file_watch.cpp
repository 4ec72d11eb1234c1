#include "editor/windows/file_watch.h"

#include <QApplication>
#include <algorithm>
#include <thread>
#include <utility>

#include "editor/windows/main_frame.h"

static bool isAsSeen(const std::optional<platform::FileVersion>& version, const std::string& path) {
    return version && version->IsIn(path);
}

// Empty: it has no file.
static std::string pathOf(MainFrame& frame, MacroWindow& editor) {
    const MacroDocument& document = editor.Document();
    return document.IsUntitled() ? "" : frame.Host().files.NativePath(document.GetPath()).native();
}

FileWatch::FileWatch(MainFrame& mainFrame) : frame(mainFrame) {
    QObject::connect(&timer, &QTimer::timeout, [this] { LookAgain(); });
    timer.start(std::chrono::seconds(1));
}

void FileWatch::KeepLostTexts() {
    for (MacroWindow* editor : frame.Editors()) {
        const std::string path = pathOf(frame, *editor);
        if (!path.empty() && !isAsSeen(seen[path], path)) editor->Recovery().UpdateNow();
    }
}

FileWatch::Versions FileWatch::Known() const {
    Versions known;
    for (MacroWindow* editor : frame.Editors()) {
        const std::string path = pathOf(frame, *editor);
        const auto version = seen.find(path);
        if (!path.empty()) known[path] = version == seen.end() ? std::nullopt : version->second;
    }
    return known;
}

void FileWatch::LookAgain() {
    if (look && !look->hasEnded) return;
    if (look) {
        seen = std::move(look->versions);
        Follow(look->changed);
    }
    look = std::make_shared<Look>();
    look->versions = Known();
    std::thread([present = look] {
        for (auto& [path, version] : present->versions) {
            if (isAsSeen(version, path)) continue;
            version.emplace(path);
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
        followed.swap(behind);
    }
    for (MacroWindow* editor : frame.Editors()) {
        const std::string path = pathOf(frame, *editor);
        const bool isLost = changing.contains(path) && behind.insert(path).second;
        if (isLost || followed.contains(path)) editor->Recovery().UpdateNow();
    }
}
