#pragma once

#include <QString>

class UniverseWindows;

// The dialogs of classes, objects and conditions. False: a file could not be written.
[[nodiscard]] bool saveItemPictures(UniverseWindows& universe, const QString& folder);
