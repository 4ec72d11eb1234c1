#pragma once

#include <QMessageBox>
#include <QTimer>
#include <vector>

// Keeps work from being lost by habit where an answer to a question deletes, replaces or discards something.
// Nothing that is typed ahead chooses that one, as it never gets the focus, nor does a click that was meant
// for what the question covers: its button works only once the question could be read. Without a mouse it is
// chosen with Alt and its letter. The second half of a double click, on the question before, is no answer.
class AnswerGuard : public QObject {
public:
    explicit AnswerGuard(QMessageBox& question);

    void Guard(QAbstractButton& losingAnswer);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void BeginReading();

    QMessageBox& question;
    std::vector<QAbstractButton*> losing;
    QTimer reading, typing;
    bool isSeen = false;
};

// For a question that Qt asks itself, such as whether a printed file replaces another: what it doesn't
// propose may lose something. Called before it opens.
void guardQuestionOfQt(QMessageBox& question);

// A window that shows what its questions are about, which they don't cover where there is room beside it.
class QuestionSubject {
public:
    virtual ~QuestionSubject() = default;
    virtual QRect SubjectOnScreen() const = 0;
};

// A question with buttons for its answers, one of which may lose work. Most are one of the functions below.
//
//     QuestionBox box(window, "Quillon", "Recover the macro?", QMessageBox::Cancel);
//     box.setDefaultButton(box.addButton("&Recover", QMessageBox::AcceptRole));
//     QPushButton* discard = box.AddLosing("&Discard");
//     box.exec();
//     if (box.clickedButton() == discard) ...
class QuestionBox : public QMessageBox {
    Q_OBJECT

public:
    QuestionBox(QWidget* parent, const QString& title, const QString& question, StandardButtons answers);

    QPushButton* AddLosing(const QString& answer);
    void Guard(QAbstractButton& losingAnswer);  // one of the standard buttons

protected:
    void showEvent(QShowEvent* event) override;

private:
    AnswerGuard guard;
};

// The action is what its button says: "Open Copy". Return chooses it, so it loses nothing, or the user has
// just asked for it and can undo it.
bool confirm(QWidget* parent, const QString& title, const QString& question, const QString& action);
// For all else that deletes or replaces something, which may be shown below. Return cancels.
bool confirmLoss(QWidget* parent, const QString& title, const QString& question, const QString& action,
                 const QString& shown = {});
QString beginningOf(const QString& text);  // as much as a question can show

// Whether to keep something that is lost otherwise. Esc keeps it too.
bool confirmKeeping(QWidget* parent, const QString& title, const QString& question);

// Whether to do something before changes are left, such as Save or Apply: that, Discard or Cancel. Where it
// loses something itself, which is shown below, Return cancels.
QMessageBox::StandardButton askAboutChanges(QWidget* parent, const QString& title, const QString& question,
                                            QMessageBox::StandardButton action, const QString& lost = {});
