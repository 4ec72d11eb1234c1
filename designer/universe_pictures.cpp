/*
 * Saves pictures of the format dialog, the integrity options and the integrity report of an open
 * universe to a folder. The format dialog gets the universe's number objects as its selection. The
 * integrity report needs a check that has run to its end, so an event loop waits for it.
 */
#include "designer/universe_pictures.h"

#include <QEventLoop>

#include "designeragent/format/format_selection_exchange.h"
#include "designeragent/windows/integrity_options_dialog.h"
#include "designeragent/windows/integrity_report_dialog.h"
#include "designeragent/windows/universe_windows.h"
#include "outside/mavik/application/application.h"
#include "outside/wexlan/format_dialog.h"
#include "windows/pictures.h"

static bool saveIntegrityPictures(UniverseWindows& universe, const QString& folder) {
    IntegrityOptionsDialog options(universe);
    bool areSaved = savePictures(options, folder, "integrity-options");
    universe.Integrity().Check(false);
    IntegrityReportDialog& report = *universe.Integrity().Report();
    QEventLoop waiting;
    QObject::connect(&report, &IntegrityReportDialog::finished, &waiting, &QEventLoop::quit);
    // Events are handled here until the report says that it has finished; a picture taken earlier
    // could show a check that is still going on.
    waiting.exec();
    // The call comes before areSaved, so that the report is pictured even if the options couldn't
    // be saved.
    areSaved = savePictures(report, folder, "integrity") && areSaved;
    report.close();
    return areSaved;
}

bool saveUniversePictures(UniverseWindows& universe, const QString& folder) {
    std::vector<mavik::ElementId> objects;
    for (const mavik::Object* object : universe.Document().Universe().Objects()) {
        if ((*object)->type == mavik::ColumnType::number) objects.push_back(object->Id());
    }
    FormatSelectionExchange exchange(universe.Document(), objects);
    wexlan::ZuFormatDialog format(nullptr, "Display Format", exchange,
                                  mavik::Application::Current()->formatValue);
    return savePagePictures(format, folder, "format") && saveIntegrityPictures(universe, folder);
}
