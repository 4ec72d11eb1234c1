// Arranges the tables of universes, and of one with 3,500 joined tables: drawing_layout UNIVERSE...
// Each line of its output tells how well the joins of a drawing can be followed.

#include <QGuiApplication>
#include <chrono>
#include <filesystem>
#include <iostream>

#include "benchmarks/large_universe.h"
#include "benchmarks/line_faults.h"
#include "designeragent/document/universe_document.h"
#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/structure/structure_painter.h"

static void measure(UniverseDocument& document, const std::string& name, JoinLineStyle style) {
    DesignerSettings settings;
    settings.joinLineStyle = std::uint32_t(style);
    StructureDrawing drawing(document.Universe(), settings, [&](std::string_view text) {
        return structureTextWidth(text, int(settings.gridUnit));
    });
    auto begin = std::chrono::steady_clock::now();
    document.Run("Arrange Tables", [&](mavik::Universe& universe) {
        arrangeAnew(drawing, universe);
        return true;
    });
    std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
    drawing.Reload();
    std::chrono::duration<double> time2 = std::chrono::steady_clock::now() - begin-time;
    LineFaults faults = faultsOf(drawing);
    DrawingBox bounds = drawing.Bounds();
    std::cout << name << ' ' << int(style) << ' ' << faults.crossings << ' ' << faults.behindTables << ' '
              << faults.sharedVerticals << ' ' << drawing.Joins().size() << ' ' << bounds.right << ' '
              << bounds.bottom << ' ' << time.count() << " " << time2.count() << std::endl;
}

int main(int count, char** arguments) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(count, arguments);
    for (JoinLineStyle style : {JoinLineStyle::direct, JoinLineStyle::orthogonal}) {
        for (int i = 1; i < count; i++) {
            UniverseDocument document(arguments[i]);
            measure(document, std::filesystem::path(arguments[i]).stem(), style);
        }
        constexpr int tableCount = 3500, joinCount = 4200;
        UniverseDocument large;
        large.Run("Insert Tables", [](mavik::Universe& universe) {
            addLargeStructure(universe, tableCount, joinCount);
            return true;
        });
        measure(large, "large", style);
    }
}
