#pragma once

#include <QWidget>
#include <functional>

#include "editor/dialog_editor/dialog_block.h"

class QComboBox;
class QLabel;
class QLineEdit;
class QSpinBox;

// What is known of the chosen control, to be changed.
class PropertiesPanel : public QWidget {
    Q_OBJECT

public:
    explicit PropertiesPanel(const DialogBlock& shownBlock);
    void Show(std::size_t selectedLine);  // after any change

Q_SIGNALS:
    void chosen(std::size_t line);
    void changed(const std::function<bool(DialogLine&)>& change);  // false: the line can't take it

private:
    void ShowControls(std::size_t selectedLine);
    void ShowKinds(const DialogLine& line);

    const DialogBlock& block;
    QComboBox* controls;
    QComboBox* kinds;
    QLineEdit* name;
    QLineEdit* text;
    QSpinBox* measures[4];
};
