/*
 * Turns the user's actions in a macro's dialog into a queue of reports that the macro fetches one
 * by one. The constructor builds the window from the engine's description; after that, used
 * controls, focus moves and keys end in AddReport, which queues a report and ends the macro's
 * event turn. Until the next turn, TakesInput keeps the gate closed, so later input waits for the
 * macro's answer. TakeReport hands out the oldest report and lets the gate go on. Changes of focus
 * that the engine causes are kept out of the queue by isChanging and by setting focused in
 * advance.
 */
#include "windows/dialogs/macro_dialog.h"

#include <QApplication>
#include <QButtonGroup>
#include <QClipboard>
#include <QCloseEvent>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStyle>
#include <QStyleOptionFrame>
#include <QStylePainter>
#include <QWindow>
#include <algorithm>
#include <map>
#include <span>

#include "windows/dialogs/bmp_file.h"
#include "windows/dialogs/control_factory.h"
#include "windows/dialogs/controls/dialog_control.h"
#include "windows/dialogs/controls/option_button.h"
#include "windows/dialogs/controls/picture_box.h"
#include "windows/dialogs/dialog_layout.h"
#include "windows/engine_text.h"
#include "windows/event_turn.h"
#include "windows/gui_thread.h"
#include "windows/stray_wheel.h"
#include "windows/window_numbers.h"

// Reports about these kinds hold back further input until they are taken, see TakesInput.
static bool isPushButton(uint16_t kind) {
    return kind == ORX_OK_BUTTON || kind == ORX_CANCEL_BUTTON || kind == ORX_PUSH_BUTTON;
}

// A control made of several widgets passes its focus to an inner one, and a screen reader reads
// the name of the widget that has the focus.
static QWidget& focusTarget(QWidget& widget) {
    return widget.focusProxy() ? *widget.focusProxy() : widget;
}

// Read each time a dialog sets its modality or blocks its owner, so a change reaches an open
// dialog only with its next ChangeModality.
static bool blocksOwners = true;

void MacroDialog::LetOwnersWork() {
    blocksOwners = false;
}

// The gate is the last member, so it is made after the members that its test reads and destroyed
// before them. The focus signals are connected at the end, so focus moves during construction make
// no reports.
MacroDialog::MacroDialog(const ORX_DIALOG& description)
    : QDialog(windowWithNumber(description.owner)),
      macro(threadOfMacro()),
      owner(description.owner),
      reportsMouse(description.flags & ORX_DIALOG_REPORTS_MOUSE),
      gate(*this, [this] { return TakesInput(); }) {
    setFont(description.font ? QFont(fromEngineText(description.font), description.points)
                             : QApplication::font());
    setWindowModality(owner && blocksOwners ? Qt::WindowModal : Qt::NonModal);
    setAttribute(Qt::WA_QuitOnClose, false);  // the host's own windows decide when it ends
    AddControls(description);
    SetValues(description);
    // Closing the window means pressing Cancel, so without such a button the title bar gets no
    // close button, which would do nothing.
    const bool canBeCancelled = std::any_of(parts.begin(), parts.end(),
                                            [](const Part& part) { return part.kind == ORX_CANCEL_BUTTON; });
    if (description.title) {
        setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                       (canBeCancelled ? Qt::WindowCloseButtonHint : Qt::WindowFlags()));
        // Qt removes a single mark from a title and shows a doubled one as plain text: "Draft [*]"
        // is passed on as "Draft [*][*]" and appears as "Draft [*]".
        setWindowTitle(fromEngineText(description.title).replace("[*]", "[*][*]"));  // Qt's mark for changes
    } else {
        setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);
    }
    std::vector<DialogControl*> controls;
    for (const Part& part : parts) controls.push_back(part.control);
    layOutDialog(*this, description, controls, owner);
    owner.Adopt(*this);
    // Mouse use isn't queued. Many moves before the macro looks set the same flag and become one
    // report.
    gate.onMouse = [this] {
        if (!reportsMouse) return;
        mouseWasUsed = true;
        endEventTurn(macro);
    };
    AllOpened().push_back(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) { FocusMoved(now); });
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &MacroDialog::TakeFocusFrom);
}

