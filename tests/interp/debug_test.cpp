/*
 * Stops a macro inside a called procedure and asks the debugging functions about variables,
 * values, calls and procedures. The constructor assembles both procedures, adds the names and
 * layouts that the queries report, and runs Main until STOP interrupts it. The tests then only
 * look at the halted thread, through enumerators that are begun, read until they fail and ended.
 * The destructor halts the run while the machine still exists.
 */
#include <gtest/gtest.h>

#include "interp/machine.h"

// What a debugger finds out while a macro stands still: Main calls Add(count) As Integer, which stops.

class Debugging : public testing::Test {
protected:
    Debugging() {
        // Main has to be added first, as CALL 1 names the second procedure by its index. It passes
        // the address of its n, which holds 7.
        main = machine.Add(R"(
            ENTER 0 8 0 4
            STATEMENT 1
            PUSHI_7
            STORE_LOC2 0
            STATEMENT 2
            PUSHI_0
            PUSHA_LOC 0
            CALL 1
            POP
            STATEMENT 3
            LEAVE 0
        )");
        add = machine.Add(R"(
            ENTER 1 16 4 4
            STATEMENT 1
            PUSHI2 321
            CVT_I_STR 0
            POP4
            STATEMENT 4
            STOP
            STATEMENT 5
            LEAVE 0
        )",
                          {ORX_DATATYPE_INTEGER}, ORX_DATATYPE_INTEGER);
        ModuleProcedure& procedure = machine.module.procedures[add];
        procedure.name = "Add";
        procedure.firstLine = 200;
        procedure.parameterNames = {"count"};
        procedure.localNames = {"text", "_", "limit"};
        procedure.locals.variables = {{ORX_DATATYPE_STRING, 0, 0x16, 0},
                                      {ORX_DATATYPE_LONG, 0, 0x04, 0},
                                      {ORX_DATATYPE_INTEGER, 0, 0x20, 0}};
        procedure.locals.flags = 0x16;
        machine.module.constantData.Create(machine.instance->Heap(), 8);
        // The value of limit lies here in the module's constants and not among the locals of a
        // call.
        writeAt<int16_t>(machine.module.constantData.At(0, 2), 99);
        machine.module.procedures[main].name = "Main";
        machine.module.procedures[main].localNames = {"n"};
        machine.module.procedures[main].locals.variables = {{ORX_DATATYPE_INTEGER, 0, 0x04, 0}};
        EXPECT_EQ(machine.Run(main), ORX_INTERRUPTED);
    }
    ~Debugging() override { EXPECT_EQ(OrxThreadHalt(machine.thread), 0); }

    // Gives one entry for each variable, as procedure.name:scope@level. Level 0 asks for the
    // procedure that stopped, and 1 for its caller.
    std::string Variables(uint16_t flags, int16_t level = 0) {
        orxVarEnumerator* enumerator;
        std::string list;
        EXPECT_EQ(OrxBeginEnumVar(machine.thread, 0, flags, level, &enumerator), 0);
        ORX_VAR_INFO info;
        while (OrxGetNextVar(enumerator, &info, sizeof info) == 0) {
            list += std::string(info.procedure) + "." + info.name + ":" + std::to_string(info.scope) + "@" +
                    std::to_string(info.level) + " ";
        }
        EXPECT_EQ(OrxEndEnumVar(enumerator), 0);
        return list;
    }
    ORX_VAR_INFO Find(const char* name, uint16_t flags, int16_t level = 0) {
        ORX_VAR_INFO info{};
        EXPECT_EQ(OrxGetVarInfo(machine.thread, 0, name, flags, level, &info, sizeof info), 0) << name;
        return info;
    }

    Machine machine;
    uint16_t main, add;
};

