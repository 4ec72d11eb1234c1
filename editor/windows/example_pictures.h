#pragma once

#include <QString>

// Writes pictures of the editor's windows with an example macro. False: a file could not be written.
[[nodiscard]] bool saveExamplePictures(const QString& folder);
