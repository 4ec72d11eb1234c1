#pragma once

#include "core/errors/error.h"
#include "core/orx.h"

class Module;

// Module files are not trusted: these throw BadModuleFormat for a number that names nothing, or a place
// outside the area it belongs to.

inline void requireFormat(bool holds) {
    if (!holds) throw orxError(Message::BadModuleFormat);
}

// Also puts record sizes and member offsets where the module has their places in the record offsets.
void checkModule(Module& module);
// Whether the variables lie inside the frame that the procedure's code makes.
void checkFrame(const Module& module, uint16_t procedure);
