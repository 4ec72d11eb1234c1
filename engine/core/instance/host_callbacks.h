#pragma once

#include <array>
#include <list>

#include "core/host/desktop.h"
#include "core/instance/statement_cadence.h"
#include "core/orx.h"

// A callback that a host gives in one of two forms; only the second takes the caller's context.
template <typename PlainForm, typename ContextForm>
class orxHostCallback {
public:
    void Set(PlainForm callback) { Set(reinterpret_cast<ORX_ENTRY>(callback), 0); }
    void Set(ContextForm callback, int16_t callbackForm) {
        Set(reinterpret_cast<ORX_ENTRY>(callback), callbackForm);
    }

    explicit operator bool() const { return function; }
    int16_t Form() const { return form; }
    bool TakesContext() const { return form & 1; }
    PlainForm Plain() const { return reinterpret_cast<PlainForm>(function); }
    ContextForm WithContext() const { return reinterpret_cast<ContextForm>(function); }

private:
    void Set(ORX_ENTRY callback, int16_t callbackForm) {
        function = callback;
        form = callbackForm;
    }

    ORX_ENTRY function = nullptr;
    int16_t form = 0;
};

// Everything that an instance calls back into its host.
struct orxHostCallbacks {
    static constexpr int kinds = 9;

    orxHostCallback<ORX_STATEMENT_CALLBACK, ORX_STATEMENT_CALLBACK_EX> statement;
    orxStatementCadence cadence;
    orxHostCallback<ORX_USERIO_CALLBACK, ORX_USERIO_CALLBACK_EX> userIo;
    orxHostCallback<ORX_ERRORTEXT_CALLBACK, ORX_ERRORTEXT_CALLBACK_EX> errorText;
    ORX_EMIT_CALLBACK emit = nullptr;
    ORX_ERRORHANDLER_CALLBACK errorHandler = nullptr;
    ORX_RESOURCE_ROUTINE resources = nullptr;

    ORX_LOADLIBRARY_HOOK loadLibrary = nullptr;
    ORX_GETPROC_HOOK getProc = nullptr;
    ORX_FREELIBRARY_HOOK freeLibrary = nullptr;

    ORX_DESKTOP desktop = orxNoDesktop;
    const ORX_WINDOWS* windows = nullptr;  // the host's own
    bool windowsAllowed = false;           // otherwise, those of the library made for it
    ORX_DIALOGCREATE_CALLBACK createDialog = nullptr;
    ORX_DIALOGFUNC_CALLBACK dialogFunction = nullptr;

    // By ORX_CALLBACK_KIND, in the order of registration. A callback may register others while it runs.
    std::array<std::list<ORX_ENTRY>, kinds> byKind;
};

// Calls those of one kind with (kind, context) until one answers something else than 0, and returns that.
ORX_ERROR RunHostCallbacks(ORX_CALLBACK_KIND kind, orxContext& context);
