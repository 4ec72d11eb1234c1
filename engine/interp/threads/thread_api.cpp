/*
 * Offers threads to the host as plain functions that return error codes. Most of them go through
 * withThread, which refuses an invalid pointer and otherwise does the work within resultOf, so
 * that an exception becomes a code. The short forms pass a default on to the longer ones. The
 * functions for routines called by a macro differ: they may raise an error straight through the
 * routine, and so do without withThread.
 */
#include <algorithm>
#include <cstring>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "interp/interpreter.h"
#include "interp/modules/module.h"

// The functions of the public header for threads. They check the pointer.

template <typename Work>
static ORX_ERROR withThread(orxThread* thread, Work&& work) {
    // `work` isn't called at all for an invalid thread, so it may use the pointer without a test.
    return orxThread::IsValid(thread) ? resultOf(work) : Message::BadThread;
}

ORX_ERROR OrxCreateThread(orxInstance* instance, orxThread** thread) {
    return OrxCreateThreadEx(instance, thread, 0);
}

ORX_ERROR OrxCreateThreadEx(orxInstance* instance, orxThread** thread, int32_t hostLongs) {
    *thread = nullptr;
    // The caller's pointer is null by now and stays so if the creation fails.
    return resultOf([&] {
        *thread = orxThread::Create(*instance, hostLongs);
        return 0;
    });
}

ORX_ERROR OrxKillThread(orxThread* thread) {
    // Kill tests the pointer itself, so withThread isn't needed.
    return resultOf([&] { return orxThread::Kill(thread); });
}

ORX_ERROR OrxGetCurrentThread(orxThread** thread) {
    *thread = orxInstance::CurrentThread();
    return *thread ? ORX_ERROR{0} : Message::BadThread;
}

ORX_ERROR OrxCallProc(orxThread* thread, ORX_MODULE module, uint16_t procedure, void** arguments) {
    return OrxCallProcObject(thread, module, procedure, arguments, nullptr);
}

ORX_ERROR OrxCallProcObject(orxThread* thread, ORX_MODULE module, uint16_t procedure, void** arguments,
                            void* object) {
    return withThread(thread, [&] { return thread->CallProc(module, procedure, arguments, object); });
}

ORX_ERROR OrxRun(orxThread* thread, const char* file, const char* commandLine) {
    return OrxRunObject(thread, file, commandLine, nullptr);
}

ORX_ERROR OrxRunObject(orxThread* thread, const char* file, const char* commandLine, void* object) {
    return withThread(thread, [&] { return thread->RunModuleMain(file, commandLine, object); });
}

ORX_ERROR OrxResumeThread(orxThread* thread, int16_t mode) {
    return withThread(thread, [&] { return thread->Resume(mode); });
}

ORX_ERROR OrxThreadHalt(orxThread* thread) {
    return withThread(thread, [&] { return thread->Halt(); });
}

// ---- What a host can ask

void orxThread::NotePosition() {
    // Needs a running procedure, so callers have to test the depth first.
    const Activation& running = *interpreter->activation;
    const ModuleProcedure& procedure = running.code->module.procedures[running.code->procedure];
    lastPosition.module = running.code->module.handle;
    lastPosition.procedure = running.code->procedure;
    // The line within the procedure is added to its first line: 3 in a procedure that begins at 40
    // gives 43.
    lastPosition.line = uint16_t(procedure.firstLine + running.Line());
    lastPosition.callDepth = uint16_t(interpreter->Depth());
}

ORX_THREAD_INFO orxThread::Position() {
    // While the thread is working, its activations may change, so the position noted last is
    // given. At a depth of 0 only the depth is brought up to date, and module and line remain
    // those of the last note.
    return interpreter->WithPlace([&](bool isStill) {
        if (isStill && interpreter->Depth() > 0) NotePosition();
        if (isStill) lastPosition.callDepth = uint16_t(interpreter->Depth());
        return lastPosition;
    });
}

void orxThread::ForgetError() {
    error.code = 0;
    error.line = 0;
}

ORX_ERROR OrxGetThreadInfo(orxThread* thread, ORX_THREAD_INFO* info, uint16_t size) {
    return withThread(thread, [&] {
        ORX_THREAD_INFO position = thread->Position();
        position.state = thread->state;
        position.dialogOwner = thread->dialogOwner;
        position.dialogFunction = thread->dialogFunction;
        position.dialog = thread->dialogWindow;
        position.servedDialog = thread->dialogOwner ? thread->dialogOwner->dialogWindow : 0;
        // A host that passes a smaller size gets just the beginning of the structure, and with a
        // larger one the rest of its memory stays as it was.
        std::memcpy(info, &position, std::min<size_t>(size, sizeof position));
        return 0;
    });
}

