/*
 * Checks page sizes, stores them as text and works out how many pages a drawing needs.
 */
#include "designeragent/print/page_setup.h"

#include <algorithm>
#include <sstream>
#include <stdexcept>

bool PageSetup::HasRoom() const {
    constexpr int least = unitsPerInch, most = 200 * unitsPerInch;
    // The limits are tested before the content sizes are computed, so the subtractions can't
    // overflow even for numbers read from a text.
    return std::min({left, top, right, bottom}) >= 0 &&
           std::max({width, height, left, top, right, bottom}) <= most && ContentWidth() >= least &&
           ContentHeight() >= least;
}

void PageSetup::RequireRoom() const {
    if (!HasRoom()) throw std::runtime_error("This paper has no room between its margins.");
}

PageSetup PageSetup::FromText(const std::string& text, const PageSetup& usual) {
    PageSetup setup;
    std::istringstream numbers(text);
    numbers >> setup.width >> setup.height >> setup.left >> setup.top >> setup.right >> setup.bottom;
    // Fewer than six numbers make the stream fail. The order has to match ToText.
    return numbers && setup.HasRoom() ? setup : usual;
}

std::string PageSetup::ToText() const {
    std::ostringstream text;
    text << width << ' ' << height << ' ' << left << ' ' << top << ' ' << right << ' ' << bottom;
    return text.str();
}

// The page sizes are divisors, so the paper needs room for content. Divisions round up: on usual
// A4 a page is 10206 / 15 = 680 units wide, so a width of 680 takes one page and 681 takes two.
DrawingPages::DrawingPages(const PageSetup& paper, int drawingWidth, int drawingHeight)
    : pageWidth(paper.ContentWidth() / unitLength),
      pageHeight(paper.ContentHeight() / unitLength),
      across(std::max(1, (drawingWidth + pageWidth - 1) / pageWidth)),
      down(std::max(1, (drawingHeight + pageHeight - 1) / pageHeight)) {}
