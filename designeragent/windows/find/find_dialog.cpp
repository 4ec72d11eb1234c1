/*
 * Lets the user type a text and set options, and keeps both in the settings, where the search can
 * find them. FindNext stores the text first and then runs the command, which is given no text of
 * its own. KeepText also rebuilds the list of former searches from the settings. Closing the
 * dialog goes through done, which saves the settings.
 */
#include "designeragent/windows/find/find_dialog.h"

#include <QLineEdit>
#include <QMainWindow>
#include <QPushButton>
#include <QShortcut>

#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/designer_frame.h"
#include "windows/screen_room.h"

FindDialog::FindDialog(DesignerFrame& programFrame)
    : DesignerDialog(&programFrame.Window(), "Dsgn Find Dlog"), frame(programFrame) {
    controls.setupUi(this);
    setAttribute(Qt::WA_DeleteOnClose);
    // The dialog needs its final size before it can be placed in a corner.
    adjustSize();
    placeInCorner(*this);
    findNext = controls.ends->addButton("Find &Next", QDialogButtonBox::ActionRole);
    findNext->setDefault(true);
    DesignerSettings& settings = frame.Settings();
    // The first item added to an empty combo box becomes its current one, so the dialog opens with
    // the latest search. Selecting it lets typing replace it.
    for (const std::string& text : settings.findHistory) controls.text->addItem(QString::fromStdString(text));
    controls.text->setCompleter(nullptr);  // no completion from former searches
    controls.text->lineEdit()->selectAll();
    findNext->setEnabled(!controls.text->currentText().isEmpty());
    connect(controls.text, &QComboBox::editTextChanged, findNext,
            [this](const QString& text) { findNext->setEnabled(!text.isEmpty()); });
    connect(findNext, &QPushButton::clicked, this, &FindDialog::FindNext);
    // The key clicks the button instead of calling FindNext, because a disabled button ignores the
    // click: an empty text starts no search.
    connect(new QShortcut(QKeySequence::FindNext, this), &QShortcut::activated, findNext,
            &QPushButton::click);

    struct Option {
        QCheckBox* box;
        bool DesignerSettings::*isOn;
    };
    // Ties each box to its setting through a pointer to the member. The box is set before it is
    // connected, and from then on each toggle is written to the settings at once, so FindNext
    // needn't collect the options.
    for (auto [box, isOn] : {Option{controls.matchesCase, &DesignerSettings::matchesCase},
                             Option{controls.matchesWord, &DesignerSettings::matchesWord},
                             Option{controls.findsInSql, &DesignerSettings::findsInSql},
                             Option{controls.findsInDescription, &DesignerSettings::findsInDescription}}) {
        box->setChecked(settings.*isOn);
        connect(box, &QCheckBox::toggled, this,
                [&settings, isOn = isOn](bool isChecked) { settings.*isOn = isChecked; });
    }
}

void FindDialog::FindNext() {
    KeepText();
    frame.Execute(DesignerCommand::findNext);
    activateWindow();  // a match may have opened a window, but Enter has to find the next one
}

// Moves the text to the front of the history.
void FindDialog::KeepText() {
    // A copy, since the box is cleared below.
    QString text = controls.text->currentText();
    if (text.isEmpty()) return;
    frame.Settings().RememberSearch(text.toStdString());
    // Clearing the box makes its text empty for a moment, and that signal would disable the button
    // while its click is still being handled.
    const QSignalBlocker keepsButtonEnabled(controls.text);
    controls.text->clear();
    for (const std::string& known : frame.Settings().findHistory)
        controls.text->addItem(QString::fromStdString(known));
    controls.text->lineEdit()->selectAll();
}

void FindDialog::done(int result) {
    // Keeps a text that was typed but never searched for, and has to come before Save to be
    // written with the rest.
    KeepText();
    frame.Settings().Save();
    frame.UpdateCommands();
    DesignerDialog::done(result);
}
