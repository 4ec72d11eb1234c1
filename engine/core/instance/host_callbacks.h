#pragma once

#include <array>
#include <atomic>
#include <list>

#include "core/instance/statement_cadence.h"
#include "core/orx.h"

// A callback that a host gives in one of two forms; only the second takes the caller's context. A copy stays
// the same while another thread sets it.
template <typename PlainForm, typename ContextForm>
class HostCallback {
public:
    HostCallback() = default;
    HostCallback(const HostCallback& other) : functionAndForm(other.functionAndForm.load()) {}
    HostCallback& operator=(const HostCallback& other) {
        functionAndForm = other.functionAndForm.load();
        return *this;
    }

    void Set(PlainForm callback) { Set(reinterpret_cast<ORX_ENTRY>(callback), 0); }
    void Set(ContextForm callback, int16_t callbackForm) {
        Set(reinterpret_cast<ORX_ENTRY>(callback), callbackForm);
    }

    explicit operator bool() const { return Function(); }
    int16_t Form() const { return int16_t(functionAndForm >> addressBits); }
    bool TakesContext() const { return Form() & 1; }
    PlainForm Plain() const { return reinterpret_cast<PlainForm>(Function()); }
    ContextForm WithContext() const { return reinterpret_cast<ContextForm>(Function()); }

private:
    static constexpr int addressBits = 48;

    void Set(ORX_ENTRY callback, int16_t form) {
        functionAndForm = uint64_t(uint16_t(form)) << addressBits | reinterpret_cast<uint64_t>(callback);
    }
    ORX_ENTRY Function() const {
        return reinterpret_cast<ORX_ENTRY>(functionAndForm & ((uint64_t{1} << addressBits) - 1));
    }

    std::atomic<uint64_t> functionAndForm = 0;
};

// The hooks of an instance whose host has no windows: nothing ever waits, and the clipboard is empty.
extern const ORX_DESKTOP noDesktop;

// Everything that an instance calls back into its host.
struct HostCallbacks {
    static constexpr int kinds = 9;

    HostCallback<ORX_STATEMENT_CALLBACK, ORX_STATEMENT_CALLBACK_EX> statement;
    StatementCadence cadence;
    HostCallback<ORX_USERIO_CALLBACK, ORX_USERIO_CALLBACK_EX> userIo;
    HostCallback<ORX_ERRORTEXT_CALLBACK, ORX_ERRORTEXT_CALLBACK_EX> errorText;
    ORX_EMIT_CALLBACK emit = nullptr;
    ORX_ERRORHANDLER_CALLBACK errorHandler = nullptr;
    ORX_RESOURCE_ROUTINE resources = nullptr;

    ORX_LOADLIBRARY_HOOK loadLibrary = nullptr;
    ORX_GETPROC_HOOK getProc = nullptr;
    ORX_FREELIBRARY_HOOK freeLibrary = nullptr;

    ORX_DESKTOP desktop = noDesktop;
    const ORX_WINDOWS* windows = nullptr;  // the host's own
    bool windowsAllowed = false;           // false: the hooks of the library registered for it
    ORX_DIALOGCREATE_CALLBACK createDialog = nullptr;
    ORX_DIALOGFUNC_CALLBACK dialogFunction = nullptr;

    // By ORX_CALLBACK_KIND, in the order of registration. A callback may register others while it runs.
    std::array<std::list<ORX_ENTRY>, kinds> byKind;
};

// Calls the callbacks of one kind with (kind, context) until one returns something other than 0, and returns
// that.
ORX_ERROR runHostCallbacks(ORX_CALLBACK_KIND kind, orxContext& context);
