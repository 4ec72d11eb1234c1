#pragma once

#include <QImage>
#include <QString>

// Null: there is no such picture, or it is damaged.
QImage readBmpFile(const QString& path);
