/*
 * Lets macros use a recording object and compares the text they show and the calls the object
 * received. The fixture offers a Recorder as a running object, macros fetch it with GetObject, and
 * each call is added to the shared journal before the function in answer decides the reply. Use
 * joins output and journal with a bar, so one string shows both sides. Some tests call members by
 * name; others register a description first, so that the compiler knows ids and parameter types.
 * The fixture's TearDown checks that no reference is left.
 */
#include <cstring>
#include <functional>

#include "core/errors/messages.h"
#include "core/orx_automation.h"
#include "core/symbols/lookup.h"
#include "macros.h"

// Macros that use the objects of an automation server by the names of their members.

namespace {

std::string journal;

// Writes a value in short, with & for a reference and a letter for some types. A variant passed by
// reference that holds 4 becomes &4, because the inner variant is described by a second call.
// Singles, doubles and dates lose their fraction, and a currency shows its stored integer, so 5
// reads c50000.
std::string describe(const ORX_VARIANT& value) {
    const void* at = value.type & ORX_VT_BYREF ? value.asReference.Get() : &value.asLong;
    std::string mark = value.type & ORX_VT_BYREF ? "&" : "";
    switch (value.type & ~ORX_VT_BYREF) {
        case ORX_VT_INTEGER: return mark + std::to_string(*static_cast<const int16_t*>(at));
        case ORX_VT_LONG: return mark + std::to_string(*static_cast<const int32_t*>(at));
        case ORX_VT_SINGLE: return mark + "r" + std::to_string(int(*static_cast<const float*>(at)));
        case ORX_VT_DOUBLE: return mark + "d" + std::to_string(int(*static_cast<const double*>(at)));
        case ORX_VT_CURRENCY: return mark + "c" + std::to_string(*static_cast<const ORX_CURRENCY*>(at));
        case ORX_VT_DATE: return mark + "t" + std::to_string(int(*static_cast<const double*>(at)));
        case ORX_VT_STRING: return mark + '"' + static_cast<const orxRef<char>*>(at)->Get() + '"';
        case ORX_VT_OBJECT: return value.asObject ? "object" : "nothing";
        case ORX_VT_VARIANT: return mark + describe(*static_cast<const ORX_VARIANT*>(at));
        default: return mark + "?";
    }
}

ORX_VARIANT variant(uint16_t type, int32_t value = 0) {
    ORX_VARIANT made{};
    made.type = type;
    made.asLong = value;
    return made;
}

// Notes what it is asked, as `?names`, and each use of a member, as `id/kinds(arguments)[named ids]`, with
// `=` when a result is wanted. It gives what the test lets it give.
class Recorder : public OrxAutomationObject {
public:
    Recorder() { alive++; }
    ~Recorder() override { alive--; }

    OrxAutomationObject* GetInterface(const ORX_GUID&) override {
        AddReference();
        return this;
    }
    // An id is the position in knownNames, so title is 1 and the empty name of the default member
    // is 0. Names are compared exactly, so Title and TITLE must arrive in lower case to be found.
    // An unknown name ends the search at once, which leaves a journal such as "?," without the
    // closing blank.
    ORX_MEMBER_RESULT FindIds(std::span<const char* const> names, int32_t* ids) override {
        journal += '?';
        for (std::string_view name : names) {
            auto known = std::ranges::find(knownNames, name);
            if (known == std::end(knownNames)) return ORX_MEMBER_UNKNOWN;
            *ids++ = int32_t(known - std::begin(knownNames));
            (journal += name) += ',';
        }
        journal.back() = ' ';
        return ORX_MEMBER_DONE;
    }
    // Arguments are noted as they arrive, last one first: o.Draw 1, 2 gives 4/1(2,1). The kinds
    // are bits: 1 calls a method, 2 gets a property, 4 puts one and 8 puts a reference, so 3 means
    // either of the first two. In a put the new value comes first and has the id -3.
    ORX_MEMBER_RESULT Invoke(const ORX_MEMBER_CALL& call) override {
        journal += std::to_string(call.id) + '/' + std::to_string(call.kinds);
        std::string separator = "(";
        for (const ORX_VARIANT& argument : call.arguments)
            journal += std::exchange(separator, ",") + describe(argument);
        if (!call.arguments.empty()) journal += ')';
        for (int32_t id : call.named) journal += '[' + std::to_string(id) + ']';
        journal += call.result ? "= " : " ";
        return answer(call);
    }

