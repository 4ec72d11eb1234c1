/*
 * Converts each character alone and collects those that come back as "?", leaving out a real
 * question mark.
 */
#include "editor/windows/unknown_characters.h"

#include "windows/engine_text.h"

QString unknownCharactersIn(const QString& text) {
    QString unknown;
    for (QChar character : text) {
        bool isKnown = character == u'?' || toEngineText(character) != "?";
        if (!isKnown && !unknown.contains(character)) unknown += character;
    }
    return unknown;
}
