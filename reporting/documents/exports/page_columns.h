#pragma once

#include <functional>
#include <vector>

#include "reporting/documents/exports/column_need.h"

namespace reporting {

// How the columns of a table stand beside each other on its pages.
struct PageColumns {
    std::vector<double> widths = {};       // before the zoom
    std::vector<bool> areWordsWhole = {};  // else the longest ones take several lines
    std::vector<bool> areNamesUpright = {};
    double uprightLine = 0;  // of these names, in letters' heights
    bool isUpright = true;
    double marginAbove = 1;  // how much of the usual room is above and below texts
    double zoom = 1;         // of letters and widths
    double sheet = 1;        // how many times as wide and as high as usual the pages are: A3 is 1.41 times A4
};

constexpr double usualSmallLetters = 0.7;  // zoom below which fewer pages are hardly worth smaller ones

// Lengths are in points, on a page of the usual size without its margins.
struct PageRoom {
    double upright = 0, lying = 0;
    std::size_t rows = 0;        // of the table; 0: nobody knows
    double smallestZoom = 0.61;  // with which people still read it
    double heightOfNames = 45;   // above the rows of a page
    double largestLying = 0.8;   // zoom of a page, or the first one that lies would double the pages
    double smallLetters = usualSmallLetters;
    double largestSheet = 2;               // A2; on it letters get a little smaller
    bool mayLargerSheetsSavePages = true;  // else columns must need them
    bool isTableFitted = false;            // to the page: only wider columns make its letters smaller
    bool mayRowsBeLower = true;            // to save a page
    bool mayBreakAddresses = false;        // where others need the room more
    double turnedLetters = 0;              // size of names that may stand upright; 0: none may
    // How many pages the table takes, the last one as far as it is filled; null: an estimate is enough.
    std::function<double(const PageColumns&)> pagesWith = nullptr;
};

constexpr double mostEmpty = 0.25;  // of a page, so that the next row isn't divided

// By which fewer pages on the same paper are worth smaller letters: the last one is a nuisance where it is
// nearly empty.
double costOfPages(double pages, double zoom, double smallLetters = usualSmallLetters);

// Letters get a little smaller as columns need it, texts take more lines, pages lie, and at last sheets are
// larger. All columns stay beside each other.
PageColumns columnsOnPages(const std::vector<ColumnNeed>& needs, const PageRoom& room);

}  // namespace reporting
