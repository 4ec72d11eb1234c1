#pragma once

#include <QString>
#include <QWidget>
#include <stdexcept>

// The control that a .ui file gives this name. In a macro's dialog the name is the control's id: "11".
template <typename Control>
Control& findControl(const QWidget& window, const QString& name) {
    Control* control = window.findChild<Control*>(name);
    if (!control) throw std::runtime_error("the window has no such control: " + name.toStdString());
    return *control;
}
