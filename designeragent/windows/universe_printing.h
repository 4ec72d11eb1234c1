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
    // False: the printer failed or the user stopped it.
    static bool PrintOn(QPrinter& printer, UniversePages& pages, QWidget& window);

    UniverseWindows& universe;
};
