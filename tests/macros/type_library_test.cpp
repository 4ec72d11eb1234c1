/*
 * Describes a small automation library by hand and checks what macros can do with it once it is
 * registered. Lamp is the real object behind it; Library builds the type descriptions and links
 * them, with entries that lead to Lamp's methods. TypeLibrary registers a description in the
 * instance, compiles macros against it, and at the end checks that the engine has let go of all
 * descriptions and lamps. Registered classes get most members only when a macro names them, which
 * several tests depend on.
 */
#include "core/instance/instance.h"
#include "core/orx_automation.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "macros.h"
#include "temporary_folder.h"

// A host that describes its classes, constants and functions as an automation library does.

namespace {

// The number alone tells these ids apart; the other fields are the same in each.
constexpr ORX_GUID guid(uint32_t number) {
    return {number, 1, 2, {3, 4, 5, 6, 7, 8, 9, 10}};
}
// The well-known id of COM's IUnknown.
constexpr ORX_GUID unknownId = {0, 0, 0, {0xc0, 0, 0, 0, 0, 0, 0, 0x46}};
constexpr ORX_GUID deviceId = guid(1), lampId = guid(2), switchId = guid(3);

// Shows Level and Name as the interface Device, and the rest as Lamp.
class Lamp : public OrxAutomationObject {
public:
    // Counts the living objects, so TearDown can tell whether a reference was left over.
    Lamp() { alive++; }
    ~Lamp() override { alive--; }

    // Serves both interfaces with the same object and adds a reference for the caller, as COM
    // demands. Any other id gives null, which is how the conversion to Switch fails.
    OrxAutomationObject* GetInterface(const ORX_GUID& id) override {
        if (id != deviceId && id != lampId) return nullptr;
        AddReference();
        return this;
    }

    int32_t GetLevel(int16_t* result) { return *result = level, 0; }
    // A level above 9 is refused with 1001, which the macro sees in Err, and the old level stays.
    int32_t PutLevel(int16_t newLevel) { return newLevel > 9 ? 1001 : (level = newLevel, 0); }
    int32_t Describe(ORX_DESCR* prefix, ORX_DESCR* result) {
        orxThread* thread = nullptr;
        OrxGetCurrentThread(&thread);
        // The prefix is taken by its length, without relying on a zero at its end.
        std::string text = std::string(prefix->data.Get(), prefix->length) + std::to_string(level);
        *result = OrxCreateSzDescr(thread, text.c_str());
        return 0;
    }
    // Objects know nothing of the engine's classes, so they leave out which one theirs has.
    int32_t Exchange(ORX_VARIANT* shade, ORX_VARIANT* result) {
        // The exception carries the text and number that the macro finds in Error$ and Err.
        if (shade->type != ORX_VT_EMPTY) throw OrxObjectError("Lamps", "The lamp has a shade", 1002);
        shade->type = result->type = ORX_VT_OBJECT;
        // The reference that the new lamp starts with goes to the variant.
        shade->asObject = static_cast<OrxObject*>(new Lamp);
        result->asObject = static_cast<OrxObject*>(this);
        // The result holds this object as well, and whoever clears it drops a reference.
        AddReference();
        return 0;
    }
    int32_t Twin(Lamp** result) {
        *result = new Lamp;
        (*result)->level = int16_t(level * 2);
        return 0;
    }

