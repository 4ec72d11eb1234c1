#include "designeragent/windows/designer_dialog.h"

#include <QDialogButtonBox>
#include <QShowEvent>
#include <QTimer>
#include <chrono>
#include <utility>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "windows/question_box.h"

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName) : QDialog(parent) {
    new DialogHabits(*this, std::move(placeName));
}

void DesignerDialog::BeginBehindTextOf(QLineEdit& field) {
    first = &field;
    field.setFocus();
}

// Qt selects the text of the first field, as if somebody had come there with Tab.
void DesignerDialog::setVisible(bool isVisible) {
    QDialog::setVisible(isVisible);
    if (isVisible && first) first->end(false);
}

// ---- What the user has done

void DesignerDialog::showEvent(QShowEvent* event) {
    if (!event->spontaneous()) {
        input.BeginAnew(*this);
        opened.reset();
        if (document) opened = document->unapplied.AppliedTo(document->Universe());
    }
    QDialog::showEvent(event);
}

Effort DesignerDialog::EffortOfUser() const {
    const auto* buttons = findChild<QDialogButtonBox*>();
    if (!buttons || !buttons->button(QDialogButtonBox::Cancel)) return 0;  // such as the search
    Effort effort = 0;
    for (const DialogInput::Entry& entry : input.Entries())
        effort += entry.isTyped ? effortOfTyping(entry.former.toStdString(), entry.present.toStdString())
                                : effortOfChoices(1);
    return effort;
}

void DesignerDialog::KeepUnapplied(UniverseDocument& ofDocument, UnappliedChanges::Apply store) {
    document = &ofDocument;
    unapplied = document->unapplied.Add([this, store = std::move(store)](reporting::Universe& copy) {
        // It stays by itself while the universe refuses it, such as for a name that is taken.
        if (!keptInput) keptInput = std::make_unique<KeptInput>(*this, input);
        if (!isVisible()) return;
        const reporting::UniverseSnapshot former = copy.TakeSnapshot();
        store(copy);
        KeepNoInput();
        // What it proposes isn't the user's work.
        if (opened && copy.TakeSnapshot().HasSameContent(*opened)) copy.Restore(former);
    });
    auto tell = [this] { document->unapplied.Changed(); };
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
