#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "editor/host/procedure_cache.h"
#include "editor/host/run_state.h"
#include "orx.h"

// What to run of a macro, and how.
struct RunRequest {
    std::string procedure = "MAIN";
    RunState state = RunState::running;
    int16_t callbackInterval = 0;  // 0: the host's; -1: ask at every statement
    std::optional<std::string> commandLine;

    bool stopsAtBreakpoints = false;
    bool commandLineIsFirstArgument = false;
    bool preparesOnly = false;  // loads, finds and checks the procedure, and doesn't call it
    bool compilesQuietly = false;

    // The type of the result and those of the parameters that the procedure must have; empty: any.
    std::vector<ORX_DATATYPE> prototype;
    // As OrxCallProc takes them, or packed one behind the other, each in the size of its type.
    void** arguments = nullptr;
    const void* packedArguments = nullptr;
    void* result = nullptr;  // of packed arguments: gets the value, for a String the text's address

    ProcedureCache* cache = nullptr;
    void* clientValue = nullptr;  // the object that the procedure belongs to
};
