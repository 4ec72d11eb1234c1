#pragma once

#include <QWidget>

#include "reporting/universe/universe.h"

// When a universe was made and changed, what it has, and the comments on it.
class ParameterSummaryPage : public QWidget {
    Q_OBJECT

public:
    ParameterSummaryPage(const reporting::Universe& universe, std::string& comments);
};
