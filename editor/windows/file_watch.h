#pragma once

#include <QTimer>
#include <map>
#include <string>

#include "platform/file_version.h"

class MainFrame;

// Notices what other programs do to the files of open macros, also while nobody touches their windows.
class FileWatch {
public:
    explicit FileWatch(MainFrame& mainFrame);

    // Keeps recovery copies of texts that went out of their files. True: files aren't as they were.
    bool KeepLostTexts();

private:
    void Look();

    MainFrame& frame;
    std::map<std::string, platform::FileVersion> seen;
    bool isBehind = false;  // the windows don't show yet what others have done
    QTimer timer;
};