    static constexpr std::string_view knownNames[] = {"",     "title", "size", "owner", "draw", "cell",
                                                      "find", "fill",  "add",  "name",  "last"};
    static inline int alive = 0;
    std::function<ORX_MEMBER_RESULT(const ORX_MEMBER_CALL&)> answer = [](const ORX_MEMBER_CALL& call) {
        if (call.result) *call.result = variant(ORX_VT_INTEGER, 7);
        return ORX_MEMBER_DONE;
    };
};

class Sheet : public OrxObject {  // of the host itself
public:
    static constexpr const char* className = "Sheet";
};

// What a macro is compiled for when a host describes the recorder.
class Description : public orxTypeInfo {
public:
    Description() : orxTypeInfo(Dispatch, "Recorder", {1, 2, 3, {}}) { functions = members; }

private:
    static ORX_FUNCDESC Member(int32_t id, const char* memberName, uint16_t invokeKind,
                               std::span<const ORX_PARAMDESC> parameters, ORX_TYPEDESC result) {
        return {.memberId = id,
                .name = memberName,
                .invokeKind = invokeKind,
                .kind = ORX_FUNCDESC::Dispatch,
                .parameters = parameters,
                .result = result};
    }

    ORX_PARAMDESC values[9] = {{"i", {ORX_VT_INTEGER}}, {"l", {ORX_VT_LONG}},     {"r", {ORX_VT_SINGLE}},
                               {"d", {ORX_VT_DOUBLE}},  {"c", {ORX_VT_CURRENCY}}, {"t", {ORX_VT_DATE}},
                               {"s", {ORX_VT_STRING}},  {"v", {ORX_VT_VARIANT}},  {"o", {ORX_VT_OBJECT}}};
    // The 1 makes each parameter a reference to a variable of its type, so an object can change
    // what the macro passed.
    ORX_PARAMDESC variables[4] = {{"l", {ORX_VT_LONG, 1}},
                                  {"s", {ORX_VT_STRING, 1}},
                                  {"v", {ORX_VT_VARIANT, 1}},
                                  {"o", {ORX_VT_OBJECT, 1}}};
    // Count has two entries under one id: reading takes no arguments, while setting takes the
    // indexes i and l and the new value r. Child returns this same description, so o.Child.Child
    // is known to the compiler too.
    ORX_FUNCDESC members[8] = {
        Member(1, "Count", ORXINVOKE_PROPERTYGET, {}, {ORX_VT_INTEGER}),
        Member(1, "Count", ORXINVOKE_PROPERTYSET, std::span(values).first(3), {ORX_VT_VOID}),
        Member(0x60020000, "Take", ORXINVOKE_FUNC, values, {ORX_VT_VOID}),
        Member(-4, "Change", ORXINVOKE_FUNC, variables, {ORX_VT_VOID}),
        Member(5, "Text", ORXINVOKE_FUNC, {}, {ORX_VT_STRING}),
        Member(6, "Any", ORXINVOKE_FUNC, {}, {ORX_VT_VARIANT}),
        Member(7, "Child", ORXINVOKE_PROPERTYGET, {}, {ORX_VT_USERDEFINED, 1, this}),
        Member(8, "Child", ORXINVOKE_PROPERTYPUTREF, std::span(values).last(1), {ORX_VT_VOID}),
    };
};

class Automation : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        journal.clear();
        recorder = new Recorder;
        entry = OrxAddRunningObject(recorder, "Test.Recorder", nullptr);
    }
    void TearDown() override {
        // The order matters: the running object and the instance have to give up their references
        // first, so that the drop below is the last one and returns 0.
        OrxRemoveRunningObject(entry);
        Macros::TearDown();
        EXPECT_EQ(recorder->DropReference(), 0) << "a macro kept references";
        EXPECT_EQ(Recorder::alive, 0);
    }
    // What the macro shows, and what it asked of the object `o`.
    std::string Use(const std::string& statements) {
        // Cleared for each run, and read after RunMain has returned, so the result holds just the
        // calls of these statements. The object is found as test.recorder although it was added as
        // Test.Recorder: case doesn't count.
        journal.clear();
        return RunMain(
                   "Dim o As object, p As object, v As Variant, s As String, i As Integer\n"
                   "Set o = GetObject(, \"test.recorder\")\n" +
                   statements) +
               '|' + journal;
    }

    Recorder* recorder = nullptr;
    int32_t entry = 0;
};

}  // namespace

