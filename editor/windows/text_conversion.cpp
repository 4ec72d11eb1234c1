/*
 * Converts texts between macros and windows, and finds the characters that don't survive the way
 * into a macro.
 */
#include "editor/windows/text_conversion.h"

#include "platform/text.h"

QString fromMacroText(std::string_view text) {
    return QString::fromStdString(platform::toUtf8(text));
}

std::string toMacroText(const QString& text) {
    return platform::fromUtf16(text.toStdU16String());
}

QString charactersOutsideMacros(const QString& text) {
    QString outside;
    for (QChar character : text) {
        // A lost character comes back as a question mark, so a real one must be exempted first.
        bool isKnown = character == u'?' || toMacroText(character) != "?";
        if (!isKnown && !outside.contains(character)) outside += character;
    }
    return outside;
}
