/*
 * Registers constants, variables, record types, methods and C++ classes with an instance, then
 * compiles and runs macros that use them. Registration has to come before compiling, because a
 * module is compiled against the names known at that time; some tests change them afterwards to
 * see that the old module is refused. Register builds a method with one nameless parameter around
 * showAnything, so that a test can vary a single data type or calling convention. Refusals show up
 * either as the result of the registering call or as an "E" and the error number in the output.
 */
#include <cstring>

#include "core/orx_class.h"
#include "macros.h"

// What a host can register, macros can be compiled for, loaded and run. What they couldn't call is refused.

namespace {

class Label : public OrxObject {
public:
    static constexpr const char* className = "Label";
    OrxText Caption() { return OrxText(caption.c_str()); }
    void SetCaption(const char* text) { caption = text; }
    int16_t First() { return 1; }
    int16_t Second() { return 2; }

    std::string caption;
};

// An adapter for rows that C++ signatures can't describe.
void showAnything(ORX_CALL* call) {
    // The argument is a 32-bit address that lies in the four bytes just below the stack pointer of
    // the call. It is copied out bytewise, so the stack needs no particular alignment.
    uint32_t address = 0;
    std::memcpy(&address, call->stack - 4, sizeof address);
    // Only 16 bits are read whatever the argument's type, which is enough for the small Integer
    // and Long values of the test.
    call->asInteger = *reinterpret_cast<int16_t*>(uintptr_t{address});
}

class RegisteredNames : public Macros {
protected:
    ORX_ERROR Register(ORX_DATATYPE parameter, ORX_DATATYPE result,
                       int32_t convention = ORX_CONVENTION_FUNCTION) {
        ORX_PARAM row{nullptr, parameter};
        ORX_METHOD method{};
        method.name = "Anything";
        method.callingConvention = convention;
        method.invokeKind = ORXINVOKE_FUNC;
        method.result = result;
        method.binding = ORXFUNC_PLAIN;
        method.parameters = &row;
        method.parameterCount = 1;
        method.entry = reinterpret_cast<ORX_ENTRY>(showAnything);
        int16_t failing = 0;
        return OrxRegisterMethod(instance, ORX_DT_NOT_A_CLASS, 1, &method, &failing);
    }
};

}  // namespace

TEST_F(RegisteredNames, CostNothingWhereTheyAreNotUsed) {
    Compile("main", "Sub Main\nPrint 1\nEnd Sub\n");
    std::size_t size = MemoryFiles::files["main"].size();
    // Each constant is registered from the same loop variable, so its value must be taken during
    // the call: the sum 3 + 19999 = 20002 below depends on it.
    for (int32_t i = 0; i < 20000; i++)
        ASSERT_EQ(
            OrxRegisterConst(instance, ("Constant" + std::to_string(i)).c_str(), ORX_DATATYPE_LONG, 1, &i),
            0);
    Compile("main", "Sub Main\nPrint 1\nEnd Sub\n");
    // A module holds nothing of constants it doesn't use, so 20000 more of them leave its size as
    // it was.
    EXPECT_EQ(MemoryFiles::files["main"].size(), size);
    EXPECT_EQ(RunMain("Print Constant3 + Constant19999"), " 20002 ");
}

TEST_F(RegisteredNames, StandForTheirValues) {
    ORX_VARIANT number{}, text{}, null{};
    // Fills the bytes that an Integer leaves unused with something other than zero; they must
    // affect neither the value nor the comparison of the Globals.
    std::memset(&number, 0x55, sizeof number);
    number.type = ORX_VT_INTEGER;
    number.asInteger = 12;
    text.type = ORX_VT_STRING;
    text.asString = OrxAllocString("abc");
    null.type = ORX_VT_NULL;
    EXPECT_EQ(OrxRegisterConst(instance, "Dozen", ORX_DATATYPE_VARIANT, 1, &number), 0);
    EXPECT_EQ(OrxRegisterConst(instance, "Letters", ORX_DATATYPE_VARIANT, 1, &text), 0);
    EXPECT_EQ(OrxRegisterConst(instance, "Nobody", ORX_DATATYPE_VARIANT, 1, &null), 0);
    // Freed before any macro runs: the constant has to keep a string of its own.
    OrxFreeString(text.asString);
    number.type = ORX_VT_OBJECT;
    // Objects can't be constants, even in a Variant.
    EXPECT_EQ(OrxRegisterConst(instance, "Thing", ORX_DATATYPE_VARIANT, 1, &number), -2476);
    for (int i = 0; i < 2; i++)  // Globals of both modules have to agree
        EXPECT_EQ(RunMain("Print Dozen + 1; Letters & \"d\"; IsNull(Nobody)"), " 13 abcd-1 ");
}