MacroDialog::~MacroDialog() {
    // The connections would otherwise last until the QObject part is destroyed, and FocusMoved
    // would then search parts after it is gone.
    disconnect(qApp, nullptr, this, nullptr);  // the focus moves once more while the window goes
    std::erase(AllOpened(), this);
    // Other dialogs of the same macro still need its turn. A thread id may be used again after its
    // thread has ended, so an entry left behind could pass for the turn of a later macro.
    if (std::none_of(AllOpened().begin(), AllOpened().end(),
                     [this](const MacroDialog* other) { return other->macro == macro; }))
        forgetEventTurns(macro);
}

std::vector<MacroDialog*>& MacroDialog::AllOpened() {
    static std::vector<MacroDialog*> dialogs;
    return dialogs;
}

void MacroDialog::AddControls(const ORX_DIALOG& description) {
    for (const ORX_CONTROL& given : std::span(description.controls, description.controlCount)) {
        QWidget* widget = makeControl(given, description);
        // The widget must also be a DialogControl. The two are separate bases of one object, so
        // only a dynamic cast gets from one to the other.
        auto* control = dynamic_cast<DialogControl*>(widget);
        widget->setParent(this);
        widget->setObjectName(QString::number(given.id));
        guardFromStrayWheel(*widget);  // the host's application may lack this filter
        // Parts stand in the order of the description. SetValues relies on this when it pairs them
        // by index.
        parts.push_back({given.kind, given.id, widget, control});
        if (given.kind == ORX_GROUP_BOX) widget->lower();  // behind the controls in it
        if (auto* button = qobject_cast<QPushButton*>(widget))
            button->setDefault(given.flags & ORX_CONTROL_DEFAULT);
        if (given.itemCount) control->SetItems(fromEngineItems(given.items, given.itemCount));
        // SetPicture accepts a missing picture unless the control requires one. The window is
        // built in either case, and LacksPicture tells the caller.
        if (given.kind == ORX_PICTURE && !SetPicture(given.id, QString::fromUtf8(given.text), given.flags))
            lacksPicture = true;
    }
    NameFields();
    // The callbacks and focused refer to elements of parts, so nothing may be added to it or
    // reordered from here on.
    for (const Part& part : parts) part.control->onUse = [this, &part] { Used(part); };
}

// Gives each field the label before it as its name for screen readers.
void MacroDialog::NameFields() {
    QString label;
    QLabel* before = nullptr;
    for (const Part& part : parts) {
        const bool isField =
            part.kind == ORX_TEXT_BOX || part.kind == ORX_LIST_BOX || part.kind == ORX_COMBO_BOX;
        if (isField) {
            QWidget& target = focusTarget(*part.widget);
            target.setAccessibleName(label);
            if (before && before->buddy())
                before->setBuddy(&target);  // a combo box has its accessible name from the buddy
        }
        before = qobject_cast<QLabel*>(part.widget);
        // "&Name:" becomes "Name". Any other control clears the name, so of two text boxes after
        // one label only the first is named by it.
        label = part.kind == ORX_LABEL ? part.control->Text().remove('&').remove(':') : QString();
    }
}

void MacroDialog::SetValues(const ORX_DIALOG& description) {
    std::map<uint16_t, QButtonGroup*> groups;
    for (std::size_t i = 0; i < parts.size(); i++) {
        const ORX_CONTROL& given = description.controls[i];
        if (auto* option = qobject_cast<QRadioButton*>(parts[i].widget)) {
            // Option buttons with the same parent would exclude each other across the whole
            // dialog. A button group for each group number limits this to the options that belong
            // together.
            QButtonGroup*& group = groups[given.group];
            if (!group) group = new QButtonGroup(this);
            group->addButton(option);
        }
        // A combo box that accepts typed text isn't given the number from the description.
        const bool takesAnyText = given.kind == ORX_COMBO_BOX && !(given.flags & ORX_CONTROL_LIST_ONLY);
        if (!takesAnyText) parts[i].control->SetValue(given.value);
    }
    // Waits until the groups have all their options and the values are set.
    for (const auto& [number, group] : groups) OptionButton::SetTabStop(*group);
}

void MacroDialog::LetInputComeFor(std::thread::id macro) {
    for (MacroDialog* dialog : AllOpened())
        if (dialog->macro == macro) dialog->LetInputCome();
}

void MacroDialog::Appear() {
    if (auto* text = qobject_cast<QLineEdit*>(focusWidget())) text->selectAll();  // as after Tab
    owner.Block(blocksOwners);
    show();
    raise();
    activateWindow();  // needed without a window manager
}

static void activate(QWidget& window) {
    window.activateWindow();
    QT_WARNING_PUSH
    QT_WARNING_DISABLE_DEPRECATED
    QApplication::setActiveWindow(&window);  // Qt may not have noticed that the window was inactive
    QT_WARNING_POP
}

