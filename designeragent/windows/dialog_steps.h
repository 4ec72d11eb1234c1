#pragma once

#include <QDialog>
#include <QShortcut>
#include <functional>
#include <utility>
#include <vector>

#include "designeragent/windows/command_keys.h"

// What a user does in the lists of a dialog: Ctrl+Z takes a step back, and Ctrl+Shift+Z repeats it. While a
// text is being typed, these keys are for that.
template <class State>
class DialogSteps {
public:
    DialogSteps(QDialog& dialog, State opened, std::function<void(const State&)> showState)
        : states{std::move(opened)}, show(std::move(showState)) {
        for (const QKeySequence& keys : keysOf(DesignerCommand::undo))
            new QShortcut(keys, &dialog, [this] {
                if (present > 0) show(states[--present]);
            });
        for (const QKeySequence& keys : keysOf(DesignerCommand::redo))
            new QShortcut(keys, &dialog, [this] {
                if (present + 1 < states.size()) show(states[++present]);
            });
    }

    void Reached(State state) {
        if (state == states[present]) return;
        states.erase(states.begin() + std::ptrdiff_t(present) + 1, states.end());
        states.push_back(std::move(state));
        present++;
    }

private:
    std::vector<State> states;
    std::size_t present = 0;
    std::function<void(const State&)> show;
};
