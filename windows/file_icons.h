#pragma once

#include <QFileIconProvider>

// Knows files by their names alone. Qt would read the beginning of each file in a folder, and wait for ever
// where one gives nothing yet, such as /proc/kmsg.
class FileIcons : public QFileIconProvider {
public:
    QIcon icon(const QFileInfo& file) const override;
    using QFileIconProvider::icon;
    QString type(const QFileInfo& file) const override;
};
