#include "windows/example_copy.h"

#include <QStandardPaths>

#include "platform/suite_files.h"

std::optional<QString> changeableFile(
    const QString& path, const std::function<bool(const QString& question, const QString& action)>& confirm) {
    if (!platform::isFixedExample(path.toStdString())) return path;
    QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + "/orx examples";
    QString question =
        QString("%1 is an example and can't be changed. Copy the examples to %2 and open the copy?");
    if (!confirm(question.arg(path, folder), "Open Copy")) return {};
    return QString::fromStdString(platform::copyOfExample(path.toStdString(), folder.toStdString()));
}
