/*
 * Decides which path to open when the user wants to change a file. A path that isn't an installed
 * example, or that doesn't exist, comes back unchanged and without a question. Otherwise the user
 * is asked first and the examples are copied after that; if copying fails, an earlier copy is
 * used, or a second question offers the example itself.
 */
#include "windows/example_copy.h"

#include <QFileInfo>
#include <filesystem>

#include "platform/suite_files.h"

std::optional<QString> changeableFile(
    const QString& path, const std::function<bool(const QString& question, const QString& action)>& confirm) {
    if (!platform::isInstalledExample(path.toStdString()) || !QFileInfo::exists(path)) return path;
    QString folder = QString::fromStdString(platform::ownExampleFolder());
    const QString copy =
        QString::fromStdString(platform::placeOfExampleCopy(path.toStdString(), folder.toStdString()));
    const bool isCopied = QFileInfo::exists(copy);  // then only files that are missing beside it are copied
    QString question = isCopied ? "%1 is an example and can't be changed. Open your copy, %2?"
                                : "%1 is an example and can't be changed. Copy the examples to %2 and open "
                                  "the copy?";
    // With two arguments, arg() fills in both places in one pass, so a path that contains "%2"
    // itself isn't changed.
    if (!confirm(question.arg(path, isCopied ? copy : folder), "Open Copy")) return {};
    try {
        return QString::fromStdString(platform::copyOfExample(path.toStdString(), folder.toStdString()));
    } catch (const std::filesystem::filesystem_error& failure) {
        // The earlier copy can be opened even if files beside it couldn't be added, and the user
        // has agreed to that already.
        if (isCopied) return copy;
        question = "The examples can't be copied to %1: %2. Open %3 itself? Changes need another name then.";
        question = question.arg(folder, QString::fromStdString(failure.code().message()), path);
        return confirm(question, "Open") ? std::optional(path) : std::nullopt;
    }
}
