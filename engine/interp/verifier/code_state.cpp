#include "interp/verifier/code_state.h"

#include <algorithm>

#include "core/memory/layout.h"

bool orxCodeState::Pop(orxKnownCell& cell) {
    if (stack.empty()) return false;
    cell = stack.back();
    stack.pop_back();
    return true;
}

bool orxCodeState::HasObjects() const {
    return std::ranges::find(stack, orxKnownCell::Object, &orxKnownCell::kind) != stack.end();
}

void orxCodeState::Keep(int32_t offset, int32_t bytes, orxKnownCell cell) {
    Forget(offset, bytes);
    if (cell.kind != orxKnownCell::Number) temporaries.push_back({offset, bytes, cell});
}

void orxCodeState::Forget(int32_t offset, int32_t bytes) {
    std::erase_if(temporaries, [&](const Temporary& temporary) {
        return temporary.offset < offset + bytes && offset < temporary.offset + temporary.bytes;
    });
}

orxKnownCell orxCodeState::KeptAt(int32_t offset) const {
    auto found = std::ranges::find(temporaries, offset, &Temporary::offset);
    return found == temporaries.end() ? orxKnownCell{} : found->cell;
}

void orxCodeState::PushVariant(orxKnownCell::Kind kind, int32_t sourceOffset) {
    for (int part = 0; part < orxVariantSize / orxCellSize; part++)
        stack.push_back({kind, 0, part, 0, sourceOffset});
}

bool orxCodeState::HasVariantsOf(int32_t offset, int32_t bytes) const {
    return std::ranges::any_of(stack, [&](const orxKnownCell& cell) {
        return cell.source != orxKnownCell::noSource && cell.source < offset + bytes &&
               offset < cell.source + orxVariantSize;
    });
}

void orxCodeState::OwnVariants() {
    for (orxKnownCell& cell : stack) cell.source = orxKnownCell::noSource;
}

bool orxCodeState::Merge(const orxCodeState& other, bool& changed) {
    if (stack.size() != other.stack.size()) return false;
    for (size_t i = 0; i < stack.size(); i++) {
        if (stack[i] == other.stack[i] || stack[i].kind == orxKnownCell::Number) continue;
        stack[i] = {};
        changed = true;
    }
    changed |= std::erase_if(temporaries, [&](const Temporary& temporary) {
                   return other.KeptAt(temporary.offset) != temporary.cell;
               }) > 0;
    return true;
}
