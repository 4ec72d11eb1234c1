#pragma once

#include <cstdint>
#include <list>

#include "orx.h"

// Where a run found its procedure. The next run with the same valid record looks for nothing. For other
// programs that embed the host and call the same procedures often: the suite's own run whole macros.
struct ProcedureCache {
    ORX_MODULE module = 0;
    uint16_t procedure = 0;
    bool valid = false;  // ends when the module is unloaded
};

class ProcedureCaches {
public:
    ProcedureCache* AddProcedureCache() { return &records.emplace_front(); }
    void RemoveProcedureCache(ProcedureCache* record);
    // Gives back a record that isn't needed to tell two callers apart: returns the one of the same procedure
    // that stays, or null.
    ProcedureCache* ReleaseProcedureCache(ProcedureCache* record);
    void ForgetModule(ORX_MODULE module);

private:
    std::list<ProcedureCache> records;  // they stay where they are
};
