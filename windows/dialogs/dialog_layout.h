#pragma once

#include <orx_windows.h>

#include <QSize>
#include <functional>
#include <vector>

#include "windows/dialogs/dialog_units.h"

class DialogControl;
class DialogOwner;
class QDialog;

// Returns the dialog units with which all captions fit into a dialog of this size. They grow from the usual
// ones in both directions, and in width alone once the dialog is as high as the room. `shows` tells whether
// the captions fit. If no units are enough, labels don't count, as their texts may be longer than any dialog.
DialogUnits unitsThatShow(const DialogUnits& usual, const QSize& size, const QSize& room,
                          const std::function<bool(const DialogUnits& units, bool labelsCount)>& shows);

// Gives a dialog and its controls their places. The dialog grows as a whole until every caption fits, and
// stays on the screen.
void layOutDialog(QDialog& dialog, const ORX_DIALOG& description, const std::vector<DialogControl*>& controls,
                  const DialogOwner& owner);
