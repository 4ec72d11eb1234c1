#pragma once

#include <QFont>
#include <QRect>

// Macros measure dialogs in quarters of a character's average width and eighths of a line's height.
struct DialogUnits {
    double width;
    double height;

    static DialogUnits Of(const QFont& font);

    DialogUnits Grown(double factor) const { return {width * factor, height * factor}; }
    QRect ToPixels(int x, int y, int across, int down) const;
};
