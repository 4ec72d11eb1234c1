#pragma once

#include <QPoint>
#include <string>

#include "orx.h"

class CMainFrame;

void showVariablePopup(CMainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name,
                       const QPoint& place);

// Asks for a new value.
void changeVariable(CMainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name);
