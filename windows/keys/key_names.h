#pragma once

#include <orx_windows.h>

#include <QString>

// A key of the engine as Qt and as the X server know it.
struct KeyNames {
    int qtKey;
    std::uint32_t x11Key;
    QString text;      // for windows of Qt
    bool isCharacter;  // false: the X server gets the key alone, with Shift as it is
};

KeyNames namesOfKey(const ORX_KEY& key);
