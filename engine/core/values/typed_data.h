#pragma once

#include <cstdint>
#include <vector>

#include "core/modules/module_types.h"
#include "core/orx.h"
#include "core/values/array.h"

// One walk over every kind of script data: the variables of modules, frames and objects, records, arrays. It
// does to each value what its type asks for.

// The record and array types, and the classes, that the data's type words name by number.
class DataTypes {
public:
    // These throw BadModuleFormat for a number that names none.
    const ModuleRecord& Record(ORX_DATATYPE type) const;
    const ModuleArray& Array(ORX_DATATYPE type) const;
    uint16_t ClassHandle(ORX_DATATYPE type) const;  // the instance's

    ORX_MODULE module = ORX_NO_MODULE;  // whose types they are; ORX_NO_MODULE: the Globals'
    const std::vector<ModuleType>* types = nullptr;
    // The instance's class handles by the module's. Null when the data has the instance's itself.
    const std::vector<uint16_t>* classHandles = nullptr;

private:
    template <typename Description>
    const Description& Find(ORX_DATATYPE type) const;
};

// Whether values of the two types have the same parts at the same places.
bool isSameType(const DataTypes& types, ORX_DATATYPE type, const DataTypes& otherTypes,
                ORX_DATATYPE otherType);

// The flags of a variable have the same bits.
enum class DataOperation : uint16_t {
    Initialise = 0x01,  // of zeros: makes arrays, locks, and objects that begin with their variable
    Release = 0x02,     // leaves zeros
    Duplicate = 0x10,   // gives a copy made byte by byte its own Strings and references
};

// These go through all values and give the first error, also one that a class stored in the context.

// Strings, arrays and dialog records have their places in `descriptors`, everything else in `values`.
ORX_ERROR applyDataOpToBlock(orxContext& context, const DataTypes& types, const VariableLayout& layout,
                             void* values, void* descriptors, DataOperation operation);
ORX_ERROR applyDataOpToRecord(orxContext& context, const DataTypes& types, const ModuleRecord& type,
                              void* record, DataOperation operation);
// Replaces a record by a copy of another. Both own their values afterwards.
ORX_ERROR copyRecord(orxContext& context, const DataTypes& types, const ModuleRecord& type, void* to,
                     const void* from);
// To the elements from `first` on. The types are those that the array's block names.
ORX_ERROR applyDataOpToArray(orxContext& context, const DataTypes& types, ORX_DESCR& array,
                             DataOperation operation, uint16_t first = 0);

// Put and Get of records.
class RecordStream {
public:
    virtual ~RecordStream() = default;
    virtual void TransferBytes(void* value, uint16_t size) = 0;
    virtual void TransferString(ORX_DESCR& string) = 0;
    virtual void TransferVariant(ORX_VARIANT& variant) = 0;
};

// Hands the values to the stream in the order of the members, without objects.
void transferRecord(const DataTypes& types, const ModuleRecord& type, void* record, RecordStream& stream);
