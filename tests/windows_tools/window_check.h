#pragma once

#include <QWidget>
#include <functional>
#include <memory>
#include <string>

// What users would stumble over in a window, a line for each fault: a text is cut, controls lie on top of
// each other, Tab does not reach a control, two mnemonics are the same. Every page of tabs is looked at.
// Empty: all is well.
std::string faultsOf(QWidget& window);

// The same for a window that is made anew with small, usual and large fonts.
std::string faultsAtAllFontSizes(const std::function<std::unique_ptr<QWidget>()>& make);
