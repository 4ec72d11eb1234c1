#pragma once

#include "reporting/application/modules.h"

// The designer as a module of the suite, "UNVDESIGNER": others let it make and destroy universe documents.
// False: it doesn't know the message.
bool answerDesignerMessage(reporting::AgentMessage& message);
