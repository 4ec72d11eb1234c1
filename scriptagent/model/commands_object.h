#pragma once

#include <vector>

#include "reporting/application/command_table.h"
#include "scriptagent/model/script_object.h"

class ZuCommand;

// The commands of the application's menus.
class ZuCommands : public ScriptObject {
public:
    static constexpr const char* className = "ZuCommands";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    ZuCommand* Item(int32_t number, orxContext* context);  // a position, or else an id
    ZuCommand* ItemID(int32_t id, orxContext* context);
};

class ZuCommand : public ScriptObject {
public:
    static constexpr const char* className = "ZuCommand";
    static std::vector<OrxRow> Members();

    explicit ZuCommand(const mavik::CommandEntry& wrapped) : command(wrapped) {}

    int32_t State(orxContext* context);
    void SetState(int32_t state, orxContext* context);
    int32_t ID() { return command.id; }
    OrxText Caption() { return scriptText(command.caption); }
    OrxText Help() { return scriptText(command.help); }
    void Execute(orxContext* context);

private:
    const mavik::CommandEntry& command;  // of the table that stays
};

ORX_ERROR registerCommandConstants(orxInstance* engine);
