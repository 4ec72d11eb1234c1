/*
 * Runs code across modules: calls between them, shared globals, modules started by name, and
 * modules that implement methods of host classes. A module loaded for a call is gone after the
 * run, which the -1016 of OrxFindModule shows; a host that needs one longer loads it itself.
 * Counter and Customer objects keep the variables of such modules between loads, and
 * ClassModules::Implement ties a member of a class to a procedure in a module.
 */
#include "core/orx_class.h"
#include "macros.h"

// Procedures of other modules.

static constexpr const char* library = R"(
Dim calls As Integer
Function Twice(n As Integer) As Integer
    calls = calls + 1
    Twice = n * 2
End Function
Sub Change(text As String)
    text = text & "!" & calls
End Sub
Private Sub Hidden()
End Sub
)";

// Twice runs two times, 6 + 8 = 14, so calls is 2 when Change appends it. v was copied before that
// and stays "a", which gives "aa!2". The private and the missing procedure both give 903, an
// Integer for a String parameter gives 906, and an unknown module gives 53.
static constexpr const char* caller = R"(
Declare Function Twice BasicLib "library" (n As Integer) As Integer
Declare Sub Change BasicLib "library" (text As String)
Declare Sub Hidden BasicLib "library" ()
Declare Sub Missing BasicLib "library" ()
Declare Sub Other BasicLib "library" Alias "Change" (n As Integer)
Declare Sub Nowhere BasicLib "nowhere" ()
Sub Main
    Dim text As String, v
    text = "a"
    v = text
    Print Twice(3) + Twice(4);
    Change text
    Print v & text;
    On Error Resume Next
    Call Hidden: Print Err;
    Call Missing: Print Err;
    Other 1: Print Err;
    Call Nowhere: Print Err;
End Sub
)";

TEST_F(Macros, CallProceduresOfOtherModules) {
    Compile("library", library);
    Compile("main", caller);
    EXPECT_EQ(Run("main"), " 14 aa!2 903  903  906  53 ");
    // The second run prints the same, so calls started from 0 again: the library's variables did
    // not outlive the first run.
    EXPECT_EQ(Run("main"), " 14 aa!2 903  903  906  53 ");
    ORX_MODULE module = 0;
    EXPECT_EQ(OrxFindModule(instance, "library", &module), -1016);
}

// Code behind such a call is prepared by itself.
TEST_F(Macros, GoOnWithWhatOtherModulesGive) {
    Compile("library", R"(
        Global common As String
        Function NextOf(n) As Long
            n = n + 1
            NextOf = n
        End Function
        Function Renewed(text As String) As String
            common = String$(200, text)
            Renewed = common
        End Function)");
    // NextOf changes its argument, so the output shows the order of evaluation. names(NextOf(i))
    // takes i from 1 to 2 and finds "two". In the table assignment the right side runs first and
    // gives 1, then the index gives 2, so table(2, 2) is 1 and i is 2. In strcmp, common is taken
    // as "a" before Renewed fills the library's common with b's.
    Compile("main", R"(
        Declare Function NextOf BasicLib "library" (n) As Long
        Declare Function Renewed BasicLib "library" (text As String) As String
        Declare Function strcmp Lib "libc.so.6" (ByVal one As String, ByVal other As String) As Long
        Global common As String
        Sub Main
            Dim names(3) As String, table(3, 3) As Integer, i As Integer
            names(2) = "two"
            i = 1: Print names(NextOf(i));
            i = 0: table(NextOf(i), 2) = NextOf(i): Print table(2, 2); i;
            common = "a": Print strcmp(Renewed("b"), common) > 0
        End Sub)");
    EXPECT_EQ(Run("main"), "two 1  2 -1 ");
}

