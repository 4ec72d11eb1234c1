#include "designeragent/windows/designer_dialog.h"

#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QShowEvent>
#include <utility>

#include "designeragent/document/typed_work.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "reporting/universe/names.h"
#include "windows/question_box.h"

DesignerDialog::DesignerDialog(QWidget* parent, QString placeName) : QDialog(parent) {
    new DialogHabits(*this, std::move(placeName));
}

void DesignerDialog::showEvent(QShowEvent* event) {
    if (!event->spontaneous()) {
        for (const auto* field : findChildren<QPlainTextEdit*>()) formerTexts[field] = field->toPlainText();
        for (const auto* field : findChildren<QLineEdit*>()) formerTexts[field] = field->text();
    }
    QDialog::showEvent(event);
}

// Qt marks only what the user has changed.
bool DesignerDialog::HasWork() const {
    const auto* buttons = findChild<QDialogButtonBox*>();
    if (!buttons || !buttons->button(QDialogButtonBox::Cancel)) return false;  // such as the search
    std::size_t typed = 0;
    auto add = [&](const QWidget* field, const QString& text) {
        typed += countTyped(formerTexts.value(field).toStdString(), text.toStdString());
    };
    for (const auto* field : findChildren<QPlainTextEdit*>())
        if (field->document()->isModified()) add(field, field->toPlainText());
    for (const auto* field : findChildren<QLineEdit*>()) {
        const bool isName = field->maxLength() <= int(reporting::longestName);  // which is soon typed again
        if (field->isModified() && !isName) add(field, field->text());
    }
    return isWork(typed);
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
