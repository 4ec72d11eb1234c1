/*
 * Keeps the found procedures of runs in records that callers hold by pointer, and merges records
 * of the same procedure on release.
 */
#include "runner/procedure_cache.h"

void ProcedureCaches::RemoveProcedureCache(ProcedureCache* record) {
    // By address, as records of equal content may exist.
    records.remove_if([&](const ProcedureCache& other) { return &other == record; });
}

ProcedureCache* ProcedureCaches::ReleaseProcedureCache(ProcedureCache* record) {
    if (record->valid) {
        ProcedureCache* twin = nullptr;
        for (ProcedureCache& other : records) {
            bool isSame =
                other.valid && other.module == record->module && other.procedure == record->procedure;
            if (isSame && &other != record) twin = &other;
        }
        if (!twin) return record;
        RemoveProcedureCache(record);
        return twin;
    }
    RemoveProcedureCache(record);
    return nullptr;
}

void ProcedureCaches::ForgetModule(ORX_MODULE module) {
    // Only marks the records, whose addresses callers still hold.
    for (ProcedureCache& record : records)
        if (record.module == module) record.valid = false;
}
