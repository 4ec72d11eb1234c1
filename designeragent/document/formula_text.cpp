#include "designeragent/document/formula_text.h"

#include <utility>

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
    typed.reset();
    if (text != subject->stored) typed = text;
}

void FormulaText::Accept() {
    if (!typed) return;
    std::string text = *std::exchange(typed, std::nullopt);
    try {
        Subject stored = *subject;  // storing may show another one
        stored.store(text);
    } catch (...) {
        Changed();
        throw;
    }
}

void FormulaText::Cancel() {
    typed.reset();
    Changed();
}
