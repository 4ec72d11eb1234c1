/*
 * Finds the pages of a printed drawing that have something on them. The drawing is cut into a grid
 * of pages, and tables, notes and joins are entered into a set of grid cells. Tables and notes
 * count for each page their box touches, but a join line only for pages it really crosses, as the
 * box around a slanting line also touches pages it passes by.
 */
#include "designeragent/print/drawn_parts.h"

#include <algorithm>
#include <cstdint>
#include <set>

namespace {

// Whether a line crosses a box that touches the line's own box: then the box has corners on both sides of it.
bool leadsOver(const DrawingBox& box, DrawingPoint from, DrawingPoint to) {
    bool hasLeft = false, hasRight = false;
    for (DrawingPoint corner : {DrawingPoint{box.left, box.top}, DrawingPoint{box.right, box.top},
                                DrawingPoint{box.left, box.bottom}, DrawingPoint{box.right, box.bottom}}) {
        // The sign tells the side of the line. For a line from (0, 0) to (10, 10), the corner (10,
        // 0) gives -100 and (0, 10) gives 100. The products are 64 bits wide, as they can exceed
        // an int.
        std::int64_t side = std::int64_t(to.x - from.x) * (corner.y - from.y) -
                            std::int64_t(to.y - from.y) * (corner.x - from.x);
        // A corner exactly on the line counts for both sides, so a line that only touches the
        // corner leads over the box.
        hasLeft = hasLeft || side >= 0;
        hasRight = hasRight || side <= 0;
    }
    return hasLeft && hasRight;
}

class DrawnPages {
public:
    explicit DrawnPages(const DrawingPages& allPages) : pages(allPages) {}

    template <class IsDrawn>
    void Add(const DrawingBox& box, IsDrawn isDrawn) {
        // Edges count as inside, so with pages 680 wide a right edge at 680 reaches column 1. The
        // limits keep the loops within the grid.
        int right = std::min(box.right / pages.pageWidth, pages.across - 1);
        int bottom = std::min(box.bottom / pages.pageHeight, pages.down - 1);
        for (int row = std::max(0, box.top / pages.pageHeight); row <= bottom; row++) {
            for (int column = std::max(0, box.left / pages.pageWidth); column <= right; column++) {
                if (isDrawn(PartOf(row, column))) drawn.insert({row, column});
            }
        }
    }
    std::vector<DrawingBox> Parts() const {
        std::vector<DrawingBox> parts;
        for (auto [row, column] : drawn) parts.push_back(PartOf(row, column));
        return parts;
    }

private:
    DrawingBox PartOf(int row, int column) const {
        return {column * pages.pageWidth, row * pages.pageHeight, (column + 1) * pages.pageWidth,
                (row + 1) * pages.pageHeight};
    }

    const DrawingPages& pages;
    // Pairs of row and column, whose order gives the pages row by row and each once.
    std::set<std::pair<int, int>> drawn;
};

}  // namespace

std::vector<DrawingBox> drawnParts(const StructureDrawing& drawing, const PageSetup& paper) {
    DrawingBox bounds = drawing.Bounds();
    // Bounds are the last coordinates in use, so the size is one more.
    DrawingPages pages(paper, bounds.right + 1, bounds.bottom + 1);
    DrawnPages drawn(pages);
    auto always = [](const DrawingBox&) { return true; };
    for (const TableShape& table : drawing.Tables()) drawn.Add(table.Box(), always);
    for (const NoteShape& note : drawing.Notes()) drawn.Add(note.Box(), always);
    for (const JoinShape& join : drawing.Joins()) {
        for (const std::vector<DrawingPoint>& line : join.Lines()) {
            for (std::size_t i = 1; i < line.size(); i++) {
                drawn.Add(DrawingBox::Between(line[i - 1], line[i]),
                          [&](const DrawingBox& part) { return leadsOver(part, line[i - 1], line[i]); });
            }
        }
    }
    return drawn.Parts();
}
