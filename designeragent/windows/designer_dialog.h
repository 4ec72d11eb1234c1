#pragma once

#include <QDialog>

// A dialog of the designer. It opens where and as large as it was when it was last closed. When the help has
// a page of its name, F1 shows it, and so does a Help button among those of its QDialogButtonBox.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    // Under this name the settings keep the dialog's place: "Dsgn Params".
    DesignerDialog(QWidget* parent, QString placeName);

protected:
    bool event(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void AddHelp();

    const QString name;
};
