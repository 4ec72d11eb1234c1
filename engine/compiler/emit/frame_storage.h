#pragma once

#include <cstdint>
#include <vector>

#include "compiler/compiler_part.h"
#include "core/orx.h"

// Offsets of variables and temporaries in the module's data and in a procedure's frame.
class FrameStorage : public CompilerPart {
public:
    struct Area {
        uint16_t values = 0;       // bytes of numbers, Variants, records and objects
        uint16_t descriptors = 0;  // bytes of the cells of Strings, arrays and dialog records
    };

    // While it lives, storage is given in the module's data: for module variables and static locals.
    class InModule {
    public:
        explicit InModule(FrameStorage& storage) : owner(storage), outer(storage.current) {
            storage.current = &storage.module;
        }
        ~InModule() { owner.current = outer; }

    private:
        FrameStorage& owner;
        Area* outer;
    };

    using CompilerPart::CompilerPart;

    void BeginModule();
    void BeginProcedure();
    void EndProcedure();
    const Area& Current() const { return *current; }

    uint16_t AllocateLocal(ORX_DATATYPE type);
    uint16_t AllocateData(uint16_t size);
    uint16_t AllocateDescriptor();
    uint16_t NextGlobalNumber() { return globalNumber++; }

    uint16_t TemporaryOfType(ORX_DATATYPE type);
    uint16_t TemporaryOfSize(uint16_t size);
    uint16_t StringTemporary();
    void ReleaseTemporaries();  // a statement begins: its slots are free again
    // Keeps the temporaries of the statement until the procedure ends, for code that later statements repeat.
    void KeepTemporaries();

    void NoteTemporary() { statementCount += 8; }
    void EndStatementCount();
    uint16_t TakeMaximumCount();

private:
    struct Slot {
        uint16_t start, end, current;
    };
    struct Pool {  // hidden "_" variables, reused statement by statement
        std::vector<uint16_t> offsets;
        size_t inUse = 0, kept = 0;
    };
    uint16_t Reserve(uint16_t& top, uint16_t size);
    uint16_t PooledTemporary(Pool& pool, ORX_DATATYPE type);

    Area module, procedure;
    Area* current = &module;
    std::vector<Slot> slots;
    Pool strings, variants;
    uint16_t globalNumber = 1;
    uint16_t statementCount = 4, maximumCount = 4;
};
