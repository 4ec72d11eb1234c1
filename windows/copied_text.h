#pragma once

// Other programs ask this one for what was copied here, so it stays for them without its windows, until
// something else is copied.
int keepCopied();

// The same where somebody waits for the end of this program, as a terminal does: another one takes the text
// over.
void handOverCopied();
