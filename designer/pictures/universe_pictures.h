#pragma once

class QString;
class UniverseWindows;

// Pictures of the integrity check and of the display format of objects.
bool saveUniversePictures(UniverseWindows& universe, const QString& folder);
