#pragma once

#include <QString>

class CMDIDesignFrameWnd;

// Pictures of what makes universes and says what they are: the wizard, the connections and the parameters.
[[nodiscard]] bool saveCreationPictures(CMDIDesignFrameWnd& frame, const QString& folder);
