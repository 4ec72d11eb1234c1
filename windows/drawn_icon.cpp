/*
 * Draws icons from short path texts each time they are painted, instead of from stored images. The
 * engine scales the grid to the requested area, then draw() reads each stroke's text step by step
 * into a path and paints it in the colour that colourOf picks. As the palette is read on each
 * painting, icons follow a change of colours.
 */
#include "windows/drawn_icon.h"

#include <QApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>
#include <QPalette>
#include <algorithm>
#include <charconv>
#include <string_view>

namespace {

QColor colourOf(Ink ink, QIcon::Mode mode) {
    const QPalette palette = QApplication::palette();
    // On a highlight or in a disabled icon the ink doesn't count, so that coloured strokes stand
    // out no more than the others.
    if (mode == QIcon::Selected) return palette.color(QPalette::HighlightedText);
    if (mode == QIcon::Disabled) return palette.color(QPalette::Disabled, QPalette::ButtonText);
    // Lightness runs from 0 to 255. Dark buttons get the paler inks.
    bool isDark = palette.color(QPalette::Button).lightness() < 128;
    switch (ink) {
        case Ink::red: return isDark ? QColor(255, 120, 110) : QColor(200, 40, 30);
        case Ink::green: return isDark ? QColor(110, 210, 120) : QColor(20, 130, 50);
        case Ink::blue: return isDark ? QColor(130, 180, 255) : QColor(30, 90, 190);
        case Ink::line: break;
    }
    return palette.color(QPalette::ButtonText);
}

double takeNumber(std::string_view& text) {
    // If only spaces are left, the search gives npos, which is cut to the length of the text.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    double number = 0;
    // Doesn't depend on the locale. Without a number here, nothing is consumed and the result is
    // 0.
    const char* end = std::from_chars(text.data(), text.data() + text.size(), number).ptr;
    text.remove_prefix(std::size_t(end - text.data()));
    return number;
}

// "M3 9 L15 9" gives a line from (3, 9) to (15, 9). One Z fills the whole path, including circles;
// a circle inside a closed shape becomes a hole by the path's default odd-even rule.
void draw(QPainter& painter, const Stroke& stroke, QColor colour) {
    QPainterPath path;
    bool isFilled = false;
    std::string_view text = stroke.path;
    while (!text.empty()) {
        char step = text.front();
        text.remove_prefix(1);
        if (step == 'Z') {
            path.closeSubpath();
            isFilled = true;
        } else if (step != ' ') {
            double x = takeNumber(text);
            double y = takeNumber(text);
            if (step == 'M') path.moveTo(x, y);
            if (step == 'L') path.lineTo(x, y);
            if (step == 'O') {
                double radius = takeNumber(text);
                path.addEllipse(QPointF(x, y), radius, radius);
            }
        }
    }
    // The width is in grid units: at 36 by 36 pixels the scale is 2 and the line is 2.8 pixels
    // wide.
    painter.setPen(QPen(colour, 1.4, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(isFilled ? QBrush(colour) : Qt::NoBrush);
    painter.drawPath(path);
}

class DrawnIcon : public QIconEngine {
public:
    explicit DrawnIcon(std::span<const Stroke> iconStrokes) : strokes(iconStrokes) {}

    QIconEngine* clone() const override { return new DrawnIcon(strokes); }
    void paint(QPainter* painter, const QRect& area, QIcon::Mode mode, QIcon::State) override {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->translate(area.topLeft());
        painter->scale(area.width() / 18.0, area.height() / 18.0);
        for (const Stroke& stroke : strokes) {
            if (stroke.path) draw(*painter, stroke, colourOf(stroke.ink, mode));
        }
        painter->restore();
    }
    QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
        QPixmap picture(size);
        // A new pixmap has undefined contents.
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        paint(&painter, QRect({}, size), mode, state);
        return picture;
    }

private:
    std::span<const Stroke> strokes;
};

}  // namespace

QIcon drawnIcon(std::span<const Stroke> strokes) {
    return QIcon(new DrawnIcon(strokes));
}
