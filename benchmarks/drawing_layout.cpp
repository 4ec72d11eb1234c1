// Arranges the tables of universes, and of one with 3,500 joined tables: drawing_layout UNIVERSE...
// Each line of its output has the name of a universe, how its joins are drawn, how many of them cross each
// other, run behind a table and lie on others, the drawing's width and height, and the seconds it took.

#include <QGuiApplication>
#include <chrono>
#include <filesystem>
#include <iostream>

#include "benchmarks/large_universe.h"
#include "benchmarks/line_faults.h"
#include "designeragent/document/universe_document.h"
#include "designeragent/structure/drawing_changes.h"
#include "designeragent/windows/structure/structure_painter.h"

static void report(const std::string& name, const std::string& style, const StructureDrawing& drawing,
                   double seconds) {
    LineFaults faults = faultsOf(drawing);
    DrawingBox bounds = drawing.Bounds();
    std::cout << name << ' ' << style << ' ' << faults.crossings << ' ' << faults.behindTables << ' '
              << faults.onOthers << ' ' << bounds.right << ' ' << bounds.bottom << ' ' << seconds
              << std::endl;
}

static void measure(const std::string& name, UniverseDocument& document) {
    DesignerSettings settings;
    StructureDrawing drawing(document.Universe(), settings, [&](std::string_view text) {
        return structureTextWidth(text, int(settings.gridUnit));
    });
    std::chrono::duration<double> time{};
    auto addTimeOf = [&](const auto& action) {
        auto begin = std::chrono::steady_clock::now();
        action();
        time += std::chrono::steady_clock::now() - begin;
    };
    addTimeOf([&] {
        document.Run("Arrange Tables", [&](reporting::Universe& universe) {
            arrangeAnew(drawing, universe);
            return true;
        });
        drawing.Reload();
    });
    report(name, "direct", drawing, time.count());
    settings.joinLineStyle = std::uint32_t(JoinLineStyle::orthogonal);
    addTimeOf([&] { drawing.Reload(); });
    report(name, "right-angled", drawing, time.count());
}

int main(int count, char** arguments) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(count, arguments);
    for (int i = 1; i < count; i++) {
        UniverseDocument document(arguments[i]);
        measure(std::filesystem::path(arguments[i]).stem(), document);
    }
    constexpr int tableCount = 3500, joinCount = 4200;
    UniverseDocument large;
    large.Run("Insert Tables", [](reporting::Universe& universe) {
        addLargeStructure(universe, tableCount, joinCount);
        return true;
    });
    measure("large", large);
}
