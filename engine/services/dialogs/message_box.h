#pragma once

#include <string_view>

#include "core/orx.h"

// The results of MsgBox.
enum class MessageAnswer : int16_t { OK = 1, Cancel, Abort, Retry, Ignore, Yes, No };

// Shows a message with the buttons and the icon of `type`. An empty title is replaced by that of the
// instance. 0: the thread was suspended, and the caller returns at once.
int16_t showMessageBox(orxThread& thread, std::string_view prompt, uint16_t type, std::string_view title);
