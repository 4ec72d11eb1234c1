#pragma once

#include <QString>

class DesignerMainFrame;

// Pictures of what makes universes and says what they are: the wizard, the connections and the parameters.
[[nodiscard]] bool saveCreationPictures(DesignerMainFrame& frame, const QString& folder);
