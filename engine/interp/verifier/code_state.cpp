/*
 * Keeps what is known about the stack and the frame's temporaries at one point of the code. Keep,
 * Forget and KeptAt work on byte ranges of the frame, and Merge reduces two paths to what both
 * agree on.
 */
#include "interp/verifier/code_state.h"

#include <algorithm>

#include "core/memory/layout.h"

bool CodeState::Pop(KnownCell& cell) {
    if (stack.empty()) return false;
    cell = stack.back();
    stack.pop_back();
    return true;
}

bool CodeState::HasObjects() const {
    return std::ranges::find(stack, KnownCell::Object, &KnownCell::kind) != stack.end();
}

void CodeState::Keep(int32_t offset, int32_t bytes, KnownCell cell) {
    Forget(offset, bytes);
    // Numbers aren't stored; KeptAt gives an empty cell for them, as for unknown places.
    if (cell.kind != KnownCell::Number) temporaries.push_back({offset, bytes, cell});
}

void CodeState::Forget(int32_t offset, int32_t bytes) {
    std::erase_if(temporaries, [&](const Temporary& temporary) {
        // A temporary of 4 bytes at 8 overlaps 2 bytes at 10, but not 4 bytes at 12.
        return temporary.offset < offset + bytes && offset < temporary.offset + temporary.bytes;
    });
}

KnownCell CodeState::KeptAt(int32_t offset) const {
    // Finds only a temporary that begins exactly here.
    auto found = std::ranges::find(temporaries, offset, &Temporary::offset);
    return found == temporaries.end() ? KnownCell{} : found->cell;
}

void CodeState::PushVariant(KnownCell::Kind kind, int32_t sourceOffset) {
    for (int part = 0; part < variantSize / cellSize; part++)
        stack.push_back({kind, 0, part, 0, sourceOffset});
}

bool CodeState::HasVariantsOf(int32_t offset, int32_t bytes) const {
    return std::ranges::any_of(stack, [&](const KnownCell& cell) {
        return cell.source != KnownCell::noSource && cell.source < offset + bytes &&
               offset < cell.source + variantSize;
    });
}

void CodeState::OwnVariants() {
    for (KnownCell& cell : stack) cell.source = KnownCell::noSource;
}

bool CodeState::Merge(const CodeState& other, bool& changed) {
    if (stack.size() != other.stack.size()) return false;
    for (size_t i = 0; i < stack.size(); i++) {
        // A cell that is already a Number stays, whatever the other path has.
        if (stack[i] == other.stack[i] || stack[i].kind == KnownCell::Number) continue;
        stack[i] = {};
        changed = true;
    }
    // `changed` is only ever set, so the caller has to clear it first.
    changed |= std::erase_if(temporaries, [&](const Temporary& temporary) {
                   return other.KeptAt(temporary.offset) != temporary.cell;
               }) > 0;
    return true;
}
