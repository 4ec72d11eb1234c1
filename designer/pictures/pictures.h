#pragma once

#include <QString>

class CMDIDesignFrameWnd;

// Writes pictures of the frame and its dialogs. False: one could not be written.
[[nodiscard]] bool saveDesignerPictures(CMDIDesignFrameWnd& frame, const QString& folder);
