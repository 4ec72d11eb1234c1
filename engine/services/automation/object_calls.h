#pragma once

#include "core/orx_automation.h"

class orxContext;

// Shared by calls of automation objects with early and late binding.

// Handles events and pauses before a busy object is called again. False: the macro is halted.
bool oleRetryRejected(orxContext& context);

// Calls a member. False: it failed, and the error is stored, except for ORX_MEMBER_REFUSED. The text of an
// error from the object begins with the server's name and the separator.
bool oleInvoke(orxContext& context, OrxAutomationObject& object, const ORX_MEMBER_CALL& call,
               const char* separator);

// Null: not an automation object, though its class was registered with the parent `object`.
OrxAutomationObject* automationObjectAt(void* address);

// Stores an error with a text from the object, unless an error is stored.
void oleReportFailure(orxContext& context, ORX_ERROR code, const OrxObjectError& failure,
                      const char* separator);

// Stores an error, unless one is stored. `text` is the number of a text of the engine; 0: the standard one.
void oleReportError(orxContext& context, ORX_ERROR code, int32_t text = 0);
