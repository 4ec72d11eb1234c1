#pragma once

#include <QFont>
#include <QPainter>
#include <QPalette>

#include "designeragent/structure/structure_caret.h"

// Draws the structure of a universe on a window or a page, in the drawing's own units.
class StructurePainter {
public:
    enum class Use { window, paper };  // paper shows nothing as selected
    StructurePainter(QPainter& target, const StructureDrawing& shown, const DesignerSettings& drawingSettings,
                     const QPalette& colours, Use use = Use::window);

    void DrawAll(const DrawingBox& visible);
    void DrawCaret(const StructureCaret& caret);

private:
    bool IsSelected(mavik::ElementReference element) const {
        return use == Use::window && drawing.IsSelected(element);
    }
    void DrawTable(const TableShape& table);
    void DrawRow(const TableShape& table, int column, int bottom);
    void DrawNote(const NoteShape& note);
    void DrawSelectedText(const NoteShape& note, const TextEditor& text);
    void DrawJoin(const JoinShape& join);
    void DrawProposedJoin(const JoinShape& join);
    void DrawJoinWith(const QPen& pen, const JoinShape& join);
    void DrawEnd(const JoinShape& join, std::size_t end);
    QString EndText(const JoinShape& join, std::size_t end) const;

    QPainter& painter;
    const StructureDrawing& drawing;
    const DesignerSettings& settings;
    QPalette palette;
    Use use;
    int unit;
};

// Of texts in the drawing: as high as a grid unit.
QFont structureFont(int gridUnit);
int structureTextWidth(std::string_view text, int gridUnit);
