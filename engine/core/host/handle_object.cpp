/*
 * Keeps the engine's and the host's values of a handle in one vector, and shifts each index by the
 * number of reserved ones. With 2 reserved and 3 of the host, the indexes -2 to 2 are valid, and
 * -2 is element 0.
 */
#include "core/host/handle_object.h"

#include "core/errors/error.h"

// A negative count from the host is taken as none.
HandleObject::HandleObject(int16_t hostLongs, int16_t reservedLongs)
    : reserved(reservedLongs), longs(reservedLongs + (hostLongs > 0 ? hostLongs : 0)) {}

ORX_ERROR HandleObject::GetLong(int index, ORX_LONG& value) const {
    if (index < -reserved || index >= GetLongCount()) return Message::BadLongIndex;
    value = longs[reserved + index];
    return 0;
}

ORX_ERROR HandleObject::SetLong(int index, ORX_LONG value) {
    if (index < -reserved || index >= GetLongCount()) return Message::BadLongIndex;
    longs[reserved + index] = value;
    return 0;
}

ORX_ERROR HandleObject::SetLongCount(int16_t count) {
    if (count < 0) return Message::BadLongIndex;
    // Values that are added start at 0, and the reserved ones stay.
    longs.resize(reserved + count);
    return 0;
}

static HandleObject& handle(void* object) {
    // A cast from void* adjusts nothing, so the pointer must be the address of the HandleObject
    // part.
    return *static_cast<HandleObject*>(object);
}

ORX_ERROR OrxSetObjLong(void* object, int16_t index, ORX_LONG value) {
    return handle(object).SetLong(index, value);
}

ORX_ERROR OrxGetObjLong(void* object, int16_t index, ORX_LONG* value) {
    return handle(object).GetLong(index, *value);
}

ORX_ERROR OrxSetObjLongCount(void* object, int16_t count) {
    // Growing the vector can throw, which must not reach the host.
    return resultOf([&] { return handle(object).SetLongCount(count); });
}

int16_t OrxGetObjLongCount(void* object) {
    return handle(object).GetLongCount();
}
