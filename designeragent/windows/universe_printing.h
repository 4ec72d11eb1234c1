#pragma once

class QPrinter;
class UniverseWindows;

// Prints a universe: its description and its drawing.
class UniversePrinting {
public:
    explicit UniversePrinting(UniverseWindows& ofUniverse);

    // False: the printer failed or the user stopped it.
    bool PrintOn(QPrinter& printer) const;

private:
    void ChoosePaper();
    void ShowPreview();
    void Print();

    UniverseWindows& universe;
};
