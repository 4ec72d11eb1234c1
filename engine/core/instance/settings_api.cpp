/*
 * Lets the host read and change the settings of an instance: its flags, name length, paths and
 * callbacks. Most functions store or return one field. Statement, user I/O and error text
 * callbacks sit in slots that keep a function with its form, so plain and extended setters write
 * the same slot, and the two getter helpers decide what can be read back. Event callbacks collect
 * in a list for each kind instead, which runHostCallbacks goes through.
 */
#include "core/errors/error.h"
#include "core/errors/error_text.h"
#include "core/instance/instance.h"
#include "core/symbols/name_scopes.h"
#include "core/symbols/shared_globals.h"

namespace {

// Reads a callback through the function that knows only the plain form.
template <typename Callback, typename PlainForm>
ORX_ERROR givePlain(const Callback& callback, PlainForm* out) {
    // Form 0 is the one that a plain getter can hand out. With another form the caller gets the
    // error, and `out` stays as it was.
    if (callback.Form() != 0) return Message::FlagsNeedExtendedCall;
    *out = callback.Plain();
    return 0;
}

// Hands out the form along with the function, so unlike givePlain it has no case to refuse.
template <typename Callback, typename ContextForm>
ORX_ERROR giveWithForm(const Callback& callback, ContextForm* out, int16_t* form) {
    *out = callback.WithContext();
    *form = callback.Form();
    return 0;
}

// Null empties the path, since a std::string can't be assigned from a null pointer. The assignment
// may allocate and so throw, hence resultOf around it.
ORX_ERROR setPath(std::string& path, const char* directories) {
    return resultOf([&] {
        path = directories ? directories : "";
        return 0;
    });
}

}  // namespace

ORX_WINDOW OrxGetOwnerWnd(orxInstance* instance) {
    return instance->ownerWindow;
}
uint32_t OrxGetInstanceFlags(orxInstance* instance) {
    return instance->flags;
}
int16_t OrxGetVarNameLength(orxInstance* instance) {
    return instance->nameLength;
}

ORX_ERROR OrxSetVarNameLength(orxInstance* instance, int16_t length) {
    // Lengths from 1 to 255 are taken; 0 or 256 gives -1 and keeps the old length.
    if (length < 1 || length > 255) return -1;
    instance->nameLength = length;
    return 0;
}

ORX_ERROR OrxSetSourcePath(orxInstance* instance, const char* directories) {
    return setPath(instance->sourcePath, directories);
}

ORX_ERROR OrxSetBinaryPath(orxInstance* instance, const char* directories) {
    return setPath(instance->binaryPath, directories);
}

ORX_ERROR OrxGetSourcePath(orxInstance* instance, char* buffer, uint16_t size) {
    copyText(instance->sourcePath, buffer, size);
    return 0;
}

ORX_ERROR OrxGetBinaryPath(orxInstance* instance, char* buffer, uint16_t size) {
    copyText(instance->binaryPath, buffer, size);
    return 0;
}

ORX_ERROR OrxSetCallBackEx(orxInstance* instance, ORX_STATEMENT_CALLBACK_EX callback, int16_t count,
                           int16_t form) {
    instance->callbacks.statement.Set(callback, form);
    // Without a callback the count becomes 0, which means never, so no countdown runs for a
    // function that isn't there. With one, -5 asks at every fifth statement and 250 every 250
    // milliseconds.
    instance->callbacks.cadence.Set(callback ? count : 0);
    return 0;
}

ORX_ERROR OrxSetCallBack(orxInstance* instance, ORX_STATEMENT_CALLBACK callback, int16_t count) {
    instance->callbacks.statement.Set(callback);
    instance->callbacks.cadence.Set(callback ? count : 0);
    return 0;
}

ORX_ERROR OrxGetCallBackEx(orxInstance* instance, ORX_STATEMENT_CALLBACK_EX* callback, int16_t* count,
                           int16_t* form) {
    *count = instance->callbacks.cadence.Count();
    return giveWithForm(instance->callbacks.statement, callback, form);
}

ORX_ERROR OrxGetCallBack(orxInstance* instance, ORX_STATEMENT_CALLBACK* callback, int16_t* count) {
    ORX_ERROR error = givePlain(instance->callbacks.statement, callback);
    // The count is written only along with a usable callback, so on an error both outputs keep
    // their values.
    if (!error) *count = instance->callbacks.cadence.Count();
    return error;
}

// Shares its slot with OrxSetUserIOCallBack: the later call of the two replaces what the earlier
// one set.
ORX_ERROR OrxSetUserIOCallBackEx(orxInstance* instance, ORX_USERIO_CALLBACK_EX callback, int16_t form) {
    instance->callbacks.userIo.Set(callback, form);
    return 0;
}

ORX_ERROR OrxSetUserIOCallBack(orxInstance* instance, ORX_USERIO_CALLBACK callback) {
    instance->callbacks.userIo.Set(callback);
    return 0;
}

ORX_ERROR OrxGetUserIOCallBackEx(orxInstance* instance, ORX_USERIO_CALLBACK_EX* callback, int16_t* form) {
    return giveWithForm(instance->callbacks.userIo, callback, form);
}

