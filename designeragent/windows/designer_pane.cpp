/*
 * Passes the parent to QWidget and keeps a reference to the universe's windows, which have to
 * outlive the pane.
 */
#include "designeragent/windows/designer_pane.h"

DesignerPane::DesignerPane(UniverseWindows& ofUniverse, QWidget* parent)
    : QWidget(parent), universe(ofUniverse) {}
