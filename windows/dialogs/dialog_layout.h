#pragma once

#include <orx_windows.h>

#include <vector>

class DialogControl;
class DialogOwner;
class QDialog;

// Gives a dialog and its controls their places. The dialog grows as a whole until every caption fits, and
// stays on the screen.
void layOutDialog(QDialog& dialog, const ORX_DIALOG& description, const std::vector<DialogControl*>& controls,
                  const DialogOwner& owner);
