#pragma once

#include <vector>

#include "core/memory/heap_object.h"
#include "core/orx.h"

// What a host holds as a handle: an instance or a thread, with values that the engine (below index 0) and the
// host keep in it. It is always the first base, so that the exported functions find it under any handle.
class HandleObject : public HeapObject {
public:
    HandleObject(int16_t hostLongs, int16_t reservedLongs);
    virtual ~HandleObject() = default;

    ORX_ERROR GetLong(int index, ORX_LONG& value) const;
    ORX_ERROR SetLong(int index, ORX_LONG value);
    int16_t GetLongCount() const { return static_cast<int16_t>(longs.size() - reserved); }
    ORX_ERROR SetLongCount(int16_t count);  // the remaining ones keep their values

private:
    int reserved;
    std::vector<ORX_LONG> longs;  // the reserved ones first
};
