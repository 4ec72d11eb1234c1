#pragma once

class QObject;

// Qt types a letter that is pressed with Alt where no button, menu or field has it, also over a whole selected
// text. Texts that get their keys through the watched object, such as the application, stay as they are.
void guardFromStrayLetters(QObject& watched);
