/*
 * Decides what a cell may be used for. An address is first resolved to a place in the frame or to
 * a typed place in a variable; the first is judged by its free range and by what the state keeps
 * about it, the second by its type. Writing to the frame makes the state forget the range, so
 * KeepObject and Clear enter their new knowledge only after UseBytes. ClassAt and LeaveValue read
 * that knowledge back for later instructions.
 */
#include <algorithm>

#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/symbols/lookup.h"
#include "interp/code/prepared_code.h"
#include "interp/verifier/code_verifier.h"

// The allowed uses of cells on the stack, and of the places at their addresses.

static constexpr ORX_DATATYPE arrayFlags = ORX_DATATYPE_ARRAY | ORX_DATATYPE_DYNAMIC;

// ---- The stack

KnownCell CodeVerifier::Pop() {
    Cell cell;
    Require(state.Pop(cell), "takes more from the stack than there is");
    return cell;
}

const KnownCell& CodeVerifier::Top() const {
    // Without this check state.Top would be asked for a cell of an empty stack.
    Require(state.Depth() > 0, "finds nothing on the stack");
    return state.Top();
}

void CodeVerifier::PopCells(int count) {
    for (; count > 0; count--) Pop();
}

// The parts of a Variant are numbered by offset with the highest on top. From a Variant of four
// cells the pops must give 3, 2, 1, 0, all of one kind, so a piece of one is refused.
void CodeVerifier::PopVariant(bool orReference) {
    Cell top = Pop();
    Require(top.kind == Cell::Variant || (orReference && top.kind == Cell::VariantReference),
            "needs a Variant");
    for (int part = variantSize / cellSize - 1; part >= 0; part--) {
        Require(top.offset == part, "needs a Variant");
        // Stops before another pop, which would take a cell that belongs to something else.
        if (part == 0) return;
        Cell below = Pop();
        Require(below.kind == top.kind, "needs a Variant");
        top = below;
    }
}

void CodeVerifier::PushNumber(int cells) {
    // A default cell tells nothing about the value, only that a cell is there.
    for (; cells > 0; cells--) Push({});
}

// ---- Places

bool CodeVerifier::IsVariable(const Cell& address, TypeCode type) const {
    // An offset that remains after the search for the member means that the address points into
    // the middle of a value.
    Cell found = data.Member(data.Resolve(address));
    return found.kind == Cell::Place && found.offset == 0 && !(found.type & arrayFlags) &&
           typeCodeOf(found.type) == type;
}

// A literal passes for reading only, either directly or as the content kept for a frame cell;
// writing needs a real String variable.
void CodeVerifier::UseString(const Cell& address, Access access) {
    if (access == Access::Read) {
        if (address.kind == Cell::Literal) return;
        if (address.kind == Cell::FrameAddress && state.KeptAt(address.offset).kind == Cell::Literal) return;
    }
    Require(IsVariable(address, TypeCode::String), "needs a String");
    // What was kept here, such as a literal, no longer holds after the write.
    if (access == Access::Write && address.kind == Cell::FrameAddress)
        state.Forget(address.offset, descriptorSize);
}

void CodeVerifier::UseVariant(const Cell& address) const {
    Require(IsVariable(address, TypeCode::Variant), "needs a Variant variable");
}

// When a variable is changed while a Variant that was read from it is on the stack, that Variant needs a
// String of its own.
void CodeVerifier::NoteChange(const Cell& address, int32_t bytes) const {
    // The flag is for the whole code: one such change sets it, and later ones never take it back.
    code.ownsVariants |= address.kind == Cell::FrameAddress && state.HasVariantsOf(address.offset, bytes);
}

void CodeVerifier::ChangeVariant(const Cell& address) const {
    UseVariant(address);
    NoteChange(address, variantSize);
}

// In the frame the range must be free, and writing must also spare the loops. In a variable the
// bytes must be plain data of its type, whether they are read or written.
void CodeVerifier::UseBytes(const Cell& address, uint32_t bytes, Access access) {
    Cell found = data.Resolve(address);
    if (found.kind == Cell::FrameAddress) {
        Require(data.IsFree(found.offset, bytes), "leaves its place in the frame");
        if (access == Access::Read) return;
        // Two ranges overlap if each begins before the other ends. With cells of 4 bytes and a
        // slot at -8, writing 2 bytes at -6 is refused, while 4 bytes at -12 end just before it.
        bool isInLoop = std::ranges::any_of(loops, [&](const Loop& loop) {
            return loop.counterSlot < found.offset + int32_t(bytes) &&
                   found.offset < loop.counterSlot + cellSize;
        });
        Require(!isInLoop, "changes the address of a loop's variable");
        state.Forget(found.offset, int32_t(bytes));
        return;
    }
    Require(found.kind == Cell::Place, "needs an address");
    // The sign is tested first, as the cast would turn a negative offset into a huge one.
    Require(found.offset >= 0 && data.IsPlain(found.type, uint32_t(found.offset), bytes),
            "has no number in its place");
}

void CodeVerifier::UseArray(const Cell& address) const {
    Cell found = data.Resolve(address);
    Require(found.kind == Cell::Place && found.offset == 0 && found.type & ORX_DATATYPE_ARRAY,
            "needs an array");
}

void CodeVerifier::UseArrayOf(const Cell& address, ORX_DATATYPE elementType, const Module& typesOf) const {
    UseArray(address);
    // The type code None accepts every element type, but the place must still be an array.
    bool isAny = typeCodeOf(elementType) == TypeCode::None;
    Require(isAny || data.IsSameType(data.Resolve(address).type, elementType, typesOf),
            "needs an array of another type");
}