// Each module compares as its own Option Compare says, whichever was compiled last.
TEST_F(Macros, CompareAsTheirOwnModuleSays) {
    const std::string comparisons = R"(
        Sub Compare
            Dim a, b, s As String
            a = "ab": b = "AB": s = "AB"
            Print a = b; a <> b; a < b; a <= b; a > b; a >= b; a = s; a = "AB"; a & "" = b;
            Select Case a
                Case b: Print "same";
            End Select
            If a = b Then Print "equal";
            If a > "AB" Then Print "above";
            Print InStr(a, b); StrComp(a, b); a Like b; "ab" = "AB";
        End Sub
        )";
    // Small letters have greater codes than capitals, so by bytes "ab" is above "AB", InStr finds
    // nothing and StrComp gives 1. By letters the two are equal, which also takes the Case and the
    // first If.
    const std::string byBytes = " 0 -1  0  0 -1 -1  0  0  0 above 0  1  0  0 ";
    const std::string byLetters = "-1  0  0 -1  0 -1 -1 -1 -1 sameequal 1  0 -1 -1 ";
    // Each module has the same Compare and a Main that runs its own first and then, under the
    // alias Other, the one of the other module.
    auto compile = [&](const std::string& name, const char* option, const char* other) {
        Compile(name, option + comparisons + "Declare Sub Other BasicLib \"" + other +
                          "\" Alias \"Compare\"\n" + "Sub Main\nCompare\nPrint \"|\";\nOther\nEnd Sub\n");
    };
    for (const char* binary : {"", "Option Compare Binary\n"}) {
        compile("bytes", binary, "letters");
        compile("letters", "Option Compare Text\n", "bytes");
        EXPECT_EQ(Run("bytes"), byBytes + "|" + byLetters);
        // Compiled again so that "bytes" is now the last one; for the run before, it was
        // "letters".
        compile("bytes", binary, "letters");
        EXPECT_EQ(Run("letters"), byLetters + "|" + byBytes);
    }
}

TEST_F(Macros, ShareGlobals) {
    // Both modules declare these globals with the same names and types, which makes them share the
    // values.
    std::string shared = R"(
        Type Item
            name As String
        End Type
        Global count As Integer, text As String, list() As Item, value
    )";
    std::string many;
    // The library has 500 globals that main lacks, so the two modules agree only on the ones in
    // shared.
    for (int i = 0; i < 500; i++) many += "Global more" + std::to_string(i) + " As Double\n";
    Compile("library", shared + many + R"(
        Sub Grow
            ReDim Preserve list(1 To count)
            list(count).name = "item" & count
            text = text & count
            value = value & text
        End Sub)");
    Compile("main", shared + R"(
        Declare Sub Grow BasicLib "library"
        Sub Main
            text = "": value = ""
            For count = 1 To 3
                Grow
            Next
            Print count; text; value; list(2).name
        End Sub)");
    // Text grows to "1", "12" and "123". value starts empty and collects them as "112123", and the
    // loop leaves count at 4.
    EXPECT_EQ(Run("main"), " 4 123112123item2");
    ORX_VAR_INFO count{};
    // Gives the address of the variable itself. It must be used as int16_t while count is an
    // Integer; the module sees the 77 written here, and the host sees its 78.
    ASSERT_EQ(OrxGetGlobal(instance, "count", &count, sizeof count), 0);
    *static_cast<int16_t*>(count.value.Get()) = 77;
    Compile("other", "Global count As Integer\nSub Main\nPrint count\ncount = 78\nEnd Sub\n");
    EXPECT_EQ(Run("other"), " 77 ");
    EXPECT_EQ(*static_cast<int16_t*>(count.value.Get()), 78);
    // The existing count is an Integer, so a module that declares it As Long can't run until the
    // globals are freed. After that it starts as a new Long with 0.
    Compile("other", "Global count As Long\nSub Main\nPrint count\nEnd Sub\n");
    EXPECT_EQ(Run("other"), "E904");
    EXPECT_EQ(OrxFreeAllGlobals(instance), 0);
    EXPECT_EQ(Run("other"), " 0 ");
}

TEST_F(Macros, StayAsTheyWereLoaded) {
    constexpr const char* twice = "Function First As Long\nEnd Function\nFunction Twice(n As Long) As Long\n";
    Compile("main", twice + std::string("Twice = n * 2\nEnd Function\n"));
    ORX_MODULE module = 0;
    ASSERT_EQ(OrxLoad(instance, "main", &module), 0);
    // Replaces the stored module while the loaded one stays in use. The call must still run the
    // old code, 5 * 2 = 10 and not 15.
    Compile("main", twice + std::string("Dim s As String\ns = \"x\"\nTwice = n * 3\nEnd Function\n"));
    int32_t number = 5, result = 0;
    // The address of the result comes first, then those of the parameters. Procedures are numbered
    // from 0 in the order of the source, so Twice is 1.
    void* arguments[] = {&result, &number};
    EXPECT_EQ(OrxCallProc(thread, module, 1, arguments), 0);
    EXPECT_EQ(result, 10);
    EXPECT_EQ(OrxUnload(instance, module), 0);
}

