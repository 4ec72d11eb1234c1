#include "designer/word_breaks.h"

#include <QApplication>
#include <QEvent>
#include <QLabel>

static QString withBreaks(const QString& text) {
    constexpr int longestWord = 50;
    const QChar mayBreak(0x200b);
    QString broken;
    int length = 0;
    for (QChar character : text) {
        length = character.isSpace() || character == mayBreak ? 0 : length + 1;
        if (length > longestWord && !character.isLowSurrogate()) {
            broken += mayBreak;
            length = 1;
        }
        broken += character;
    }
    return broken;
}

WordBreaks::WordBreaks() {
    qApp->installEventFilter(this);
}

bool WordBreaks::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Polish) {
        if (auto* label = qobject_cast<QLabel*>(watched)) AddTo(*label);
    } else if (event->type() == QEvent::LayoutRequest) {  // one of them may have another text now
        for (QLabel* label : watched->findChildren<QLabel*>(QString(), Qt::FindDirectChildrenOnly))
            AddTo(*label);
    }
    return false;
}

void WordBreaks::AddTo(QLabel& label) {
    // A label that takes the room which is left, as in the status bar, widens no window. With breaks it would
    // grow high.
    if (label.sizePolicy().horizontalPolicy() == QSizePolicy::Ignored) return;
    QString text = withBreaks(label.text());
    if (text == label.text()) return;
    label.setText(text);
    label.setWordWrap(true);
}