void CodeVerifier::UseRecord(const Cell& address, uint16_t type, const Module& typesOf) {
    ORX_DATATYPE wanted = makeType(TypeCode::Record, type);
    Cell found = data.Resolve(address);
    // Several records can begin at one address, when the first member of a record is a record
    // itself. The search goes from the outer to the inner ones and takes the first that begins
    // exactly here and has the wanted type.
    for (; DataMap::IsRecord(found); found = data.MemberOf(found))
        if (found.offset == 0 && data.IsSameType(found.type, wanted, typesOf))
            return NoteChange(address, int32_t(data.SizeOf(found.type)));
    Refuse("needs a record of its type");
}

// ---- Objects

bool CodeVerifier::IsA(uint16_t derived, uint16_t base) const {
    // Base 0 accepts every class, while a derived class of 0 fits only base 0.
    return derived == base || base == 0 || (derived && isDerivedFrom(code.instance, derived, base));
}

void CodeVerifier::UseObject(const Cell& object, uint16_t classHandle) const {
    // An object without a class can only be compared.
    bool hasClass = object.kind == Cell::Object && classHandle && IsA(uint16_t(object.type), classHandle);
    Require(object.IsNothing() || hasClass, "needs an object of its class");
}

// Returns the class of the variable at an address, or -1.
int CodeVerifier::ClassAt(const Cell& address) const {
    Cell found = data.Member(data.Resolve(address));
    if (found.kind == Cell::Place && found.offset == 0 && !(found.type & arrayFlags) &&
        isObjectType(found.type) && data.ClassOf(found.type))
        return data.ClassOf(found.type);
    if (found.kind != Cell::FrameAddress) return -1;
    // A temporary object takes two cells, as KeepObject lays them out: the object and behind it
    // the mark with a class. An object's own class goes before that of the mark, which serves only
    // for Nothing.
    Cell object = state.KeptAt(found.offset), mark = state.KeptAt(found.offset + cellSize);
    if (mark.kind != Cell::ClassMark) return -1;
    if (object.kind == Cell::Object) return int(object.type);
    return object.IsNothing() ? int(mark.type) : -1;
}

// Whether a temporary has the literal Nothing, which has no class.
bool CodeVerifier::IsNothingAt(const Cell& address) const {
    return address.kind == Cell::FrameAddress && state.KeptAt(address.offset).IsNothing() &&
           state.KeptAt(address.offset + cellSize).kind == Cell::ClassMark;
}

// Reading accepts Nothing in a temporary and derived classes. Writing needs exactly this class,
// since an object of a base class in a variable of a derived one would break what later reads rely
// on. It also refuses temporaries and by-value places.
void CodeVerifier::UseObjectVariable(const Cell& address, uint16_t classHandle, Access access) const {
    int found = ClassAt(address);
    if (access == Access::Read)
        return Require(IsNothingAt(address) || (found >= 0 && IsA(uint16_t(found), classHandle)),
                       "needs an object");
    Cell variable = data.Resolve(address);
    bool isOwner = variable.kind == Cell::Place && !(variable.type & ORX_DATATYPE_BYVAL);
    Require(found == classHandle && isOwner, "needs an object variable of its class");
}

void CodeVerifier::KeepObject(const Cell& address, const Cell& object, uint16_t classHandle) {
    UseBytes(address, sizeof(ObjectCell), Access::Write);
    Require(data.Resolve(address).kind == Cell::FrameAddress, "puts an object into a variable");
    // Both cells are kept after UseBytes, which has just made the state forget them. A cell that
    // is neither an object nor Nothing is kept without its knowledge.
    state.Keep(address.offset, cellSize, object.kind == Cell::Object || object.IsNothing() ? object : Cell{});
    state.Keep(address.offset + cellSize, cellSize, {Cell::ClassMark, 0, 0, classHandle});
}

// Four bytes of zeros are valid for object variables and loops.
void CodeVerifier::Clear(const Cell& address) {
    // Counter slots must not reach UseBytes, which refuses each write to them.
    if (ClassAt(address) < 0 && !IsCounterSlot(address)) UseBytes(address, cellSize, Access::Write);
    if (data.Resolve(address).kind == Cell::FrameAddress)
        state.Keep(address.offset, cellSize, {Cell::Constant, 0, 0, 0});
}

// Only the exact offset counts; a cell that merely overlaps a slot isn't one.
bool CodeVerifier::IsCounterSlot(const Cell& address) const {
    return address.kind == Cell::FrameAddress &&
           std::ranges::find(loops, address.offset, &Loop::counterSlot) != loops.end();
}

void CodeVerifier::LeaveObjectOf(const Cell& address) {
    int found = ClassAt(address);
    Require(found >= 0, "needs an object variable");
    PushObject(uint16_t(found));
}

void CodeVerifier::LeaveValue(const Cell& address, uint32_t bytes) {
    Cell found = data.Resolve(address);
    if (bytes == cellSize) {
        if (found.kind == Cell::FrameAddress) {
            UseBytes(found, bytes, Access::Read);
            Cell kept = state.KeptAt(found.offset);
            // These two kinds describe the place and not a value, so they don't follow it onto the
            // stack.
            bool isCell = kept.kind != Cell::Literal && kept.kind != Cell::ClassMark;
            return Push(isCell ? kept : Cell{});
        }
        if (int object = ClassAt(found); object >= 0) return PushObject(uint16_t(object));
    }
    // The sum is made in 64 bits, so a large size can't wrap around and seem to fit.
    if (found.kind == Cell::FrameAddress)
        UseBytes(found, bytes, Access::Read);
    else
        Require(found.kind == Cell::Place && found.offset >= 0 &&
                    found.offset + uint64_t{bytes} <= data.SizeOf(found.type),
                "reads what is no value");
    PushNumber(cellsOf(int(bytes)));
}
