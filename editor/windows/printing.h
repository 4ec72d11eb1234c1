#pragma once

class MainFrame;
class TextEdit;
class QPrinter;
class QString;

// Asks for a printer and prints the text of a pane, or a part of it. The user can cancel it.
void printText(MainFrame& frame, TextEdit& pane, const QString& name);

// False: the printer failed or the user cancelled.
bool printOn(QPrinter& printer, MainFrame& frame, TextEdit& pane);
