#pragma once

#include <QString>

class DesignerMainFrame;

// Writes pictures of the frame and its dialogs. False: one could not be written.
[[nodiscard]] bool saveDesignerPictures(DesignerMainFrame& frame, const QString& folder);
