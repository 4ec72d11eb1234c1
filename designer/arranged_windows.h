#pragma once

#include <functional>
#include <vector>

#include "designer/window_arrangement.h"

class QMdiArea;
class UniverseWindows;

// Gives the open windows the places that a rule finds for them, such as cascadeWindows.
using ArrangementRule = std::function<void(std::vector<WindowPair>&, const ArrangedArea&)>;
void arrangeWindows(QMdiArea& area, const std::vector<UniverseWindows*>& universes,
                    const ArrangementRule& rule);
