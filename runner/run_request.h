#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "orx.h"
#include "runner/run_state.h"

struct ProcedureCache;

// What to run of a macro, and how.
struct RunRequest {
    std::string procedure = "MAIN";
    RunState state = RunState::running;
    int16_t callbackInterval = 0;  // 0: the host's; -1: ask at every statement
    std::optional<std::string> commandLine = {};
    bool stopsAtBreakpoints = false;

    // All below is for other programs that embed the host: the suite's own run whole macros.
    bool commandLineIsFirstArgument = false;
    bool preparesOnly = false;  // loads, finds and checks the procedure, and doesn't call it
    bool compilesQuietly = false;

    // The type of the result and those of the parameters that the procedure must have; empty: any.
    std::vector<ORX_DATATYPE> prototype = {};
    void** arguments = nullptr;       // as OrxCallProc takes them, or
    void* packedArguments = nullptr;  // one behind the other, as ArgumentPack takes them
    void* result = nullptr;           // of packed arguments

    ProcedureCache* cache = nullptr;
    void* clientValue = nullptr;  // the object that the procedure belongs to
};
