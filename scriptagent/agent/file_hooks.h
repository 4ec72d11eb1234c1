#pragma once

#include "orx.h"

// Installs file hooks that search sources and modules in the application's folders, and convert procedure
// files of version 3.1 when a source includes them. For one engine at a time.
ORX_ERROR installFileHooks(orxInstance* engine);
