#pragma once

// Says why this thread can't show windows. Null: it can, and there is a QApplication from now on: the host's
// own, or one that lasts until the program ends.
const char* problemWithWindows();
