#pragma once

// What was copied in a program is gone with it, as others ask it for the contents. Before it ends, this lets
// another program take them over, which stays without a window until something else is copied. Whoever waits
// for the end of this one, as a terminal does, isn't held up.
void handOverCopied();

int takeCopiedOver();  // the other program's part
