#pragma once

#include <QWidget>

#include "editor/dialog_editor/dialog_design.h"

class QComboBox;
class QFormLayout;
class QLineEdit;
class QPlainTextEdit;
class QSpinBox;

// What is known of the chosen control, to be changed.
class PropertiesPanel : public QWidget {
    Q_OBJECT

public:
    explicit PropertiesPanel(const DialogDesign& shownDesign);

    void Refresh();   // after any change
    void EditText();  // or the name of what has no text
    void TakeWhatIsTyped();

Q_SIGNALS:
    void wanted(const DialogStep& step);
    void finished();  // with Return

protected:
    bool eventFilter(QObject* field, QEvent* event) override;

private:
    QLineEdit* AddLine(const char* label, const char* objectName, void (PropertiesPanel::*take)());
    void AddItems();
    void AddMeasures();
    void LeaveUndoToTheWindow();
    void ShowKinds();
    void ShowRows();

    void TakeName();
    void TakeText();
    void TakeItems();
    void TakeArray();
    void TakeFunction();

    const DialogDesign& design;
    QFormLayout* form;
    QComboBox* kinds;
    QLineEdit *name, *text, *array, *function;
    QPlainTextEdit* items;
    QSpinBox* measures[4];
};