// Levels in the answers count from the outermost call, so Main is 1 and Add is 2, while the level
// asked for counts from the innermost. With two calls running, 3 is refused, and so is -1. The
// local named "_" appears in no list, and limit only when 0x100 is asked for.
TEST_F(Debugging, ListsVariablesOfAllRunningProcedures) {
    EXPECT_EQ(Variables(0x11), "Add.Add:16@2 Add.count:16@2 Add.text:1@2 ");
    EXPECT_EQ(Variables(0x111), "Add.Add:16@2 Add.count:16@2 Add.text:1@2 Add.limit:257@2 ");
    EXPECT_EQ(Variables(0x33), "Add.Add:16@2 Add.count:16@2 Add.text:1@2 Main.n:1@1 ");
    EXPECT_EQ(Variables(0x11, 1), "Main.n:1@1 ");
    orxVarEnumerator* enumerator;
    EXPECT_EQ(OrxBeginEnumVar(machine.thread, 0, 0x11, 3, &enumerator), -1056);
    EXPECT_EQ(OrxBeginEnumVar(machine.thread, 0, 0x11, -1, &enumerator), -1056);
}

// Names match in any case. Since count was passed by reference, it has the same address as Main's
// n. Unlike the lists, a search by name finds limit without 0x100.
TEST_F(Debugging, ReachesTheirValues) {
    EXPECT_EQ(readAt<int16_t>(Find("COUNT", 0x10).value), 7);
    EXPECT_EQ(Find("count", 0x10).value.Get(), Find("n", 0x01, 1).value.Get());
    EXPECT_EQ(readAt<int16_t>(Find("limit", 0x01).value), 99);
    auto* text = static_cast<ORX_DESCR*>(Find("text", 0x01).value.Get());
    EXPECT_EQ(std::string(text->data, text->length), "321");
    ORX_VAR_INFO info;
    EXPECT_EQ(OrxGetVarInfo(machine.thread, 0, "nothing", 0x1f, 0, &info, sizeof info), -1045);
    EXPECT_EQ(OrxGetVarInfo(machine.thread, 0, "text", 0x1f, 0, &info, 451), -1046);
}

// A line is the procedure's first line plus the number of the last STATEMENT that ran: 200 + 4 =
// 204 for Add. Main waits in statement 2, its call.
TEST_F(Debugging, ListsTheCallsWithTheirLines) {
    orxCallFrameEnumerator* enumerator;
    EXPECT_EQ(OrxBeginEnumCallFrame(machine.thread, &enumerator), 0);
    std::string list;
    ORX_CALLFRAME_INFO info;
    while (OrxGetNextCallFrame(enumerator, &info, sizeof info) == 0)
        list += std::string(info.procedure) + "(" + std::to_string(info.line) + ")@" +
                std::to_string(info.level) + " ";
    EXPECT_EQ(list, "Add(204)@2 Main(102)@1 ");
    EXPECT_EQ(OrxEndEnumCallFrame(enumerator), 0);
}

// The prototype needs room for one type more than the single parameter it reports. The names need
// 7 characters: five for count, its zero and another zero that ends the list.
TEST_F(Debugging, DescribesProcedures) {
    uint16_t found = 99;
    EXPECT_EQ(OrxFindProc(machine.instance, Machine::handle, "ADD", &found), 0);
    EXPECT_EQ(found, add);
    EXPECT_EQ(OrxFindProc(machine.instance, Machine::handle, "Subtract", &found), -1017);
    EXPECT_EQ(OrxFindProc(machine.instance, 9 << 16, "Add", &found), -1016);
    ORX_DATATYPE types[2];
    EXPECT_EQ(OrxGetProcPrototype(machine.instance, Machine::handle, add, types, 2), 1);
    EXPECT_EQ(OrxGetProcPrototype(machine.instance, Machine::handle, add, types, 1), -1070);
    char names[7];
    EXPECT_EQ(OrxGetParameterNames(machine.instance, Machine::handle, add, names, 6), -1090);
    EXPECT_EQ(OrxGetParameterNames(machine.instance, Machine::handle, add, names, 7), 0);
    EXPECT_EQ(std::string(names, 7), std::string("count\0\0", 7));
    uint16_t line;
    EXPECT_EQ(OrxGetProcLine(machine.instance, Machine::handle, 9, &line), -1017);
}
