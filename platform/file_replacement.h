#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <system_error>

#include "platform/private_folder.h"

namespace platform {

enum class Replacing {
    usual,     // the target of a symbolic link
    links,     // a symbolic link itself, which somebody else may have made
    forOwner,  // the new file can be read by its owner alone
};

// Replaces a file atomically: writes a temporary file beside it, which is renamed at the end. The new file
// has the owner, group and permissions of the old one from the start. Where this user can't give it these,
// the folder is write-protected or the old file has further hard links, the old file is overwritten once the
// new contents are complete.
class FileReplacement {
public:
    explicit FileReplacement(const std::string& path, Replacing replacing = Replacing::usual);
    ~FileReplacement();  // without a successful Commit the old file stays as it was
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    // The temporary file, which exists and is to be written into, not replaced. Empty: it couldn't be made.
    const std::string& PathToWrite() const { return aside; }
    std::error_code Write(std::string_view contents) const;
    // `lastCheck` is called when all is on the disk. What it throws leaves the old file in place.
    std::error_code Commit(const std::function<void()>& lastCheck = {});
    std::error_code CommitUnflushed();  // doesn't wait for the disk

private:
    void Forget();

    std::string target;
    std::string aside;
    std::unique_ptr<PrivateFolder> elsewhere;  // for the temporary file, where the folder is write-protected
    bool overwrites = false;                   // the old file, instead of replacing it
    int file = -1;                             // the temporary one
    std::error_code failure;
};

// Removes all temporary files of this process, which has to end then: the next FileReplacement waits for
// ever.
void removeUnfinishedFiles();

// Whether the user may write the file. Root may write read-only ones, too.
bool mayReplaceFile(const std::string& path);
std::error_code replaceFile(const std::string& path, std::string_view contents);

// Why a file couldn't be saved, and what its user can do. Without a full stop.
std::string whyNotSaved(const std::error_code& failure);

}  // namespace platform
