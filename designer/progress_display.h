#pragma once

#include <QObject>

#include "reporting/application/progress.h"

class QLabel;
class QProgressBar;
class QStatusBar;

// Shows in the status bar what the program is doing, and which keys are locked.
class ProgressDisplay : public QObject {
    Q_OBJECT

public:
    ProgressDisplay(QStatusBar& statusBar, reporting::Progress& progress);

private:
    void Show(const reporting::Progress& progress);

    QStatusBar& bar;
    QLabel* mouse;
    QLabel* operation;
    QProgressBar* range;
    bool hasWaitCursor = false;
};
