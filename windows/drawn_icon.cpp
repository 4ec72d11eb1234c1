#include "windows/drawn_icon.h"

#include <QApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPainterPath>
#include <QPalette>
#include <cstdlib>

namespace {

QColor colourOf(Ink ink, QIcon::Mode mode) {
    const QPalette palette = QApplication::palette();
    if (mode == QIcon::Selected) return palette.color(QPalette::HighlightedText);
    if (mode == QIcon::Disabled) return palette.color(QPalette::Disabled, QPalette::ButtonText);
    bool isDark = palette.color(QPalette::Button).lightness() < 128;
    switch (ink) {
        case Ink::red: return isDark ? QColor(255, 120, 110) : QColor(200, 40, 30);
        case Ink::green: return isDark ? QColor(110, 210, 120) : QColor(20, 130, 50);
        case Ink::blue: return isDark ? QColor(130, 180, 255) : QColor(30, 90, 190);
        case Ink::line: break;
    }
    return palette.color(QPalette::ButtonText);
}

void draw(QPainter& painter, const Stroke& stroke, QColor colour) {
    QPainterPath path;
    bool isFilled = false;
    char* text = const_cast<char*>(stroke.path);
    while (*text) {
        char step = *text++;
        if (step == 'Z') {
            path.closeSubpath();
            isFilled = true;
        } else if (step != ' ') {
            double x = std::strtod(text, &text);
            double y = std::strtod(text, &text);
            if (step == 'M') path.moveTo(x, y);
            if (step == 'L') path.lineTo(x, y);
            if (step == 'O') {
                double radius = std::strtod(text, &text);
                path.addEllipse(QPointF(x, y), radius, radius);
            }
        }
    }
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
