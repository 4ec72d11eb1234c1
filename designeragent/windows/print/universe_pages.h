#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "designeragent/print/page_setup.h"
#include "designeragent/print/print_list.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/structure/structure_drawing.h"

class QPagedPaintDevice;
class QPainter;

// The printed pages of a universe: its description and the drawing of its structure, as the print options
// say.
class UniversePages {
public:
    // Throws a runtime_error when there is nothing to print.
    UniversePages(const reporting::Universe& printedUniverse, const DesignerSettings& printSettings);
    // Pages with another description, such as an integrity report, and without the drawing.
    UniversePages(const reporting::Universe& printedUniverse,
                  const std::function<void(PrintLines&)>& describe);
    ~UniversePages();

    // Lays the pages out for another paper. Throws a runtime_error if its margins leave no room.
    void UsePaper(const PageSetup& chosen);
    int Count() const;
    // Prints the pages `from` to `to`, counted from 1. Asks `goesOn` before each page. Returns false if the
    // device failed or the printing was stopped.
    bool Print(
        QPagedPaintDevice& device, int from, int to,
        const std::function<bool(int page)>& goesOn = [](int) { return true; }) const;

private:
    UniversePages(const reporting::Universe& printedUniverse, const DesignerSettings& printSettings,
                  std::function<void(PrintLines&)> describeUniverse, bool hasDrawing);
    void LayOut();
    void DrawPage(QPainter& painter, int page) const;
    void DrawEdges(QPainter& painter, int page) const;
    void DrawDrawing(QPainter& painter, const DrawingBox& part) const;

    const reporting::Universe& universe;
    DesignerSettings settings;
    PageSetup paper;
    std::unique_ptr<PrintMeasure> measure;
    std::function<void(PrintLines&)> describe;
    std::optional<PrintList> description;
    std::unique_ptr<StructureDrawing> drawing;  // null: it isn't printed
    std::vector<DrawingBox> drawingPages;       // the part of the drawing on each page
};

// Writes the output of `print` as a PDF, which replaces an existing file only when it is complete. Throws a
// runtime_error if it can't be written. Returns false if `print` does, as it was stopped.
bool writePdf(const QString& path, const QString& title, const PageSetup& paper,
              const std::function<bool(QPagedPaintDevice&)>& print);
