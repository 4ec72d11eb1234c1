#pragma once

#include <QString>

class DesignerMainFrame;
class UniverseWindows;

// Each writes pictures of the dialogs of one subject. False: a file could not be written.

// The creation wizard, and the connections and parameters of a universe.
[[nodiscard]] bool saveCreationPictures(DesignerMainFrame& frame, const QString& folder);
// The drawing of tables and joins, as each option and each zoom shows it.
[[nodiscard]] bool saveDrawingPictures(UniverseWindows& universe, const QString& folder);
// Classes, objects and conditions, and the display format of objects.
[[nodiscard]] bool saveItemPictures(UniverseWindows& universe, const QString& folder);
// Tables, joins and contexts.
[[nodiscard]] bool saveStructurePictures(UniverseWindows& universe, const QString& folder);
// The integrity check.
[[nodiscard]] bool saveCheckPictures(UniverseWindows& universe, const QString& folder);
