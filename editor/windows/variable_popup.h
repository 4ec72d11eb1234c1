#pragma once

#include <QPoint>
#include <string>

#include "orx.h"

class MainFrame;

void showVariablePopup(MainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name,
                       const QPoint& place);

// Asks for a new value of the variable.
void changeVariable(MainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name);