TEST_F(Automation, AsksObjectsForMembersAsTheStatementMeansThem) {
    // The id of a plain name is kept, so o.Title; o.TITLE asks ?title once, while a call with
    // named arguments asks again each time. In the last case variables arrive as references and s
    // & "b" as a value: with i = 3, s = "a" and v = 4 the reversed list is "ab",&4,&"a",&3.
    const std::pair<const char*, const char*> cases[] = {
        {"Print o.Title; o.TITLE", " 7  7 |?title 1/3= 1/3= "},
        {"v = o.Find(name:=\"x\") + o.Find(name:=\"x\")",
         "|?find,name 6/3(\"x\")[9]= ?find,name 6/3(\"x\")[9]= "},
        {"i = o\nPrint i", " 7 |0/3= "},
        {"Set p = o", "|"},
        {"o.Size = 5", "|?size 2/4(5)[-3] "},
        {"Set p = o\nSet o.Owner = p", "|?owner 3/8(object)[-3] "},
        {"o.Draw 1, 2", "|?draw 4/1(2,1) "},
        {"o.Cell(1, 2) = 7", "|?cell 5/4(7,2,1)[-3] "},
        {"o.Cell(1, last:=2) = 7", "|?cell,last 5/4(7,2,1)[-3][10] "},
        {"v = o(last:=1)", "|?,last 0/3(1)[10]= "},
        {"v = o(other:=1)", "E438|?,0/3= "},
        {"i = 3: s = \"a\"\nv = 4\nv = o.Find(i, s, v, s & \"b\")", "|?find 6/3(\"ab\",&4,&\"a\",&3)= "},
    };
    for (auto [statements, expected] : cases) EXPECT_EQ(Use(statements), expected) << statements;
}

TEST_F(Automation, GivesMacrosTheErrorsOfObjects) {
    const std::pair<ORX_MEMBER_RESULT, const char*> cases[] = {
        {ORX_MEMBER_OVERFLOW, " 6 Overflow"},
        {ORX_MEMBER_WRONG_TYPE, " 439 argument type mismatch"},
        {ORX_MEMBER_UNKNOWN, " 438 no such property or method"},
        {ORX_MEMBER_WRONG_COUNT, " 440 object error"},
        {ORX_MEMBER_REFUSED, " 438 no such property or method"},
    };
    const char* statements = "On Error Resume Next\no.Draw\nPrint Err; Error$";
    for (auto [answer, expected] : cases) {
        recorder->answer = [answer = answer](const ORX_MEMBER_CALL&) { return answer; };
        EXPECT_EQ(Use(statements).substr(0, std::string_view(expected).size()), expected);
    }
    // An exception from the object becomes error 440 with its source and text; without a source
    // the text stands alone, and without both the general message is used.
    auto fail = [&](const char* source, const char* text) {
        recorder->answer = [=](const ORX_MEMBER_CALL&) -> ORX_MEMBER_RESULT {
            throw OrxObjectError(source, text);
        };
        return Use(statements);
    };
    EXPECT_EQ(fail("Phonebook", "No such name"), " 440 Phonebook: No such name|4/1 ");
    EXPECT_EQ(fail("", "No such name"), " 440 No such name|4/1 ");
    EXPECT_EQ(fail("", ""), " 440 object error|4/1 ");
}

