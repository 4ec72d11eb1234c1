#pragma once

#include <QImage>
#include <QString>

// The pictures that macros can show. A null image: there is none, or it is damaged.
QImage readBmpFile(const QString& path);
QImage pictureOnClipboard();
