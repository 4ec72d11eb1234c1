/*
 * Builds, at compile time, one row per operation that tells which fields of an instruction hold
 * its operands, their type and the place of the variable or array. The rows come from including
 * operation_table.inc with a macro for each kind of entry; an empty macro leaves its operations
 * with the default shape. A few rows are then set by hand, and shapeOf reads the finished table.
 */
#include "interp/code/operation_shape.h"

#include <array>
#include <type_traits>

using Shape = OperationShape;

namespace {

// Needs no definition, as typeOf only compares types; it would get ORX_VT_EMPTY.
struct StringAddress;

// int64_t counts as Currency, which is a scaled 64-bit integer. A type that is not listed gives
// ORX_VT_EMPTY.
template <typename T>
constexpr ORX_VARTYPE typeOf = std::is_same_v<T, int16_t>   ? ORX_VT_INTEGER
                               : std::is_same_v<T, int32_t> ? ORX_VT_LONG
                               : std::is_same_v<T, float>   ? ORX_VT_SINGLE
                               : std::is_same_v<T, double>  ? ORX_VT_DOUBLE
                               : std::is_same_v<T, int64_t> ? ORX_VT_CURRENCY
                                                            : ORX_VT_EMPTY;

// Rows run up to the number of CONTROL. A macro that set a row beyond it would stop the
// compilation, as the table is a constant expression.
constexpr size_t operationCount = size_t(Operation::CONTROL) + 1;

constexpr auto shapes = [] {
    std::array<Shape, operationCount> table{};
    auto set = [&](Operation operation, Shape shape) { table[size_t(operation)] = shape; };
    // Fills two rows: the named operation takes an Integer subscript, the one numbered directly
    // behind it a Long. The two must therefore stay neighbours in the enumeration.
    auto setElement = [&](Operation operation, Shape::Area area, Shape::Field array) {
        set(operation, {ORX_VT_INTEGER, Shape::C, Shape::None, area, array, 1});
        set(Operation(int(operation) + 1), {ORX_VT_LONG, Shape::C, Shape::None, area, array, 1});
    };
// The _K form has its right operand in the instruction itself instead of in the frame.
#define ORX_BINARY(name, function, type)                      \
    set(Operation::name, {typeOf<type>, Shape::B, Shape::C}); \
    set(Operation::name##_K, {typeOf<type>, Shape::B, Shape::Code});
#define ORX_COMPARE(name, opposite, function, type)
#define ORX_UNARY(name, function, from, to) set(Operation::name, {typeOf<from>, Shape::B});
#define ORX_LOAD(name, place, type) set(Operation::name, {ORX_VT_EMPTY, {}, {}, Shape::place, Shape::B});
#define ORX_STORE(name, place, type)
#define ORX_ELEMENT(name, place) setElement(Operation::name, Shape::place, Shape::B);
#define ORX_LOAD_ELEMENT(name, place, type) setElement(Operation::name, Shape::place, Shape::B);
// A store names its array in A, while loads and element addresses name it in B; the subscript is
// in C for both.
#define ORX_STORE_ELEMENT(name, place, type)             \
    setElement(Operation::name, Shape::place, Shape::A); \
    setElement(Operation::name##_K, Shape::place, Shape::A);
#define ORX_VARIANT(name, operator)                                    \
    set(Operation::name, {ORX_VT_VARIANT, Shape::B, Shape::C});        \
    set(Operation::name##_K, {ORX_VT_VARIANT, Shape::B, Shape::Code}); \
    set(Operation::name##_TO, {ORX_VT_VARIANT, Shape::B, Shape::C});   \
    set(Operation::name##_TO_K, {ORX_VT_VARIANT, Shape::B, Shape::Code});
// Adds to the rows of ORX_VARIANT the _UNLESS forms, whose operands are in A and B instead of B
// and C.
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
    for (int form = 0; form < formsOfTables; form++) {
        // Form 0 is the named operation and forms 1 to 3 are the three numbered behind it, so
        // their order in the enumeration matters. All have two subscripts.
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

// A number beyond the table, such as that of noOperation, gets the row of JUMP, so the reference
// is valid for every argument.
const OperationShape& shapeOf(Operation operation) {
    return size_t(operation) < shapes.size() ? shapes[size_t(operation)] : shapes[size_t(Operation::JUMP)];
}
