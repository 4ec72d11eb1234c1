#pragma once

#include <QAbstractItemView>
#include <QPointer>
#include <QPushButton>

// Return in a list of a dialog is for its current item: it presses the button that is meant for that, or else
// activates the item. The frame of the default shows this while the list has the focus.
class ReturnInList : public QObject {
    Q_OBJECT

public:
    explicit ReturnInList(QAbstractItemView& ofList, QPushButton* pressed = nullptr);

    // As long as it is off, Return presses the default button of the dialog.
    void SetOn(bool on);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void TakeFrame();
    void GiveFrameBack();

    QAbstractItemView& list;
    QPointer<QPushButton> button;
    QPointer<QPushButton> usual;  // that has the frame elsewhere in the dialog
    bool isOn = true;
    bool hasFrame = false;
};
