/*
 * Keeps the steps in one global list sorted by moment; each constructor links its object in, and
 * both run functions walk the list and call what lies between first and last, both included.
 */
#include "core/instance/instance_step.h"

#include "core/errors/error.h"

// Constant-initialised, since static objects of other files may register first.
static constinit InstanceStep* firstStep = nullptr;

InstanceStep::InstanceStep(InstanceMoment stepMoment, Function stepFunction)
    : moment(stepMoment), function(stepFunction) {
    // Walking the links lets an empty list or a new head need no case of its own. With `<=`, steps
    // of one moment stay in order of construction.
    InstanceStep** place = &firstStep;
    while (*place && (*place)->moment <= moment) place = &(*place)->next;
    next = *place;
    *place = this;
}

ORX_ERROR InstanceStep::RunUntilError(orxInstance& instance, InstanceMoment first, InstanceMoment last) {
    for (InstanceStep* step = firstStep; step; step = step->next) {
        if (step->moment < first || step->moment > last) continue;
        if (ORX_ERROR error = resultOf([&] { return step->function(instance); })) return error;
    }
    return 0;
}

void InstanceStep::RunAll(orxInstance& instance, InstanceMoment first, InstanceMoment last) {
    for (InstanceStep* step = firstStep; step; step = step->next) {
        if (step->moment < first || step->moment > last) continue;
        resultOf([&] { return step->function(instance); });
    }
}
