#pragma once

#include <functional>

class QAbstractItemView;

// What a double-click in a list of a dialog does, and Return there, which presses the default button
// elsewhere.
void onItemOpened(QAbstractItemView& list, const std::function<void()>& open);
