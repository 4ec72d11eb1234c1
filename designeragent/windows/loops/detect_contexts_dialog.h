#pragma once

#include "designeragent/loops/context_choice.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/loops/join_preview.h"
#include "designeragent/windows/loops/ui_detect_contexts_dialog.h"

class QListWidget;
class UniverseWindows;

// Offers the contexts that end the loops of a universe. The drawing shows the joins of the selected one.
class DetectContextsDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit DetectContextsDialog(UniverseWindows& ofUniverse);

    void accept() override;

private:
    void SelectionChanged(QListWidget& list, QListWidget& other);
    void List(QListWidget& list, const std::vector<reporting::ContextValues>& contexts,
              std::size_t selected);  // how many at the end are selected
    void Move(bool isWanted);
    void Rename();
    void EnableButtons();

    Ui::DetectContextsDialog controls;
    UniverseWindows& universe;
    ContextChoice choice;
    JoinPreview preview;
    bool isLoading = false;  // the program changes the lists
};
