#pragma once

#include <QWidget>
#include <utility>
#include <vector>

#include "editor/dialog_editor/dialog_design.h"

class QComboBox;
class QFormLayout;
class QLineEdit;
class QPlainTextEdit;
class QSpinBox;

// The properties of the chosen control, as fields.
class PropertiesPanel : public QWidget {
    Q_OBJECT

public:
    explicit PropertiesPanel(const DialogDesign& shownDesign);

    void Refresh();          // after any change; discards what is being typed
    void EditText();         // or the name of a control without a text
    bool TakeWhatIsTyped();  // false: it was refused with a message

Q_SIGNALS:
    void wanted(const DialogStep& step);
    void finished();  // by Return, by Esc, or as another control is shown

protected:
    bool eventFilter(QObject* field, QEvent* event) override;

private:
    using SetText = Refusal (DialogDesign::*)(const std::string&);
    QLineEdit* AddLine(const char* label, const char* objectName, SetText set);
    void AddItems();
    void AddMeasures();
    void WatchKeys();
    bool Take(const QString& entered, SetText set);
    bool TakeTexts();
    void ShowKinds();
    void ShowRows();

    const DialogDesign& design;
    int shownControl = 0;
    QFormLayout* form;
    QComboBox* kinds;
    std::vector<std::pair<QLineEdit*, SetText>> textLines;
    QLineEdit *name, *text, *array, *function;
    QPlainTextEdit* items;
    QSpinBox* measures[4];
};
