#include "designeragent/windows/designer_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QShowEvent>
#include <QSpinBox>
#include <QTimer>
#include <chrono>
#include <optional>
#include <utility>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "reporting/universe/names.h"
#include "windows/question_box.h"

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName) : QDialog(parent) {
    new DialogHabits(*this, std::move(placeName));
}

void DesignerDialog::showEvent(QShowEvent* event) {
    if (!event->spontaneous()) BeginAnew(*this);
    QDialog::showEvent(event);
}

void DesignerDialog::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter || !listsWithEnter.contains(focusWidget())) QDialog::keyPressEvent(event);
}

// ---- What the user has done

// Nothing: there is nothing to choose, or another radio button speaks for its group.
static QVariant choiceIn(const QWidget& control) {
    if (auto* radio = qobject_cast<const QRadioButton*>(&control))
        return radio->isChecked() ? QVariant(true) : QVariant();
    if (auto* box = qobject_cast<const QCheckBox*>(&control)) return int(box->checkState());
    if (auto* group = qobject_cast<const QGroupBox*>(&control)) return group->isChecked();
    if (auto* list = qobject_cast<const QComboBox*>(&control))
        return list->isEditable() ? QVariant() : QVariant(list->currentIndex());
    if (auto* number = qobject_cast<const QAbstractSpinBox*>(&control)) return number->text();
    return {};
}

// Nothing: nobody has typed there, or a name, which is soon typed again. Qt marks only what the user has
// changed.
static std::optional<QString> textTypedIn(const QWidget& control) {
    if (auto* lines = qobject_cast<const QPlainTextEdit*>(&control))
        return lines->document()->isModified() ? std::optional(lines->toPlainText()) : std::nullopt;
    auto* line = qobject_cast<const QLineEdit*>(&control);
    const bool isTyped = line && line->isModified() && line->maxLength() > int(reporting::longestName) &&
                         !qobject_cast<const QAbstractSpinBox*>(line->parent());
    return isTyped ? std::optional(line->text()) : std::nullopt;
}

void DesignerDialog::BeginAnew(const QWidget& part) {
    for (const auto* control : part.findChildren<QWidget*>()) {
        if (auto* lines = qobject_cast<const QPlainTextEdit*>(control))
            former[control] = lines->toPlainText();
        else if (auto* line = qobject_cast<const QLineEdit*>(control))
            former[control] = line->text();
        else
            former[control] = choiceIn(*control);
    }
}

Effort DesignerDialog::EffortOfUser() const {
    const auto* buttons = findChild<QDialogButtonBox*>();
    if (!buttons || !buttons->button(QDialogButtonBox::Cancel)) return 0;  // such as the search
    Effort effort = 0;
    for (const auto* control : findChildren<QWidget*>()) {
        const QVariant before = former.value(control), choice = choiceIn(*control);
        if (auto typed = textTypedIn(*control))
            effort += effortOfTyping(before.toString().toStdString(), typed->toStdString());
        if (choice.isValid() && choice != before) effort += effortOfChoices(1);
    }
    return effort;
}

void DesignerDialog::KeepUnapplied(UniverseDocument& document, UnappliedChanges::Apply store) {
    unapplied = document.unapplied.Add([this, store = std::move(store)](reporting::Universe& copy) {
        // They stay by themselves while the universe refuses them, such as for a name that is taken.
        if (!typedTexts) typedTexts = std::make_unique<TypedTexts>(*this);
        if (!isVisible() || !HasWork()) return;
        store(copy);
        KeepNoTexts();
    });
    auto tell = [&document] { document.unapplied.Changed(); };
    connect(this, &QDialog::finished, this, tell);
    auto* watch = new QTimer(this);  // as each kind of control tells in its own way what was done
    connect(watch, &QTimer::timeout, this, tell);
    watch->start(std::chrono::seconds(2));
}

static DesignerFrame* frameAbove(QWidget* widget) {
    while (widget && !dynamic_cast<DesignerFrame*>(widget)) widget = widget->parentWidget();
    return dynamic_cast<DesignerFrame*>(widget);
}

void DesignerDialog::reject() {
    if (HasWork()) {
        const QString question = QString("Leave \"%1\"? What was changed there is lost.").arg(windowTitle());
        DesignerFrame* frame = frameAbove(parentWidget());
        const bool leaves = frame ? frame->Ask().ConfirmLoss(question, "Leave")
                                  : confirmLoss(this, "Plinth", question, "Leave");
        if (!leaves) return;
    }
    QDialog::reject();
}
