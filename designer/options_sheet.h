#pragma once

#include "designer/ui_options_sheet.h"
#include "designeragent/windows/designer_dialog.h"

class DesignerMainFrame;
class QLineEdit;
class UniverseWindows;

// Edits the user's settings, the folder of universes, and the passwords of the universe in front.
class OptionsSheet : public DesignerDialog {
    Q_OBJECT

public:
    OptionsSheet(DesignerMainFrame& programFrame, UniverseWindows* openUniverse);

    void ShowGraphics();

    void accept() override;
    bool Apply();  // all pages except those for values and for the universe; false: a field isn't valid

private:
    void Fill();
    void FillUniverse();
    void Take(const QWidget& page);  // the options that have controls of the same names
    void PageChanged();
    bool IsUniversePageRight();  // shows the page, and tells the user what to correct
    bool IsConfirmed(QLineEdit& edit, const QString& question, QString& confirmed);
    void StoreUniversePage();

    Ui::OptionsSheet controls;
    DesignerMainFrame& frame;
    UniverseWindows* universe;  // null: there is none that can be changed
    QWidget* shownPage;
    QString confirmedRead, confirmedWrite;
};
