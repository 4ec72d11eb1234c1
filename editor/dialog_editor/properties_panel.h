#pragma once

#include <QWidget>
#include <map>
#include <utility>
#include <vector>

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
    struct TypedText {
        QObject* field;
        QString text;
        DialogStep take;
    };
    std::vector<TypedText> WhatIsTyped() const;           // and wasn't taken yet
    bool HasRefused() const { return !refused.empty(); }  // a text that the dialog can't have

Q_SIGNALS:
    void typed();  // one more letter
    void wanted(const DialogStep& step);
    void finished();  // with Return, with Esc where nothing was typed, or as another control is shown

protected:
    bool eventFilter(QObject* field, QEvent* event) override;

private:
    using SetText = Refusal (DialogDesign::*)(const std::string&);
    QLineEdit* AddLine(const char* label, const char* objectName, SetText set);
    void AddItems();
    void AddMeasures();
    void WatchKeys();
    void TakeTexts();
    bool TakeKey(QObject* field, const QKeyEvent& key);
    bool BringFormerTextBack(QObject* field);
    void ForgetHistory();
    void ShowKinds();
    void ShowRefused();
    void ShowRows();

    const DialogDesign& design;
    int shownControl = 0;
    QFormLayout* form;
    QComboBox* kinds;
    std::vector<std::pair<QLineEdit*, SetText>> textLines;
    QLineEdit *name, *text, *array, *function;
    QPlainTextEdit* items;
    std::map<QObject*, QString>
        refused;  // texts that the control can't have stay in its fields to be corrected
    QSpinBox* measures[4];
};