    static inline int alive = 0;
    static inline ORX_GUID madeAs{};
    int16_t level = 1;
};

// Turns a method of Lamp into a plain entry point that a description can hold.
template <auto method>
ORX_ENTRY entry() {
    return reinterpret_cast<ORX_ENTRY>(OrxAdapter<method>);
}

// The second value is the depth of reference: 0 for what is passed in, 1 for a result that the
// method writes, and 2 for the Lamp** of Twin.
constexpr ORX_TYPEDESC integer{ORX_VT_INTEGER}, integerOut{ORX_VT_INTEGER, 1}, text{ORX_VT_STRING},
    textOut{ORX_VT_STRING, 1}, error{ORX_VT_RESULT}, real{ORX_VT_DOUBLE};

class Library {
public:
    // Runs after all members have their values, so the descriptions can point to the arrays
    // further down. Those arrays belong to Library, which must therefore outlive the
    // registrations.
    Library() {
        device->implemented = deviceBase;
        device->functions = deviceFunctions;
        lamp->implemented = lampBase;
        lamp->functions = lampFunctions;
        lampClass->implemented = lampInterfaces;
        lampClass->create = [](const ORX_GUID& interface) -> OrxAutomationObject* {
            // Remembers which interface was asked for, so a test can check that it was the default
            // one.
            Lamp::madeAs = interface;
            return new Lamp;
        };
        // The dispatch interface takes its slots from ILamp, and so its class gets the parent
        // Device.
        dual->slotPart = lamp;
        dispatchOnly->implemented = dispatchBase;
        dispatchOnly->variables = properties;
        shades->variables = constants;
        calls->functions = exports;
    }
    ~Library() {
        // Drops the reference from new; the engine holds its own.
        for (orxTypeInfo* type : All()) type->DropReference();
    }
    std::vector<orxTypeInfo*> All() const {
        return {unknown, device, lamp, lampClass, dual, dispatchOnly, shades, calls};
    }

    using Type = orxTypeInfo;
    Type* unknown = new Type(Type::Interface, "IUnknown", unknownId);
    // Registered as Device, without the prefix _orx.
    Type* device = new Type(Type::Interface, "_orxDevice", deviceId);
    Type* lamp = new Type(Type::Interface, "ILamp", lampId);
    Type* lampClass = new Type(Type::Class, "Lamp", guid(10));
    Type* dual = new Type(Type::Dispatch, "DualLamp", guid(11));
    Type* dispatchOnly = new Type(Type::Dispatch, "Switch", switchId);
    Type* shades = new Type(Type::Enum, "Shades");
    Type* calls = new Type(Type::Module, "Calls");

private:
    ORX_IMPLEMENTED deviceBase[1] = {{unknown}};
    ORX_IMPLEMENTED lampBase[1] = {{device}};
    ORX_IMPLEMENTED dispatchBase[1] = {{unknown}};
    // The default interface stands last on purpose: taking the first entry, or the first that
    // isn't a source, would pick the wrong one.
    ORX_IMPLEMENTED lampInterfaces[3] = {
        {dispatchOnly, ORX_IMPLEMENTED::Source}, {device}, {lamp, ORX_IMPLEMENTED::Default}};
    ORX_PARAMDESC levelResult[1] = {{"result", integerOut, true}};
    ORX_PARAMDESC newLevel[1] = {{"level", integer}};
    ORX_PARAMDESC describing[2] = {{"prefix", text}, {"result", textOut, true}};
    ORX_PARAMDESC exchanging[2] = {{"shade", {ORX_VT_VARIANT, 1}}, {"result", {ORX_VT_VARIANT, 1}, true}};
    ORX_PARAMDESC twin[1] = {{"result", {ORX_VT_USERDEFINED, 2, lamp}, true}};
    // The three methods of IUnknown take the slots at 0, 4 and 8, so these begin at 12, and ILamp
    // goes on at 20. Reading and writing Level share the member id and differ in invokeKind.
    ORX_FUNCDESC deviceFunctions[2] = {{.memberId = 1,
                                        .name = "Level",
                                        .invokeKind = ORXINVOKE_PROPERTYGET,
                                        .slotOffset = 12,
                                        .entry = entry<&Lamp::GetLevel>(),
                                        .parameters = levelResult,
                                        .result = error},
                                       {.memberId = 1,
                                        .name = "Level",
                                        .invokeKind = ORXINVOKE_PROPERTYSET,
                                        .slotOffset = 16,
                                        .entry = entry<&Lamp::PutLevel>(),
                                        .parameters = newLevel,
                                        .result = error}};
    ORX_FUNCDESC lampFunctions[3] = {{.memberId = 2,
                                      .name = "Describe",
                                      .slotOffset = 20,
                                      .entry = entry<&Lamp::Describe>(),
                                      .parameters = describing,
                                      .result = error},
                                     {.memberId = 3,
                                      .name = "Twin",
                                      .slotOffset = 24,
                                      .entry = entry<&Lamp::Twin>(),
                                      .parameters = twin,
                                      .result = error},
                                     {.memberId = 4,
                                      .name = "Exchange",
                                      .slotOffset = 28,
                                      .entry = entry<&Lamp::Exchange>(),
                                      .parameters = exchanging,
                                      .result = error}};
    // State can be read and written, Age only read, which gives two forms and one.
    ORX_VARDESC properties[2] = {
        {.memberId = 1, .name = "State", .type = integer, .kind = ORX_VARDESC::Dispatch},
        {.memberId = 2, .name = "Age", .type = integer, .kind = ORX_VARDESC::Dispatch, .isReadOnly = true}};
    // Declared before values, which takes its text.
    OrxText bright{"bright"};
    ORX_VARIANT values[2] = {{ORX_VT_LONG, {}, 0, {.asLong = 7}},
                             {ORX_VT_STRING, {}, 0, {.asString = bright.Get()}}};
    ORX_VARDESC constants[2] = {{.memberId = 1, .name = "Dark", .type = integer, .value = &values[0]},
                                {.memberId = 2, .name = "Bright", .type = text, .value = &values[1]}};
    ORX_PARAMDESC powers[2] = {{"base", real}, {"exponent", real}};
    // Power calls the C library's pow. Numbered has just an ordinal, which Linux libraries don't
    // offer, so it can be registered but fails with error 35 when called.
    ORX_FUNCDESC exports[2] = {{.memberId = 1,
                                .name = "Power",
                                .convention = ORX_FUNCDESC::C,
                                .parameters = powers,
                                .result = real,
                                .library = "libm.so.6",
                                .entryName = "pow"},
                               {.memberId = 2, .name = "Numbered", .library = "libm.so.6", .ordinal = 5}};
};

class TypeLibrary : public Macros {
protected:
    void TearDown() override {
        // Takes an extra reference to each description, so that they can still be counted after
        // the instance has ended.
        for (orxTypeInfo* type : library.All()) type->AddReference();
        Macros::TearDown();
        // What remains is the reference of Library; a higher count means that the engine kept one.
        for (orxTypeInfo* type : library.All()) EXPECT_EQ(type->DropReference(), 1);
        EXPECT_EQ(Lamp::alive, 0);
    }
    ORX_ERROR Register(orxTypeInfo* type, uint16_t flags = 0, uint16_t wide = 0) {
        return __OrxRegisterTypeInfo(instance, type, flags, &registered, wide);
    }
    HostClass* Class(const char* name) { return classFromType(*instance, OrxGetClass(instance, name)); }

