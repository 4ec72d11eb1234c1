#pragma once

#include <QLineEdit>
#include <QPlainTextEdit>
#include <functional>
#include <string>

// Connects a text field with the text that it edits. Fields alter line ends and no-break spaces, so only
// typing changes the text, and typing the original again restores each byte.
class TextBinding {
public:
    // `longest` limits what is typed. A text that is longer already stays whole.
    TextBinding(QLineEdit& edit, std::string& boundText, std::function<void()> onTyping,
                int longest = unlimited);
    TextBinding(QPlainTextEdit& edit, std::string& boundText, std::function<void()> onTyping);
    TextBinding(const TextBinding&) = delete;
    TextBinding& operator=(const TextBinding&) = delete;

    void Open();  // shows the text of another item
    void Load();  // after a change by the program, which Ctrl+Z can undo

private:
    static constexpr int unlimited = 32767;

    void Typed();
    void Write(const std::function<void(const QString&)>& put);

    std::string& text;
    std::string known;     // the text that the field shows
    std::string original;  // the text as it was loaded
    QString shown;         // the same as the field returns it
    std::function<QString()> read;
    std::function<void(const QString&)> showAnew, replace;
    std::function<void()> onTyped;
    bool isLoading = false;
};
