#pragma once

#include <QWidget>

#include "designeragent/commands/command_target.h"

class UniverseWindows;

// A part of a universe's windows that has commands of its own. While it has the focus, they come first.
class DesignerPane : public QWidget {
    Q_OBJECT

public:
    explicit DesignerPane(UniverseWindows& ofUniverse, QWidget* parent = nullptr);

    UniverseWindows& Universe() const { return universe; }

    // Its window has come to the front, or another one has. The formula bar belongs to the one in front.
    virtual void SetActive(bool isActive) = 0;

    CommandTarget commands;

protected:
    UniverseWindows& universe;
};
