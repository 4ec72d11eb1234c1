#include "editor/windows/window_places.h"

WindowPlaces placesIn(const QSize& area, bool hasConsole, bool hasVariables) {
    int height = hasConsole ? area.height() * 3 / 4 : area.height();
    int width = hasVariables ? area.width() * 3 / 4 : area.width();
    return {{0, 0, width, height},
            {0, height, area.width(), area.height() - height},
            {width, 0, area.width() - width, height}};
}
