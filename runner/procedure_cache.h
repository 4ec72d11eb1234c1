#pragma once

#include <cstdint>
#include <list>

#include "orx.h"

// The procedure of a run, so that the next one needn't search it. Used by other programs that embed the host,
// as the suite runs whole macros.
struct ProcedureCache {
    ORX_MODULE module = 0;
    uint16_t procedure = 0;
    bool valid = false;  // until the module is unloaded
};

class ProcedureCaches {
public:
    ProcedureCache* AddProcedureCache() { return &records.emplace_front(); }
    void RemoveProcedureCache(ProcedureCache* record);
    // Removes a record if there is another one of the same procedure, and returns that. A valid one without a
    // twin stays and is returned; an invalid one is removed, and the result is null.
    ProcedureCache* ReleaseProcedureCache(ProcedureCache* record);
    void ForgetModule(ORX_MODULE module);

private:
    std::list<ProcedureCache> records;  // a list, as callers have their addresses
};
