#pragma once

#include <QListWidget>

#include "windows/dialogs/controls/dialog_control.h"

// Its value is the chosen item, or -1.
class ListBox : public QListWidget, public DialogControl {
public:
    ListBox();

    int Value() const override;
    bool SetValue(int value) override;
    QString Text() const override;
    void SetItems(const QStringList& items) override;
    void ChooseText(const QString& text);  // if an item has it

private:
    void focusInEvent(QFocusEvent* event) override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                         const QEvent* event) const override;
};
