/*
 * Tests procedures that a host calls with the addresses of a result and of arguments, and what
 * becomes of errors and objects on the way. The first fixture compiles and loads a module and then
 * calls its procedures by name; counts of live objects and heap blocks show whether something was
 * left behind. The second adds a class whose creation and release fail when a static switch is
 * turned, so a test can let objects be made and spoil their release. The last test has a macro
 * call the host, which calls the macro again.
 */
#include "core/instance/instance.h"
#include "core/memory/heap.h"
#include "core/orx_class.h"
#include "macros.h"

// Procedures that a host runs.

namespace {

class Box : public OrxObject {
public:
    static constexpr const char* className = "Box";

    Box() { alive++; }
    ~Box() override { alive--; }
    int16_t Size() { return size; }
    void SetSize(int16_t newSize) { size = newSize; }

    static inline int alive = 0;
    int16_t size = 4;
};

#pragma pack(push, 1)
// Packed to match the macro's Type Pair, where text follows the two bytes of number at once;
// padding would move it.
struct Pair {
    int16_t number;
    ORX_DESCR text;
};
#pragma pack(pop)

class HostCalls : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        OrxRegisterObjects<Box>(instance, ORX_CLASS_CREATABLE);
        OrxRegisterMembers<Box>(instance,
                                {OrxPropertyGet<&Box::Size>("Size"), OrxPropertySet<&Box::SetSize>("Size")});
    }

    // Has to come before Call, which looks up its procedures in the module that is set here.
    void Load(const std::string& source) {
        Compile("main", source);
        ASSERT_EQ(OrxLoad(instance, "main", &module), 0);
    }
    // The first entry is the address for the result, or null. The others are the addresses of the
    // arguments in their order, and the procedure may change these in place.
    ORX_ERROR Call(const char* name, std::vector<void*> resultAndArguments) {
        uint16_t procedure = 0;
        EXPECT_EQ(OrxFindProc(instance, module, name, &procedure), 0) << name;
        return OrxCallProc(thread, module, procedure, resultAndArguments.data());
    }
    // Gives the result and what the procedure made of its argument.
    template <typename T>
    std::pair<T, T> Change(const char* name, T argument) {
        T result{};
        EXPECT_EQ(Call(name, {&result, &argument}), 0) << name;
        return {result, argument};
    }

    ORX_MODULE module = 0;
};

}  // namespace

