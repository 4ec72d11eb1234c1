#pragma once

#include <QIcon>

#include "reporting/universe/universe.h"

QIcon classIcon();
QIcon objectIcon(reporting::Qualification qualification);
QIcon conditionIcon();
QIcon joinIcon();

// Icons for the tables of a database.
QIcon ownerIcon();
QIcon tableIcon(bool isKnown);  // known: the universe has it
QIcon columnIcon(reporting::ColumnKey key);
