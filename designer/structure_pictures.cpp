#include "designer/structure_pictures.h"

#include <QDialog>

#include "designeragent/windows/universe_windows.h"
#include "windows/pictures.h"

bool saveStructurePictures(UniverseWindows& universe, const QString& folder) {
    universe.commands.Execute(DesignerCommand::showStructure);
    const StructureDialogs& dialogs = universe.Dialogs();
    bool areSaved = true;
    auto save = [&](const std::unique_ptr<QDialog>& dialog, const char* name) {
        areSaved = savePictures(*dialog, folder, name) && areSaved;
    };
    for (const mavik::Join* join : universe.Document().Universe().Joins()) {
        save(dialogs.JoinDialog(join->Id()), "join");
        break;
    }
    save(dialogs.NewJoinDialog(), "new-join");
    return areSaved;
}
