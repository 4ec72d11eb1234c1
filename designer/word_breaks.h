#pragma once

#include <QObject>

class QLabel;

// While it lives, long words in labels, messages and tool tips may break anywhere, so that no window becomes
// wider than its screen.
class WordBreaks : public QObject {
    Q_OBJECT

public:
    WordBreaks();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    static void AddTo(QLabel& label);
};