TEST_F(Automation, TakesTheValuesOfObjects) {
    // v starts as 1, so a refused result must leave its type 2 and its value 1 as they were. What
    // a refused case shows takes 58 characters, so the cut at 60 keeps just the bar and the member
    // id 1 of the journal.
    auto give = [&](ORX_VARIANT value) {
        recorder->answer = [value](const ORX_MEMBER_CALL& call) {
            return *call.result = value, ORX_MEMBER_DONE;
        };
        return Use("On Error Resume Next\nv = 1\nv = o.Title\nPrint VarType(v); Err; Error$; v")
            .substr(0, 60);
    };
    // The object's boolean 1 reaches the macro as the Integer -1.
    EXPECT_EQ(give(variant(ORX_VT_BOOLEAN, 1)), " 2  0 -1 |?title 1/3= ");
    constexpr uint16_t array = 0x2000 | ORX_VT_INTEGER;
    for (uint16_t type : {array, uint16_t{ORX_VT_UNKNOWN}, uint16_t{ORX_VT_ERROR}})
        EXPECT_EQ(give(variant(type)), " 2  440 Object method returned an unsupported data type 1 |1");
    // owner hands out the recorder itself with a new reference each time. If the macro dropped too
    // few of them in its 500 rounds, the count in TearDown would stay above 0.
    recorder->answer = [this](const ORX_MEMBER_CALL& call) {
        call.result->type = call.id == 3 ? ORX_VT_OBJECT : ORX_VT_INTEGER;
        if (call.id == 3) call.result->asObject = recorder, recorder->AddReference();
        return ORX_MEMBER_DONE;
    };
    EXPECT_EQ(Use("Set p = o.Owner.Owner\nFor i = 1 To 500\nSet p = p.Owner\nv = p.Owner.Title\nNext")
                  .substr(0, 30),
              "|?owner 3/3= 3/3= 3/3= 3/3= 1/");
    EXPECT_EQ(Use("With o.Owner\nv = .Title\nv = .Title\nEnd With"), "|3/3= 1/3= 1/3= ");
}

TEST_F(Automation, LetsObjectsChangeVariables) {
    // The object has to free the old string before it stores a new one, and an object that it
    // stores needs a reference for the variable. The first call passes s twice, so both arguments
    // hold the same address and one change is enough.
    recorder->answer = [this](const ORX_MEMBER_CALL& call) {
        std::span<ORX_VARIANT> given = call.arguments;
        if (given[0].type == (ORX_VT_STRING | ORX_VT_BYREF)) {
            EXPECT_EQ(given[0].asReference.Get(), given[1].asReference.Get());
            auto& text = *static_cast<orxRef<char>*>(given[0].asReference.Get());
            OrxFreeString(text);
            text = OrxAllocString("new");
            return ORX_MEMBER_DONE;
        }
        auto& variable = *static_cast<ORX_VARIANT*>(given[0].asReference.Get());
        variable = variant(ORX_VT_OBJECT);
        variable.asObject = static_cast<OrxObject*>(recorder);
        recorder->AddReference();
        return ORX_MEMBER_DONE;
    };
    EXPECT_EQ(Use("s = \"old\"\no.Fill s, s\nPrint s\no.Fill v\nSet p = v\np.Fill s, s"),
              "new|?fill 7/1(&\"old\",&\"old\") 7/1(&?) 7/1(&\"new\",&\"new\") ");
    // An argument that was left out stays what it is.
    Compile("main", R"(
        Sub Pass(o As object, Optional v As Variant)
            o.Draw v, v
            Print IsMissing(v)
        End Sub
        Sub Main
            Pass GetObject(, "Test.Recorder")
        End Sub)");
    // The earlier answer would store an object in v; this one changes nothing, so IsMissing must
    // still give -1.
    recorder->answer = [](const ORX_MEMBER_CALL&) { return ORX_MEMBER_DONE; };
    EXPECT_EQ(Run("main"), "-1 ");
}

