#pragma once

#include <QString>
#include <functional>

// Runs long work in a thread of its own. After a moment, a window says what is going on ("Checking
// Revenue...") and has a Stop button: `stop` is then called repeatedly until the work ends. Exceptions of the
// work are thrown here. False: it was stopped, and its results are incomplete.
bool runInBackground(const QString& doing, const std::function<void()>& work,
                     const std::function<void()>& stop);
