/*
 * Keeps a string and a text field in step. Typing goes through Typed() to the string, while Open()
 * and Load() write the string to the field with `isLoading` set, so that this doesn't count as
 * typing.
 */
#include "designeragent/windows/items/text_binding.h"

#include <algorithm>
#include <utility>

#include "designeragent/windows/text_field.h"

TextBinding::TextBinding(QLineEdit& edit, std::string& boundText, std::function<void()> onTyping, int longest)
    : text(boundText),
      read([&edit] { return edit.text(); }),
      showAnew([&edit, longest](const QString& newText) {
          // setMaxLength cuts longer text, so the limit grows first: with a limit of 255, a text
          // of 300 gets 300, and the next short one gets 255 again.
          edit.setMaxLength(std::max(longest, int(newText.size())));
          edit.setText(newText);
          edit.setCursorPosition(0);
      }),
      replace([&edit, longest](const QString& newText) {
          edit.setMaxLength(std::max(longest, int(newText.size())));
          replaceText(edit, newText);
          edit.setCursorPosition(0);
      }),
      onTyped(std::move(onTyping)) {
    edit.setMaxLength(longest);
    // The connection keeps `this`, so the binding must stay in place while the field can send
    // signals.
    QObject::connect(&edit, &QLineEdit::textChanged, &edit, [this] { Typed(); });
}

TextBinding::TextBinding(QPlainTextEdit& edit, std::string& boundText, std::function<void()> onTyping)
    : text(boundText),
      read([&edit] { return edit.toPlainText(); }),
      showAnew([&edit](const QString& newText) { edit.setPlainText(newText); }),
      replace([&edit](const QString& newText) { replaceText(edit, newText); }),
      onTyped(std::move(onTyping)) {
    QObject::connect(&edit, &QPlainTextEdit::textChanged, &edit, [this] { Typed(); });
}

void TextBinding::Typed() {
    if (isLoading) return;
    QString typed = read();
    // The field may return "a\nb" for a stored "a\r\nb". Comparing with `shown` recognises that
    // and restores the stored bytes.
    text = known = typed == shown ? original : typed.toStdString();
    onTyped();
}

void TextBinding::Open() {
    Write(showAnew);
}

void TextBinding::Load() {
    // After typing, both are equal, so the field and its cursor are left alone.
    if (text != known) Write(replace);
}

void TextBinding::Write(const std::function<void(const QString&)>& put) {
    isLoading = true;
    put(QString::fromStdString(text));
    isLoading = false;
    original = known = text;
    // Read back after writing, since the field may have altered the text.
    shown = read();
}
