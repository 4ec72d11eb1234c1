#pragma once

#include <QString>

class QPrinter;
class QWidget;
class UniversePages;
class UniverseWindows;

// Prints a universe: its description and its drawing.
class UniversePrinting {
public:
    explicit UniversePrinting(UniverseWindows& ofUniverse);

    void Print(UniversePages& pages, const QString& title) const;  // asks the user for a printer

private:
    void ChoosePaper();
    void ShowPreview();
    UniversePages LayOut() const;
    void PrintOn(QPrinter& printer, UniversePages& pages, QWidget& window) const;

    UniverseWindows& universe;
};