    Library library;
    ORX_DATATYPE registered = 0;
};

}  // namespace

TEST_F(TypeLibrary, GivesMacrosObjectsWhoseMembersAreRegisteredWhenNamed) {
    EXPECT_EQ(Register(library.lampClass), 0);
    // No macro has named Describe yet, so the class doesn't know it; after the run it does.
    EXPECT_EQ(Class("Lamp")->FindRegisteredMember("Describe"), nullptr);
    // Twin doubles level 4 to 8. The refused 10 leaves the level at 4.
    EXPECT_EQ(RunMain(R"(
        Dim l As Lamp
        Set l = New Lamp
        l.Level = 4
        Print l.Level; l.Describe("level "); l.Twin.Level;
        On Error Resume Next
        l.Level = 10
        Print Err; l.Level)"),
              " 4 level 4 8  1001  4 ");
    EXPECT_EQ(Lamp::madeAs, lampId);
    EXPECT_NE(Class("Lamp")->FindRegisteredMember("Describe"), nullptr);
    EXPECT_EQ(Class("Lamp")->parent, Class("Device"));
    EXPECT_EQ(Class("Device")->parent, Class("IUnknown"));
}

TEST_F(TypeLibrary, ExchangesObjectsInVariants) {
    EXPECT_EQ(Register(library.lampClass), 0);
    // The first Exchange finds v empty, puts a new lamp of level 1 there and returns l itself with
    // level 3. The second finds v filled and throws. With Clipboard in v the engine raises error 5
    // itself, as that object isn't an automation object.
    EXPECT_EQ(RunMain(R"(
        Dim l As New Lamp, other As Lamp, v As Variant, w As Variant
        l.Level = 3
        Set w = l.Exchange(v)
        Set other = w
        Print other.Level;
        Set other = v
        Print other.Level;
        On Error Resume Next
        Set w = l.Exchange(v)
        Print Err; Error$;
        Set v = Clipboard
        Set w = l.Exchange(v)
        Print Err; Error$)"),
              " 3  1  1002 The lamp has a shade 5 "
              "A variant contained an object of class _Clipboard, which is not an Ole2 class");
}

