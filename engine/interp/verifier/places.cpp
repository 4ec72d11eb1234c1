#include <algorithm>

#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/symbols/lookup.h"
#include "interp/code/prepared_code.h"
#include "interp/verifier/code_verifier.h"

// What may be done with the cells of the stack, and at the places that they lead to.

static constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

// ---- The stack

orxKnownCell orxCodeVerifier::Pop() {
    Cell cell;
    Require(state.Pop(cell), "takes more from the stack than there is");
    return cell;
}

const orxKnownCell& orxCodeVerifier::Top() const {
    Require(state.Depth() > 0, "finds nothing on the stack");
    return state.Top();
}

void orxCodeVerifier::PopCells(int count) {
    for (; count > 0; count--) Pop();
}

void orxCodeVerifier::PopVariant(bool orReference) {
    Cell top = Pop();
    Require(top.kind == Cell::Variant || (orReference && top.kind == Cell::VariantReference),
            "needs a Variant");
    for (int part = orxVariantSize / orxCellSize - 1; part >= 0; part--) {
        Require(top.offset == part, "needs a Variant");
        if (part == 0) return;
        Cell below = Pop();
        Require(below.kind == top.kind, "needs a Variant");
        top = below;
    }
}

void orxCodeVerifier::PushNumber(int cells) {
    for (; cells > 0; cells--) Push({});
}

// ---- Places

bool orxCodeVerifier::IsVariable(const Cell& address, orxTypeCode type) const {
    Cell found = data.Member(data.Resolve(address));
    return found.kind == Cell::Place && found.offset == 0 && !(found.type & arrayFlags) &&
           orxTypeCodeOf(found.type) == type;
}

void orxCodeVerifier::UseString(const Cell& address, Access access) {
    if (access == Access::Read) {
        if (address.kind == Cell::Literal) return;
        if (address.kind == Cell::FrameAddress && state.KeptAt(address.offset).kind == Cell::Literal) return;
    }
    Require(IsVariable(address, orxTypeCode::String), "needs a String");
    if (access == Access::Write && address.kind == Cell::FrameAddress)
        state.Forget(address.offset, orxDescriptorSize);
}

void orxCodeVerifier::UseVariant(const Cell& address) const {
    Require(IsVariable(address, orxTypeCode::Variant), "needs a Variant variable");
}

// No compiler changes a variable while a Variant that was read from it is on the stack.
void orxCodeVerifier::NoteChange(const Cell& address, int32_t bytes) {
    needsOwnVariants |= address.kind == Cell::FrameAddress && state.HasVariantsOf(address.offset, bytes);
}

void orxCodeVerifier::ChangeVariant(const Cell& address) {
    UseVariant(address);
    NoteChange(address, orxVariantSize);
}

void orxCodeVerifier::UseBytes(const Cell& address, uint32_t bytes, Access access) {
    Cell found = data.Resolve(address);
    if (found.kind == Cell::FrameAddress) {
        Require(data.IsFree(found.offset, bytes), "leaves its place in the frame");
        if (access == Access::Read) return;
        bool isInLoop = std::ranges::any_of(loops, [&](const Loop& loop) {
            return loop.counterSlot < found.offset + int32_t(bytes) &&
                   found.offset < loop.counterSlot + orxCellSize;
        });
        Require(!isInLoop, "changes the address of a loop's variable");
        state.Forget(found.offset, int32_t(bytes));
        return;
    }
    Require(found.kind == Cell::Place, "needs an address");
    Require(found.offset >= 0 && data.IsPlain(found.type, uint32_t(found.offset), bytes),
            "has no number in its place");
}

void orxCodeVerifier::UseArray(const Cell& address) const {
    Cell found = data.Resolve(address);
    Require(found.kind == Cell::Place && found.offset == 0 && found.type & ORX_DATATYPE_ARRAY,
            "needs an array");
}

void orxCodeVerifier::UseArrayOf(const Cell& address, ORX_DATATYPE elementType,
                                 const orxModule& typesOf) const {
    UseArray(address);
    bool isAny = orxTypeCodeOf(elementType) == orxTypeCode::None;
    Require(isAny || data.IsSameType(data.Resolve(address).type, elementType, typesOf),
            "needs an array of another type");
}

void orxCodeVerifier::UseRecord(const Cell& address, uint16_t type, const orxModule& typesOf) {
    ORX_DATATYPE wanted = orxMakeType(orxTypeCode::Record, type);
    Cell found = data.Resolve(address);
    for (; orxDataMap::IsRecord(found); found = data.MemberOf(found))
        if (found.offset == 0 && data.IsSameType(found.type, wanted, typesOf))
            return NoteChange(address, int32_t(data.SizeOf(found.type)));
    Refuse("needs a record of its type");
}

