/*
 * Shows a caption and breaks words that are too wide for it. The text stays unchanged in content,
 * and ShowContent derives the shown text from it anew when the text or the size changes or the
 * label appears, so inserted breaks don't pile up.
 */
#include "windows/dialogs/controls/caption_label.h"

#include <QEvent>
#include <QRegularExpression>

CaptionLabel::CaptionLabel(const QString& text, bool hasMnemonic) {
    setTextFormat(Qt::PlainText);
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setWordWrap(true);
    if (hasMnemonic) setBuddy(this);  // a label without a buddy shows the "&"
    SetText(text);
}

void CaptionLabel::SetText(const QString& newText) {
    content = newText;
    ShowContent();
}

// A word that is longer than a line, such as a path, continues on the next line.
void CaptionLabel::ShowContent() {
    static const QRegularExpression lineEnd("\r\n|\n\r|\r"), word("\\S+");
    constexpr QChar possibleBreak(0x200b);
    const QString whole = QString(content).replace(lineEnd, "\n");
    QString broken;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch& match : word.globalMatch(whole)) {
        // Until the label is visible its width may not be final, so words stay whole; the Show
        // event repeats this.
        if (!isVisible() || fontMetrics().horizontalAdvance(match.captured()) <= width()) continue;
        broken += whole.mid(copied, match.capturedStart() - copied);
        for (QChar character : match.captured()) {
            broken += character;
            // A break after "&" would part it from its key letter, and one after a high surrogate
            // would split a character.
            if (character != '&' && !character.isHighSurrogate()) broken += possibleBreak;
        }
        copied = match.capturedEnd();
    }
    setText(broken + whole.mid(copied));
}

void CaptionLabel::resizeEvent(QResizeEvent* event) {
    QLabel::resizeEvent(event);
    ShowContent();
}

bool CaptionLabel::FitsInto(QSize room) const {
    return text().isEmpty() ||
           (minimumSizeHint().width() <= room.width() && heightForWidth(room.width()) <= room.height());
}

bool CaptionLabel::event(QEvent* event) {
    if (event->type() == QEvent::Show) ShowContent();  // the width may have been set before
    // The caption's key calls Use here, before QLabel would move the focus to the buddy.
    if (event->type() != QEvent::Shortcut) return QLabel::event(event);
    Use();
    return true;
}
