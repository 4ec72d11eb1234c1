#pragma once

#include <QStringList>
#include <string>

#include "platform/spelled_names.h"
#include "platform/text.h"

// The engine's texts are in code page 1252.

inline QString fromEngineText(std::string_view text) {
    return QString::fromStdString(platform::toUtf8(text));
}

inline std::string toEngineText(const QString& text) {
    return platform::fromUtf16(text.toStdU16String());
}

// The name of a file as the engine gets it, which may have characters outside of code page 1252.
inline std::string toEngineName(const QString& file) {
    return platform::nameFromUtf8(file.toStdString());
}

// Reads strings that stand one after the other, each with its NUL.
inline QStringList fromEngineItems(const char* items, int count) {
    QStringList list;
    for (int i = 0; i < count; i++) {
        const std::string_view item = items;
        list.push_back(fromEngineText(item));
        items += item.size() + 1;
    }
    return list;
}
