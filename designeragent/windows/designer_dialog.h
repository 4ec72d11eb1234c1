#pragma once

#include <QDialog>

// A dialog of the designer. It opens where and as large as it was when it was last closed.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    // Under this name the settings keep the dialog's place: "Dsgn Params".
    DesignerDialog(QWidget* parent, QString placeName);

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    const QString name;
};
