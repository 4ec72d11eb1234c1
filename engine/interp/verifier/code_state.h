#pragma once

#include <vector>

#include "interp/verifier/known_cell.h"

// The state at one point of a statement: the types of the cells on the working stack, and of temporaries in
// the frame that aren't numbers.
class CodeState {
public:
    void Clear() {
        stack.clear();
        temporaries.clear();
    }
    void Push(KnownCell cell) { stack.push_back(cell); }
    bool Pop(KnownCell& cell);  // false when the stack is empty
    size_t Depth() const { return stack.size(); }
    bool HasObjects() const;
    const KnownCell& Top() const { return stack.back(); }

    // Sets a temporary of the frame, and removes those that it overlaps.
    void Keep(int32_t offset, int32_t bytes, KnownCell cell);
    void Forget(int32_t offset, int32_t bytes);
    KnownCell KeptAt(int32_t offset) const;

    // A Variant that was read from a variable of the frame shares its String with it.
    void PushVariant(KnownCell::Kind kind, int32_t sourceOffset = KnownCell::noSource);
    bool HasVariantsOf(int32_t offset, int32_t bytes) const;  // of variables that stand there
    void OwnVariants();                                       // from now on each has a String of its own

    // Merges the states of two paths to the same code: keeps what is the same in both. False: the stacks have
    // different depths. `changed`: something was removed.
    bool Merge(const CodeState& other, bool& changed);

private:
    struct Temporary {
        int32_t offset, bytes;
        KnownCell cell;
    };

    std::vector<KnownCell> stack;
    std::vector<Temporary> temporaries;
};
