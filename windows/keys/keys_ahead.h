#pragma once

class QDialog;

// Shows a dialog that leaves the windows behind it usable. Until the desktop gives it the keyboard, which
// takes a while on a busy machine, what is typed goes to it all the same, and not over a text behind it.
void showForKeys(QDialog& dialog);
