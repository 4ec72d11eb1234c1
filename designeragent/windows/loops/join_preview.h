#pragma once

#include "designeragent/document/universe_document.h"

// Selects joins in the drawing while a dialog is about them. Afterwards the former selection is back, unless
// the dialog has changed the universe.
class JoinPreview {
public:
    explicit JoinPreview(UniverseDocument& ofDocument)
        : document(ofDocument), former(ofDocument.Universe().Selected()) {}
    ~JoinPreview();
    JoinPreview(const JoinPreview&) = delete;
    JoinPreview& operator=(const JoinPreview&) = delete;

    template <class Joins>
    void Show(const Joins& joins) {
        reporting::Selection shown;
        for (reporting::ElementId join : joins) shown.insert({reporting::ElementKind::join, join});
        document.Select(std::move(shown));
    }
    void KeepSelection() { isKept = true; }

private:
    UniverseDocument& document;
    reporting::Selection former;
    bool isKept = false;
};