TEST_F(TypeLibrary, GivesMacrosConstantsAndFunctions) {
    EXPECT_EQ(Register(library.shades), 0);
    EXPECT_EQ(Register(library.calls), 0);
    EXPECT_EQ(RunMain("Print Dark; Bright; Power(2, 10)"), " 7 bright 1024 ");
    EXPECT_EQ(RunMain("Numbered"), "E35");
}

TEST_F(TypeLibrary, TellsDispatchInterfacesApart) {
    EXPECT_EQ(Register(library.dual), 0);
    EXPECT_EQ(Class("DualLamp")->parent, Class("Device"));
    // Flag 1 registers all members at once, so the forms can be counted without a macro.
    EXPECT_EQ(Register(library.dispatchOnly, 1), 0);
    EXPECT_EQ(Class("Switch")->parent, Class("object"));
    EXPECT_EQ(Class("Switch")->classFlags & 4, 4);
    // Follows the chain of overloads; the member must be registered, as a missing one would give
    // null.
    auto forms = [this](const char* member) {
        int count = 0;
        for (auto* form = Class("Switch")->FindRegisteredMember(member)->overloads.get(); form;
             form = form->next.get())
            count++;
        return count;
    };
    EXPECT_EQ(forms("State"), 2);
    EXPECT_EQ(forms("Age"), 1);
}

TEST_F(TypeLibrary, SaysWhatCannotBeRegistered) {
    EXPECT_EQ(Register(nullptr), -2521);
    library.unknown->kind = orxTypeInfo::Record;
    EXPECT_EQ(Register(library.unknown), -2521);
    EXPECT_EQ(Register(library.lamp), 0);
    // A second registration is an error, unless flag 2 allows it and gives the known type again.
    EXPECT_EQ(Register(library.lamp), -2123);
    // Copied, because the next Register writes to registered.
    ORX_DATATYPE known = registered;
    EXPECT_EQ(Register(library.lamp, 2), 0);
    EXPECT_EQ(registered, known);
}

TEST_F(TypeLibrary, ConvertsObjectsBetweenInterfaces) {
    EXPECT_EQ(Register(library.lampClass), 0);
    EXPECT_EQ(Register(library.dispatchOnly), 0);
    // Lamp's GetInterface knows Device and ILamp, so Set l = d works, while Switch gets null and
    // error 441.
    EXPECT_EQ(RunMain(R"(
        Dim d As Device, l As Lamp, s As Switch
        Set d = New Lamp
        Set l = d
        Print l.Describe("") ; d.Level;
        Set s = l)"),
              "1 1 E441");
}

TEST_F(TypeLibrary, LetsTheHostConvertObjectsForItsOwnClasses) {
    EXPECT_EQ(Register(library.lampClass), 0);
    orxOleApplHandle* handle = nullptr;
    ORX_LONG hostValue = 0;
    // Called when the macro sets a variable of class Own to a lamp. It writes the handle's value
    // 42 to the level, and so the level of 1 is shown as 42.
    auto convert = [](orxContext*, ORX_LONG value, void* object) -> void* {
        // The pointer was stored as an OrxObject, so it must become one again before the cast to
        // Lamp.
        auto* lamp = static_cast<Lamp*>(static_cast<OrxObject*>(object));
        lamp->level = int16_t(value);
        // The variable o gets a reference of its own and later drops it.
        lamp->AddReference();
        return object;
    };
    EXPECT_EQ(OrxCreateOleApplHandle(instance, convert, 42, &handle), 0);
    EXPECT_EQ(OrxConvertHandleFromApplHandle(handle, &hostValue), 0);
    EXPECT_EQ(hostValue, 42);
    ORX_DATATYPE parent = OrxGetClass(instance, "IUnknown");
    int16_t failingRow = 0;
    ORX_ERROR rowError = 0;
    OrxRegisterClass(instance, "Own", 0, handle, 1, &parent, 0, nullptr, nullptr, nullptr, 0, &failingRow,
                     &rowError);
    EXPECT_EQ(RunMain("Dim l As New Lamp, o As Own\nl.Level = 1\nSet o = l\nPrint l.Level"), " 42 ");
    // Destroyed after the macro, since class Own uses the handle while it runs.
    EXPECT_EQ(OrxDestroyOleApplHandle(handle), 0);
}

