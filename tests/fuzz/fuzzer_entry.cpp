#include "fuzz/targets.h"

// What libFuzzer calls; the build says which target it is for.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size);

int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    ORX_FUZZ_TARGET(bytes, size);
    return 0;
}
