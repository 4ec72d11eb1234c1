#pragma once

#include <cstddef>
#include <vector>

#include "orx.h"

// Makes the argument array of OrxCallProcObject from arguments in one buffer, where each has the size of its
// type. Texts, records and objects are addresses there (orxRef). Parameters by reference change the values in
// the buffer, except texts. Used by other programs that embed the host, as the suite runs whole macros.
class ArgumentPack {
public:
    // types: of the result and of the parameters.
    ArgumentPack(orxThread* thread, std::vector<ORX_DATATYPE> types, void* packed);
    ~ArgumentPack();
    ArgumentPack(const ArgumentPack&) = delete;
    ArgumentPack& operator=(const ArgumentPack&) = delete;

    bool IsComplete() const { return pointers.size() == types.size(); }  // else a type can't be packed
    void** Pointers() { return pointers.data(); }
    // For a text, which ends with a NUL, or an object, this is the address, which the caller owns.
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
