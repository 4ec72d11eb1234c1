#pragma once

#include <cstddef>
#include <vector>

#include "orx.h"

// Turns arguments that lie packed one behind the other into what the engine takes. Each has the size of its
// type; of texts, records and objects there is the address, as an orxRef. By-reference parameters change the
// values where they lie, but not texts. For other programs that embed the host and call procedures with
// arguments: the suite's own run whole macros.
class ArgumentPack {
public:
    // types: that of the result, then those of the parameters.
    ArgumentPack(orxThread* thread, std::vector<ORX_DATATYPE> types, void* packed);
    ~ArgumentPack();
    ArgumentPack(const ArgumentPack&) = delete;
    ArgumentPack& operator=(const ArgumentPack&) = delete;

    bool IsComplete() const { return pointers.size() == types.size(); }  // else a type can't be packed
    void** Pointers() { return pointers.data(); }
    // Of a text or an object the caller gets the address, and owns it. A text ends with a NUL.
    void StoreResult(void* result);

private:
    void* PointerTo(ORX_DATATYPE type, std::byte* value);

    orxThread* thread;
    std::vector<ORX_DATATYPE> types;
    std::vector<void*> pointers;
    std::vector<ORX_DESCR> texts;
    std::vector<void*> objects;
    union {
        ORX_VARIANT variant;  // the largest type
        ORX_DESCR text;
        void* object;
    } resultPlace{};
};
