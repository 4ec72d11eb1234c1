#pragma once

#include <QString>

class DesignerMainFrame;

// Pictures of the creation wizard, and of the connections and parameters of a universe.
[[nodiscard]] bool saveCreationPictures(DesignerMainFrame& frame, const QString& folder);