TEST_F(Automation, TriesAllMeaningsOfAStatement) {
    // `owner` and the default member lead to another object, which knows everything.
    auto* other = new Recorder;
    // Gives the other object only for a plain reading of owner or the default member, and refuses
    // arguments and puts. So v = o.Owner(1) is tried as 3/3(1), then as 3/3 without the argument,
    // and the 1 goes to the default member of the result.
    auto giveOther = [other](const ORX_MEMBER_CALL& call) {
        if (!call.result || !call.arguments.empty()) return ORX_MEMBER_REFUSED;
        if (call.id != 0 && call.id != 3) return ORX_MEMBER_REFUSED;
        call.result->type = ORX_VT_OBJECT;
        call.result->asObject = static_cast<OrxObject*>(other);
        return other->AddReference(), ORX_MEMBER_DONE;
    };
    recorder->answer = giveOther;
    Use("v = o.Title + o.Owner(1)");  // so that the names are known
    const std::pair<const char*, const char*> cases[] = {
        {"v = o.Title", "|1/3= 0/3= 1/3= "},
        {"v = o.Owner(1)", "|3/3(1)= 3/3= 0/3(1)= "},
        {"o.Owner = 5", "|3/4(5)[-3] 3/3= 0/4(5)[-3] "},
        {"o = 5", "|0/4(5)[-3] 0/3= 0/4(5)[-3] "},
    };
    for (auto [statements, expected] : cases) EXPECT_EQ(Use(statements), expected) << statements;

    // Now the default members of both objects lead to each other, and neither knows title, so the
    // search could go on forever. It ends with error 438 after eleven tries of title with ten
    // default members between them.
    other->answer = [recorder = recorder](const ORX_MEMBER_CALL& call) {
        if (!call.result || call.id) return ORX_MEMBER_REFUSED;
        call.result->type = ORX_VT_OBJECT;
        call.result->asObject = static_cast<OrxObject*>(recorder);
        return recorder->AddReference(), ORX_MEMBER_DONE;
    };
    std::string endless = "E438|";
    for (int i = 0; i < 11; i++) endless += i < 10 ? "1/3= 0/3= " : "1/3= ";
    EXPECT_EQ(Use("v = o.Title"), endless);
    // Drops the test's own reference; without this TearDown would still count the object as alive.
    other->DropReference();
}

TEST_F(Automation, WritesMembersBackThatAProcedureChanged) {
    Compile("main", R"(
        Global kept As object
        Sub Bump(n As Integer)
            n = n + 1
        End Sub
        Sub Main
            Set kept = GetObject(, "Test.Recorder")
            Bump kept.Size
            Print "goes on"
        End Sub)");
    // Bump gets the 7 read from size and makes it 8, which is written back after the call as
    // 2/4(8)[-3]. The macro goes on with each of these answers to the write.
    for (ORX_MEMBER_RESULT refusal : {ORX_MEMBER_DONE, ORX_MEMBER_UNKNOWN, ORX_MEMBER_REFUSED}) {
        recorder->answer = [refusal](const ORX_MEMBER_CALL& call) {
            if (call.result) *call.result = variant(ORX_VT_INTEGER, 7);
            return call.result ? ORX_MEMBER_DONE : refusal;
        };
        journal.clear();
        EXPECT_EQ(Run("main"), "goes on");
        EXPECT_TRUE(journal.ends_with("2/3= 2/4(8)[-3] ")) << journal;
    }
    // The reference taken here counts too and is dropped at once, so that TearDown still reaches
    // 0.
    EXPECT_GT(recorder->AddReference(), 3) << "the shared variable holds the object until the instance ends";
    recorder->DropReference();
}

TEST_F(Automation, RefusesObjectsOfOtherKinds) {
    OrxRegisterObjects<Sheet>(instance);
    ASSERT_EQ(OrxShareObject(instance, "Page", new Sheet), 0);
    // The page comes as an argument, inside a variant, behind another argument and as the value to
    // set. The 76 characters end with the bar, so the journal is left out of the comparison.
    for (const char* statement : {"o.Add Page", "Set v = Page\no.Add v", "o.Add 1, Page", "Set o.Add = Page"})
        EXPECT_EQ(
            Use(std::string("On Error Resume Next\n") + statement + "\nPrint Err; Error$").substr(0, 76),
            " 5 A variant contained an object of class Sheet, which is not an Ole2 class|")
            << statement;
    EXPECT_EQ(journal, "") << "the object was called";
}

