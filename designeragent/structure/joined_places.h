#pragma once

#include <vector>

#include "designeragent/structure/join_shape.h"
#include "designeragent/structure/note_shape.h"

// Places the tables that joins connect with placed ones, directly or through each other: where the lines to
// them are short and nothing else stands. The others stay without a place.
void placeBesideJoined(std::vector<TableShape>& tables, const std::vector<JoinShape>& joins,
                       const std::vector<NoteShape>& notes, int gridUnit);
