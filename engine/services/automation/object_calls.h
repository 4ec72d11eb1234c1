#pragma once

#include "core/orx_automation.h"

class orxContext;

// What calls of automation objects have in common, whether a macro gave the member's name or the compiler
// knew its description.

// For an object that is busy: handles the events that wait, and pauses. False when the macro is to stop, so
// that nobody asks the object again.
bool oleRetryRejected(orxContext& context);

// Uses a member. False when that failed: the error is stored, except for ORX_MEMBER_REFUSED. An error that
// the object explains begins with the server's name and the separator.
bool oleInvoke(orxContext& context, OrxAutomationObject& object, const ORX_MEMBER_CALL& call,
               const char* separator);

// Null: a class with the parent `object` was registered for objects that are no automation objects.
OrxAutomationObject* automationObjectAt(void* address);

// A failure that the object explained, unless an error is stored.
void oleReportFailure(orxContext& context, ORX_ERROR code, const OrxObjectError& failure,
                      const char* separator);

// Stores an error unless one is stored. Text 0: the standard one, else one of the engine's by its number.
void oleReportError(orxContext& context, ORX_ERROR code, int32_t text = 0);
