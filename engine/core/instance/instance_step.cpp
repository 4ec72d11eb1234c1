#include "core/instance/instance_step.h"

#include "core/errors/error.h"

// Static objects of other files register before this file's own would be ready, so the list needs no start.
static constinit orxInstanceStep* firstStep = nullptr;

orxInstanceStep::orxInstanceStep(orxInstanceMoment stepMoment, Function stepFunction)
    : moment(stepMoment), function(stepFunction) {
    orxInstanceStep** place = &firstStep;
    while (*place && (*place)->moment <= moment) place = &(*place)->next;
    next = *place;
    *place = this;
}

ORX_ERROR orxInstanceStep::RunUntilError(orxInstance& instance, orxInstanceMoment first,
                                         orxInstanceMoment last) {
    for (orxInstanceStep* step = firstStep; step; step = step->next) {
        if (step->moment < first || step->moment > last) continue;
        if (ORX_ERROR error = orxResultOf([&] { return step->function(instance); })) return error;
    }
    return 0;
}

void orxInstanceStep::RunAll(orxInstance& instance, orxInstanceMoment first, orxInstanceMoment last) {
    for (orxInstanceStep* step = firstStep; step; step = step->next) {
        if (step->moment < first || step->moment > last) continue;
        orxResultOf([&] { return step->function(instance); });
    }
}
