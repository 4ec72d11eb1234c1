/*
 * Turns the whole text, some pages or a selection into a half-open range of lines.
 */
#include "editor/text/print_plan.h"

PrintPlan planAll(std::size_t lineCount, std::size_t linesPerPage) {
    return {0, lineCount, linesPerPage};
}

PrintPlan planPages(std::size_t lineCount, std::size_t linesPerPage, std::size_t firstPage,
                    std::size_t lastPage) {
    std::size_t end = std::min(lastPage * linesPerPage, lineCount);
    return {std::min((std::max<std::size_t>(firstPage, 1) - 1) * linesPerPage, end), end, linesPerPage};
}

PrintPlan planSelection(const TextRange& selection, std::size_t linesPerPage) {
    // A selection that ends in column 0 takes nothing from that line.
    return {selection.start.line, selection.end.line + (selection.end.column > 0 ? 1 : 0), linesPerPage};
}
