#include "windows/answer_keys.h"

#include <QAbstractButton>
#include <QMessageBox>

void addAnswerKeys(QMessageBox& question) {
    for (QAbstractButton* answer : question.buttons()) {
        if (!answer->text().contains('&')) answer->setText('&' + answer->text());
    }
}
