#pragma once

#include <QString>

class QPrinter;
class UniversePages;
class UniverseWindows;

// Prints a universe: its description and its drawing.
class UniversePrinting {
public:
    explicit UniversePrinting(UniverseWindows& ofUniverse);

    void Print(const UniversePages& pages, const QString& title) const;  // asks the user for a printer

private:
    void ChoosePaper();
    void ShowPreview();
    // False: the printer failed or the user stopped it.
    bool PrintOn(QPrinter& printer, const UniversePages& pages) const;

    UniverseWindows& universe;
};
