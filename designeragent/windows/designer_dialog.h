#pragma once

#include <QHash>

#include "designeragent/windows/dialog_habits.h"

// A dialog of the designer. It keeps its place under its name, under which the help may have a page as well.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, QString placeName);

    void reject() override;  // asks first when work would be lost

protected:
    void showEvent(QShowEvent* event) override;
    // Whether Esc would throw away more than a name: a longer text that was typed, or what was arranged.
    virtual bool HasWork() const;

private:
    QHash<const QWidget*, QString> formerTexts;  // of fields, as the dialog opened
};