// A routine that got a variable of a module which is gone leaves nothing of it to the next procedure.
TEST_F(Macros, ForgetTheLocksOfModulesThatAreGone) {
    Compile("first", "Dim s As String\nSub Main\nDim r As String\ns = \"abc\"\nr = Left(s, 2)\nEnd Sub\n");
    Compile("second", "Sub F(z As String)\nz = z & \"!\"\nEnd Sub\n");
    ORX_MODULE module = 0;
    ASSERT_EQ(OrxLoad(instance, "second", &module), 0);
    ORX_DESCR text = OrxCreateSzDescr(thread, "");
    // "second" stays loaded while "first" is loaded and dropped in every round. Each call appends
    // one "!" to the host's text, which therefore ends with 200 characters.
    for (int i = 0; i < 200; i++) {
        ASSERT_EQ(OrxRun(thread, "first", ""), 0);
        // A Sub has no result, so the first address is null.
        void* arguments[] = {nullptr, &text};
        ASSERT_EQ(OrxCallProc(thread, module, 0, arguments), 0) << i;
    }
    EXPECT_EQ(text.length, 200);
    OrxFreeDescr(&text);
}

TEST_F(Macros, RunOtherModulesByTheirName) {
    // Calls itself with a longer command line until that has three characters, so "a" prints "a",
    // "ac" and "acc". Main still has its own Command$ afterwards. Empty2 doesn't exist and gives
    // 53; Empty exists but has no Main and gives 908.
    Compile("Child",
            "Sub Main\n Print Command$;\n If Len(Command$) < 3 Then Child Command$ & \"c\"\nEnd Sub\n");
    Compile("Empty", "Sub Other\nEnd Sub\n");
    Compile("main", R"(
        Sub Main
            Child "a"
            Print Command$;
            On Error Resume Next
            Empty2 "a": Print Err;
            Empty "a": Print Err;
        End Sub
    )");
    EXPECT_EQ(Run("main", "text"), "aacacctext 53  908 ");
    ORX_MODULE module = 0;
    EXPECT_EQ(OrxFindModule(instance, "child", &module), -1016);

    // A host that watches the module keeps it, without its variables.
    Compile("Child", "Dim count As Integer\nSub Main\ncount = count + 1\nPrint count;\nEnd Sub\n");
    Compile("main", "Sub Main\nChild \"\"\nChild \"\"\nEnd Sub\n");
    // This load keeps the module in memory between the two calls. Both still print 1, as count
    // starts anew for each run.
    ASSERT_EQ(OrxLoad(instance, "Child", &module), 0);
    const ORX_BREAKPOINT place = {module, 4, 0};
    ASSERT_EQ(OrxSetBreakPoint(instance, 0, &place, sizeof place, 0), 0);
    // Answering 0 at a breakpoint lets the program go on, while other reasons are handed back as
    // they are.
    OrxSetCallBack(
        instance, [](ORX_ERROR reason) -> ORX_ERROR { return reason == ORX_AT_BREAKPOINT ? 0 : reason; }, 0);
    EXPECT_EQ(Run("main"), " 1  1 ");
    orxModuleEnumerator* enumerator = nullptr;
    ORX_MODULE_INFO info{};
    ASSERT_EQ(OrxBeginEnumModule(instance, &enumerator), 0);
    // Child is the only module left, as main went with its run. The enumerator must be ended even
    // after it has reported the end.
    EXPECT_EQ(OrxGetNextModule(enumerator, &info, sizeof info), 0);
    EXPECT_STREQ(info.name, "Child");
    EXPECT_EQ(OrxGetNextModule(enumerator, &info, sizeof info), ORX_ENUM_END);
    EXPECT_EQ(OrxEndEnumModule(enumerator), 0);
    EXPECT_EQ(OrxUnload(instance, module), 0);
    ORX_BREAKPOINT left{};
    // Unloading the module took its breakpoint along, so there is none left to read.
    EXPECT_EQ(OrxGetBreakPoint(instance, 0, &left, sizeof left), -1101);
}

