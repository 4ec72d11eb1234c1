#pragma once

// Script environments: an instance of the macro engine that compiles and runs the scripts of an application.
// Results are 0 for success unless said otherwise. Texts are in code page 1252. All calls come from one
// thread.

#include <cstdint>

#include "orx.h"

class orxiEnvironment;

enum ORXI_NOTICE : int16_t {
    ORXI_EDITING_OVER = 0,
    ORXI_SCRIPT_ERROR = 11,  // *datum is its code; the error was shown as text already
};
using ORXI_CALLBACK = int16_t (*)(int32_t reserved, int16_t kind, int16_t* datum);

struct ORXI_START {
    const char* title;
    const char* modulePath;  // folders where scripts find modules and included sources; null: none
    const char* sourcePath;
    const char* sourceExtension;
    ORX_WINDOW mainWindow;  // owns the windows of scripts; 0: they may have none
    ORXI_CALLBACK notify;
    const char* editorFont;
    int32_t editorFontSize;
};

enum ORXI_TEXT : int16_t { ORXI_OUTPUT, ORXI_ERRORS };

// The functions of the program for all environments.
struct ORXI_HOST {
    // The name of the outermost script in messages. Null: its path.
    const char* scriptName;
    // Shows text, which may be a part of a line. Null: standard output and standard error, in UTF-8.
    void (*print)(ORXI_TEXT kind, const char* text, uint32_t length);
    // Opens an editor, for a new script if the path is null. start->notify is called with ORXI_EDITING_OVER
    // when it is closed. Null: there is no editor.
    int16_t (*edit)(const ORXI_START* start, const char* path);
    int16_t (*showProcedure)(const char* name);  // in the editor that was opened last
    // Handles pending events while scripts run. Null: there are none.
    void (*handleEvents)();
    // Waits for the next event and handles it. False: the program ends. Null: there are none.
    bool (*waitForEvent)();
};

struct ORXI_RUN_OPTIONS {
    ORX_DATATYPE scriptClass;  // compiles the script as a module of this class; ORX_DATATYPE_VOID: none
    ORX_DATATYPE result;       // ORX_DATATYPE_VOID
    bool mayLackProcedure;     // a missing procedure isn't reported
};

constexpr int16_t ORXI_PREPARE_STOP = 21;   // for OrxiCommand: running scripts end at their next statement
constexpr int16_t ORXI_SHOW_PROCEDURE = 8;  // for OrxiEditorCommand

extern "C" {

ORX_API int16_t OrxiInitHost(const ORXI_HOST* host);  // stays the caller's; null: as if each member were null
ORX_API int16_t OrxiInitStartRecord(ORXI_START* start, uint16_t size);

ORX_API int16_t OrxiStart(const ORXI_START* start, uint16_t size, orxiEnvironment** environment);
ORX_API orxInstance* OrxiGetEngine(orxiEnvironment* environment);
ORX_API int16_t OrxiCommand(orxiEnvironment* environment, int16_t command);
ORX_API int16_t OrxiStop(orxiEnvironment* environment);  // fails while a script runs

// Compiles a source and runs a procedure of it; null: Main. Returns 0, a run-time error from 1 to 999,
// ORX_HALTED, or another number, whose code was reported with ORXI_SCRIPT_ERROR. Runs may be nested.
ORX_API int16_t OrxiRun(orxiEnvironment* environment, int32_t reserved, const char* source,
                        const char* procedure, const ORXI_RUN_OPTIONS* options, int32_t reserved2,
                        int32_t reserved3);

ORX_API int16_t OrxiEdit(orxiEnvironment* environment, const char* source);
ORX_API int16_t OrxiEditorCommand(orxiEnvironment* environment, int16_t command, int32_t reserved,
                                  const char* procedure);
ORX_API int16_t OrxiPreTranslateMessage(void* message);  // not 0: it was handled
// Handles the program's next event, for callers that wait for ORXI_EDITING_OVER. 0: there will be none.
ORX_API int16_t OrxiWaitForEvent(orxiEnvironment* environment);

}  // extern "C"
