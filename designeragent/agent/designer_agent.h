#pragma once

#include "reporting/application/modules.h"

// Answers messages to the suite's module "UNVDESIGNER", which creates and destroys universe documents.
// Returns false for an unknown message.
bool answerDesignerMessage(reporting::AgentMessage& message);
