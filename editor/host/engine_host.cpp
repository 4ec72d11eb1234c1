#include "editor/host/engine_host.h"
