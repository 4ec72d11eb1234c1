#pragma once

#include <QString>

#include "outside/mavik/universe/universe.h"

// Writes the description of a universe, in the sections that the print flags choose. Throws a runtime_error
// when there is nothing to print or the file can't be written.
void saveDescriptionAsPdf(const mavik::Universe& universe, std::int32_t printFlags, const QString& path);
