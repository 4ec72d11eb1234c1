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
    using Versions = std::map<std::string, std::optional<platform::FileVersion>>;  // nothing: not seen yet
    // Goes on in a thread of its own, as a share of the network may answer slowly or never.
    struct Look {
        Versions versions;
        std::set<std::string> changed;
        std::atomic<bool> hasEnded = false;
    };

    Versions Known() const;  // of the files that are open now
    void LookAgain();
    void Follow(const std::set<std::string>& changing);

    MainFrame& frame;
    Versions seen;
    std::set<std::string> behind;  // the windows don't show yet what others have done to them
    std::shared_ptr<Look> look;
    QTimer timer;
};
