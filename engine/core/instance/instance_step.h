#pragma once

#include "core/orx.h"

// What happens when an instance starts and ends, in this order.
enum class InstanceMoment {
    StartNames,  // an error of a start ends the creation
    StartBuiltins,
    StartInternational,
    StartFiles,
    StartLibraries,
    StartModules,
    StartAutomation,
    StartClipboard,
    StartDde,
    StartSql,

    Reset,  // between runs of macros, when the host asks for it

    Halt,  // an error refuses the end, and the instance goes on

    StopFiles,  // errors are ignored from here on
    StopThreads,
    StopModules,
    StopGlobals,
    StopFileHooks,  // modules read through them to the end, and so may objects that go
    StopTypeInformation,
    StopNames,
    StopSql,
    StopInternational,
    StopWindows,
};

// One subsystem's share in that. Each defines its steps as static objects beside its code, so the core needs
// to know none of them. A creation that fails runs all stops: they must bear what never started.
class InstanceStep {
public:
    using Function = ORX_ERROR (*)(orxInstance& instance);

    InstanceStep(InstanceMoment moment, Function function);

    // Runs the steps of these moments up to the first error, and returns that.
    static ORX_ERROR RunUntilError(orxInstance& instance, InstanceMoment first, InstanceMoment last);
    static void RunAll(orxInstance& instance, InstanceMoment first, InstanceMoment last);

private:
    InstanceMoment moment;
    Function function;
    InstanceStep* next;
};
