/*
 * Turns a buffer of packed arguments into an array of pointers for the engine. The constructor
 * walks through the buffer by the size of each type. The first pointer is the place of the result,
 * which StoreResult copies out after the call. The pointers lead into the buffer and into this
 * object, so both have to live until then.
 */
#include "runner/argument_pack.h"

#include <cstring>
#include <utility>

static constexpr ORX_DATATYPE codeOf(ORX_DATATYPE type) {
    constexpr ORX_DATATYPE flags =
        ORX_DATATYPE_BYVAL | ORX_DATATYPE_RHS | ORX_DATATYPE_RETVAL | ORX_DATATYPE_OPTIONAL;
    return type & 0xffff & ~flags;
}

// 0: can't be packed.
static constexpr std::size_t sizeOf(ORX_DATATYPE type) {
    switch (codeOf(type)) {
        case ORX_DATATYPE_INTEGER: return 2;
        case ORX_DATATYPE_LONG:
        case ORX_DATATYPE_SINGLE: return 4;
        case ORX_DATATYPE_DOUBLE:
        case ORX_DATATYPE_CURRENCY:
        case ORX_DATATYPE_DATE: return 8;
        case ORX_DATATYPE_VARIANT: return sizeof(ORX_VARIANT);
        case ORX_DATATYPE_STRING:
        case ORX_DATATYPE_STRUCTURE:
        case ORX_DATATYPE_CLASS: return sizeof(orxRef<void>);
        default: return 0;
    }
}

template <typename T>
static T* addressAt(const void* place) {
    orxRef<T> address;
    // The address may follow an integer of 2 bytes and lie unaligned, so it is copied out.
    std::memcpy(&address, place, sizeof address);
    return address;
}

ArgumentPack::ArgumentPack(orxThread* caller, std::vector<ORX_DATATYPE> signature, void* packed)
    : thread(caller), types(std::move(signature)) {
    // The pointers lead to elements of both vectors and would become invalid if a vector had to
    // grow.
    texts.reserve(types.size());
    objects.reserve(types.size());
    pointers.push_back(&resultPlace);
    auto* value = static_cast<std::byte*>(packed);
    // Values follow each other without gaps: an integer, a double and a text start at 0, 2 and 10.
    // A type of size 0 ends the loop, so that IsComplete is false.
    for (std::size_t i = 1; i < types.size() && sizeOf(types[i]); i++) {
        pointers.push_back(PointerTo(types[i], value));
        value += sizeOf(types[i]);
    }
}

ArgumentPack::~ArgumentPack() {
    for (ORX_DESCR& text : texts) OrxFreeDescr(&text);
}

void* ArgumentPack::PointerTo(ORX_DATATYPE type, std::byte* value) {
    switch (codeOf(type)) {
        case ORX_DATATYPE_STRING:
            return &texts.emplace_back(OrxCreateSzDescr(thread, addressAt<char>(value)));
        case ORX_DATATYPE_CLASS: return &objects.emplace_back(addressAt<void>(value));
        case ORX_DATATYPE_STRUCTURE: return addressAt<void>(value);
        default: return value;
    }
}

void ArgumentPack::StoreResult(void* result) {
    const void* value = &resultPlace;
    orxRef<void> address = nullptr;
    ORX_DATATYPE code = codeOf(types[0]);
    if (code == ORX_DATATYPE_STRING) address = resultPlace.text.data;
    if (code == ORX_DATATYPE_CLASS) address = resultPlace.object;
    if (code == ORX_DATATYPE_STRING || code == ORX_DATATYPE_CLASS) value = &address;
    // A result type of size 0 copies nothing.
    if (result) std::memcpy(result, value, sizeOf(code));
}