ORX_ERROR OrxGetErrorInfo(orxThread* thread, ORX_ERROR_INFO* info, uint16_t size) {
    // Follows the chain down to the function where the run really stopped, as its error is the one
    // to report. The parameter itself is changed, so all that follows concerns that thread.
    return withThread(thread, [&] {
        // A thread that waits for a dialog was suspended with the dialog's function.
        while (thread->state == ORX_THREAD_SUSPENDED && thread->dialogFunction)
            thread = thread->dialogFunction;
        if (thread->state == ORX_THREAD_IDLE) return Message::ThreadNotInError;
        orxThread::ErrorState& error = thread->error;
        // The text is looked up when it is first asked for, and then stays in the thread.
        if (!error.text[0] && error.code) {
            ORX_ERROR code = error.code;
            OrxGetInstanceError(&thread->instance, &code, error.text, sizeof error.text);
        }
        // The answer points to the text in the thread, so it holds only as long as the thread
        // lives and its error doesn't change.
        ORX_ERROR_INFO answer{error.module, error.procedure, error.line, error.code, error.text};
        std::memcpy(info, &answer, std::min<size_t>(size, sizeof answer));
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxGetThreadContext(orxThread* thread, orxContext** context) {
    // A thread is a context itself, so the pointer only changes its type.
    return withThread(thread, [&] {
        *context = thread;
        return 0;
    });
}

ORX_ERROR OrxSetCommandLine(orxThread* thread, const char* text) {
    return withThread(thread, [&] {
        // OrxRun replaces this text by its own argument, and the end of a run clears it. It
        // therefore lasts only if it is set for OrxCallProc or during a run.
        thread->commandLine = text ? text : "";
        return 0;
    });
}

ORX_ERROR OrxGetCommandLine(orxThread* thread, char* buffer, uint16_t size) {
    return withThread(thread, [&] {
        if (size == 0) return 0;
        // `copy` returns the number of characters copied, which is the place of the final zero.
        // With a size of 5, "report" becomes "repo". A size of 0 leaves the buffer untouched, as
        // there is no room even for the zero.
        buffer[thread->commandLine.copy(buffer, size - 1u)] = 0;
        return 0;
    });
}

ORX_ERROR OrxSetHwndParent(orxThread* thread, ORX_WINDOW window) {
    return withThread(thread, [&] {
        thread->parentWindow = window;
        return 0;
    });
}

ORX_ERROR OrxGetHwndParent(orxThread* thread, ORX_WINDOW* window) {
    return withThread(thread, [&] {
        *window = thread->parentWindow;
        return 0;
    });
}

ORX_ERROR OrxSetThreadLong(orxThread* thread, int16_t index, ORX_LONG value) {
    return withThread(thread, [&] { return thread->SetLong(index, value); });
}
ORX_ERROR OrxGetThreadLong(orxThread* thread, int16_t index, ORX_LONG* value) {
    return withThread(thread, [&] { return thread->GetLong(index, *value); });
}
ORX_ERROR OrxSetClientThreadData(orxThread* thread, ORX_LONG value) {
    // This is one of the thread's longs, so OrxSetThreadLong with the same index changes it too.
    return OrxSetThreadLong(thread, orxThread::hostDataLong, value);
}
ORX_ERROR OrxGetClientThreadData(orxThread* thread, ORX_LONG* value) {
    return OrxGetThreadLong(thread, orxThread::hostDataLong, value);
}

// ---- For routines that a macro called

ORX_ERROR OrxThreadError(orxThread* thread, ORX_ERROR code) {
    // Tested here and not by withThread, whose resultOf would catch the exception before it
    // reached the interpreter.
    if (!orxThread::IsValid(thread)) return Message::BadThread;
    // Caught by the interpreter, so that it doesn't return to the routine.
    bool raises = thread->state == ORX_THREAD_RUNNING && thread->instance.HasFlag(ORX_INSTANCE_RAISE_AT_ONCE);
    if (raises) thread->Raise(code);
    // Reached when nothing was raised: the error is stored, and the routine goes on until it
    // returns.
    return thread->SetError(code);
}

void* OrxThreadAllocMem(orxThread* thread, uint16_t size) {
    if (!orxThread::IsValid(thread)) return nullptr;
    void* block = thread->Heap().Alloc(size);
    // With ORX_INSTANCE_RAISE_AT_ONCE this doesn't come back to a running routine. Otherwise the
    // routine gets null and has to test for it.
    if (!block) OrxThreadError(thread, Message::OutOfMemory);
    return block;
}

void OrxFloatSignalHandler(int, int code) {
    constexpr int dividedByZero = 131, underflow = 133;
    orxThread* thread = orxInstance::CurrentThread();
    // Errors of the host's own calculations, outside a run, are left alone.
    if (!thread || thread->state != ORX_THREAD_RUNNING) return;
    switch (code) {
        case dividedByZero: thread->Raise(Message::DivisionByZero); break;
        case underflow: thread->Raise(Message::FloatingUnderflow); break;
        // Any code but the two above counts as an overflow.
        default: thread->Raise(Message::Overflow);
    }
}