TEST_F(TypeLibrary, RefusesModulesThatKnewAnotherVersion) {
    EXPECT_EQ(Register(library.lampClass), 0);
    EXPECT_EQ(RunMain("Dim l As New Lamp\nl.Level = 2"), "");
    // Makes the next Run load the compiled module afresh, which is when the versions are compared.
    EXPECT_EQ(OrxUnloadByName(instance, "main"), 0);
    library.lamp->minorVersion = 1;
    EXPECT_EQ(Run("main"), "E-2449");
}

// A module compiled earlier names members that nothing has registered in this instance yet.
TEST_F(TypeLibrary, ServesModulesThatAnotherInstanceCompiled) {
    EXPECT_EQ(Register(library.lampClass), 0);
    Compile("main", R"(
        Sub Main
            Dim l As New Lamp
            l.Level = 4
            Print l.Level; l.Describe("x"); l.Twin.Level
        End Sub)");
    // Keeps the compiled module, to be put back for the new instance below.
    std::string module = MemoryFiles::files["main"];
    // The base's TearDown, not the fixture's own, which would count references and lamps too
    // early.
    Macros::TearDown();
    Macros::SetUp();
    MemoryFiles::files["main"] = module;
    EXPECT_EQ(Register(library.lampClass), 0);
    EXPECT_EQ(Run("main"), " 4 x4 8 ");
}

TEST_F(TypeLibrary, TracesRegistrationsAndTheirErrors) {
    constexpr uint16_t allMembers = 1, traced = 4;
    TemporaryFolder folder;
    // Each of the first four has one thing that can't be registered, and Fine has none. Their
    // names are wide, as the last argument of Register says.
    ORX_FUNCDESC functions[] = {{.memberId = 1, .name = u"Whatever", .convention = 7},
                                {.memberId = 2, .name = u"Other", .invokeKind = 16},
                                {.memberId = 3, .name = u"Loc\u00e1l", .kind = ORX_FUNCDESC::Static},
                                {.memberId = 4, .name = u"Array", .result = {99}},
                                {.memberId = 5, .name = u"Fine"}};
    library.lamp->name = u"_ORXOdd\u2026";
    // Cuts the link to Device and IUnknown, whose names are narrow.
    library.lamp->implemented = {};
    library.lamp->functions = functions;
    // Faulty methods are traced and left out, but the registration itself succeeds. The trace uses
    // one-byte characters: \x85 for the ellipsis and \xe1 for á.
    EXPECT_EQ(Register(library.lamp, allMembers | traced, 1), 0);
    EXPECT_EQ(folder.Read("regmsg.dat"),
              "Processing TypeInfo _ORXOdd\x85\n"
              "Registration Name: Odd\x85\n"
              "Registering <All>\n"
              "Registering method Whatever in class Odd\x85\n"
              "Bad calling convention 7\n"
              "Registering method Other in class Odd\x85\n"
              "Unsupported \"invkind\": 16\n"
              "Registering method Loc\xe1l in class Odd\x85\n"
              "Unsupported \"funckind\": 3\n"
              "Registering method Array in class Odd\x85\n"
              "Memid 4 has an unsupported return type\n"
              "Registering method Fine in class Odd\x85\n");
    EXPECT_NE(Class("Odd\x85"), nullptr);
}
