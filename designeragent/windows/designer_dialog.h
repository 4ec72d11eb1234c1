#pragma once

#include <QDialog>

// A dialog of the designer, with the behaviour that DialogBehaviour adds.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, const QString& name);
};

// Connects the QDialogButtonBox of a dialog, adds a Help button and F1, and stores the geometry in the
// settings. The name is the key in the settings and that of the help page: "Dsgn Params".
class DialogBehaviour : public QObject {
    Q_OBJECT

public:
    DialogBehaviour(QDialog& ofDialog, QString dialogName);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void ConnectButtons();
    void RestoreGeometry();
    void StoreGeometry();

    QDialog& dialog;
    const QString name;
};
