#pragma once

#include "core/instance/host_callbacks.h"

// What a compile asks or tells its host.
struct CompileCallbacks {
    HostCallback<ORX_COMPILE_CALLBACK, ORX_COMPILE_CALLBACK_EX> error;
    HostCallback<ORX_UNKNOWNFUNCTION_CALLBACK, ORX_UNKNOWNFUNCTION_CALLBACK_EX> unknownFunction;
    HostCallback<ORX_PRECOMPILE_CALLBACK, ORX_PRECOMPILE_CALLBACK_EX> beforeCompile;
};
