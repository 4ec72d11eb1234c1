#pragma once

#include <QDialog>

class QKeyEvent;
class QPushButton;

// Lets a dialog open where and as large as it was when it was last closed. When the help has a page of its
// name, F1 shows it, and so does a Help button among those of its QDialogButtonBox. Ctrl+Tab turns its pages.
// All keys of Redo repeat what was typed while a text has the focus.
class DialogHabits : public QObject {
    Q_OBJECT

public:
    // Under this name the settings keep the dialog's place: "Dsgn Params".
    DialogHabits(QDialog& ofDialog, QString placeName);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddHelp();
    void AddPageKeys();
    bool RepeatsTyping(QKeyEvent& key) const;
    void RestorePlace();
    void StorePlace();

    QDialog& dialog;
    QPushButton* help = nullptr;  // null: there is no page for it
    const QString name;
};
