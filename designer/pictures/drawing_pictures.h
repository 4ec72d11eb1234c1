#pragma once

#include <QString>

class UniverseWindows;

// Pictures of the drawing of tables and joins, as each option and each zoom shows it.
[[nodiscard]] bool saveDrawingPictures(UniverseWindows& universe, const QString& folder);