TEST_F(HostCalls, TakeAndGiveValuesOfEveryType) {
    std::string source = "Type Pair\n number As Integer\n text As String\nEnd Type\n";
    // Each function returns its argument with a 5 put behind it and then doubles the argument: -3
    // becomes the text "-35" and so -35, and the argument ends as -6.
    for (std::string type : {"Integer", "Long", "Single", "Double", "Currency", "String", "Variant"}) {
        source += "Function Of" + type + "(a As " + type + ") As " + type + "\n Of" + type +
                  " = a & 5\n a = a + a\nEnd Function\n";
    }
    Load(source + R"(
        Function Bigger(a As Box) As Box
            Dim made As New Box
            made.Size = a.Size + 1
            Set Bigger = made
        End Function
        Sub Work(a As Pair, list() As Integer)
            a.number = a.number + list(2)
            a.text = a.text & "!"
            list(1) = 9
        End Sub)");
    // Counted after loading, so that the module's own blocks don't disturb the comparison at the
    // end.
    size_t before = instance->Heap().LiveBlocks();

    EXPECT_EQ(Change<int16_t>("OfInteger", -3), std::pair(int16_t(-35), int16_t(-6)));
    EXPECT_EQ(Change<int32_t>("OfLong", 70000), std::pair(700005, 140000));
    EXPECT_EQ(Change<float>("OfSingle", 1.5), std::pair(1.55f, 3.0f));
    EXPECT_EQ(Change<double>("OfDouble", 0.25), std::pair(0.255, 0.5));
    // Currency counts ten-thousandths: 15000 is 1.5, which gives 1.55 and 3.
    EXPECT_EQ(Change<ORX_CURRENCY>("OfCurrency", 15000), std::pair(ORX_CURRENCY{15500}, ORX_CURRENCY{30000}));

    // The result already holds a text, which the call has to free when it stores the new one;
    // otherwise the block count at the end would differ.
    ORX_DESCR text = OrxCreateSzDescr(thread, "a"), result = OrxCreateSzDescr(thread, "before");
    EXPECT_EQ(Call("OfString", {&result, &text}), 0);
    EXPECT_STREQ(result.data, "a5");
    EXPECT_STREQ(text.data, "aa");
    OrxFreeDescr(&text);
    OrxFreeDescr(&result);

    ORX_VARIANT value{}, given{};
    value.type = given.type = ORX_VT_STRING;
    value.asString = OrxAllocString("b");
    given.asString = OrxAllocString("before");
    EXPECT_EQ(Call("OfVariant", {&given, &value}), 0);
    EXPECT_STREQ(given.asString, "b5");
    EXPECT_STREQ(value.asString, "bb");
    OrxVariantClear(&value);
    OrxVariantClear(&given);

    auto* box = new Box;
    auto* other = new Box;
    // The object that other held is let go, and the one made in the macro, of size 4 + 1, takes
    // its place. Hence two are alive and not three.
    EXPECT_EQ(Call("Bigger", {&other, &box}), 0);
    EXPECT_EQ(other->size, 5);
    EXPECT_EQ(Box::alive, 2);
    box->DropReference();
    other->DropReference();

    Pair pair = {4, OrxCreateSzDescr(thread, "text")};
    constexpr ORX_BOUNDS bounds = {1, 2};
    ORX_DESCR list{};
    ASSERT_EQ(OrxInitArrayDescr(instance, ORX_NO_MODULE, 1, &bounds, ORX_DATATYPE_INTEGER, &list), 0);
    ORX_ARRAY_INFO array{};
    OrxGetArrayInfo(&list, &array, sizeof array);
    auto* elements = static_cast<int16_t*>(array.elements.Get());
    // The bounds start at 1, so this is list(2): 4 + 30 gives 34, and list(1) is found in
    // elements[0].
    elements[1] = 30;
    EXPECT_EQ(Call("Work", {nullptr, &pair, &list}), 0);
    EXPECT_EQ(pair.number, 34);
    EXPECT_STREQ(pair.text.data, "text!");
    EXPECT_EQ(elements[0], 9);
    OrxFreeDescr(&pair.text);
    OrxClearArrayDescr(instance, &list);
    EXPECT_EQ(instance->Heap().LiveBlocks(), before);
}

TEST_F(HostCalls, PassManyArguments) {
    // The sum begins with a Double, as its result of 39184 is too large for an Integer.
    std::string parameters, sum = "0.0";
    int16_t numbers[32];
    double result = 0, expected = 0;
    std::vector<void*> arguments{&result};
    for (int i = 0; i < 32; i++) {
        std::string name = "p" + std::to_string(i);
        parameters += (i ? ", " : "") + name + " As Integer";
        // Each argument has a weight of its own, so two of them in the wrong order would change
        // the sum.
        sum += " + " + std::to_string(i) + " * " + name;
        numbers[i] = int16_t(100 - i);
        expected += i * (100 - i);
        arguments.push_back(&numbers[i]);
    }
    Load("Function Sum(" + parameters + ") As Double\n Sum = " + sum + "\n p31 = -1\nEnd Function\n");
    EXPECT_EQ(Call("Sum", arguments), 0);
    EXPECT_EQ(result, expected);
    EXPECT_EQ(numbers[31], -1);
    // Entry 0 is the result, so this is p6. Unlike a result, an argument can't be left out.
    arguments[7] = nullptr;
    EXPECT_EQ(Call("Sum", arguments), 5);
}

TEST_F(HostCalls, NeedNotTakeTheResult) {
    Load(R"(
        Function Number As Double: Number = 1: End Function
        Function Text As String: Text = "text": End Function
        Function Value: Value = "text": End Function
        Function Object As Box: Set Object = New Box: End Function)");
    size_t before = instance->Heap().LiveBlocks();
    // A result that nobody takes has to be freed by the call itself, the object included.
    for (const char* name : {"Number", "Text", "Value", "Object"})
        EXPECT_EQ(Call(name, {nullptr}), 0) << name;
    EXPECT_EQ(Box::alive, 0);
    EXPECT_EQ(instance->Heap().LiveBlocks(), before);
}

