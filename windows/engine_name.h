#pragma once

#include <QString>
#include <string>

#include "platform/spelled_names.h"

// The name of a file as the engine gets it, which may have characters outside of code page 1252.
inline std::string toEngineName(const QString& file) {
    return platform::nameFromUtf8(file.toStdString());
}
