#pragma once

#include <QIcon>

#include "outside/mavik/universe/universe.h"

QIcon classIcon();
QIcon objectIcon(mavik::Qualification qualification);
QIcon conditionIcon();
