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

// The pages of a universe: its description, then the drawing of its tables and joins, as the print options
// say.
class UniversePages {
public:
    // Throws a runtime_error when there is nothing to print.
    UniversePages(const reporting::Universe& printedUniverse, const DesignerSettings& printSettings);
    // The same paper with something else that is said of the universe.
    UniversePages(const reporting::Universe& printedUniverse,
                  const std::function<void(PrintLines&)>& describe);
    ~UniversePages();

    // Lays them out anew when the paper is another one. Throws a runtime_error when it has no room.
    void UsePaper(const PageSetup& chosen);
    int Count() const;
    // Prints a part of them, beginning with 1. `goesOn` is asked before each page. False: the device failed
    // or the printing was stopped.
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
    std::vector<DrawingBox> drawingPages;       // the part of it that each shows
};

// What `print` prints becomes a PDF, which takes the place of an older file only when it is whole. Throws a
// runtime_error when it can't be written. False: `print` answered so, as it was stopped.
bool writePdf(const QString& path, const QString& title, const PageSetup& paper,
              const std::function<bool(QPagedPaintDevice&)>& print);