// ---- Objects

bool orxCodeVerifier::IsA(uint16_t derived, uint16_t base) const {
    return derived == base || base == 0 || (derived && IsDerivedFrom(code.instance, derived, base));
}

void orxCodeVerifier::UseObject(const Cell& object, uint16_t classHandle) const {
    // What has no class is there to be compared, for it could become an object of any.
    bool hasClass = object.kind == Cell::Object && classHandle && IsA(uint16_t(object.type), classHandle);
    Require(object.IsNothing() || hasClass, "needs an object of its class");
}

// Gives the class of the variable at an address; -1 when none is there.
int orxCodeVerifier::ClassAt(const Cell& address) const {
    Cell found = data.Member(data.Resolve(address));
    if (found.kind == Cell::Place && found.offset == 0 && !(found.type & arrayFlags) &&
        orxIsObjectType(found.type) && data.ClassOf(found.type))
        return data.ClassOf(found.type);
    if (found.kind != Cell::FrameAddress) return -1;
    Cell object = state.KeptAt(found.offset), mark = state.KeptAt(found.offset + orxCellSize);
    if (mark.kind != Cell::ClassMark) return -1;
    if (object.kind == Cell::Object) return int(object.type);
    return object.IsNothing() ? int(mark.type) : -1;
}

// The literal in a place of its own, which has no class.
bool orxCodeVerifier::IsNothingAt(const Cell& address) const {
    return address.kind == Cell::FrameAddress && state.KeptAt(address.offset).IsNothing() &&
           state.KeptAt(address.offset + orxCellSize).kind == Cell::ClassMark;
}

void orxCodeVerifier::UseObjectVariable(const Cell& address, uint16_t classHandle, Access access) const {
    int found = ClassAt(address);
    if (access == Access::Read)
        return Require(IsNothingAt(address) || (found >= 0 && IsA(uint16_t(found), classHandle)),
                       "needs an object");
    Cell variable = data.Resolve(address);
    bool isOwner = variable.kind == Cell::Place && !(variable.type & ORX_DATATYPE_BYVAL);
    Require(found == classHandle && isOwner, "needs an object variable of its class");
}

void orxCodeVerifier::KeepObject(const Cell& address, const Cell& object, uint16_t classHandle) {
    UseBytes(address, sizeof(orxObjectCell), Access::Write);
    Require(data.Resolve(address).kind == Cell::FrameAddress, "puts an object into a variable");
    state.Keep(address.offset, orxCellSize,
               object.kind == Cell::Object || object.IsNothing() ? object : Cell{});
    state.Keep(address.offset + orxCellSize, orxCellSize, {Cell::ClassMark, 0, 0, classHandle});
}

// Four bytes of zeros harm no object variable and no loop.
void orxCodeVerifier::Clear(const Cell& address) {
    if (ClassAt(address) < 0 && !IsCounterSlot(address)) UseBytes(address, orxCellSize, Access::Write);
    if (data.Resolve(address).kind == Cell::FrameAddress)
        state.Keep(address.offset, orxCellSize, {Cell::Constant, 0, 0, 0});
}

bool orxCodeVerifier::IsCounterSlot(const Cell& address) const {
    return address.kind == Cell::FrameAddress &&
           std::ranges::find(loops, address.offset, &Loop::counterSlot) != loops.end();
}

void orxCodeVerifier::LeaveObjectOf(const Cell& address) {
    int found = ClassAt(address);
    Require(found >= 0, "needs an object variable");
    PushObject(uint16_t(found));
}

void orxCodeVerifier::LeaveValue(const Cell& address, uint32_t bytes) {
    Cell found = data.Resolve(address);
    if (bytes == orxCellSize) {
        if (found.kind == Cell::FrameAddress) {
            UseBytes(found, bytes, Access::Read);
            Cell kept = state.KeptAt(found.offset);
            bool isCell = kept.kind != Cell::Literal && kept.kind != Cell::ClassMark;
            return Push(isCell ? kept : Cell{});
        }
        if (int object = ClassAt(found); object >= 0) return PushObject(uint16_t(object));
    }
    if (found.kind == Cell::FrameAddress)
        UseBytes(found, bytes, Access::Read);
    else
        Require(found.kind == Cell::Place && found.offset >= 0 &&
                    found.offset + uint64_t{bytes} <= data.SizeOf(found.type),
                "reads what is no value");
    PushNumber(orxCellsOf(int(bytes)));
}