TEST_F(Automation, AsksBusyObjectsAgainUntilTheMacroIsHalted) {
    int attempts = 0;
    // Two busy replies and then 7 make three calls for one Print, while the name is asked for
    // once.
    recorder->answer = [&attempts](const ORX_MEMBER_CALL& call) {
        if (++attempts < 3) return ORX_MEMBER_BUSY;
        *call.result = variant(ORX_VT_INTEGER, 7);
        return ORX_MEMBER_DONE;
    };
    EXPECT_EQ(Use("Print o.Title"), " 7 |?title 1/3= 1/3= 1/3= ");

    static orxThread* busyThread;
    // Static, as dispatch is a plain function pointer. It is called while the object stays busy,
    // and halting the thread there ends the waiting. On Error Resume Next doesn't catch that: the
    // run ends with -1005 and "goes on" is not shown.
    busyThread = thread;
    ORX_DESKTOP desktop{};
    desktop.dispatch = [](orxInstance*) -> int16_t { return OrxThreadHalt(busyThread) == 0; };
    ASSERT_EQ(OrxSetDesktop(instance, &desktop, sizeof desktop), 0);
    recorder->answer = [](const ORX_MEMBER_CALL&) { return ORX_MEMBER_BUSY; };
    EXPECT_EQ(Use("On Error Resume Next\nv = o.Title\nPrint \"goes on\""), "E-1005|1/3= ");
}

TEST_F(Automation, LimitsTheTextsOfACall) {
    // 29 texts are still passed. With a thirtieth the object doesn't see the arguments: draw and
    // then the default member are tried without them, and error 438 follows. A name of 99 letters
    // isn't even looked up, as the lack of a question mark shows.
    std::string texts = "\"a\"";
    for (int i = 1; i < 29; i++) texts += ", \"a\"";
    EXPECT_EQ(Use("o.Draw " + texts).substr(0, 12), "|?draw 4/1(\"");
    EXPECT_EQ(Use("o.Draw " + texts + ", \"b\""), "E438|4/3= 0/3= ");
    EXPECT_EQ(Use("o." + std::string(99, 'x')), "E438|0/3= ");
}

TEST_F(Automation, CanBeSwitchedOffByItsKeyword) {
    static std::string errors;
    const int32_t keywords[] = {210, 211};  // the second one ends the list
    orxContext* context = nullptr;
    ASSERT_EQ(OrxGetInstanceContext(instance, &context), 0);
    ASSERT_EQ(OrxCommandSet(context, 0, 1, keywords), 0);
    auto note = [](int16_t, ORX_ERROR code, int32_t, const char*, const char*) -> ORX_ERROR {
        errors += std::to_string(code) + ' ';
        return 0;
    };
    MemoryFiles::files["source"] =
        "Sub Main\nDim o As object\nSet o = CreateObject(\"x\")\nSet o = GetObject(\"x\")\nEnd Sub";
    OrxCompile(instance, "source", "main", note, nullptr, nullptr, nullptr);
    EXPECT_EQ(errors, "-2107 -2107 ");
}

TEST(AutomationSwitch, TakesTheNamesAway) {
    for (bool isOff : {false, true}) {
        // Made before OrxInitiate and destroyed after OrxTerminate, so the replaced message holds
        // for the instance's whole life.
        ReplacedMessage wanted(252, isOff ? "no" : "y");
        orxInstance* instance = nullptr;
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        EXPECT_EQ(OrxOleIsEnabled(instance), !isOff);
        // With automation on, each name must be known as a symbol or a type; switched off, it must
        // be neither.
        for (const char* name : {"CreateObject", "GetObject", "IUnknown", "object"})
            EXPECT_EQ(!lookupSymbol(name, *instance) && !lookupType(name, *instance), isOff) << name;
        EXPECT_EQ(OrxTerminate(instance), 0);
    }
    EXPECT_EQ(OrxOleIsEnabled(nullptr), 0);
}

