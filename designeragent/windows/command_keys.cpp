/*
 * Finds a command in the designer's command table and parses its key text. An unlisted command has
 * no keys.
 */
#include "designeragent/windows/command_keys.h"

#include <algorithm>

QList<QKeySequence> keysOf(DesignerCommand command) {
    const auto texts = designerCommandTexts();
    const auto text = std::ranges::find(texts, command, &DesignerCommandText::command);
    return text == texts.end() ? QList<QKeySequence>() : QKeySequence::listFromString(text->keys);
}
