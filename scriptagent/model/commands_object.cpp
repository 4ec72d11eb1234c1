#include "scriptagent/model/commands_object.h"

#include <algorithm>

#include "reporting/application/commands.h"
#include "scriptagent/model/script_constants.h"

// They are the levels of the rights that the commands need.
static constexpr ScriptConstant states[] = {{"Enabled", int32_t(mavik::RightLevel::usable)},
                                            {"Disabled", int32_t(mavik::RightLevel::greyed)},
                                            {"Removed", int32_t(mavik::RightLevel::hidden)}};

ORX_ERROR registerCommandConstants(orxInstance* engine) {
    ORX_ERROR error = registerConstants(engine, states);
    for (const mavik::CommandEntry& command : mavik::allCommands()) {
        ScriptConstant constant{command.constant, command.id};
        if (!error) error = registerConstants(engine, {&constant, 1});
    }
    return error;
}

// ---- All commands

std::vector<OrxRow> ZuCommands::Members() {
    return {
        OrxPropertyGet<&ZuCommands::Count>("Count"),
        OrxPropertyGet<&ZuCommands::Item>("Item").Default(),
        OrxPropertyGet<&ZuCommands::ItemID>("ItemID"),
    };
}

int32_t ZuCommands::Count(orxContext*) {
    return int32_t(mavik::allCommands().size());
}

ZuCommand* ZuCommands::Item(int32_t number, orxContext* context) {
    bool isPosition = number > 0 && number <= Count(context);
    return isPosition ? new ZuCommand(mavik::allCommands()[std::size_t(number) - 1])
                      : ItemID(number, context);
}

ZuCommand* ZuCommands::ItemID(int32_t id, orxContext* context) {
    if (const mavik::CommandEntry* command = mavik::findCommand(id)) return new ZuCommand(*command);
    ReportScriptError(context, "Invalid index");
    return nullptr;
}

// ---- A command

std::vector<OrxRow> ZuCommand::Members() {
    return {
        OrxPropertyGet<&ZuCommand::State>("State"),
        OrxPropertySet<&ZuCommand::SetState>("State"),
        OrxPropertyGet<&ZuCommand::ID>("ID"),
        OrxPropertyGet<&ZuCommand::Caption>("Caption"),
        OrxPropertyGet<&ZuCommand::Help>("Help").Default(),
        OrxMethod<&ZuCommand::Execute>("Execute"),
    };
}

int32_t ZuCommand::State(orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    return int32_t(application ? application->rights.Level(command.Right()) : mavik::RightLevel::greyed);
}

void ZuCommand::SetState(int32_t state, orxContext* context) {
    mavik::Application* application = CurrentApplication(context);
    if (!application || !command.Right()) return;
    if (std::ranges::find(states, state, &ScriptConstant::value) == std::end(states))
        return ReportScriptError(context, "Invalid state");
    application->rights.Set(command.Right(), static_cast<mavik::RightLevel>(state));
}

void ZuCommand::Execute(orxContext* context) {
    if (mavik::Application* application = CurrentApplication(context))
        mavik::executeCommand(*application, command.id);
}
