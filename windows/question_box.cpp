#include "windows/question_box.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPushButton>
#include <QRegularExpression>
#include <algorithm>
#include <chrono>
#include <utility>

#include "windows/screen_room.h"
#include "windows/step_aside.h"

static constexpr std::chrono::milliseconds timeToRead(500), pauseInTyping(1000);

// Some desktops leave the usual answers without keys, such as Alt+D for Discard.
static void addKeys(const QList<QAbstractButton*>& answers) {
    QString taken;
    for (QAbstractButton* answer : answers) {
        QString text = answer->text();
        if (text.contains('&')) taken += text[text.indexOf('&') + 1];
    }
    auto isFree = [&](QChar letter) {
        return letter.isLetter() && !taken.contains(letter, Qt::CaseInsensitive);
    };
    for (QAbstractButton* answer : answers) {
        QString text = answer->text();
        auto letter = std::ranges::find_if(text, isFree);
        if (text.contains('&') || letter == text.end()) continue;
        taken += *letter;
        answer->setText(text.insert(letter - text.begin(), '&'));
    }
}

// ---- What keeps answers from being given by habit

AnswerGuard::AnswerGuard(QMessageBox& ofQuestion) : question(ofQuestion) {
    question.installEventFilter(this);
    for (QTimer* time : {&reading, &typing}) time->setSingleShot(true);
    connect(&reading, &QTimer::timeout, this, [this] {
        for (QAbstractButton* answer : losing) answer->setEnabled(true);
    });
}

void AnswerGuard::Guard(QAbstractButton& losingAnswer) {
    losing.push_back(&losingAnswer);
    losingAnswer.setFocusPolicy(Qt::NoFocus);
    if (auto* button = qobject_cast<QPushButton*>(&losingAnswer)) button->setAutoDefault(false);
}

void AnswerGuard::BeginReading() {
    for (QAbstractButton* answer : losing) answer->setEnabled(false);
    reading.start(std::chrono::milliseconds(QApplication::doubleClickInterval()) + timeToRead);
}

bool AnswerGuard::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (watched != &question) {
        const bool isPress = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
        // A blank between words that were meant for a field is no answer either.
        const bool isBlank =
            type == QEvent::KeyPress && static_cast<const QKeyEvent*>(event)->key() == Qt::Key_Space;
        return (isPress && reading.remainingTimeAsDuration() > timeToRead) || (isBlank && typing.isActive());
    }
    if (type == QEvent::Show) {
        addKeys(question.buttons());
        for (QAbstractButton* answer : question.buttons()) answer->installEventFilter(this);
        BeginReading();
    }
    if (type == QEvent::Paint && !std::exchange(isSeen, true))
        BeginReading();  // a busy machine takes a while
    if (type != QEvent::KeyPress) return false;
    // Qt takes letters without Alt for answers too.
    auto& key = static_cast<QKeyEvent&>(*event);
    const bool isTyped = !(key.modifiers() & (Qt::AltModifier | Qt::ControlModifier | Qt::MetaModifier)) &&
                         !key.text().isEmpty() && key.text().front().isPrint();
    if (isTyped) typing.start(pauseInTyping);
    return isTyped;
}

void guardQuestionOfQt(QMessageBox& question) {
    if (qobject_cast<QuestionBox*>(&question)) return;  // it has its own
    auto* guard = new AnswerGuard(question);
    guard->setParent(&question);
    if (!question.defaultButton()) return;
    for (QAbstractButton* answer : question.buttons())
        if (answer != question.defaultButton() && question.buttonRole(answer) != QMessageBox::RejectRole)
            guard->Guard(*answer);
}

// ---- The box

QuestionBox::QuestionBox(QWidget* parent, const QString& title, const QString& question,
                         StandardButtons answers)
    : QMessageBox(Question, title, question, answers, parent), guard(*this) {
    if (answers & Cancel) setDefaultButton(Cancel);
    // What it is about can be seen, also when a minimised program is closed.
    if (parent) showAgain(*parent->window());
}

void QuestionBox::showEvent(QShowEvent* event) {
    QMessageBox::showEvent(event);
    const auto* asking = parentWidget() ? dynamic_cast<QuestionSubject*>(parentWidget()->window()) : nullptr;
    if (asking) stepAside(*this, asking->SubjectOnScreen());
}

QPushButton* QuestionBox::AddLosing(const QString& answer) {
    QPushButton* button = addButton(answer, DestructiveRole);
    Guard(*button);
    return button;
}

void QuestionBox::Guard(QAbstractButton& losingAnswer) {
    guard.Guard(losingAnswer);
}

// ---- The usual questions

bool confirm(QWidget* parent, const QString& title, const QString& question, const QString& action) {
    QuestionBox box(parent, title, question, QMessageBox::Cancel);
    QPushButton* confirmed = box.addButton(action, QMessageBox::AcceptRole);
    box.setDefaultButton(confirmed);
    box.exec();
    return box.clickedButton() == confirmed;
}

bool confirmLoss(QWidget* parent, const QString& title, const QString& question, const QString& action,
                 const QString& shown) {
    QuestionBox box(parent, title, question, QMessageBox::Cancel);
    box.setInformativeText(shown);
    QPushButton* confirmed = box.AddLosing(action);
    box.exec();
    return box.clickedButton() == confirmed;
}

// Each line has a row, and the first long ones have those that are left. Letters without blanks would make
// the box as wide as the screen.
QString beginningOf(const QString& text) {
    constexpr qsizetype mostRows = 8, lettersInRow = 60;
    static const QRegularExpression wholeRow(QString("(\\S{%1})(?=\\S)").arg(lettersInRow));
    QStringList lines = text.split('\n'), shown;
    while (!lines.isEmpty() && lines.back().trimmed().isEmpty()) lines.pop_back();
    while (!lines.isEmpty() && lines.front().trimmed().isEmpty()) lines.pop_front();
    qsizetype rowsLeft = std::max<qsizetype>(0, mostRows - lines.size());
    for (const QString& line : lines.mid(0, mostRows)) {
        const qsizetype more = std::clamp<qsizetype>((line.size() - 1) / lettersInRow, 0, rowsLeft),
                        room = (1 + more) * lettersInRow;
        rowsLeft -= more;
        shown << line.left(room).replace(wholeRow, "\\1\u200b") + (line.size() > room ? "..." : "");
    }
    if (lines.size() > mostRows) shown << "...";
    return shown.join('\n');
}

bool confirmKeeping(QWidget* parent, const QString& title, const QString& question) {
    QuestionBox box(parent, title, question, QMessageBox::NoButton);
    QPushButton* keep = box.addButton("&Keep Changes", QMessageBox::AcceptRole);
    QPushButton* discard = box.AddLosing("&Discard");
    box.setDefaultButton(keep);
    box.setEscapeButton(keep);
    box.exec();
    return box.clickedButton() != discard;
}

QMessageBox::StandardButton askAboutChanges(QWidget* parent, const QString& title, const QString& question,
                                            QMessageBox::StandardButton action, const QString& lost) {
    QuestionBox box(parent, title, question, action | QMessageBox::Discard | QMessageBox::Cancel);
    box.setInformativeText(lost);
    box.Guard(*box.button(QMessageBox::Discard));
    if (lost.isEmpty())
        box.setDefaultButton(action);
    else
        box.Guard(*box.button(action));
    return QMessageBox::StandardButton(box.exec());
}
