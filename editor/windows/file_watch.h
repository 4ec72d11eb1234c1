#pragma once

#include <QTimer>
#include <atomic>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "platform/file_version.h"

class MainFrame;

// Notices what other programs do to the files of open macros, also while nobody touches their windows.
class FileWatch {
public:
    explicit FileWatch(MainFrame& mainFrame);

    // Keeps recovery copies of texts that have just gone out of their files.
    void KeepLostTexts();

private:
    struct File {
        std::string place;  // which is found once, as that asks the disk for each folder
        std::optional<platform::FileVersion> version = {};  // nothing: not seen yet
        bool IsAsSeen() const { return version && version->IsIn(place); }
    };
    using Files = std::map<std::string, File>;  // by the paths of the macros
    // Goes on in a thread of its own, as a share of the network may answer slowly or never.
    struct Look {
        Files files;
        std::set<std::string> changed;
        std::atomic<bool> hasEnded = false;
    };

    Files OpenFiles() const;
    void LookAgain();
    void Follow(const std::set<std::string>& changing);

    MainFrame& frame;
    Files seen;
    std::set<std::string> behind;  // the windows don't show yet what others have done to them
    std::shared_ptr<Look> look;
    QTimer timer;
};