// Leaving early also protects focusWhenShown, which a second HideForNow would overwrite with the
// focus of a hidden window.
void MacroDialog::SetAside() {
    if (!isVisible()) return;  // not shown yet, or already set aside
    isAside = true;
    HideForNow();
    ActivateParent();
}

// Qt doesn't ask the window manager to activate the transient parent of the active window, so the relation is
// removed meanwhile.
void MacroDialog::ActivateParent() {
    if (!parentWidget()) return;
    // The window handle exists only once the window has been created. Both callers make sure of
    // that: one checks that the dialog is visible, the other has just compared the handle.
    QWindow* const transientParent = windowHandle()->transientParent();
    windowHandle()->setTransientParent(nullptr);
    activate(*parentWidget()->window());
    windowHandle()->setTransientParent(transientParent);
}

void MacroDialog::BringBackAll() {
    for (MacroDialog* dialog : AllOpened()) {
        // The flag is cleared before the window shows. Otherwise TakeFocusFrom would answer the
        // dialog's new focus by activating the parent again.
        if (!std::exchange(dialog->isAside, false)) continue;
        dialog->ShowAgain();
        activate(*dialog);
    }
}

// Qt moves the focus when a window is hidden, which isn't reported to the macro.
void MacroDialog::HideForNow() {
    const QScopedValueRollback changing(isChanging, true);
    // Must be read before hide(), which moves the focus.
    focusWhenShown = focusWidget();
    hide();
}

void MacroDialog::ShowAgain() {
    const QScopedValueRollback changing(isChanging, true);
    if (focusWhenShown) focusWhenShown->setFocus();
    // show() selects the text in the focused field, so its caret is restored.
    auto* text = qobject_cast<QLineEdit*>(focusWidget());
    // Without a selection, a caret at 3 in "abcdef" returns to 3 after show(). If text was
    // selected before, the selection from show() stays.
    const int caret = text ? text->cursorPosition() : 0;
    const bool isSelected = text && text->hasSelectedText();
    show();
    if (text && !isSelected) text->setCursorPosition(caret);
    // FocusMoved ignored the moves above, so focused is brought up to date here. Otherwise the
    // user's next move would be compared with an outdated control.
    focused = PartOf(focusWidget());
}

// Moves the focus from a blocked owner to this dialog, and from this dialog to its parent while it is set
// aside.
void MacroDialog::TakeFocusFrom(QWindow* window) {
    if (isAside && window && window == windowHandle()) return ActivateParent();
    const bool isOwner = window && parentWidget() && parentWidget()->window()->windowHandle() == window;
    // A dialog that isn't modal leaves the owner its focus.
    if (isOwner && isVisible() && isModal()) activateWindow();
}

// Hosts that only check whether the macro goes on free the owner and block it again at once. The delay keeps
// the dialog from being hidden and shown for this, which would lose keys.
void MacroDialog::BlockOwner(bool block) {
    constexpr int shortLook = 100;  // milliseconds
    // Freed at 0 ms and blocked again at 40 ms, the owner sees no change, as only the timer is
    // stopped. Blocked again at 150 ms, the timer has already freed it, and ChangeModality runs a
    // second time.
    if (!block) return untilOwnerIsFree.start(shortLook, this);
    if (untilOwnerIsFree.isActive()) return untilOwnerIsFree.stop();
    ChangeModality(true);
}

void MacroDialog::timerEvent(QTimerEvent* event) {
    if (event->timerId() != untilOwnerIsFree.timerId()) return QDialog::timerEvent(event);
    // A QBasicTimer repeats until it is stopped, and each further tick would hide and show the
    // dialog again.
    untilOwnerIsFree.stop();
    ChangeModality(false);
}

// Qt applies a new modality only when the window is shown again.
void MacroDialog::ChangeModality(bool blocksOwner) {
    const bool wasVisible = isVisible();
    if (wasVisible) HideForNow();
    setWindowModality(blocksOwner && blocksOwners && owner ? Qt::WindowModal : Qt::NonModal);
    owner.Block(blocksOwner && blocksOwners);
    // When the owner becomes free, the dialog must reappear without taking the focus from it. When
    // the owner is blocked, the dialog is activated explicitly below.
    setAttribute(Qt::WA_ShowWithoutActivating, !blocksOwner);
    // A hidden dialog keeps the new settings for the next time it is shown.
    if (!wasVisible) return;
    ShowAgain();
    if (blocksOwner) activate(*this);
}