// Keeps the variables of the module that implements its methods.
class Counter : public OrxObject {
public:
    static constexpr const char* className = "Counter";

    // These two are registered by Implement under reserved names. They let the instance store one
    // pointer in the object and fetch it again, which is how a module finds the variables that
    // belong to this object.
    static void* GetData(void*, void* object, orxContext*) { return static_cast<Counter*>(object)->data; }
    static void PutData(void*, void* object, void* data, orxContext*) {
        static_cast<Counter*>(object)->data = data;
    }

    // Null until PutData stores something. The object only carries the pointer and does not free
    // it.
    void* data = nullptr;
};

class Scale : public OrxObject {
public:
    static constexpr const char* className = "Scale";

    void New(int16_t first) { value = first; }
    int16_t Value() { return value; }

    int16_t value = 0;
};

// A Counter made by a constructor begins with a Scale.
class Gauge : public Counter {
public:
    static constexpr const char* className = "Gauge";

    // Gives back the reference that Inherit took. scale is null when no constructor has run.
    ~Gauge() override {
        if (scale) scale->DropReference();
    }
    // Takes a reference of its own, so the Scale lives as long as the Gauge even when the caller
    // drops it.
    void Inherit(Scale* newScale) {
        newScale->AddReference();
        scale = newScale;
    }
    // -1 tells a Gauge without a Scale from one whose Scale holds 0.
    int16_t Start() { return scale ? scale->value : int16_t{-1}; }

    Scale* scale = nullptr;
};

class ClassModules : public Macros {
protected:
    // A member that the module implements, with one parameter.
    struct Member {
        const char* name;
        // Null when the procedure has the same name as the member, as with Advance.
        const char* procedure;
        ORX_DATATYPE result;
    };

    // Registers three rows for the type: the two that keep the module's variables in the object,
    // and the member itself. The type must derive from Counter, since GetData and PutData cast the
    // object to it. Call it before the module is compiled for the type.
    ORX_ERROR Implement(ORX_DATATYPE type, const char* moduleName, const Member& member) {
        constexpr int32_t inModule = 253;
        const ORX_DLL_INFO module = {moduleName, member.procedure, -1};
        constexpr ORX_PARAM amount = {"amount", ORX_DATATYPE_INTEGER};
        ORX_METHOD methods[] = {OrxReservedMethod("_getInstanceData", Counter::GetData),
                                OrxReservedMethod("_putInstanceData", Counter::PutData),
                                {}};
        // The third row names a module and a procedure in place of a C++ function.
        methods[2].name = member.name;
        methods[2].parameters = &amount;
        methods[2].parameterCount = 1;
        methods[2].result = member.result;
        methods[2].binding = inModule;
        methods[2].dll = &module;
        methods[2].invokeKind = ORXINVOKE_FUNC;
        int16_t failing = 0;
        return OrxRegisterMethod(instance, type, 3, methods, &failing);
    }
};

