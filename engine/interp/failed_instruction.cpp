/*
 * Reconstructs what a failed instruction was working on, so that its error can be explained with
 * values, variable names, indices and bounds. The constructor locates the instruction in its block
 * and reads the opcodes behind it; ReadValues then fetches the operands and must run while the
 * frame is still intact. Routines have their operands on the working stack, where the effects of
 * the opcode tell what was taken. For other operations a table built at compile time tells which
 * fields of the instruction lead to the operands. NameOf traces a place in the frame back to the
 * variable that was loaded into it.
 */
#include "interp/failed_instruction.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>

#include "core/codes/opcode_effects.h"
#include "core/instance/instance.h"
#include "core/memory/layout.h"
#include "core/threads/thread.h"
#include "core/values/array.h"
#include "core/values/international.h"
#include "core/values/string.h"
#include "core/values/value_description.h"
#include "core/values/variant.h"
#include "interp/code/operation.h"
#include "interp/debug/variable_list.h"
#include "interp/interpreter.h"

// The places of an operation's operands, to explain its errors.
struct OperationShape {
    enum Field : uint8_t { None, A, B, C, Code };  // of the instruction; Code: the operand stands in it
    // Decides how the place is read: as an offset in the frame or in the module's data, as an
    // address itself, or as the frame offset of a cell that holds an address.
    enum Area : uint8_t { NoArea, Frame, Module, Fixed, Pointer };

    ORX_VARTYPE type = ORX_VT_EMPTY;  // of the operands, or of an element's number
    Field left = None, right = None;
    Area area = NoArea;   // of the variable that is loaded, or of the array
    Field place = None;   // there
    // 0 for anything but an element; otherwise 1 or 2.
    uint8_t indices = 0;  // of an array's element
};

using Shape = OperationShape;

