#pragma once

#include <functional>
#include <optional>
#include <string>

namespace reporting {
class Connection;
class Universe;
}  // namespace reporting

// The SQL text of one element while it stands in the formula bar. What a user has typed is stored before
// anything else happens to the universe, so that it is never lost.
class FormulaText {
public:
    // What the database finds wrong with a text; empty: nothing.
    using Check = std::function<std::string(const reporting::Universe&, reporting::Connection&)>;
    struct Subject {
        std::string stored{};
        std::function<void(const std::string&)> store{};  // none: the text can only be read
        std::function<Check(const std::string& text)> checkOf{};
    };

    void Show(Subject newSubject);  // stores what was typed for the former one
    void Clear();                   // the same, and shows nothing

    bool HasSubject() const { return subject.has_value(); }
    bool IsEditable() const { return subject && subject->store; }
    std::string Text() const { return typed ? *typed : subject ? subject->stored : ""; }

    void Type(const std::string& text);  // what the user has made of it so far
    // What can't be stored throws a UniverseError, and stays as it was typed until it can or is cancelled.
    void Accept();
    void Cancel();  // brings back the stored text
    bool IsTyped() const { return typed.has_value(); }
    const std::string& Refusal() const { return refusal; }  // why it can't be stored; empty: nobody said so

    std::function<void()> onChange;  // except for what is typed
    // Gets the check of each text that is to be stored, and throws when that may not be.
    std::function<void(const Check&)> onStore;

private:
    void Changed() const {
        if (onChange) onChange();
    }

    std::optional<Subject> subject;
    std::optional<std::string> typed;  // nothing: it is what is stored
    std::string refusal;
};
