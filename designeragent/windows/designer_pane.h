#pragma once

#include <QWidget>

#include "designeragent/commands/command_target.h"

class UniverseWindows;

// A part of a universe's windows with commands of its own. They take precedence while it has the focus.
class DesignerPane : public QWidget {
    Q_OBJECT

public:
    explicit DesignerPane(UniverseWindows& ofUniverse, QWidget* parent = nullptr);

    UniverseWindows& Universe() const { return universe; }

    // Called when its window becomes the active one, and when it no longer is. The formula bar belongs to the
    // active pane.
    virtual void SetActive(bool isActive) = 0;

    CommandTarget commands;

protected:
    UniverseWindows& universe;
};
