#pragma once

#include <QString>

class UniverseWindows;

// Pictures of the dialogs that change tables, joins and contexts, filled from the universe.
[[nodiscard]] bool saveStructurePictures(UniverseWindows& universe, const QString& folder);
