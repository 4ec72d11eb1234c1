/*
 * Calls C functions from macros, both through callbacks of the host and from a real shared
 * library. findFunction maps names to the functions above it, which cover numbers, records, texts
 * and variable argument lists. Tests that need it install it with OrxSetDLLFuncs before they
 * compile; the last two install nothing and use libc.so.6.
 */
#include <cstdarg>
#include <cstring>

#include "macros.h"

// Functions that macros declare from libraries.

namespace {

// Packed to match the macro's Type Point: 2 + 4 + 8 = 14 bytes, which move returns. With the usual
// alignment x and y would lie elsewhere.
struct __attribute__((packed)) Point {
    int16_t name;
    int32_t x;
    double y;
};

int32_t move(Point* point) {
    point->x += point->name;
    point->y *= 2;
    return sizeof *point;
}
float half(float number) {
    return number / 2;
}
int16_t negate(int16_t number) {
    return int16_t(-number);
}
// A Currency arrives as a whole number in a fixed scale, so doubling the integer doubles the
// amount.
int64_t doubled(int64_t amount) {
    return amount * 2;
}
void fill(double* real, int32_t* whole, int16_t* integer) {
    *real = 1.5;
    *whole = 70000;
    *integer = -3;
}
const char* greet(const char* name) {
    // Static, so that the returned pointer stays valid after the call, until the next call
    // replaces the text.
    static std::string greeting;
    return (greeting = std::string("hello ") + name).c_str();
}
// 32 numbers take more bytes than 8 bits can count.
template <size_t... index>
auto makeSum(std::index_sequence<index...>) {
    // Expands to one double parameter for each index. The lambda captures nothing, so it can
    // become a plain function pointer.
    return [](decltype(double(index))... numbers) {
        double sum = 0, weight = 0;
        // Weighting by position reveals arguments that swapped places. For 1 to 32 this sums the
        // squares: 32 * 33 * 65 / 6 = 11440.
        for (double number : {numbers...}) sum += number * ++weight;
        return sum;
    };
}
const auto sum = makeSum(std::make_index_sequence<32>());

// Further arguments are addresses.
int32_t total(int32_t count, ...) {
    va_list numbers;
    va_start(numbers, count);
    int32_t sum = 0;
    // The count alone ends the list, so with 0 no address is read.
    for (; count > 0; count--) sum += *va_arg(numbers, int32_t*);
    va_end(numbers);
    return sum;
}
// Learns their number and types too.
void fillAll(const char* text, int16_t count, const uint32_t* types, ...) {
    va_list targets;
    va_start(targets, types);
    for (int16_t i = 0; i < count; i++) {
        void* target = va_arg(targets, void*);
        if (types[i] == ORX_DATATYPE_INTEGER) *static_cast<int16_t*>(target) = int16_t(std::strlen(text));
        if (types[i] == ORX_DATATYPE_DOUBLE) *static_cast<double*>(target) = i + 0.5;
    }
    va_end(targets);
}

ORX_ENTRY findFunction(orxContext*, ORX_LIBRARY, const char* name) {
    // The lambda must first become a function pointer of its exact type, as reinterpret_cast can't
    // convert a lambda object.
    double (*sumFunction)(double, double, double, double, double, double, double, double, double, double,
                          double, double, double, double, double, double, double, double, double, double,
                          double, double, double, double, double, double, double, double, double, double,
                          double, double) = sum;
    const std::pair<const char*, ORX_ENTRY> functions[] = {
        {"move", reinterpret_cast<ORX_ENTRY>(move)},       {"half", reinterpret_cast<ORX_ENTRY>(half)},
        {"negate", reinterpret_cast<ORX_ENTRY>(negate)},   {"doubled", reinterpret_cast<ORX_ENTRY>(doubled)},
        {"fill", reinterpret_cast<ORX_ENTRY>(fill)},       {"greet", reinterpret_cast<ORX_ENTRY>(greet)},
        {"sum", reinterpret_cast<ORX_ENTRY>(sumFunction)}, {"total", reinterpret_cast<ORX_ENTRY>(total)},
        {"fillAll", reinterpret_cast<ORX_ENTRY>(fillAll)},
    };
    for (auto [known, function] : functions)
        if (!std::strcmp(name, known)) return function;
    return nullptr;
}

}  // namespace

