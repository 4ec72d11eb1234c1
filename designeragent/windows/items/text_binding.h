#pragma once

#include <QLineEdit>
#include <QPlainTextEdit>
#include <functional>
#include <string>

// A text field and the text that it stands for. Fields alter line ends and no-break spaces, so the text
// changes only with what is typed, and typing again what was there brings back each byte.
class TextBinding {
public:
    // A limit holds for typing: what is longer already stays whole.
    TextBinding(QLineEdit& edit, std::string& boundText, std::function<void()> onTyping,
                int longest = unlimited);
    TextBinding(QPlainTextEdit& edit, std::string& boundText, std::function<void()> onTyping);
    TextBinding(const TextBinding&) = delete;
    TextBinding& operator=(const TextBinding&) = delete;

    void Open();  // shows the text of another item
    void Load();  // whenever the text may have changed by itself; Ctrl+Z brings back what was typed

private:
    static constexpr int unlimited = 32767;

    void Typed();
    void Write(const std::function<void(const QString&)>& put);

    std::string& text;
    std::string known;     // the text as the field has it
    std::string original;  // as it was loaded
    QString shown;         // what the field made of that
    std::function<QString()> read;
    std::function<void(const QString&)> showAnew, replace;
    std::function<void()> onTyped;
    bool isLoading = false;
};