// Its objects report errors when they are made and when they are let go.
class Fussy : public OrxObject {
public:
    // Null goes with the error that Complain reports. The cast to OrxObject comes before the one
    // to void, since Drop casts the pointer back to that type.
    static void* New(orxContext* context) {
        return Complain(context) ? nullptr : static_cast<OrxObject*>(new Fussy);
    }
    // Lets the object go before it complains, so alive falls even when the release reports an
    // error.
    static int32_t Drop(void* object, orxContext* context) {
        static_cast<OrxObject*>(object)->DropReference();
        return Complain(context);
    }
    ~Fussy() override { alive--; }
    static inline bool isContent = true;
    static inline orxThread* raising = nullptr;  // raises the errors at once
    static inline int alive = 0;

private:
    Fussy() { alive++; }
    // Tells whether it failed. With raising set, the error goes to that thread first and then to
    // the context as well.
    static bool Complain(orxContext* context) {
        ORX_ERROR code = 1000;
        if (isContent) return false;
        if (raising) OrxThreadError(raising, code);
        OrxContext(context, ORX_CONTEXT_SETERROR, &code);
        return true;
    }
};

class FussyObjects : public HostCalls {
protected:
    void SetUp() override {
        HostCalls::SetUp();
        // The switches are static and would keep what the last test left in them.
        Fussy::isContent = true;
        Fussy::raising = nullptr;
        const ORX_METHOD rows[] = {OrxReservedMethod("_new", Fussy::New, ORX_DT_CLASSSELF),
                                   OrxReservedMethod("_decRef", Fussy::Drop)};
        int16_t failingRow = 0;
        ORX_ERROR rowError = 0;
        // A type or an error comes back in the same value, so it has to be tested before it counts
        // as a type.
        ORX_DATATYPE type =
            OrxRegisterClass(instance, "Fussy", 0, nullptr, 0, nullptr, 2, rows, nullptr, nullptr,
                             ORX_CLASS_CREATABLE | ORX_CLASS_AUTOCREATE, &failingRow, &rowError);
        ASSERT_FALSE(OrxIsTypeError(type)) << OrxTypeError(type) << " " << rowError;
    }

    // Needs a thread that still stands at its unhandled error. It halts the thread at the end, so
    // that a test can call another procedure on it.
    void ExpectError(int line) {
        ORX_ERROR_INFO error{};
        EXPECT_EQ(OrxGetErrorInfo(thread, &error, sizeof error), 0);
        EXPECT_EQ(error.error, 1000);
        EXPECT_EQ(error.line, line);
        EXPECT_EQ(OrxThreadHalt(thread), 0);
    }
};

TEST_F(FussyObjects, EndTheRunThatCantMakeItsVariables) {
    Load("Sub Main\n Dim f As Fussy, g As Fussy\n Print f Is g\nEnd Sub\n");
    Fussy::isContent = false;
    EXPECT_EQ(Call("Main", {}), ORX_NOT_HANDLED);
    ExpectError(1);
    Fussy::isContent = true;
    EXPECT_EQ(Call("Main", {}), 0);
}

TEST_F(FussyObjects, KeepAModuleFromLoadingWhoseVariablesCantBeMade) {
    Compile("main", "Dim f As Fussy\nSub Main\n Print f Is Nothing\nEnd Sub\n");
    static int loaded = 0;
    ORX_EVENT_CALLBACK count = [](int32_t, orxContext*) { return int16_t(++loaded); };
    const ORX_CALLBACK callback(ORX_CALLBACK_MODULE_LOADED, count);
    EXPECT_EQ(OrxRegisterCallbacks(instance, 1, &callback), 0);
    Fussy::isContent = false;
    // Loading makes the module's variables. When that fails, no module stays behind and the
    // callback isn't called.
    EXPECT_EQ(OrxLoad(instance, "main", &module), 1000);
    EXPECT_EQ(OrxFindModule(instance, "main", &module), -1016);
    EXPECT_EQ(loaded, 0);
}