void MacroDialog::HoldInput(bool hold) {
    isHeld = hold;
    gate.LetThrough();
}

// If the user clicks OK and types "a", the key stays in the gate until the macro has taken the
// report about the button and has begun a new turn.
bool MacroDialog::TakesInput() const {
    const bool buttonWaits =
        std::any_of(reports.begin(), reports.end(), [](const Report& report) { return report.isButton; });
    return !isHeld && !buttonWaits && !isEventTurnOver(macro);
}

// The value is read now, as the control may change before the macro takes the report. The report
// is queued before the turn ends, so a macro that wakes up finds it.
void MacroDialog::AddReport(uint16_t kind, const Part& part, std::optional<std::string> text) {
    reports.push_back({kind, part.id, part.control->Value(), std::move(text), isPushButton(part.kind)});
    endEventTurn(macro);
}

bool MacroDialog::TakeReport(ORX_REPORT& report) {
    // The mouse is reported only when the queue is empty. False means that there is nothing to
    // report, though the report has been filled in.
    if (reports.empty()) {
        report = {ORX_REPORT_MOUSE, 0, 0, nullptr};
        return std::exchange(mouseWasUsed, false);
    }
    Report oldest = std::move(reports.front());
    reports.pop_front();
    // Owns the text that the report points to, which stays valid until the next queued report is
    // taken.
    reportedText = std::move(oldest.text);
    report = {oldest.kind, oldest.control, static_cast<int16_t>(oldest.value),
              reportedText ? reportedText->c_str() : nullptr};
    // Taking a report about a button may be what opens the gate.
    gate.LetThrough();
    return true;
}

DialogControl* MacroDialog::Control(uint16_t id) const {
    // With duplicate numbers, the first control is found.
    const auto part = std::find_if(parts.begin(), parts.end(), [&](const Part& any) { return any.id == id; });
    return part == parts.end() ? nullptr : part->control;
}

QWidget* MacroDialog::Widget(uint16_t id) const {
    return dynamic_cast<QWidget*>(Control(id));
}

bool MacroDialog::SetFocusTo(uint16_t id) {
    QWidget* widget = Widget(id);
    // Tests isHidden() because isVisible() is false for the controls of a dialog that isn't shown
    // yet, and the focus may be set before that.
    if (!widget || widget->isHidden() || !widget->isEnabled() || widget->focusPolicy() == Qt::NoFocus)
        return false;
    // Set before the focus moves, so that FocusMoved finds no difference. focusWhenShown does the
    // same service for a dialog that is hidden for now.
    focused = PartOf(widget);  // not reported to the macro
    focusWhenShown = widget;
    widget->setFocus();
    return true;
}

// Qt moves the focus away from a hidden or disabled control, which isn't reported to the macro.
void MacroDialog::SetState(uint16_t id, uint16_t property, bool on) {
    QWidget* widget = Widget(id);
    if (!widget) return;
    {
        const QScopedValueRollback changing(isChanging, true);
        if (property == ORX_CONTROL_VISIBLE)
            widget->setVisible(on);
        else
            widget->setEnabled(on);
    }
    // Takes over the control that Qt chose, or null, so that the next move by the user is compared
    // with it.
    focused = PartOf(focusWidget());
}

bool MacroDialog::SetPicture(uint16_t id, const QString& path, uint16_t flags) {
    auto* box = dynamic_cast<PictureBox*>(Control(id));
    if (!box) return false;
    const QImage picture =
        flags & ORX_CONTROL_CLIPBOARD ? QApplication::clipboard()->image() : readBmpFile(path);
    // An optional picture that can't be read is passed on as a null image and counts as success.
    if (picture.isNull() && flags & ORX_CONTROL_REQUIRED) return false;
    box->SetPicture(picture);
    return true;
}

// The control that a widget belongs to, such as the combo box around a text field. Null: none.
const MacroDialog::Part* MacroDialog::PartOf(const QWidget* widget) const {
    // For the text field in a combo box, the first round finds nothing and the second finds its
    // parent, the combo box.
    for (; widget && widget != this; widget = widget->parentWidget()) {
        const auto part =
            std::find_if(parts.begin(), parts.end(), [&](const Part& any) { return any.widget == widget; });
        if (part != parts.end()) return &*part;
    }
    return nullptr;
}

