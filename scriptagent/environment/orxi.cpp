/*
 * Offers the environment as plain C functions, which check record sizes and commands and pass the
 * work on to orxiEnvironment. The order is OrxiInitHost, if the program has functions to offer,
 * then OrxiInitStartRecord, OrxiStart, the runs, and OrxiStop, which frees the environment.
 */
#include "scriptagent/environment/orxi.h"

#include <memory>

#include "scriptagent/environment/environment.h"

static constexpr int16_t badRecord = -1;
static constexpr int16_t notStarted = -1;
static constexpr int16_t unknownCommand = -1;

static constexpr ORXI_HOST noHost{};
// Environments keep a reference to this record: it has to outlive them, and another OrxiInitHost
// changes only those started later.
static const ORXI_HOST* program = &noHost;

int16_t OrxiInitHost(const ORXI_HOST* host) {
    program = host ? host : &noHost;
    return 0;
}

int16_t OrxiInitStartRecord(ORXI_START* start, uint16_t size) {
    // A caller compiled with another size of the record is turned away before anything is written
    // to it.
    if (size != sizeof *start) return badRecord;
    *start = {};
    start->title = "orx";
    start->sourceExtension = ".orx";
    start->mainWindow = ORX_DESKTOP_WINDOW;
    start->editorFont = "Fixedsys";
    return 0;
}

int16_t OrxiStart(const ORXI_START* start, uint16_t size, orxiEnvironment** environment) {
    *environment = nullptr;
    if (size != sizeof *start) return badRecord;
    auto started = std::make_unique<orxiEnvironment>(*start, *program);
    // On failure the unique_ptr deletes the environment, and the caller is left with null.
    if (!started->StartEngineInstance()) return notStarted;
    orxInstance* engine = started->Instance();
    OrxSetInstanceFlags(engine, OrxGetInstanceFlags(engine) | ORX_INSTANCE_LINE_ENDS);
    if (start->mainWindow) OrxAllowWindows(started->Instance());
    *environment = started.release();
    return 0;
}

orxInstance* OrxiGetEngine(orxiEnvironment* environment) {
    return environment->Instance();
}

int16_t OrxiCommand(orxiEnvironment* environment, int16_t command) {
    if (command != ORXI_PREPARE_STOP) return unknownCommand;
    // OrxiStop still refuses until those scripts have ended.
    environment->runs.HaltAll();
    return 0;
}

int16_t OrxiStop(orxiEnvironment* environment) {
    // After a refusal the environment remains valid and can be stopped later.
    if (ORX_ERROR refusal = environment->EndEngineInstance()) return refusal;
    delete environment;
    return 0;
}

int16_t OrxiRun(orxiEnvironment* environment, int32_t, const char* source, const char* procedure,
                const ORXI_RUN_OPTIONS* options, int32_t, int32_t) {
    return environment->RunScript(source, procedure, options);
}

int16_t OrxiEdit(orxiEnvironment* environment, const char* source) {
    return environment->EditScript(source);
}

int16_t OrxiEditorCommand(orxiEnvironment* environment, int16_t command, int32_t, const char* procedure) {
    return command == ORXI_SHOW_PROCEDURE ? environment->ShowProcedure(procedure) : unknownCommand;
}

int16_t OrxiWaitForEvent(orxiEnvironment* environment) {
    return environment->WaitForHost();
}

// No environment has windows of its own.
int16_t OrxiPreTranslateMessage(void*) {
    return 0;
}