// An error that comes while an error is on its way to its handler.
TEST_F(FussyObjects, EndTheRunWhenTheyFailOnTheWayToAHandler) {
    Load(R"(Sub Inner
            Dim f As Fussy
            If Not f Is Nothing Then Error 5
        End Sub
        Sub Main
            On Error Resume Next
            Inner
        End Sub)");
    auto spoil = [](ORX_ERROR) {
        Fussy::isContent = false;
        return ORX_ERROR{0};
    };
    OrxSetCallBack(instance, spoil, -4);
    EXPECT_EQ(Call("Main", {}), ORX_NOT_HANDLED);
    ExpectError(7);
}

// Also when they raise their errors at once, and when the host passes over the procedure's last statement.
TEST_F(FussyObjects, AreAllLetGoAndFailInTheCaller) {
    Load(R"(Sub Inner
            Dim f As Fussy, g As Fussy
            If f Is g Then Exit Sub
        End Sub
        Sub Main
            Inner
        End Sub)");
    const ORX_BREAKPOINT place = {module, 4, 0};
    ASSERT_EQ(OrxSetBreakPoint(instance, 0, &place, sizeof place, 0), 0);
    OrxSetInstanceFlags(instance, ORX_INSTANCE_RAISE_AT_ONCE);
    for (orxThread* raising : {static_cast<orxThread*>(nullptr), thread}) {
        for (int16_t mode : {ORX_RESUME_SILENT, ORX_RESUME_NEXT_STATEMENT}) {
            Fussy::isContent = true;
            Fussy::raising = raising;
            EXPECT_EQ(Call("Main", {}), ORX_AT_BREAKPOINT);
            Fussy::isContent = false;
            EXPECT_EQ(OrxResumeThread(thread, mode), ORX_NOT_HANDLED);
            ExpectError(6);
            EXPECT_EQ(Fussy::alive, 0);
        }
    }
}

TEST_F(FussyObjects, ReturnToTheOtherModuleWhenTheHostGoesOn) {
    Compile("library", "Sub Work\n Dim f As Fussy\n Print f Is Nothing;\n Print \"work \";\nEnd Sub\n");
    Load(
        "Declare Sub Work BasicLib \"library\" ()\nSub Main\n Print \"a \";\n Work\n Print \"b\"\nEnd Sub\n");
    // Returning 0 lets the run go on after the error. The expected text has a single 1000 and
    // nothing from the first Print, which is passed over; then Work finishes and Main prints its
    // b.
    auto goOn = [](ORX_ERROR reason) {
        shown += std::to_string(reason) + " ";
        return ORX_ERROR{0};
    };
    OrxSetCallBack(instance, goOn, 0);
    Fussy::isContent = false;
    shown.clear();
    EXPECT_EQ(Call("Main", {}), 0);
    EXPECT_EQ(shown, "a 1000 work b");
}

// A host that calls macros back ends a recursion as a macro's own ends.
static void callBack(orxContext* context) {
    orxInstance* caller = nullptr;
    orxThread* own = nullptr;
    ORX_MODULE module = 0;
    uint16_t procedure = 0;
    OrxContext(context, ORX_CONTEXT_INSTANCE, &caller);
    OrxContext(context, ORX_CONTEXT_MODULE, &module);
    ASSERT_EQ(OrxFindProc(caller, module, "Again", &procedure), 0);
    ASSERT_EQ(OrxCreateThread(caller, &own), 0);
    EXPECT_EQ(OrxCallProc(own, module, procedure, nullptr), 0);
    OrxKillThread(own);
}
TEST_F(HostCalls, EndTheRecursionOfAMacroThatIsCalledBack) {
    OrxRegisterFunctions(instance, {OrxMethod<&callBack>("CallBack")});
    // The nested threads share depth and failure, which belong to the module. Somewhere beyond 500
    // levels a call fails with 28, On Error Resume Next takes it, and the levels above return as
    // usual.
    Compile("main", R"(
        Dim depth As Long, failure As Integer
        Sub Again
            depth = depth + 1
            On Error Resume Next
            CallBack
            If Err Then failure = Err
        End Sub
        Sub Main
            Again
            Print failure; depth > 500
        End Sub)");
    EXPECT_EQ(Run("main"), " 28 -1 ");
}
