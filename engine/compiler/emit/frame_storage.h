#pragma once

#include <cstdint>
#include <vector>

#include "compiler/compiler_part.h"
#include "core/orx.h"

// Offsets of variables and temporaries in the module's data and in a procedure's frame.
class orxFrameStorage : public orxCompilerPart {
public:
    struct Tops {
        uint16_t values = 0;       // numbers, Variants, records, objects
        uint16_t descriptors = 0;  // 8-byte cells of Strings, arrays, dialog records
    };
    static constexpr uint16_t limit = 0x7fff;

    using orxCompilerPart::orxCompilerPart;

    void BeginModule();
    void BeginProcedure();  // keeps the module's tops
    void EndProcedure();    // and puts them back
    Tops SaveTops() const { return tops; }
    void RestoreTops(Tops saved) { tops = saved; }
    Tops moduleTops;  // while a procedure is compiled

    uint16_t AllocateLocal(ORX_DATATYPE type);
    uint16_t AllocateData(uint16_t size);
    uint16_t AllocateDescriptor();
    uint16_t NextGlobalNumber() { return globalNumber++; }

    uint16_t TemporaryOfType(ORX_DATATYPE type);
    uint16_t TemporaryOfSize(uint16_t size);
    uint16_t StringTemporary();
    void ReleaseTemporaries();  // a statement begins: its slots are free again

    void NoteTemporary() { statementCount += 8; }
    void EndStatementCount();
    uint16_t TakeMaximumCount();

private:
    struct Slot {
        uint16_t start, end, current;
    };
    struct Pool {  // hidden "_" variables, reused statement by statement
        std::vector<uint16_t> offsets;
        size_t inUse = 0;
    };
    uint16_t Reserve(uint16_t& top, uint16_t size);
    uint16_t PooledTemporary(Pool& pool, ORX_DATATYPE type);

    Tops tops;
    std::vector<Slot> slots;
    Pool strings, variants;
    uint16_t globalNumber = 1;
    uint16_t statementCount = 4, maximumCount = 4;
};