TEST_F(Macros, CallLibraryFunctionsWithValuesOfEveryType) {
    // The library's name is ignored: the context serves as the handle, and findFunction looks at
    // the function's name alone.
    OrxSetDLLFuncs(
        instance, [](orxContext* library, const char*) -> ORX_LIBRARY { return library; }, findFunction,
        nullptr);
    std::string parameters, arguments;
    for (int i = 1; i <= 32; i++) {
        parameters += (i > 1 ? ", ByVal p" : "ByVal p") + std::to_string(i) + " As Double";
        arguments += (i > 1 ? ", " : "") + std::to_string(i);
    }
    Compile("main", R"(
        Type Point
            name As Integer
            x As Long
            y As Double
        End Type
        Declare Function move Lib "tools" (p As Point) As Long
        Declare Function half Lib "tools" (ByVal n As Single) As Single
        Declare Function negative Lib "tools" Alias "negate" (ByVal n As Integer) As Integer
        Declare Function doubled Lib "tools" (ByVal c As Currency) As Currency
        Declare Sub fill Lib "tools" (d As Double, l As Long, i As Integer)
        Declare Function greet Lib "tools" (ByVal s As String) As String
        Declare Function sum Lib "tools" ()" +
                        parameters +
                        R"() As Double
        Sub Main
            Dim p As Point, d As Double, l As Long, i As Integer
            p.name = 5: p.x = 100000: p.y = 1.25
            Print move(p); p.x; p.y
            Print half(5); negative(7); doubled(1.25@); greet("you")
            fill d, l, i
            Print d; l; i
            Print sum()" +
                        arguments + R"()
        End Sub)");
    // move adds name to x, 100000 + 5, and doubles y to 2.5; both show in p because it is passed
    // by address. negative finds negate through its Alias.
    EXPECT_EQ(Run("main"), " 14  100005  2.5  2.5 -7  2.5 hello you 1.5  70000 -3  11440 ");
}

// Only hosts can declare functions that take any number of arguments.
TEST_F(Macros, CallLibraryFunctionsWithFurtherArguments) {
    OrxSetDLLFuncs(
        instance, [](orxContext* library, const char*) -> ORX_LIBRARY { return library; }, findFunction,
        nullptr);
    constexpr uint32_t variadic = 3, described = 7;
    // The first entry is the type of the result, and the one declared parameter follows.
    const ORX_DATATYPE totalTypes[] = {ORX_DATATYPE_LONG, ORX_DATATYPE_INTEGER | ORX_DATATYPE_BYVAL};
    const ORX_DATATYPE fillTypes[] = {ORX_DATATYPE_VOID, ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL};
    EXPECT_EQ(OrxRegisterDLLProcEx(instance, variadic, "total\ncount", 1, totalTypes, "tools", -1), 0);
    EXPECT_EQ(OrxRegisterDLLProcEx(instance, described, "fillAll\ntext", 1, fillTypes, "tools", -1), 0);
    // total(3, a, a + 1, CLng(-5)) adds 100000 + 100001 - 5 = 199996, so expressions are passed by
    // address too. The second fillAll sets i to the length of "text", 4, and d, at index 1, to
    // 1.5.
    EXPECT_EQ(RunMain(R"(
        Dim a As Long, i As Integer, d As Double
        a = 100000
        Print total(0); total(1, a); total(3, a, a + 1, CLng(-5))
        fillAll "text"
        fillAll "text", i, d
        Print i; d)"),
              " 0  100000  199996  4  1.5 ");
}

// The arguments are worked out from the last to the first, and one may change what another was found in.
TEST_F(Macros, PassTextsThatAnotherArgumentChanges) {
    // In the first strcmp the plain s is taken before Grown changes it and must still read "abc",
    // so the grown text is greater. In the second, Grown runs first and both arguments are equal.
    // Two calls add 30 characters each: 3 + 30 + 30 = 63.
    Compile("main", R"(
        Declare Function strlen Lib "libc.so.6" (ByVal s As String) As Long
        Declare Function strcmp Lib "libc.so.6" (ByVal a As String, ByVal b As String) As Long
        Function Grown(s As String) As String
            Dim other As String
            s = s & String(30, "x")
            other = String(33, "y")
            Grown = s
        End Function
        Sub Main
            Dim s As String
            s = "ab" & Chr(99)
            Print strcmp(Grown(s), s) > 0; strcmp(s, Grown(s)); strlen(s)
        End Sub)");
    EXPECT_EQ(Run("main"), "-1  0  63 ");
}

TEST_F(Macros, FindLibraryFunctionsWhenTheModuleLoads) {
    struct {
        const char *name, *library, *result;
    } cases[] = {
        {"strlen", "libc.so.6", " 3 "},
        {"nosuch", "libc.so.6", "Sub or Function 'nosuch' in DLL 'libc.so.6' not found"},
        {"strlen", "nosuch.so", "Error in loading DLL nosuch.so"},
    };
    for (auto [name, library, result] : cases) {
        Compile("main", std::string("Declare Function ") + name + " Lib \"" + library +
                            "\" (ByVal s As String) As Long\nSub Main\nPrint " + name +
                            "(\"abc\")\nEnd Sub\n");
        shown.clear();
        char text[200] = "";
        // A missing library or function lets the module compile and stops it here. Success leaves
        // text empty and failure leaves shown empty, so joining them gives the one result. Run
        // would give the number of the error but not its message.
        if (ORX_ERROR error = OrxRun(thread, "main", ""))
            OrxGetInstanceError(instance, &error, text, sizeof text);
        EXPECT_EQ(shown + text, result);
    }
}
