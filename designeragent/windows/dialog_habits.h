#pragma once

#include <QDialog>

// Lets a dialog open where and as large as it was when it was last closed. When the help has a page of its
// name, F1 shows it, and so does a Help button among those of its QDialogButtonBox.
class DialogHabits : public QObject {
    Q_OBJECT

public:
    // Under this name the settings keep the dialog's place: "Dsgn Params".
    DialogHabits(QDialog& ofDialog, QString placeName);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddHelp();
    void RestorePlace();
    void StorePlace();

    QDialog& dialog;
    const QString name;
};
