/*
 * Gives answer buttons without a key the first letter of their text that no other button has
 * taken.
 */
#include "windows/answer_keys.h"

#include <QAbstractButton>
#include <QMessageBox>
#include <algorithm>

void addAnswerKeys(QMessageBox& question) {
    QString taken;
    for (QAbstractButton* answer : question.buttons()) {
        QString text = answer->text();
        if (text.contains('&')) taken += text[text.indexOf('&') + 1];
    }
    auto isFree = [&](QChar letter) {
        return letter.isLetter() && !taken.contains(letter, Qt::CaseInsensitive);
    };
    // With "&Discard" present, "Don't Save" becomes "D&on't Save"; a text without a free letter
    // stays as it is.
    for (QAbstractButton* answer : question.buttons()) {
        QString text = answer->text();
        auto letter = std::ranges::find_if(text, isFree);
        if (text.contains('&') || letter == text.end()) continue;
        taken += *letter;
        answer->setText(text.insert(letter - text.begin(), '&'));
    }
}