ORX_ERROR OrxGetUserIOCallBack(orxInstance* instance, ORX_USERIO_CALLBACK* callback) {
    return givePlain(instance->callbacks.userIo, callback);
}

ORX_ERROR OrxSetEmitCallBack(orxInstance* instance, ORX_EMIT_CALLBACK callback) {
    instance->callbacks.emit = callback;
    return 0;
}

ORX_ERROR OrxGetEmitCallBack(orxInstance* instance, ORX_EMIT_CALLBACK* callback) {
    *callback = instance->callbacks.emit;
    return 0;
}

ORX_ERROR OrxSetErrorTextCallBack(orxInstance* instance, ORX_ERRORTEXT_CALLBACK callback) {
    instance->callbacks.errorText.Set(callback);
    return 0;
}

ORX_ERROR OrxSetErrorTextCallBackEx(orxInstance* instance, ORX_ERRORTEXT_CALLBACK_EX callback) {
    // Form 1 marks the extended callback in the slot it shares with the plain one;
    // OrxGetErrorTextCallBack refuses it by that mark.
    instance->callbacks.errorText.Set(callback, 1);
    return 0;
}

ORX_ERROR OrxGetErrorTextCallBack(orxInstance* instance, ORX_ERRORTEXT_CALLBACK* callback) {
    return givePlain(instance->callbacks.errorText, callback);
}

ORX_ERROR OrxGetErrorTextCallBackEx(orxInstance* instance, ORX_ERRORTEXT_CALLBACK_EX* callback,
                                    int16_t* form) {
    return giveWithForm(instance->callbacks.errorText, callback, form);
}

ORX_ERROR OrxSetErrorHandlerCallBack(orxInstance* instance, ORX_ERRORHANDLER_CALLBACK callback) {
    instance->callbacks.errorHandler = callback;
    return 0;
}

ORX_ERROR OrxGetErrorHandlerCallBack(orxInstance* instance, ORX_ERRORHANDLER_CALLBACK* callback) {
    *callback = instance->callbacks.errorHandler;
    return 0;
}

ORX_ERROR OrxSetResourceRoutine(orxInstance* instance, ORX_RESOURCE_ROUTINE routine) {
    instance->callbacks.resources = routine;
    return 0;
}

ORX_RESOURCE_ROUTINE OrxGetResourceRoutine(orxInstance* instance) {
    return instance->callbacks.resources;
}

// Replaces all three hooks at once, nulls included. To change just one, read the others with
// OrxGetDLLFuncs and pass them in again.
void OrxSetDLLFuncs(orxInstance* instance, ORX_LOADLIBRARY_HOOK load, ORX_GETPROC_HOOK getProc,
                    ORX_FREELIBRARY_HOOK free) {
    instance->callbacks.loadLibrary = load;
    instance->callbacks.getProc = getProc;
    instance->callbacks.freeLibrary = free;
}

void OrxGetDLLFuncs(orxInstance* instance, ORX_LOADLIBRARY_HOOK* load, ORX_GETPROC_HOOK* getProc,
                    ORX_FREELIBRARY_HOOK* free) {
    // Null says that the caller doesn't want this hook.
    if (load) *load = instance->callbacks.loadLibrary;
    if (getProc) *getProc = instance->callbacks.getProc;
    if (free) *free = instance->callbacks.freeLibrary;
}

// Adds to what is registered and replaces nothing, so a function given twice is called twice.
// Entries are taken one by one: if the third of five has an illegal kind, the first two stay
// registered and the last two aren't looked at.
ORX_ERROR OrxRegisterCallbacks(orxInstance* instance, uint16_t count, const ORX_CALLBACK* callbacks) {
    return resultOf([&] {
        for (uint16_t i = 0; i < count; i++) {
            // The kind becomes an index into byKind, so it has to be tested before the line that
            // uses it.
            if (callbacks[i].kind < 0 || callbacks[i].kind >= HostCallbacks::kinds)
                return Message::IllegalCallbackType;
            instance->callbacks.byKind[callbacks[i].kind].push_back(callbacks[i].function);
        }
        return ORX_ERROR{0};
    });
}

ORX_ERROR OrxSetInstanceFlags(orxInstance* instance, uint32_t flags) {
    return resultOf([&] {
        // The new flags replace the old ones as a whole; a bit that the caller leaves out is
        // cleared.
        instance->flags = flags;
        // Names that differ by case stay different when the flag is cleared again.
        if (!(flags & ORX_INSTANCE_CASE) || instance->names->IsCaseSensitive()) return 0;
        // Names and globals change over together, so that both tell case apart by the same rule.
        instance->names->MakeCaseSensitive();
        instance->globals->MakeCaseSensitive();
        return 0;
    });
}

// Calls the callbacks of this kind in the order of their registration. The first answer other than
// 0 ends the round and is returned, so later ones aren't asked. With none registered the result is
// 0.
ORX_ERROR runHostCallbacks(ORX_CALLBACK_KIND kind, orxContext& context) {
    for (ORX_ENTRY callback : context.Instance()->callbacks.byKind[kind]) {
        ORX_ERROR answer = reinterpret_cast<ORX_EVENT_CALLBACK>(callback)(kind, &context);
        if (answer != 0) return answer;
    }
    return 0;
}
