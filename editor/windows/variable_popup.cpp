/*
 * Offers what can be done with one variable, in a menu or straight in a dialog. Both ways first
 * ask describeVariable, whose canChange decides whether the dialog can be reached.
 */
#include "editor/windows/variable_popup.h"

#include <QMenu>

#include "editor/windows/change_value_dialog.h"
#include "editor/windows/main_frame.h"
#include "runner/variable_lookup.h"
#include "runner/variable_value.h"
#include "windows/engine_text.h"

void showVariablePopup(MainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name,
                       const QPoint& place) {
    VariableDescription description = describeVariable(frame.Host(), variable, name);
    QMenu menu(&frame);
    for (const std::string& line : description.lines) {
        // An ampersand in a value is no mnemonic.
        QAction* action = menu.addAction(fromEngineText(line).replace('&', "&&"));
        action->setEnabled(description.hasValue || !line.starts_with("Value:"));
    }
    menu.addSeparator();
    QAction* change = menu.addAction("Change Value...");
    change->setEnabled(description.canChange);
    // A menu closed without a choice gives null, which is never this action.
    if (menu.exec(place) == change) changeVariable(frame, variable, name);
}

void changeVariable(MainFrame& frame, const ORX_VAR_INFO& variable, const std::string& name) {
    // Callers can come here without the menu, so canChange is tested again.
    if (!describeVariable(frame.Host(), variable, name).canChange) return frame.Host().Beep();
    std::string before = valueText(frame.Host(), variable.type, variable.value, ValueForm::whole);
    ChangeValueDialog dialog(&frame, fromEngineText(name), fromEngineText(before));
    // Capturing by reference works because exec returns before these locals end.
    dialog.take = [&](const std::string& value) { return changeValue(frame.Host(), variable, value); };
    dialog.exec();
}
