#pragma once

#include <cstdint>
#include <vector>

#include "core/modules/module_types.h"
#include "core/orx.h"
#include "core/values/array.h"

// One walk over every kind of script data: the variables of modules, frames and objects, records, arrays. It
// does to each value what its type asks for.

// The record and array types, and the classes, that the data's type words name by number.
class orxDataTypes {
public:
    // These throw BadModuleFormat for a number that names none.
    const orxModuleRecord& Record(ORX_DATATYPE type) const;
    const orxModuleArray& Array(ORX_DATATYPE type) const;
    uint16_t ClassHandle(ORX_DATATYPE type) const;  // the instance's

    ORX_MODULE module = ORX_NO_MODULE;  // whose types they are; ORX_NO_MODULE: the Globals'
    const std::vector<orxModuleType>* types = nullptr;
    // The instance's class handles by the module's. Null when the data has the instance's itself.
    const std::vector<uint16_t>* classHandles = nullptr;

private:
    template <typename Description>
    const Description& Find(ORX_DATATYPE type) const;
};

// Whether values of the two types have the same parts at the same places.
bool orxIsSameType(const orxDataTypes& types, ORX_DATATYPE type, const orxDataTypes& otherTypes,
                   ORX_DATATYPE otherType);

// The numbers are those of the flags that variables have when they need the operation.
enum class orxDataOperation : uint16_t {
    Initialise = 0x01,  // of zeros: makes arrays, locks, and objects that begin with their variable
    Release = 0x02,     // leaves zeros
    Duplicate = 0x10,   // gives a copy made byte by byte its own Strings and references
};

// These go through all values and give the first error, also one that a class stored in the context.

// Strings, arrays and dialog records have their places in `descriptors`, everything else in `values`.
ORX_ERROR ApplyDataOpToBlock(orxContext& context, const orxDataTypes& types, const orxVariableLayout& layout,
                             void* values, void* descriptors, orxDataOperation operation);
ORX_ERROR ApplyDataOpToRecord(orxContext& context, const orxDataTypes& types, const orxModuleRecord& type,
                              void* record, orxDataOperation operation);
// Replaces a record by a copy of another. Both own their values afterwards.
ORX_ERROR orxCopyRecord(orxContext& context, const orxDataTypes& types, const orxModuleRecord& type, void* to,
                        const void* from);
// To the elements from `first` on. The types are those that the array's block names.
ORX_ERROR ApplyDataOpToArray(orxContext& context, const orxDataTypes& types, ORX_DESCR& array,
                             orxDataOperation operation, uint16_t first = 0);

// Put and Get of records.
class orxRecordStream {
public:
    virtual ~orxRecordStream() = default;
    virtual void TransferBytes(void* value, uint16_t size) = 0;
    virtual void TransferString(ORX_DESCR& string) = 0;
    virtual void TransferVariant(ORX_VARIANT& variant) = 0;
};

// Hands the values to the stream in the order of the members, without objects.
void orxTransferRecord(const orxDataTypes& types, const orxModuleRecord& type, void* record,
                       orxRecordStream& stream);
