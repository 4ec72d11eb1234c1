#pragma once

#include <functional>
#include <optional>
#include <string>

namespace reporting {
class Connection;
class Universe;
}  // namespace reporting

// The SQL text of an element in the formula bar. A typed text is stored before any other change of the
// universe.
class FormulaText {
public:
    // Returns the database's error for a text; empty: none.
    using Check = std::function<std::string(const reporting::Universe&, reporting::Connection&)>;
    struct Subject {
        std::string stored{};
        std::function<void(const std::string&)> store{};  // none: the text can only be read
        std::function<Check(const std::string& text)> checkOf{};
    };

    void Show(Subject newSubject);  // stores a text that was typed for the former subject
    void Clear();                   // the same, and shows nothing

    bool HasSubject() const { return subject.has_value(); }
    bool IsEditable() const { return subject && subject->store; }
    std::string Text() const {
        if (typed) return *typed;
        return subject ? subject->stored : "";
    }

    void Type(const std::string& text);  // what the user has made of it so far
    // Stores the typed text. If that fails, throws a UniverseError and keeps the text in the formula bar.
    void Accept();
    void Cancel();  // brings back the stored text
    bool IsTyped() const { return typed.has_value(); }
    const std::string& Refusal() const { return refusal; }  // the error of the last Accept; empty: none

    std::function<void()> onChange;  // not called by Type
    // Called with the check of each text before it is stored. Throws to refuse the text.
    std::function<void(const Check&)> onStore;

private:
    void Changed() const {
        if (onChange) onChange();
    }

    std::optional<Subject> subject;
    std::optional<std::string> typed;  // nothing: the stored text is unchanged
    std::string refusal;
};
