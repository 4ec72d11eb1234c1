#pragma once

#include <cstddef>

#include "editor/text/text_position.h"

// The lines of a text that are printed, in pages.
struct PrintPlan {
    std::size_t firstLine = 0;
    std::size_t endLine = 0;  // behind the last one
    std::size_t linesPerPage = 1;

    std::size_t PageCount() const { return (endLine - firstLine + linesPerPage - 1) / linesPerPage; }
};

PrintPlan planAll(std::size_t lineCount, std::size_t linesPerPage);
PrintPlan planPages(std::size_t lineCount, std::size_t linesPerPage, std::size_t firstPage,
                    std::size_t lastPage);
PrintPlan planSelection(const TextRange& selection, std::size_t linesPerPage);
