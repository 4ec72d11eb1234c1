#pragma once

#include <QDialog>

// A dialog of the designer, with the behaviour that DialogBehaviour adds.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, const QString& name);
};

// Stores the geometry of a dialog in the settings, and shows its help by F1 and by a button in its
// QDialogButtonBox. The name is the key in the settings and that of the help page: "Dsgn Params".
class DialogBehaviour : public QObject {
    Q_OBJECT

public:
    DialogBehaviour(QDialog& ofDialog, QString dialogName);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void AddHelp();
    void RestoreGeometry();
    void StoreGeometry();

    QDialog& dialog;
    const QString name;
};
