#pragma once

#include <string_view>

#include "core/orx.h"

// What MsgBox gives.
enum class MessageAnswer : int16_t { OK = 1, Cancel, Abort, Retry, Ignore, Yes, No };

// Shows a message with the buttons and the icon that `type` says. An empty title stands for the instance's
// own. 0: the thread was suspended meanwhile, and the routine that asked returns at once.
int16_t showMessageBox(orxThread& thread, std::string_view prompt, uint16_t type, std::string_view title);
