#pragma once

#include <functional>
#include <optional>
#include <string>

#include "designeragent/document/effort.h"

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
        std::function<void(reporting::Universe& copy, const std::string& text)> putInto{};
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
    // What was typed before Cancel, as long as nothing else has happened to the universe or to this.
    bool HasCancelled() const { return cancelled.has_value(); }
    void TypeCancelled();
    void ForgetCancelled() { cancelled.reset(); }
    bool IsTyped() const { return typed.has_value(); }
    Effort EffortOfTyping() const;                          // what isn't stored
    const std::string& Refusal() const { return refusal; }  // why it can't be stored; empty: nobody said so

    void ApplyTo(reporting::Universe& copy) const;  // what isn't stored

    std::function<void()> onChange;  // except for what is typed
    std::function<void()> onTyping;  // and when that is cancelled
    // Gets the check of each text that is to be stored, and throws when that may not be.
    std::function<void(const Check&)> onStore;

private:
    void Changed() const {
        if (onChange) onChange();
    }

    std::optional<Subject> subject;
    std::optional<std::string> typed;  // nothing: it is what is stored
    std::optional<std::string> cancelled;
    std::string refusal;
};
