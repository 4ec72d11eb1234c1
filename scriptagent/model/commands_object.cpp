/*
 * Gives scripts the table of commands, to find one by position or id, run it and read or change
 * its state. A CommandObject refers to its table entry and stores no state: State and SetState go
 * to the application's rights, under the right that the command names. Commands with the same
 * right therefore change together. The names of the states and of the commands are registered as
 * constants for scripts.
 */
#include "scriptagent/model/commands_object.h"

#include <algorithm>

#include "reporting/application/commands.h"
#include "scriptagent/model/script_constants.h"

// They are the levels of the rights that the commands need.
static constexpr ScriptConstant states[] = {{"Enabled", int32_t(reporting::RightLevel::usable)},
                                            {"Disabled", int32_t(reporting::RightLevel::greyed)},
                                            {"Removed", int32_t(reporting::RightLevel::hidden)}};

// Returns the first error. The loop runs on after it but registers nothing more.
ORX_ERROR registerCommandConstants(orxInstance* engine) {
    ORX_ERROR error = registerConstants(engine, states);
    for (const reporting::CommandEntry& command : reporting::allCommands()) {
        ScriptConstant constant{command.constant, command.id};
        if (!error) error = registerConstants(engine, {&constant, 1});
    }
    return error;
}

// ---- All commands

std::vector<OrxRow> CommandsObject::Members() {
    return {
        OrxPropertyGet<&CommandsObject::Count>("Count"),
        OrxPropertyGet<&CommandsObject::Item>("Item").Default(),
        OrxPropertyGet<&CommandsObject::ItemID>("ItemID"),
    };
}

int32_t CommandsObject::Count(orxContext*) {
    return int32_t(reporting::allCommands().size());
}

// A position wins over an id. In a table of 200 commands, 5 gives the fifth entry even if another
// has the id 5, and 1000 is looked up as an id. An id within the range of positions needs ItemID.
CommandObject* CommandsObject::Item(int32_t number, orxContext* context) {
    bool isPosition = number > 0 && number <= Count(context);
    return isPosition ? new CommandObject(reporting::allCommands()[std::size_t(number) - 1])
                      : ItemID(number, context);
}

CommandObject* CommandsObject::ItemID(int32_t id, orxContext* context) {
    if (const reporting::CommandEntry* command = reporting::findCommand(id))
        return new CommandObject(*command);
    // Item ends here too when its number is neither a position nor an id.
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

// ---- A command

std::vector<OrxRow> CommandObject::Members() {
    return {
        OrxPropertyGet<&CommandObject::State>("State"),
        OrxPropertySet<&CommandObject::SetState>("State"),
        OrxPropertyGet<&CommandObject::ID>("ID"),
        OrxPropertyGet<&CommandObject::Caption>("Caption"),
        OrxPropertyGet<&CommandObject::Help>("Help").Default(),
        OrxMethod<&CommandObject::Execute>("Execute"),
    };
}

// Without an application the command reads as greyed, which scripts know as Disabled.
int32_t CommandObject::State(orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    return int32_t(application ? application->rights.Level(command.Right()) : reporting::RightLevel::greyed);
}

// A command without a right has no level to set, so the call ends quietly, even before the state
// is checked.
void CommandObject::SetState(int32_t state, orxContext* context) {
    reporting::Application* application = CurrentApplication(context);
    if (!application || !command.Right()) return;
    // The cast below accepts any number, so only the values in the table of states may pass.
    if (std::ranges::find(states, state, &ScriptConstant::value) == std::end(states))
        return ReportScriptError(context, "Invalid state");
    application->rights.Set(command.Right(), static_cast<reporting::RightLevel>(state));
}

void CommandObject::Execute(orxContext* context) {
    if (reporting::Application* application = CurrentApplication(context))
        reporting::executeCommand(*application, command.id);
}
