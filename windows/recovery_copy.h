#pragma once

#include <QLockFile>
#include <QString>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// The copy of a document while it has changes that aren't saved. A program that ends by force leaves it
// behind for its next start. Copies stand in a folder that nobody but their user can enter.
class RecoveryCopy {
public:
    explicit RecoveryCopy(const QString& program);  // which isn't there yet

    static QString Folder(const QString& program);
    static std::vector<RecoveryCopy> LeftBehind(const QString& program);  // by programs that run no longer

    // Writes the copy anew by this function, which gets its path. Both tell why it can't be written; then the
    // former one stays. Empty: it is.
    using WriteFile = std::function<std::string(const std::string& path)>;
    std::string Write(const WriteFile& write);
    void Remove();

    const QString& Path() const { return path; }

private:
    bool Lock();  // so that no other program takes it for left behind

    QString path;
    std::unique_ptr<QLockFile> lock;  // null: there is no copy
};
