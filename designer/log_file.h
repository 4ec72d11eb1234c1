#pragma once

#include "reporting/application/log.h"

// Writes what comes to the log also to plinth.log in the user's data folder, for reports of faults.
void keepInFile(reporting::Log& log);
