#pragma once

#include "designeragent/windows/universe_windows.h"

// Selects joins in the drawing while a dialog shows them. The former selection returns when the dialog
// closes, unless the dialog has changed the universe.
class JoinPreview {
public:
    explicit JoinPreview(UniverseWindows& ofUniverse)
        : universe(ofUniverse), former(ofUniverse.Document().Universe().Selected()) {}
    ~JoinPreview();
    JoinPreview(const JoinPreview&) = delete;
    JoinPreview& operator=(const JoinPreview&) = delete;

    template <class Joins>
    void Show(const Joins& joins) {
        reporting::Selection shown;
        for (reporting::ElementId join : joins) shown.insert({reporting::ElementKind::join, join});
        universe.SelectInStructure(std::move(shown));
    }
    void KeepSelection() { isKept = true; }

private:
    UniverseWindows& universe;
    reporting::Selection former;
    bool isKept = false;
};
