/*
 * Checks that loads of 1, 2, 4 and 8 bytes read the right bytes from locals, parameters, module
 * data and globals. For each place and width it writes a small program that stores a known value
 * through the place's address, loads it back with the instruction under test and returns it.
 */
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "interp/machine.h"

// Loads by width from every place that a variable can have.

struct Place {
    const char* address;  // the instructions that push it
    const char* load;     // the one that loads a value; '#' stands for its width
    int narrowest = 1;
};

TEST(Access, LoadsFromEveryPlace) {
    Machine machine;
    Module& module = machine.module;
    orxHeap& heap = machine.instance->Heap();
    module.dataSize = 32;
    module.globals.emplace_back().storage = heap.Alloc(32);
    // This first entry is number 1 in the instructions below.
    module.globals[0].variable.type = makeType(TypeCode::FixedString, 32);
    module.recordOffsets.Create(heap, 4);
    // Puts offset 16 at position 2 of the pool, which is why ADD_RECOFF 2 on local 0 matches local
    // 16 below.
    writeAt<uint16_t>(module.recordOffsets.At(2, 2), 16);
    // All bytes differ, so a load of the wrong width or offset gives a wrong number.
    constexpr int64_t value = 0x1122334455667788;

    for (const Place& place : std::initializer_list<Place>{
             {"PUSHA_LOC 8", "PUSH_LOC# 8"},
             {"PUSH_ADDR -52", "PUSH_PARAM# -52"},
             {"PUSHA_MD 8", "PUSH_MD# 8"},
             {"PUSHA_GLOBAL 1", "PUSH_GLOBAL# 1"},
             {"PUSHA_GLOBAL_MEM 1 8", "PUSH_GLOBAL#_MEM 1 8"},
             {"PUSH_ADDR_MEM -52 0", "PUSH_ADDR -52|DUPA|POP4|DEREF#"},
             // The offsets of members stand in the module's pool.
             {"PUSHA_LOC_RECOFF 2", "PUSH_LOC#_RECOFF 2", 2},
             {"PUSHA_MD_RECOFF 2", "PUSH_MD#_RECOFF 2", 2},
             {"PUSHA_GLOBAL_MEM_RECOFF 1 2", "PUSH_GLOBAL#_MEM_RECOFF 1 2", 2},
             {"PUSHA_LOC 0|ADD_RECOFF 2", "PUSHA_LOC 16|DEREF#"},
             {"PUSH_ADDR_MEM_RECOFF -52 0", "PUSH_PARAM# -52"},
         }) {
        for (int width = place.narrowest; width <= 8; width *= 2) {
            std::string load = place.load;
            load.replace(load.find('#'), 1, std::to_string(width));
            // A single byte is returned through a store of two.
            std::string code = "ENTER 0 32 4 4|STATEMENT 1|PUSHCY " + std::to_string(value) + "|" +
                               place.address + "|STORE8|" + load + "|PUSHA_LOC -60|STORE" +
                               std::to_string(std::max(width, 2)) + "|LEAVE 0";
            std::replace(code.begin(), code.end(), '|', '\n');
            int64_t result = 0, argument = 0;
            EXPECT_EQ(machine.Run(machine.Add(code, {ORX_DATATYPE_CURRENCY}, ORX_DATATYPE_CURRENCY), &result,
                                  {&argument}),
                      0);
            // The lowest bytes must come back without their sign: width 1 gives 0x88, or 136.
            // Width 8 stands apart because a shift by 64 bits is undefined.
            EXPECT_EQ(result, width == 8 ? value : value & ((int64_t{1} << 8 * width) - 1)) << load;
        }
    }
    orxHeap::Free(module.globals[0].storage);
    orxHeap::Free(module.dataBlock);
}
