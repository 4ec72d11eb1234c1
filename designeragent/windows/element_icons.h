#pragma once

#include <QIcon>

#include "reporting/universe/universe.h"

QIcon classIcon();
QIcon objectIcon(reporting::Qualification qualification);
QIcon conditionIcon();
QIcon joinIcon();

// Of a database
QIcon ownerIcon();
QIcon tableIcon(bool isKnown);  // to the universe
QIcon columnIcon(reporting::ColumnKey key);