TEST_F(Automation, CallsMembersThatTheCompilerKnows) {
    auto* description = new Description;
    ORX_DATATYPE type = 0;
    ASSERT_EQ(__OrxRegisterTypeInfo(instance, description, 0, &type, 0), 0);
    description->DropReference();
    auto use = [&](const std::string& statements) {
        journal.clear();
        return RunMain(
                   "Dim o As Recorder, p As object, v As Variant, s As String, i As Integer, l As Long\n"
                   "Set o = GetObject(, \"Test.Recorder\")\n" +
                   statements) +
               '|' + journal;
    };
    recorder->answer = [](const ORX_MEMBER_CALL&) { return ORX_MEMBER_DONE; };
    // No question mark appears, as the ids come from the description; 0x60020000 is noted as
    // 1610743808. Arguments are converted to the declared types: the 3 for r arrives as r3 and the
    // 5 for c as c50000.
    const std::pair<const char*, const char*> calls[] = {
        {"o.Count(1, 2) = 3", "|1/4(r3,2,1)[-3] "},
        {"s = \"a\"\no.Take 1, 2, 3, 4, 5, 6, s, \"b\", o",
         "|1610743808/1(object,\"b\",\"a\",t6,c50000,d4,r3,2,1) "},
        {"l = 2: s = \"a\": v = 4\no.Change l, s, v, p", "|-4/1(object,&4,&\"a\",&2) "},
        {"Set p = o.Child\nPrint p Is Nothing", "-1 |7/2= "},
    };
    for (auto [statements, expected] : calls) EXPECT_EQ(use(statements), expected) << statements;

    // Results are converted as an assignment would.
    OrxText five("5"), word("word");
    auto text = [](const OrxText& of) {
        ORX_VARIANT made = variant(ORX_VT_STRING);
        made.asString = OrxAllocString(of.Get());
        return made;
    };
    // Count is declared as an Integer: a Long 5 fits, 100000 gives error 6, the text "5" is
    // converted and "word" gives 13. Text shows 5 without the leading blank of a number, because
    // the result became a String.
    const std::tuple<const char*, ORX_VARIANT, const char*> results[] = {
        {"Count", variant(ORX_VT_LONG, 5), " 5  0 "},
        {"Count", variant(ORX_VT_BOOLEAN, 1), "-1  0 "},
        {"Count", variant(ORX_VT_LONG, 100000), " 6 "},
        {"Count", text(five), " 5  0 "},
        {"Count", text(word), " 13 "},
        {"Count", variant(ORX_VT_UNKNOWN), " 440 "},
        {"Text", variant(ORX_VT_LONG, 5), "5 0 "},
        {"Any", text(word), "word 0 "},
        {"Any", variant(ORX_VT_BOOLEAN, 1), "-1  0 "},
        {"Child", variant(ORX_VT_LONG, 5), " 13 "},
    };
    for (const auto& [member, value, expected] : results) {
        recorder->answer = [&value = value](const ORX_MEMBER_CALL& call) {
            return *call.result = value, ORX_MEMBER_DONE;
        };
        bool isObject = std::string_view(member) == "Child";
        std::string get = isObject ? "Set p = o.Child" : std::string("Print o.") + member + ";";
        EXPECT_EQ(use("On Error Resume Next\n" + get + "\nPrint Err").substr(0, std::strlen(expected)),
                  expected)
            << member << ' ' << describe(value);
    }
}

// A module tells the ids of the members that it calls, not their names.
TEST_F(Automation, ServesModulesThatAnotherInstanceCompiled) {
    // The test keeps its reference across the change of instances, because the same description is
    // registered twice, and drops it only after the second time.
    auto* description = new Description;
    ASSERT_EQ(__OrxRegisterTypeInfo(instance, description, 0, nullptr, 0), 0);
    Compile("main", R"(
        Sub Main
            Dim r As Recorder
            Set r = GetObject(, "Test.Recorder")
            r.Count(1, 2) = 3
            Print r.Count
        End Sub)");
    const std::string module = MemoryFiles::files["main"];
    // Only the base is torn down and set up again: Automation's own TearDown would take away the
    // recorder, which the new instance still has to find.
    Macros::TearDown();
    Macros::SetUp();
    OrxRegisterObjects<Sheet>(instance);  // so that the classes have other handles
    MemoryFiles::files["main"] = module;
    EXPECT_NE(Run("main"), " 7 ") << "the class is unknown";
    ASSERT_EQ(__OrxRegisterTypeInfo(instance, description, 0, nullptr, 0), 0);
    description->DropReference();
    journal.clear();
    EXPECT_EQ(Run("main"), " 7 ");
    EXPECT_EQ(journal, "1/4(r3,2,1)[-3] 1/2= ");
}