TEST_F(ClassModules, ImplementMethods) {
    ORX_DATATYPE type = OrxRegisterObjects<Counter>(instance, ORX_CLASS_CREATABLE);
    ASSERT_EQ(Implement(type, "counting", {"Advance", nullptr, ORX_DATATYPE_INTEGER}), 0);
    // Advance calls itself through Me with a smaller amount, so 3 adds 3 + 2 + 1. After
    // a.Advance(1) the total of a goes from 1 to 7, while b has a total of its own and gives 1.
    std::string counting = R"(
        Dim total As Integer
        Function Advance(amount As Integer) As Integer
            total = total + amount
            If amount > 1 Then Me.Advance amount - 1
            Advance = total
        End Function
    )";
    Compile("counting", counting, type);
    Compile("main", R"(
        Sub Main
            Dim a As New Counter, b As New Counter
            Print a.Advance(1); a.Advance(3); b.Advance(1);
        End Sub
    )");
    EXPECT_EQ(Run("main"), " 1  7  1 ");

    // An object keeps its variables until the module that they belong to changes.
    auto* counter = new Counter;
    // Loads and unloads the module around each call, so a total that goes on can only come from
    // the object. With step 2 a call adds 2 + 1: first 3, then 6.
    auto advance = [&] {
        ORX_MODULE loaded = 0;
        int16_t step = 2, result = 0;
        void* arguments[] = {&result, &step};
        EXPECT_EQ(OrxLoad(instance, "counting", &loaded), 0);
        EXPECT_EQ(OrxCallProcObject(thread, loaded, 0, arguments, counter), 0);
        EXPECT_EQ(OrxUnload(instance, loaded), 0);
        return result;
    };
    EXPECT_EQ(advance(), 3);
    EXPECT_EQ(advance(), 6);
    // The new module declares more variables, so those kept in the object no longer belong to it
    // and total starts again: 3.
    Compile("counting", "Dim list() As String, text As String\n" + counting, type);
    EXPECT_EQ(advance(), 3);
    counter->DropReference();
}

// Unlike a Counter, which has room for one pointer, it can keep variables of several modules at
// once. These come from its base class.
class Customer : public OrxObjectWithVariables {
public:
    static constexpr const char* className = "Customer";
};

// Also while the modules aren't loaded.
TEST_F(ClassModules, HaveVariablesForEachOfTheirObjects) {
    const ORX_DATATYPE type = OrxRegisterObjects<Customer>(instance);
    const std::string source =
        "Dim text As String\nSub Main\ntext = text & Command$\nPrint text; \" \";\nEnd Sub";
    Compile("orders", source, type);
    Compile("visits", source, type);
    auto *ann = new Customer, *bob = new Customer;
    // Unlike Run, it doesn't clear shown, so the output of all the runs is collected.
    const auto run = [&](const char* module, const char* text, Customer* me) {
        EXPECT_EQ(OrxRunObject(thread, module, text, static_cast<OrxObject*>(me)), 0);
    };
    // Freeing needs the handle of a loaded module, so the module is loaded just for this.
    const auto forget = [&](const char* module, Customer* me) {
        ORX_MODULE loaded = 0;
        EXPECT_EQ(OrxLoad(instance, module, &loaded), 0);
        EXPECT_EQ(OrxFreeObjectVars(instance, loaded, static_cast<OrxObject*>(me)), 0);
        EXPECT_EQ(OrxUnload(instance, loaded), 0);
    };
    shown.clear();
    run("orders", "a", ann);
    run("orders", "b", bob);
    run("visits", "c", ann);
    run("orders", "d", ann);
    run("visits", "e", ann);
    forget("orders", ann);
    run("orders", "f", ann);
    // Variables are separate for each pair of module and object: ann's "a" in orders grows to
    // "ad", apart from her "c" in visits and from bob's "b". After forget, ann's orders start
    // empty again and give "f".
    EXPECT_EQ(shown, "a b c ad ce f ");
    // Frees all four pairs before the objects go. Bob never ran visits, and freeing nothing must
    // succeed as well.
    for (Customer* me : {ann, bob})
        for (const char* module : {"orders", "visits"}) forget(module, me);
    ann->DropReference();
    bob->DropReference();
}

// A suspended procedure needs the variables of its object again.
TEST_F(ClassModules, KeepTheVariablesOfARunningObject) {
    ORX_DATATYPE type = OrxRegisterObjects<Counter>(instance, ORX_CLASS_CREATABLE);
    ASSERT_EQ(Implement(type, "counting", {"Advance", nullptr, ORX_DATATYPE_INTEGER}), 0);
    Compile("counting", R"(
        Dim text As String
        Function Advance(amount As Integer) As Integer
            text = "counted"
            Stop
            Advance = Len(text)
        End Function)",
            type);
    auto* counter = new Counter;
    ORX_MODULE module = 0;
    int16_t step = 1, result = 0;
    void* arguments[] = {&result, &step};
    ASSERT_EQ(OrxLoad(instance, "counting", &module), 0);
    // Stop suspends the procedure, and the call returns before a result exists. result and
    // arguments must stay in place, because the resumed procedure writes there.
    EXPECT_EQ(OrxCallProcObject(thread, module, 0, arguments, counter), ORX_INTERRUPTED);
    // Refused while the suspended procedure may still read text. After the resume, Len("counted")
    // gives 7 and freeing succeeds.
    EXPECT_EQ(OrxFreeObjectVars(instance, module, counter), -1018);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_NEXT_STATEMENT), 0);
    EXPECT_EQ(result, 7);
    EXPECT_EQ(OrxFreeObjectVars(instance, module, counter), 0);
    EXPECT_EQ(OrxUnload(instance, module), 0);
    counter->DropReference();
}

