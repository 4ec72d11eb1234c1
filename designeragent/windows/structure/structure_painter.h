#pragma once

#include <QFont>
#include <QPainter>
#include <QPalette>
#include <map>

#include "designeragent/structure/structure_mouse.h"

// Draws the structure of a universe on a window or a page, in the drawing's own units.
class StructurePainter {
public:
    enum class Use { window, paper };  // paper shows nothing as selected
    StructurePainter(QPainter& target, const StructureDrawing& shown, const DesignerSettings& drawingSettings,
                     const QPalette& colours, Use use = Use::window);

    void DrawAll(const DrawingBox& visible);
    void DrawGrid(const DrawingBox& visible);
    void DrawCaret(const StructureCaret& caret);
    void DrawOnTop(const StructureMouse::Layer& layer);

private:
    bool IsSelected(reporting::ElementReference element) const {
        return use == Use::window && drawing.IsSelected(element);
    }
    QColor TextColour(bool isOwn, QPalette::ColorRole role) const;
    QColor MarkColour() const;  // of lines that are selected or being drawn
    QPen ThinPen(const QColor& colour, Qt::PenStyle style = Qt::SolidLine) const;
    QRectF DrawText(const QRectF& place, Qt::Alignment alignment, const std::string& text);

    void DrawBoxes(const DrawingBox& visible, bool areSelected);  // notes and tables
    void DrawTable(const TableShape& table);
    void DrawBody(const QRectF& frame, const QRectF& body);
    void DrawTitle(const TableShape& table, const QRectF& place);
    void DrawRow(const TableShape& table, int column, const QRectF& body);
    void DrawUnderline(const QRectF& name, reporting::ColumnKey key);
    bool HasSelectedJoin(const TableShape& table, int column) const;

    void DrawNote(const NoteShape& note);
    void MarkRowAt(DrawingPoint point);
    void MarkRow(const DrawingBox& row);
    void DrawSelectedText(const NoteShape& note, const TextEditor& text);

    void DrawJoins(const DrawingBox& visible, bool areSelected);
    void DrawJoin(const JoinShape& join);
    void DrawProposedJoin(const JoinShape& join);
    void DrawJoinWith(const QPen& pen, const JoinShape& join);
    void DrawLine(const std::vector<DrawingPoint>& line);
    void DrawEnd(const JoinShape& join, std::size_t end);
    void AddLabel(const JoinShape& join, std::size_t end);
    void DrawLabels();

    // Where the ends of several joins meet, their labels stand side by side, and equal ones are drawn once.
    struct LabelPlace {
        int x, y;
        bool isLeft;
        auto operator<=>(const LabelPlace&) const = default;
    };

    QPainter& painter;
    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    const QPalette palette;
    Use use;
    int unit;
    double scale;  // pixels in a unit of the drawing
    bool areTextsReadable;
    std::map<LabelPlace, std::map<std::string, QColor>> labels;
};

// The font of texts in the drawing, as high as a grid unit.
QFont structureFont(int gridUnit);
int structureTextWidth(std::string_view text, int gridUnit);
