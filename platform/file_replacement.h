#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <system_error>

#include "platform/private_folder.h"

namespace platform {

enum class Replacing {
    usual,     // links are followed: what they lead to is replaced
    links,     // where others may have laid one, to a file that must stay
    forOwner,  // nobody else may open the new file, whatever the old one allows
    // As usual, and under all names that the file has. Only for what the user has seen and changed: others
    // may send such a name of a file that must stay.
    allNames,
};

// Writes a file anew beside the old one and puts it in its place at the end, so that whoever opens it finds
// the old file or the new one, whole. The new file belongs to the same group as the old one and is open to
// the same users, from its first moment on. What a program that was killed has left beside the file goes.
// A file whose folder is write-protected stays, and gets the new contents when these are whole.
class FileReplacement {
public:
    explicit FileReplacement(const std::string& path, Replacing replacing = Replacing::usual);
    ~FileReplacement();  // without a successful Commit the old file stays as it was
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    // An empty file that exists from the start, to be written into; empty when it couldn't be made. One that
    // takes its place lacks its lock, so that other programs may remove it as left behind.
    const std::string& PathToWrite() const { return aside; }
    std::error_code Write(std::string_view contents) const;
    // `lastCheck` runs when all is on the disk, just before the old file goes; what it throws leaves this
    // there.
    std::error_code Commit(const std::function<void()>& lastCheck = {});
    std::error_code CommitUnflushed();  // of a file that could be made again: doesn't wait for the disk

private:
    void Forget();

    std::string target;
    std::string aside;
    std::unique_ptr<PrivateFolder> elsewhere;  // where this is written instead of beside the old file
    bool isForOldFile = false;                 // which stays
    int lock = -1;                             // on what is written aside
    std::error_code failure;
};

// What programs that were killed have written aside for this file, and never put in its place.
void removeLeftBehind(const std::string& path);

// For a program that ends at once: removes what was written aside so far. Whoever begins another file waits
// for the end.
void removeUnfinishedFiles();

// Whether the user may give the file other contents, which root may also where it is read-only.
bool mayReplaceFile(const std::string& path);
std::error_code replaceFile(const std::string& path, std::string_view contents);

}  // namespace platform
