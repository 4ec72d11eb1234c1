/*
 * Keeps a text that is being typed apart from the stored one until Accept hands it to the
 * subject's store function. Show and Clear go through Accept first, so a refused text throws there
 * and the former subject stays in the bar.
 */
#include "designeragent/document/formula_text.h"

#include <exception>
#include <utility>

#include "reporting/universe/universe_error.h"

void FormulaText::Show(Subject newSubject) {
    Accept();
    subject = std::move(newSubject);
    Changed();
}

void FormulaText::Clear() {
    Accept();
    if (!std::exchange(subject, std::nullopt)) return;
    Changed();
}

void FormulaText::Type(const std::string& text) {
    if (!IsEditable()) return;
    refusal.clear();
    typed.reset();
    if (text != subject->stored) typed = text;
}

void FormulaText::Accept() {
    if (!typed) return;
    // Taken out of typed before onStore and store run, so that an Accept reached again through
    // them returns at once instead of storing twice.
    std::string text = *std::exchange(typed, std::nullopt);
    refusal.clear();
    try {
        Subject stored = *subject;  // storing may show another one
        if (onStore && stored.checkOf) onStore(stored.checkOf(text));
        stored.store(text);
    } catch (const std::exception& reason) {
        typed = text;
        refusal = reason.what();
        Changed();
        throw reporting::UniverseError(refusal +
                                       "\nMend the text in the formula bar, or press Esc there to bring back "
                                       "the former one.");
    }
    Changed();
}

void FormulaText::Cancel() {
    refusal.clear();
    typed.reset();
    Changed();
}
