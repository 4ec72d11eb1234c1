#include "designeragent/windows/check/integrity_windows.h"

#include <QMainWindow>

#include "designeragent/document/window_placement.h"
#include "designeragent/windows/check/integrity_options_dialog.h"
#include "designeragent/windows/check/integrity_report_dialog.h"
#include "designeragent/windows/universe_windows.h"

IntegrityWindows::IntegrityWindows(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    universe.commands.Add(DesignerCommand::integrityCheck, [this] {
        if (IntegrityOptionsDialog(universe).exec()) Check(false);
    });
}

IntegrityWindows::~IntegrityWindows() {
    delete report;
}

IntegrityReportDialog* IntegrityWindows::Report() const {
    return report;
}

CheckOptions IntegrityWindows::Options() const {
    const auto& views = universe.Document().Universe().view;
    auto stored = views.find(int(UniverseView::integrityCheck));
    return stored == views.end() ? CheckOptions() : CheckOptions::FromText(stored->second);
}

void IntegrityWindows::SetOptions(const CheckOptions& options) {
    universe.Document().SetView(int(UniverseView::integrityCheck), options.ToText());
}

// Places a report in a corner of the main window, where it covers little of the structure. DesignerDialog
// replaces this by the report's last place, if there is one.
static void placeReport(QWidget& report, const QRect& mainWindow) {
    constexpr int width = 520, height = 300, edge = 56;
    report.resize(width, height);
    report.move(mainWindow.bottomRight() - QPoint(width + edge, height + edge));
}

void IntegrityWindows::Check(bool asksDatabaseForAll) {
    if (!report) {
        report = new IntegrityReportDialog(universe);
        placeReport(*report, universe.Frame().Window().geometry());
    }
    report->show();
    report->raise();
    report->activateWindow();
    CheckOptions options = Options();
    report->RunIntegrityCheck(asksDatabaseForAll ? options.WithDatabaseChecks() : options);
}
