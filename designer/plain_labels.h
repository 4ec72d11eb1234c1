#pragma once

#include <QObject>

class QLabel;

// While it lives, labels, messages and tool tips show names as they are, where Qt would take "<b>" for a
// command. A long word may break anywhere, so that no window becomes wider than its screen.
class PlainLabels : public QObject {
    Q_OBJECT

public:
    PlainLabels();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    static void Mend(QLabel& label);
};
