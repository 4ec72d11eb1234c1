/*
 * Offers the integrity check as a command and keeps its single report window. The command first
 * shows the options dialog, and if that is accepted, Check() opens or reuses the report and starts
 * a run with the options stored in the universe.
 */
#include "designeragent/windows/check/integrity_windows.h"

#include <QMainWindow>

#include "designeragent/document/window_placement.h"
#include "designeragent/windows/check/integrity_options_dialog.h"
#include "designeragent/windows/check/integrity_report_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "windows/screen_room.h"

IntegrityWindows::IntegrityWindows(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    universe.commands.Add(DesignerCommand::integrityCheck, [this] {
        if (IntegrityOptionsDialog(universe).exec()) Check(false);
    });
}

IntegrityWindows::~IntegrityWindows() {
    // The pointer becomes null when the report deletes itself on closing, so this deletes an open
    // report or nothing.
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

void IntegrityWindows::Check(bool asksDatabaseForAll) {
    if (!report) {
        report = new IntegrityReportDialog(universe);
        report->resize(520, 300);
        placeInCorner(*report);  // where it covers little of the structure
    }
    report->show();
    report->raise();
    report->activateWindow();
    CheckOptions options = Options();
    // The added database checks apply to this run and its repetitions from the report. The stored
    // options don't change.
    report->RunIntegrityCheck(asksDatabaseForAll ? options.WithDatabaseChecks() : options);
}
