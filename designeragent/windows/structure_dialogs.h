#pragma once

#include <memory>

#include "outside/mavik/universe/universe.h"

class QDialog;
class UniverseWindows;

// The dialogs that change the tables, joins and contexts of a universe, with the commands that open them.
class StructureDialogs {
public:
    explicit StructureDialogs(UniverseWindows& ofUniverse);
    StructureDialogs(const StructureDialogs&) = delete;
    StructureDialogs& operator=(const StructureDialogs&) = delete;

    void EditJoin(mavik::ElementId id);

    // The dialogs, ready to be shown.
    std::unique_ptr<QDialog> JoinDialog(mavik::ElementId id) const;
    std::unique_ptr<QDialog> NewJoinDialog() const;  // between the selected tables when they are two

private:
    void AddCommands();
    bool StandsLeftOf(mavik::ElementId table, mavik::ElementId other) const;  // in the drawing

    UniverseWindows& universe;
};