TEST_F(RegisteredNames, MayBeArraysAndRecordsOfTheHostsLayout) {
    EXPECT_EQ(OrxRegisterVar(instance, "numbers", ORX_DATATYPE_LONG | ORX_DATATYPE_DYNAMIC, 1), 0);
    EXPECT_EQ(OrxRegisterVar(instance, "names", ORX_DATATYPE_STRING | ORX_DATATYPE_DYNAMIC, 2), 0);
    const ORX_TYPE_MEMBER members[] = {{"code", ORX_DATATYPE_INTEGER, 0}, {"price", ORX_DATATYPE_DOUBLE, 8}};
    constexpr uint16_t offsetsGiven = 1;
    // With offsetsGiven the offsets in the rows count, here with the gap of 6 bytes that C++
    // leaves between a 2-byte code and a double. Records declared in macros are packed instead.
    EXPECT_EQ(OrxTypeError(OrxRegisterTypeEx(instance, "Article", 2, members, 0, offsetsGiven)), 0);
    EXPECT_EQ(RunMain(R"(
        Dim a As Article, b As Article
        ReDim numbers(5): ReDim names(2)
        numbers(5) = 70000: names(2) = "two"
        a.code = 3: a.price = 2.5
        b = a
        Print numbers(5); names(2); b.code; b.price)"),
              " 70000 two 3  2.5 ");
}

TEST_F(RegisteredNames, TakeArgumentsOfAnyTypeByTheirAddress) {
    ASSERT_EQ(Register(ORX_DATATYPE_ANY, ORX_DATATYPE_INTEGER), 0);
    // The expression i + 1 has no variable behind it, so it is passed as the address of a
    // temporary value, 6.
    EXPECT_EQ(
        RunMain("Dim i As Integer, l As Long\ni = 5: l = 7\nPrint Anything(i); Anything(l); Anything(i + 1)"),
        " 5  7  6 ");
}

TEST_F(RegisteredNames, RefuseWhatNoMacroCanCall) {
    // The upper 16 bits of a fixed string's type hold its length, here 8.
    constexpr ORX_DATATYPE number = ORX_DATATYPE_INTEGER | ORX_DATATYPE_BYVAL,
                           fixed = ORX_DATATYPE_FIXEDSTRING | 8 << 16;
    EXPECT_EQ(Register(fixed, ORX_DATATYPE_INTEGER), -2528);
    for (ORX_DATATYPE result : {fixed, ORX_DATATYPE_ANY, ORX_DATATYPE_LONG | ORX_DATATYPE_ARRAY})
        EXPECT_EQ(Register(number, result), -2118) << result;
    for (int32_t convention : {-1, 13, 15, 26, 30, 39, 1000})
        EXPECT_EQ(Register(number, ORX_DATATYPE_INTEGER, convention), -2523) << convention;
    // The same row passes with the default convention, so the refusals above came from the one
    // value that was changed.
    EXPECT_EQ(Register(number, ORX_DATATYPE_INTEGER), 0);
}

// Modules know members by their numbers, so a number must not come to mean another member.
TEST_F(RegisteredNames, NeverTakeTheNumberOfAMemberThatIsGone) {
    ORX_DATATYPE type = OrxRegisterObjects<Label>(instance);
    OrxRegisterMembers<Label>(instance, {OrxMethod<&Label::First>("First")});
    OrxShareObject(instance, "Title", new Label);
    Compile("main", "Sub Main\nPrint Title.First\nEnd Sub\n");
    EXPECT_EQ(Run("main"), " 1 ");
    EXPECT_EQ(OrxUnregisterMethod(instance, type, "First"), 0);
    OrxRegisterMembers<Label>(instance, {OrxMethod<&Label::Second>("Second")});
    // Runs the module compiled for First without compiling it again. If Second had been given the
    // number of First, it would print 2 instead of failing.
    EXPECT_EQ(Run("main"), "E-2450");
}

TEST_F(RegisteredNames, TellModulesForAnotherVersionOfAClass) {
    OrxRegisterObjects<Label>(instance, ORX_CLASS_CREATABLE, 0, 1);
    Compile("main", "Sub Main\nDim l As New Label\nIf TypeOf l Is Label Then Print -1\nEnd Sub\n");
    EXPECT_EQ(Run("main"), "-1 ");
    std::string module = MemoryFiles::files["main"];
    orxInstance* next = nullptr;
    ASSERT_EQ(OrxInitiate(&next, 0), 0);
    OrxRegisterObjects<Label>(next, ORX_CLASS_CREATABLE, 0, 2);
    constexpr ORX_FILE_SYSTEM* own = nullptr;
    // A null table is refused, so the new instance has to borrow the hooks of the first one to
    // find the module in memory.
    EXPECT_NE(OrxSetFileSystem(next, own, 0), 0);
    ORX_FILE_SYSTEM hooks;
    ASSERT_EQ(OrxGetFileSystem(instance, &hooks, sizeof hooks), 0);
    ASSERT_EQ(OrxSetFileSystem(next, &hooks, sizeof hooks), 0);
    ORX_MODULE loaded = 0;
    // The module was compiled for version 1 of Label, while this instance has version 2.
    EXPECT_EQ(OrxLoad(next, "main", &loaded), -2449);
    EXPECT_EQ(OrxTerminate(next), 0);
}