namespace {

// Needs no definition, since typeOf only compares types.
struct StringAddress;

template <typename T>
constexpr ORX_VARTYPE typeOf = std::is_same_v<T, int16_t>   ? ORX_VT_INTEGER
                               : std::is_same_v<T, int32_t> ? ORX_VT_LONG
                               : std::is_same_v<T, float>   ? ORX_VT_SINGLE
                               : std::is_same_v<T, double>  ? ORX_VT_DOUBLE
                               : std::is_same_v<T, int64_t> ? ORX_VT_CURRENCY
                                                            : ORX_VT_EMPTY;

constexpr size_t operationCount = size_t(Operation::CONTROL) + 1;

// Each macro below turns an entry of the operation table into shapes. Operations whose macro is
// empty keep the default shape, for which ReadShape finds no operands.
constexpr auto shapes = [] {
    std::array<Shape, operationCount> table{};
    auto set = [&](Operation operation, Shape shape) { table[size_t(operation)] = shape; };
    auto setElement = [&](Operation operation, Shape::Area area, Shape::Field array) {
        set(operation, {ORX_VT_INTEGER, Shape::C, Shape::None, area, array, 1});
        set(Operation(int(operation) + 1), {ORX_VT_LONG, Shape::C, Shape::None, area, array, 1});
    };
// The form with _K has its right operand as a constant in the code instead of in the frame.
#define ORX_BINARY(name, function, type)                      \
    set(Operation::name, {typeOf<type>, Shape::B, Shape::C}); \
    set(Operation::name##_K, {typeOf<type>, Shape::B, Shape::Code});
#define ORX_COMPARE(name, opposite, function, type)
#define ORX_UNARY(name, function, from, to) set(Operation::name, {typeOf<from>, Shape::B});
// A load has no operands to show; its area and place serve NameOf, which follows a loaded value to
// its variable.
#define ORX_LOAD(name, place, type) set(Operation::name, {ORX_VT_EMPTY, {}, {}, Shape::place, Shape::B});
#define ORX_STORE(name, place, type)
// setElement also fills the operation numbered directly after this one, the form with a Long
// index. The two must stay neighbours in the enumeration.
#define ORX_ELEMENT(name, place) setElement(Operation::name, Shape::place, Shape::B);
#define ORX_LOAD_ELEMENT(name, place, type) setElement(Operation::name, Shape::place, Shape::B);
// The array's place is in A here, whereas loads have it in B.
#define ORX_STORE_ELEMENT(name, place, type)             \
    setElement(Operation::name, Shape::place, Shape::A); \
    setElement(Operation::name##_K, Shape::place, Shape::A);
#define ORX_VARIANT(name, operator)                                    \
    set(Operation::name, {ORX_VT_VARIANT, Shape::B, Shape::C});        \
    set(Operation::name##_K, {ORX_VT_VARIANT, Shape::B, Shape::Code}); \
    set(Operation::name##_TO, {ORX_VT_VARIANT, Shape::B, Shape::C});   \
    set(Operation::name##_TO_K, {ORX_VT_VARIANT, Shape::B, Shape::Code});
// The UNLESS forms have their operands one field earlier, in A and B.
#define ORX_VARIANT_COMPARE(name, operator)                              \
    ORX_VARIANT(name, operator)                                          \
    set(Operation::name##_UNLESS, {ORX_VT_VARIANT, Shape::A, Shape::B}); \
    set(Operation::name##_UNLESS_K, {ORX_VT_VARIANT, Shape::A, Shape::Code});
#define ORX_FROM_VARIANT(name, type, variantType) set(Operation::name, {ORX_VT_VARIANT, Shape::B});
#define ORX_TAG(name, type)
#define ORX_FOR(name, type)
#define ORX_OPERATION(name)
#include "interp/code/operation_table.inc"

    set(Operation::CONDITION, {ORX_VT_VARIANT, Shape::B});
    constexpr int formsOfTables = 4;  // the address of an element, and values of three widths
    // The four forms must follow each other in the enumeration, as each is reached by adding to
    // the first.
    for (int form = 0; form < formsOfTables; form++) {
        auto setTable = [&](Operation address, Shape::Area area) {
            set(Operation(int(address) + form), {ORX_VT_INTEGER, Shape::C, Shape::None, area, Shape::B, 2});
        };
        setTable(Operation::FRAME_TABLE_ELEMENT, Shape::Frame);
        setTable(Operation::MODULE_TABLE_ELEMENT, Shape::Module);
        setTable(Operation::POINTER_TABLE_ELEMENT, Shape::Pointer);
    }
    return table;
}();

}  // namespace

// Operations numbered above CONTROL have no entry and share that of JUMP.
static const OperationShape& shapeOf(Operation operation) {
    return size_t(operation) < shapes.size() ? shapes[size_t(operation)] : shapes[size_t(Operation::JUMP)];
}

// Any field other than A and B yields c, so callers have to deal with None and Code themselves.
static int32_t fieldOf(const Instruction& instruction, OperationShape::Field field) {
    if (field == OperationShape::A) return instruction.a;
    return field == OperationShape::B ? instruction.b : instruction.c;
}

FailedInstruction::FailedInstruction(Interpreter& stoppedRun)
    : decimalSeparator(stoppedRun.instance.international->decimalSeparator),
      run(stoppedRun),
      running(*run.activation),
      instruction(run.failed) {
    // Without a block the remaining fields keep their initial values, and ReadValues does nothing.
    if (!Find()) return;
    const PreparedCode& code = *running.code;
    auto opcodeAt = [&](uint16_t offset) { return Opcode(readAt<uint16_t>(code.pcode + offset)); };
    // Both lists run parallel to the instructions of the block. A taker offset of 0 means that
    // there is none.
    uint16_t offset = block->offsets[index], takerOffset = block->takers[index];
    // A routine's instruction carries the opcode in a; for others it is read from the p-code.
    opcode = IsRoutine() ? Opcode(instruction->a) : opcodeAt(offset);
    if (takerOffset) taker = opcodeAt(takerOffset);
    // The number of the builtin follows the two bytes of its opcode: with the opcode at 10 it is
    // read at 12.
    if (opcode == Opcode::BUILTIN) builtin = readAt<uint16_t>(code.pcode + offset + 2);
    if (taker == Opcode::BUILTIN) takingBuiltin = readAt<uint16_t>(code.pcode + takerOffset + 2);
}

void FailedInstruction::ReadValues() {
    if (!block) return;
    if (IsRoutine())
        ReadStack();
    else
        ReadShape(shapeOf(block->operations[index]));
}

bool FailedInstruction::IsRoutine() const {
    Operation operation = block->operations[index];
    return operation == Operation::ROUTINE || operation == Operation::CONTROL;
}

// False: the instruction belongs to a procedure that has ended.
bool FailedInstruction::Find() {
    if (!instruction) return false;
    block = running.code->BlockOf(instruction);
    // The distance from the block's first instruction is the index into its parallel lists.
    if (block) index = size_t(instruction - block->instructions.data());
    return block;
}

const uint8_t* FailedInstruction::AddressIn(const OperationShape& shape, const Instruction& of) const {
    int32_t place = fieldOf(of, shape.place);
    switch (shape.area) {
        case OperationShape::Frame: return running.frame + place;
        case OperationShape::Module: return running.moduleData + place;
        case OperationShape::Fixed: return orxAddressIn<uint8_t>(uint32_t(place));
        case OperationShape::Pointer: {
            // For an element the address is that of the array and c holds the index's place.
            // Otherwise c is an offset from the address.
            auto* start = orxAddressIn<uint8_t>(readAt<uint32_t>(running.frame + place));
            return shape.indices ? start : start + of.c;
        }
        default: return nullptr;
    }
}

void FailedInstruction::ReadShape(const OperationShape& shape) {
    using enum OperationShape::Field;
    const uint8_t* frame = running.frame;
    // The next slot can hold more data of this instruction: a second index, an addend or a wide
    // constant.
    const Instruction& behind = instruction[1];
    if (shape.indices) {
        auto numberAt = [&](int32_t place) {
            return shape.type == ORX_VT_LONG ? readAt<int32_t>(frame + place)
                                             : readAt<int16_t>(frame + place);
        };
        // With two indices the next slot names the frame place of the second. With one, it holds a
        // constant to be added: a variable of 4 and a constant of 1 give index 5.
        std::vector<int64_t> indices{numberAt(instruction->c)};
        if (shape.indices == 2)
            indices.push_back(numberAt(behind.b));
        else
            indices[0] += behind.b;
        return ReadElement(AddressIn(shape, *instruction), indices);
    }
    if (shape.left == None) return;
    AddValue(shape.type, frame + fieldOf(*instruction, shape.left));
    if (shape.right == None) return;
    // Constants of Double and of the types numbered above it don't fit into c and stand in the
    // next slot.
    bool isBehind = shape.type >= ORX_VT_DOUBLE;
    const void* constant = isBehind ? static_cast<const void*>(&behind) : &instruction->c;
    AddValue(shape.type, shape.right == Code ? static_cast<const uint8_t*>(constant)
                                             : frame + fieldOf(*instruction, shape.right));
}

// The operands are still in the cells of the working stack from which they were popped.
void FailedInstruction::ReadStack() {
    using enum Opcode;
    const uint8_t* top = running.frame + instruction->b;
    auto addressAt = [](const uint8_t* cell) { return orxAddressIn<ORX_DESCR>(readAt<uint32_t>(cell)); };
    if (opcode == ARRAY_INDEX || opcode == DYNARRAY_INDEX || opcode == ARRAY_INDEX_SAVE ||
        opcode == DYNARRAY_INDEX_SAVE) {
        // The array's address lies on top, with the indices below it.
        const ORX_DESCR* array = addressAt(top -= cellSize);
        const ORX_ARRAY_BLOCK* elements = array ? arrayBlock(*array) : nullptr;
        std::vector<int64_t> indices;
        // The last index is popped first, so each goes to the front: for (2, 5), 5 is read, then
        // 2, and the list is 2, 5. Without a block the number of dimensions is unknown and the
        // list stays empty.
        for (int i = 0; elements && i < elements->dimensions; i++)
            indices.insert(indices.begin(), readAt<int16_t>(top -= cellSize));
        return ReadElement(array, indices);
    }
    const char* effect = opcodeEffects[uint16_t(opcode)];
    std::string_view taken = effect ? effect : "";
    if (opcode == FOR_ENTER_V) taken = "vvv";
    // The letters before the first = or > stand for what the opcode takes from the stack.
    taken = taken.substr(0, taken.find_first_of("=>"));
    // Walks down from the top, so the last letter comes first. Widths count for every letter, even
    // though only v and s yield operands; a wrong width would shift all that lie deeper.
    for (size_t i = taken.size(); i-- > 0;) {
        int width = cellSize;
        if (taken[i] == 'd') width = 2 * cellSize;
        if (taken[i] == 'v') width = variantSize;
        top -= width;
        if (taken[i] == 'v') AddValue(ORX_VT_VARIANT, top);
        if (taken[i] == 's') AddText(*addressAt(top));
    }
    // They were gathered from the top down; this restores the order in which they were pushed.
    std::ranges::reverse(operands);
}

// The indices are kept even if the array is unknown. An array without a block gets a name but no
// bounds.
void FailedInstruction::ReadElement(const void* array, std::vector<int64_t> indices) {
    element.indices = std::move(indices);
    if (!array) return;
    element.array = NameOf(static_cast<const uint8_t*>(array));
    const ORX_ARRAY_BLOCK* elements = arrayBlock(*static_cast<const ORX_DESCR*>(array));
    if (elements) element.bounds.assign(elements->Bounds(), elements->Bounds() + elements->dimensions);
}

// Objects aren't asked for their default value.
static std::optional<double> numberOf(const ORX_VARIANT& value, orxContext& context) {
    // Null and the types numbered above String have no number here.
    if (value.type == ORX_VT_NULL || value.type > ORX_VT_STRING) return {};
    ORX_VARIANT number{};
    ORX_ERROR error = changeVariantType(context, number, value, ORX_VT_DOUBLE);
    // A value too large for a Double still counts as a number, an infinitely large one, instead of
    // as none.
    if (error == Message::Overflow) return HUGE_VAL;
    return error ? std::optional<double>() : number.asDouble;
}

void FailedInstruction::Add(const ORX_VARIANT& value, const void* place) {
    operands.push_back({ORX_VARTYPE(value.type), describeValue(value, run.instance),
                        numberOf(value, run.thread), NameOf(static_cast<const uint8_t*>(place))});
}

void FailedInstruction::AddValue(ORX_VARTYPE type, const uint8_t* place) {
    if (type == ORX_VT_VARIANT) {
        // A reference is replaced by the value it refers to, but the place stays that of the
        // Variant itself, by which NameOf searches.
        ORX_VARIANT value = readAt<ORX_VARIANT>(place);
        return Add(value.type & ORX_VT_BYREF ? referencedVariant(value) : value, place);
    }
    ORX_VARIANT value{};
    value.type = type;
    // Double and the types above it take 8 bytes, the smaller ones a cell.
    std::copy_n(place, type >= ORX_VT_DOUBLE ? 8 : cellSize, static_cast<uint8_t*>(valueOf(value)));
    Add(value, place);
}

// The copy is needed only while Add describes it. The place passed on is that of the original
// descriptor, since that is the address under which a string variable is listed.
void FailedInstruction::AddText(const ORX_DESCR& text) {
    ScopedVariant copy(run.thread);
    copy.variant.type = ORX_VT_STRING;
    copy.variant.asString = makeString(textOf(text));
    Add(copy.variant, &text);
}

// The name of the variable at this place, or of the one from which the value was loaded.
std::string FailedInstruction::NameOf(const uint8_t* place) const {
    // Searches backwards for the nearest earlier instruction of the same statement whose field a
    // names this place. Going past the start of the statement could find a value that has nothing
    // to do with the operand.
    for (size_t i = index; i-- > 0 && block->operations[i] != Operation::STATEMENT;) {
        const OperationShape& shape = shapeOf(block->operations[i]);
        const Instruction& load = block->instructions[i];
        if (running.frame + load.a != place) continue;
        bool isLoad = shape.area != OperationShape::NoArea && !shape.indices;
        // The place was only a temporary copy, so the search goes on with the address of the
        // variable. Results of other operations keep their place.
        if (isLoad) place = AddressIn(shape, load);
        break;
    }
    int level = run.Depth();
    VariableList known(run.thread);
    known.AddParameters(level);
    known.AddLocals(level);
    if (running.moduleData) known.AddModuleVariables(running.code->module, running.moduleData);
    known.AddDeclaredGlobals(running.code->module);
    // Variables are recognized by address alone. Since parameters and locals are added first, they
    // win over later entries with the same address.
    auto isThere = [&](const ORX_VAR_INFO& variable) { return variable.value == place; };
    auto found = std::ranges::find_if(known.variables, isThere);
    // Names with a leading underscore are withheld here too, as in the enumeration for debuggers.
    return found == known.variables.end() || found->name[0] == '_' ? "" : found->name;
}
