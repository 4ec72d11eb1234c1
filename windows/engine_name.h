#pragma once

#include <QString>
#include <string>

#include "platform/spelled_names.h"

// Of a file, which the engine finds by it whatever letters the name has.
inline std::string toEngineName(const QString& file) {
    return platform::nameFromUtf8(file.toStdString());
}