TEST_F(ClassModules, ConstructObjects) {
    constexpr uint16_t constructed = ORX_CLASS_CREATABLE | ORX_CLASS_NEW_ARGUMENTS;
    OrxRegisterObjects<Scale>(instance, constructed);
    ORX_DATATYPE type = OrxRegisterObjects<Gauge>(instance, constructed);
    // Scale's constructor is a C++ method, whereas Gauge's is a procedure of a module. The object
    // that the module's constructor makes for its As clause reaches the Gauge through ".inherit".
    EXPECT_EQ(OrxRegisterMembers<Scale>(
                  instance, {OrxMethod<&Scale::New>(".NEW"), OrxPropertyGet<&Scale::Value>("Value")}),
              0);
    EXPECT_EQ(OrxRegisterMembers<Gauge>(instance, {OrxPropertySet<&Gauge::Inherit>(".inherit"),
                                                   OrxPropertyGet<&Gauge::Start>("Start")}),
              0);
    // The module's Sub New is found under the name "_new000", so the member has to give that as
    // its procedure.
    ASSERT_EQ(Implement(type, "gauges", {".NEW", "_new000", ORX_DATATYPE_VOID}), 0);
    Compile("gauges", R"(
        Sub New(amount As Integer) As Scale(amount * 2)
            Print "new"; amount; Me.Start;
        End Sub
    )",
            type);
    Compile("main", R"(
        Sub Main
            Dim s As Scale, g As Gauge
            Set s = New Scale(3)
            Set g = New Gauge(s.Value + 1)
            Print s.Value; g.Start
        End Sub
    )");
    // s.Value + 1 passes 4, and the As clause makes a Scale with 4 * 2 = 8. That happens before
    // the body runs, as Me.Start already prints 8 there. The last two numbers are the separate
    // Scale s, 3, and g.Start, 8.
    EXPECT_EQ(Run("main"), "new 4  8  3  8 ");
}

// A program that reads modules finds there what their sources declared, also when nothing calls it.
TEST_F(Macros, RecordDeclarationsOnRequest) {
    // One declaration lies in the included file and two in the source itself, so that the options
    // can be told apart.
    MemoryFiles::files["declared"] = "Declare Sub Included BasicLib \"library\" (n As Integer)\n";
    MemoryFiles::files["source"] =
        "'$Include: 'declared'\nDeclare Sub Distant BasicLib \"library\" (n As Integer)\n"
        "Declare Sub Native Lib \"native\" (ByVal n As Integer)\nSub Main\nEnd Sub\n";
    struct {
        const char* options;
        // What each option must record: -ZS the source's own declarations, -ZI the included ones,
        // -ZA both, and no option none of them.
        bool fromSource, fromIncluded;
    } cases[] = {{"", false, false}, {"-ZS", true, false}, {"-ZI", false, true}, {"-ZA", true, true}};
    // Looks for the name in the bytes of the compiled module, which is stored as the file "main".
    auto isIn = [](const char* name) { return MemoryFiles::files["main"].find(name) != std::string::npos; };
    for (const auto& expected : cases) {
        ASSERT_EQ(OrxCompile(instance, "source", "main", nullptr, nullptr, expected.options, nullptr), 0);
        EXPECT_EQ(isIn("Distant"), expected.fromSource) << expected.options;
        EXPECT_EQ(isIn("Native"), expected.fromSource) << expected.options;
        EXPECT_EQ(isIn("Included"), expected.fromIncluded) << expected.options;
    }
}
