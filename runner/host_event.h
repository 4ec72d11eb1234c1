#pragma once

#include <string_view>

#include "orx.h"

// What a host is told of, and what its answer does. 0 always means: carry on.
enum class HostEvent {
    textShown,        // text: a line of the console or the status bar
    runStateChanged,  // text: the new state's name
    chooseOptions,    // text: the source. 1: compile with the options put into `options`
    beforeCompile,    // text: the source. Any other answer is the compile's result, and nothing is compiled
    afterCompile,     // text: the source
    compileFailed,    // text: the source. 1: print no summary
    statement,        // code 0, or a breakpoint. StatementAnswer
    runTimeError,     // code: the error that would end the run. StatementAnswer
    beforeCall,       // text: the macro; procedure, thread. 1: skip the call
    afterCall,        // the same
};

enum StatementAnswer { haltMacro = 1, runOn = 2, answerWithCode = 3 };

struct HostNotice {
    HostEvent event;
    std::string_view text = {};
    std::string_view procedure = {};
    ORX_DATATYPE options = ORX_DATATYPE_VOID;
    ORX_ERROR code = 0;
    orxThread* thread = nullptr;
    orxContext* context = nullptr;
};