void MacroDialog::Used(const Part& part) {
    switch (part.kind) {
        case ORX_LABEL:
        // These make no report themselves. Their use, such as by a shortcut, passes the focus on.
        case ORX_GROUP_BOX: return FocusNext(part);
        case ORX_LIST_BOX:
        case ORX_COMBO_BOX: return AddReport(ORX_REPORT_SELECTED, part);
        default: AddReport(ORX_REPORT_CLICKED, part);
    }
}

void MacroDialog::FocusNext(const Part& part) {
    // The part must be an element of parts, as its address gives the index to start from. The
    // search doesn't go back to the start after the last control.
    const auto next = std::find_if(parts.begin() + (&part - parts.data()), parts.end(), [](const Part& any) {
        return any.widget->isVisible() && any.widget->isEnabled() && any.widget->focusPolicy() & Qt::TabFocus;
    });
    if (next != parts.end()) next->widget->setFocus(Qt::ShortcutFocusReason);
}

void MacroDialog::FocusMoved(QWidget* now) {
    const Part* part = PartOf(now);
    // When the focus leaves the dialog, focused stays as it is, so returning to the same control
    // reports nothing.
    if (!part || part == focused || isChanging) return;
    const Part* before = std::exchange(focused, part);
    // The report names the control that gets the focus but carries the text of the one that lost
    // it, or none if there was none.
    const auto text = before ? std::optional(toEngineName(before->control->Text())) : std::nullopt;
    AddReport(ORX_REPORT_FOCUS, *part, text);
}

// The button isn't clicked. The macro gets a report of its own kind, which tells Return from a
// click.
void MacroDialog::PressDefault() {
    const auto isPressed = [](const Part& part) {
        const auto* button = qobject_cast<const QPushButton*>(part.widget);
        return button && button->isDefault() && button->isVisible() && button->isEnabled();
    };
    const auto part = std::find_if(parts.begin(), parts.end(), isPressed);
    if (part != parts.end()) AddReport(ORX_REPORT_RETURN, *part);
}

void MacroDialog::PressCancel() {
    const auto part = std::find_if(parts.begin(), parts.end(), [](const Part& any) {
        // Visibility isn't tested, so a hidden Cancel button still answers Escape and the closing
        // of the window.
        return any.kind == ORX_CANCEL_BUTTON && any.widget->isEnabled();
    });
    if (part != parts.end()) AddReport(ORX_REPORT_CLICKED, *part);
}

// In a message box, the first letter of a button presses it.
bool MacroDialog::PressByLetter(const QString& letter) {
    const bool onlyAsks = std::all_of(parts.begin(), parts.end(), [](const Part& part) {
        return isPushButton(part.kind) || part.kind == ORX_LABEL || part.kind == ORX_ICON;
    });
    // A single text box or list turns this off, as letters may be meant for it. With the buttons
    // "Yes" and "No", typing "n" reports a click on "No"; if several match, the first one wins.
    if (!onlyAsks || letter.size() != 1 || !letter[0].isLetter()) return false;
    const auto part = std::find_if(parts.begin(), parts.end(), [&](const Part& any) {
        const auto* button = qobject_cast<const QPushButton*>(any.widget);
        return button && button->isEnabled() && button->text().startsWith(letter, Qt::CaseInsensitive);
    });
    if (part != parts.end()) AddReport(ORX_REPORT_CLICKED, *part);
    return part != parts.end();
}

void MacroDialog::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        PressDefault();
    } else if (event->key() == Qt::Key_Escape) {
        PressCancel();
    } else if (!PressByLetter(event->text())) {
        // Goes past QDialog, whose handler has its own treatment of Return and Escape.
        QWidget::keyPressEvent(event);
    }
}

void MacroDialog::changeEvent(QEvent* event) {
    // The event also comes when the window loses activation, hence the test. The flag is never
    // reset.
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) wasActive = true;
    QDialog::changeEvent(event);
}

void MacroDialog::closeEvent(QCloseEvent* event) {
    // The window stays open until the macro has dealt with the report and closes it.
    event->ignore();
    PressCancel();
}

void MacroDialog::paintEvent(QPaintEvent* event) {
    QDialog::paintEvent(event);
    // Dialogs without a title have no frame from the window manager, so they draw one.
    if (!(windowFlags() & Qt::FramelessWindowHint)) return;
    QStylePainter painter(this);
    QStyleOptionFrame frame;
    frame.initFrom(this);
    frame.lineWidth = 1;
    painter.drawPrimitive(QStyle::PE_FrameWindow, frame);
}