TEST_F(Automation, LetsKnownMembersChangeVariablesAndFail) {
    auto* description = new Description;
    ASSERT_EQ(__OrxRegisterTypeInfo(instance, description, 0, nullptr, 0), 0);
    description->DropReference();
    recorder->answer = [this](const ORX_MEMBER_CALL& call) {
        if (call.result) {
            call.result->type = ORX_VT_OBJECT;
            call.result->asObject = static_cast<OrxObject*>(recorder);
            return recorder->AddReference(), ORX_MEMBER_DONE;
        }
        if (call.id != -4) throw OrxObjectError("Phonebook", "No such name");
        // Arguments arrive last first, so for o.Change l, s, v, p number 0 is p, 1 is v, 2 is s
        // and 3 is l.
        auto at = [&call](int i) { return call.arguments[size_t(i)].asReference.Get(); };
        *static_cast<orxRef<void>*>(at(0)) = static_cast<OrxObject*>(recorder);
        recorder->AddReference();
        // v and s hold strings that have to be freed before they are overwritten; p is still
        // Nothing, so it needed no release.
        OrxVariantClear(static_cast<ORX_VARIANT*>(at(1)));
        *static_cast<ORX_VARIANT*>(at(1)) = variant(ORX_VT_BOOLEAN, 1);
        OrxFreeString(*static_cast<orxRef<char>*>(at(2)));
        *static_cast<orxRef<char>*>(at(2)) = OrxAllocString("new");
        int32_t number = 70000;
        std::memcpy(at(3), &number, sizeof number);
        return ORX_MEMBER_DONE;
    };
    // 70000 is more than an Integer holds, so it shows that the whole Long was written. For a
    // known member, source and text are joined by a bare colon, while a member called by name has
    // a blank behind it.
    EXPECT_EQ(RunMain(R"(
        Dim o As Recorder, p As object, v As Variant, s As String, l As Long
        Set o = GetObject(, "Test.Recorder")
        s = "old": v = "old"
        o.Change l, s, v, p
        Print l; s; v; p Is Nothing;
        Set o = o.Child.Child
        On Error Resume Next
        Set o.Child = p
        Print Err; Error$)"),
              " 70000 new-1  0  440 Phonebook:No such name");
}

TEST_F(Automation, GivesKnownMembersThirtyOneArguments) {
    std::vector<std::string> names;
    for (int i = 0; i < 32; i++) names.push_back("p" + std::to_string(i));
    std::vector<ORX_PARAMDESC> parameters;
    // names is complete before c_str is taken, since a growing vector moves its strings and can
    // leave such pointers dangling. The same holds for parameters, over which member lays its
    // spans.
    for (const std::string& name : names) parameters.push_back({name.c_str(), {ORX_VT_INTEGER}});
    auto member = [&](const char* name, size_t count) {
        return ORX_FUNCDESC{.memberId = 1,
                            .name = name,
                            .kind = ORX_FUNCDESC::Dispatch,
                            .parameters = std::span(parameters).first(count)};
    };
    const ORX_FUNCDESC members[] = {member("Many", 31), member("TooMany", 32)};
    auto* description = new orxTypeInfo(orxTypeInfo::Dispatch, "Recorder", {1, 2, 3, {}});
    description->functions = members;
    ASSERT_EQ(__OrxRegisterTypeInfo(instance, description, 0, nullptr, 0), 0);
    description->DropReference();

    std::string given = "1", seen = "1";
    for (int i = 2; i <= 31; i++) {
        given += "," + std::to_string(i);
        seen = std::to_string(i) + "," + seen;
    }
    const std::string use = "Dim r As Recorder\nSet r = o\n";
    EXPECT_EQ(Use(use + "r.Many " + given), "|1/1(" + seen + ") ");
    // A member with 32 parameters isn't called through the description: its name is asked for
    // instead, which the recorder doesn't know, so a bare question mark and a try of the default
    // member follow.
    EXPECT_EQ(Use(use + "r.TooMany " + given + ", 32").substr(0, 15), "E438|?0/3= ");
}
