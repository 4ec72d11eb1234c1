#pragma once

class QMessageBox;

// Some desktops leave the usual answers to a question without keys, such as Alt+D for Discard.
void addAnswerKeys(QMessageBox& question);
