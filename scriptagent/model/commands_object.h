/*
 * Declares the script classes for menu commands: a collection that finds them by position or id,
 * and the single command. State, SetState and Execute need the running application and take the
 * context to reach it, whereas ID, Caption and Help read the table entry alone.
 */
#pragma once

#include <vector>

#include "reporting/application/commands.h"
#include "scriptagent/model/script_object.h"

class CommandObject;

// The commands of the application's menus.
class CommandsObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuCommands";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    CommandObject* Item(int32_t number, orxContext* context);  // a position, or else an id
    CommandObject* ItemID(int32_t id, orxContext* context);
};

class CommandObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuCommand";
    static std::vector<OrxRow> Members();

    // Only a reference is kept, so pass an entry of the table itself, not a temporary copy.
    explicit CommandObject(const reporting::CommandEntry& wrapped) : command(wrapped) {}

    int32_t State(orxContext* context);
    // Takes the values of Enabled, Disabled and Removed; others are reported.
    void SetState(int32_t state, orxContext* context);
    int32_t ID() { return command.id; }
    OrxText Caption() { return scriptText(command.caption); }
    OrxText Help() { return scriptText(command.help); }
    void Execute(orxContext* context);

private:
    const reporting::CommandEntry& command;  // of the table that stays
};

ORX_ERROR registerCommandConstants(orxInstance* engine);
