#pragma once

#include "core/errors/error.h"
#include "core/orx.h"

class Module;

// Checks of untrusted module files. They throw BadModuleFormat for an invalid index, and for a place outside
// of its area.

inline void requireFormat(bool holds) {
    if (!holds) throw orxError(Message::BadModuleFormat);
}

// Also replaces indexes into the record offsets by the sizes and member offsets themselves.
void checkModule(Module& module);
// Checks that the variables are inside the frame of the procedure.
void checkFrame(const Module& module, uint16_t procedure);