TEST_F(RegisteredNames, TakeWhatInputReads) {
    OrxRegisterObjects<Label>(instance);
    OrxRegisterMembers<Label>(instance, {OrxPropertyGet<&Label::Caption>("Caption"),
                                         OrxPropertySet<&Label::SetCaption>("Caption")});
    OrxShareObject(instance, "Title", new Label);
    OrxSetUserIOCallBackEx(
        instance,
        [](const ORX_DESCR* text, ORX_DESCR* reply, orxContext* context) -> ORX_ERROR {
            // Keeps the reply alive after the callback returns. The next call frees it, whether it
            // asks for input or shows text, so a reply is good only until then.
            static ORX_DESCR typed{};
            OrxFreeDescr(&typed);
            // A reply is given only when input is wanted; otherwise there is text to show.
            if (reply) {
                orxThread* caller = nullptr;
                OrxContext(context, ORX_CONTEXT_THREAD, &caller);
                *reply = typed = OrxCreateSzDescr(caller, "typed");
            } else {
                shown.append(text->data, text->length);
            }
            return 0;
        },
        1);
    EXPECT_EQ(RunMain("Input Title.Caption\nPrint Title.Caption"), "typed");
    EXPECT_EQ(RunMain("Line Input Title.Caption\nPrint Title.Caption"), "typed");
}

// Objects of C++ classes stand for their default member wherever a value is wanted, and can tell their class.
class Document : public OrxObject {
public:
    static constexpr const char* className = "Document";
};
class Amount : public Document {
public:
    static constexpr const char* className = "Amount";
    double Value() { return value; }
    void Add(double more) { value += more; }
    void AddText(const char* text) { value += std::strlen(text); }
    // Multiplies before dividing, and in double, so that 1 of 4 parts doesn't become an integer 0.
    double Of(int16_t part, int16_t parts) { return value * part / parts; }
    void Double(int32_t* number) { *number *= 2; }
    double value = 1.5;
};
class Discount : public Amount {
public:
    static constexpr const char* className = "Discount";
};

TEST_F(RegisteredNames, AreKnownToVariants) {
    // Parents are registered first, as each class needs the data type of its parent. Document has
    // no members of its own, so calls through it are looked up at run time.
    ORX_DATATYPE parent = OrxRegisterObjects<Document>(instance, ORX_CLASS_LATE_BOUND);
    ORX_DATATYPE type = OrxRegisterObjects<Amount>(instance, ORX_CLASS_CREATABLE, parent);
    OrxRegisterObjects<Discount>(instance, ORX_CLASS_CREATABLE, type);
    // Both rows named Add stay callable: the type of the argument decides between them.
    ASSERT_EQ(OrxRegisterMembers<Amount>(instance, {OrxPropertyGet<&Amount::Value>("Value").Default(),
                                                    OrxMethod<&Amount::Add>("Add", {"more"}),
                                                    OrxMethod<&Amount::AddText>("Add", {"text"}),
                                                    OrxMethod<&Amount::Double>("Double", {"number"}),
                                                    OrxMethod<&Amount::Of>("Of", {"part", "parts"})}),
              0);
    OrxShareObject(instance, "Savings", new Amount);
    // Savings stands for its default member Value, 1.5, in each expression. TypeOf goes by the
    // object itself, so a is a Discount although it is declared As Amount.
    EXPECT_EQ(RunMain(R"(
        Dim v, a As Amount
        Set v = Savings: Set a = New Discount
        Print Format(Savings, "0.00"); Str(Savings); Format(Savings); v + 1; "|";
        If TypeOf Savings Is Amount Then Print "amount ";
        If TypeOf a Is Discount Then Print "discount";)"),
              "1.50 1.51.5 2.5 |amount discount");

    // Late-bound calls find the same members.
    EXPECT_EQ(RunMain(R"(
        Dim v As Document, n As Long
        Set v = New Amount
        n = 5
        v.Add 2: v.Add "four": v.Add more:=0.5
        v.Double n
        Print v.Value; v.Of(1, 4); v.Of(parts:=2, part:=1); n
        On Error Resume Next
        v.Add: Print Err;
        v.Nowhere: Print Err)"),
              " 8  2  4  10  438  438 ");
}
