#include "fuzz/code_changes.h"

// libFuzzer makes a new input of an old one with this: it changes bytes itself, or lets us change an
// instruction.
extern "C" size_t LLVMFuzzerMutate(uint8_t* input, size_t size, size_t longest);
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* input, size_t size, size_t longest, unsigned seed);

size_t LLVMFuzzerCustomMutator(uint8_t* input, size_t size, size_t longest, unsigned seed) {
    if (seed % 2) return LLVMFuzzerMutate(input, size, longest);
    changeCode(input, size, seed / 2);
    return size;
}
