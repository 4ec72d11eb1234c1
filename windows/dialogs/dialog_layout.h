#pragma once

#include <orx_windows.h>

#include <QSize>
#include <functional>
#include <vector>

#include "windows/dialogs/dialog_units.h"

class DialogControl;
class DialogOwner;
class QDialog;

// The units by which a dialog of this size in them grows: as a whole, and in width alone once it is as high
// as the room. `shows` tells whether all captions fit with these units; where no room is enough, those of
// labels don't count, as a text may be longer than any dialog.
DialogUnits unitsThatShow(const DialogUnits& usual, const QSize& size, const QSize& room,
                          const std::function<bool(const DialogUnits& units, bool labelsCount)>& shows);

// Gives a dialog and its controls their places. The dialog grows as a whole until every caption fits, and
// stays on the screen.
void layOutDialog(QDialog& dialog, const ORX_DIALOG& description, const std::vector<DialogControl*>& controls,
                  const DialogOwner& owner);
