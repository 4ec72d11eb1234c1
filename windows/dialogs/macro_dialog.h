#pragma once

#include <orx_windows.h>

#include <QBasicTimer>
#include <QDialog>
#include <QPointer>
#include <deque>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "windows/dialogs/dialog_owner.h"
#include "windows/dialogs/input_gate.h"

class DialogControl;

// A dialog of a macro, made from the engine's description. The user's actions are queued as reports. The
// engine handles them outside of Qt's signals, through which no exception may pass.
class MacroDialog : public QDialog {
    Q_OBJECT

public:
    explicit MacroDialog(const ORX_DIALOG& description);
    ~MacroDialog() override;

    // Lets the owners of dialogs take input. For programs whose windows know what can be done while a macro
    // runs, such as stopping it.
    static void LetOwnersWork();

    static const std::vector<MacroDialog*>& Opened() { return AllOpened(); }  // the newest is the last

    const DialogOwner& Owner() const { return owner; }
    bool LacksPicture() const { return lacksPicture; }  // without which the dialog must not open
    void Appear();
    bool WasActive() const { return wasActive; }  // the dialog had the focus since it was shown

    // Hides the dialog while a debugger pauses the macro, until the macro handles events again. This isn't
    // reported to the macro.
    void SetAside();
    static void BringBackAll();

    void BlockOwner(bool block);
    void HoldInput(bool hold);
    bool TakesInput() const;
    void LetInputCome() { gate.LetThrough(); }           // delivers what was held back
    static void LetInputComeFor(std::thread::id macro);  // to all dialogs of the macro
    bool TakeReport(ORX_REPORT& report);

    // Null: there is no such control.
    DialogControl* Control(uint16_t id) const;
    QWidget* Widget(uint16_t id) const;
    void SetState(uint16_t id, uint16_t property, bool on);  // ORX_CONTROL_VISIBLE or ORX_CONTROL_ENABLED
    bool SetFocusTo(uint16_t id);
    bool SetPicture(uint16_t id, const QString& path, uint16_t flags);

    void reject() override { PressCancel(); }

private:
    struct Part {
        uint16_t kind;
        uint16_t id;
        QWidget* widget;
        DialogControl* control;
    };
    struct Report {
        uint16_t kind;
        uint16_t control;
        int value;
        std::optional<std::string> text;
        bool isButton;
    };

    void ChangeModality(bool blocksOwner);
    void TakeFocusFrom(QWindow* window);
    void ActivateParent();
    void HideForNow();
    void ShowAgain();
    void AddControls(const ORX_DIALOG& description);
    void NameFields();
    void SetValues(const ORX_DIALOG& description);

    const Part* PartOf(const QWidget* widget) const;
    void Used(const Part& part);
    void FocusMoved(QWidget* now);
    void FocusNext(const Part& part);
    void PressDefault();
    void PressCancel();
    bool PressByLetter(const QString& letter);
    void AddReport(uint16_t kind, const Part& part, std::optional<std::string> text = std::nullopt);

    static std::vector<MacroDialog*>& AllOpened();

    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

    const std::thread::id macro;  // the thread that shows the dialog
    DialogOwner owner;
    std::vector<Part> parts;
    const Part* focused = nullptr;
    std::deque<Report> reports;
    std::optional<std::string> reportedText;
    bool reportsMouse;
    bool mouseWasUsed = false;
    bool wasActive = false;
    QPointer<QWidget> focusWhenShown;
    bool isAside = false;
    bool isHeld = false;
    bool isChanging = false;  // by the engine, not by the user
    bool lacksPicture = false;
    QBasicTimer untilOwnerIsFree;
    InputGate gate;
};
