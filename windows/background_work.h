#pragma once

#include <QString>
#include <functional>

// Runs what may take long in a thread of its own. When it does, a small window says what is going on
// ("Checking Revenue...") and lets the user stop it: `stop` is called again and again until the work has
// ended. What the work throws is thrown here. False: it was stopped, and its results are worth nothing.
bool runInBackground(const QString& doing, const std::function<void()>& work,
                     const std::function<void()>& stop);
