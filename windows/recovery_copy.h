#pragma once

#include <QLockFile>
#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// A copy of a document with unsaved changes. If the program is killed, the copy stays for its next start.
// Only the user has access to the folder of the copies.
class RecoveryCopy {
public:
    explicit RecoveryCopy(const QString& program);  // not written yet

    static QString Folder(const QString& program);
    static std::vector<RecoveryCopy> LeftBehind(const QString& program);  // by programs that no longer run

    // Replaces the copy by what the function writes to its path. Both return an error for the user, or an
    // empty string. After an error, the previous copy stays.
    using WriteFile = std::function<std::string(const std::string& path)>;
    std::string Write(const WriteFile& write);
    void Remove();

    const QString& Path() const { return path; }

private:
    bool Lock();  // keeps other programs from taking the copy for one that was left behind

    QString path;
    std::unique_ptr<QLockFile> lock;  // null: there is no copy
};
