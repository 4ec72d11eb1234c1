#pragma once

#include "orx.h"

// What macros print goes to the host's console; what they ask is asked in an input box.
ORX_ERROR userIoCallback(const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context);
