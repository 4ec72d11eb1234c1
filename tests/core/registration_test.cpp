/*
 * Exercises the functions by which a host adds classes, methods, constants, variables and library
 * functions to an instance, and takes them away again. Most tests register something through the
 * fixture, then look at the resulting symbol or descriptor directly, or compare the error code of
 * a refusal. Type words tie the parts together: registering a class returns one, and parents,
 * parameters and variables refer to the class by it. Unregistering a type works in two steps, the
 * name first and what depends on it with OrxUnregisterClean.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/instance/instance.h"
#include "core/orx.h"
#include "core/orx_c.h"  // doesn't compile where its declarations are others
#include "core/symbols/constant_symbol.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/registration.h"
#include "core/values/string.h"

namespace {

constexpr ORX_DATATYPE byValue = ORX_DATATYPE_BYVAL;
constexpr ORX_DATATYPE integerArgument = ORX_DATATYPE_INTEGER | byValue;
// Marks the value that a property assignment hands over; such a row needs exactly one.
constexpr ORX_DATATYPE assigned = integerArgument | ORX_DATATYPE_RHS;
// Marks a string parameter that the method fills as its result.
constexpr ORX_DATATYPE filled = ORX_DATATYPE_STRING | ORX_DATATYPE_RETVAL;

// Gives a row that a class accepts as it stands. The binding stays zero, with which the row is
// refused as a free function (-2549).
ORX_METHOD rowNamed(const char* name) {
    ORX_METHOD row{};
    row.name = name;
    row.callingConvention = ORX_CONVENTION_METHOD;
    row.invokeKind = ORXINVOKE_FUNC;
    row.result = ORX_DATATYPE_INTEGER;
    return row;
}

class Registration : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // A parent of 0 means none: the comparison then passes a count of 0, and the pointer to
    // `parent` goes unused. Errors in rows don't show in the returned type but in `failingRow` and
    // `rowError`.
    ORX_DATATYPE Class(const char* name, std::vector<ORX_METHOD> rows = {}, uint16_t flags = 0,
                       ORX_DATATYPE parent = 0) {
        return OrxRegisterClass(instance, name, 0, nullptr, parent != 0, &parent, uint16_t(rows.size()),
                                rows.data(), nullptr, nullptr, flags, &failingRow, &rowError);
    }
    // Dereferences the result unchecked, so the type must belong to a class that still exists.
    HostClass& ClassOf(ORX_DATATYPE type) { return *classFromType(*instance, type); }
    // Returns the head of the list of forms; `next` leads to older ones. The cast requires that
    // the name is a procedure, built in or from a library.
    const ProcDescriptor& FormsOf(const char* name) {
        return *static_cast<ProcedureSymbol*>(findBuiltinSymbol(name, *instance))->overloads;
    }

    // What the host is told as it unregisters: "name.member ", with "!" for a type that goes.
    static void Note(orxInstance*, int16_t isType, const char* name, const char* member) {
        notes += std::string(isType ? "!" : "") + name + (member ? std::string(".") + member : "") + " ";
    }

    orxInstance* instance = nullptr;
    int16_t failingRow = -1;
    ORX_ERROR rowError = 0;
    // Static because Note is a plain function. It outlives a test, so it is cleared before use.
    static inline std::string notes;
};

}  // namespace

TEST_F(Registration, ListsBuiltinFormsNewestFirst) {
    const ProcDescriptor& date = FormsOf("DATE");
    EXPECT_EQ(date.memberId, 26u);
    // The form with the higher id was added later and so comes first.
    EXPECT_EQ(date.next->memberId, 23u);
    const ProcDescriptor& left = FormsOf("left");
    EXPECT_EQ(left.convention, 13);
    EXPECT_EQ(left.parameterNames, (std::vector<std::string>{"string", "length"}));
    // One more than the names, because the context comes first and has no name.
    EXPECT_EQ(left.parameters.size(), 3u);
    EXPECT_EQ(left.parameters[0], ORX_DATATYPE_CONTEXT);
    // Built-in names are still found in any case after this, and the symbols aren't rebuilt: the
    // address of the form stays the same.
    instance->names->MakeCaseSensitive();
    EXPECT_EQ(&FormsOf("LEFT"), &left);
    EXPECT_NE(lookupSymbol("lEFT", *instance), nullptr);
}

TEST_F(Registration, RefusesWrongRows) {
    ORX_PARAM named[] = {{"one", integerArgument}, {"two", integerArgument}};
    ORX_PARAM halfNamed[] = {{"one", integerArgument}, {nullptr, integerArgument}};
    ORX_PARAM sameName[] = {{"one", integerArgument}, {"ONE", integerArgument}};
    ORX_PARAM twoAssigned[] = {{nullptr, assigned}, {nullptr, assigned}};
    ORX_PARAM twoFilled[] = {{nullptr, filled}, {nullptr, filled}};
    ORX_PARAM self[] = {{nullptr, ORX_DT_CLASSSELF | byValue}, {nullptr, ORX_DATATYPE_CONTEXT}};
    // Copies the row but keeps a pointer to the parameters, so the arrays above must live as long
    // as the cases.
    auto with = [](ORX_METHOD row, const ORX_PARAM* parameters, uint16_t count = 2) {
        row.parameters = parameters;
        row.parameterCount = count;
        return row;
    };
    auto of = [](ORX_METHOD row, int32_t invokeKind, int32_t binding = ORXFUNC_VIRTUAL) {
        row.invokeKind = invokeKind;
        row.binding = binding;
        return row;
    };
    auto reserved = [&](const char* name, int32_t binding, int32_t convention = ORX_RMCC) {
        ORX_METHOD row = of(rowNamed(name), ORXINVOKE_FUNC, binding);
        row.callingConvention = convention;
        return row;
    };
    // Returns a string and also has a parameter to fill, two places for one result; that is
    // refused with -2554.
    ORX_METHOD text = with(rowNamed("m"), twoFilled, 1),
               byDefault = of(rowNamed("f"), ORXINVOKE_FUNC, ORXFUNC_PLAIN);
    text.result = ORX_DATATYPE_STRING;
    byDefault.flags = ORX_METHOD_DEFAULT;
    ORX_DATATYPE type = Class("Thing");
    // Each row is tried as a member of a class and as a free function. Where several rules are
    // broken, the order of the checks shows: a property with a virtual binding gives -2548 as a
    // function, so the kind is looked at before the binding, and _ADDREF with a virtual binding
    // gives -2549, so the binding is looked at before the reserved name.
    struct {
        ORX_METHOD row;
        ORX_ERROR asMember, asFunction;
    } cases[] = {
        {of(with(rowNamed("m"), named), ORXINVOKE_FUNC, ORXFUNC_PLAIN), 0, 0},
        {rowNamed("m"), 0, -2549},
        {of(rowNamed("m"), ORXINVOKE_PROPERTYGET), 0, -2548},
        {byDefault, 0, -2550},
        {reserved("_ADDREF", ORXFUNC_VIRTUAL), 0, -2549},
        {reserved("_addRef", ORXFUNC_PLAIN), 0, -2546},
        {reserved("_new", ORXFUNC_VIRTUAL), -2446, -2549},
        {reserved("_typeOf", ORXFUNC_DISPATCH), -2446, -2546},
        {reserved("_typeOf", ORXFUNC_PLAIN, 20), -2445, -2546},
        {with(reserved("_typeOf", ORXFUNC_PLAIN), named), -2444, -2546},
        {reserved("_other", ORXFUNC_PLAIN), -2443, -2546},
        {of(rowNamed("m"), ORXINVOKE_FUNC, ORXFUNC_DLL), -2485, -2485},
        {of(with(rowNamed("m"), halfNamed), ORXINVOKE_FUNC, ORXFUNC_PLAIN), -2516, -2516},
        {of(with(rowNamed("m"), sameName), ORXINVOKE_FUNC, ORXFUNC_PLAIN), -120, -120},
        {of(with(rowNamed("m"), self), ORXINVOKE_FUNC, ORXFUNC_PLAIN), 0, -2547},
        {with(rowNamed("m"), twoFilled), -2553, -2549},
        {with(rowNamed("m"), twoFilled, 1), 0, -2549},
        {text, -2554, -2549},
        {of(with(rowNamed("p"), twoAssigned), ORXINVOKE_PROPERTYSET), -2490, -2548},
        {of(with(rowNamed("p"), twoAssigned, 1), ORXINVOKE_PROPERTYSET), 0, -2548},
        {of(rowNamed("p"), ORXINVOKE_PROPERTYPUTREF), -2490, -2548},
        {with(rowNamed("m"), twoAssigned, 1), -2491, -2549},
    };
    // Accepted rows stay on the class, so later rows called "m" add forms to a member that already
    // exists.
    for (auto& [row, asMember, asFunction] : cases) {
        std::string at = std::string(row.name) + " " + std::to_string(asMember);
        EXPECT_EQ(OrxRegisterMethod(instance, type, 1, &row, &failingRow), asMember) << at;
        EXPECT_EQ(OrxRegisterMethod(instance, ORX_DT_NOT_A_CLASS, 1, &row, &failingRow), asFunction) << at;
    }
}

TEST_F(Registration, KeepsTheRowsBeforeAWrongOne) {
    ORX_PARAM twoAssigned[] = {{nullptr, assigned}, {nullptr, assigned}};
    ORX_METHOD set = rowNamed("Second");
    set.invokeKind = ORXINVOKE_PROPERTYSET;
    set.parameters = twoAssigned;
    set.parameterCount = 2;
    // The row at index 1 is wrong because it has two assigned values. The class is created all the
    // same and keeps the row before it, while the row after it isn't reached.
    ORX_DATATYPE type = Class("Thing", {rowNamed("First"), set, rowNamed("Third")});
    ASSERT_FALSE(OrxIsTypeError(type));
    EXPECT_EQ(rowError, -2490);
    EXPECT_EQ(failingRow, 1);
    EXPECT_NE(ClassOf(type).FindMember("first"), nullptr);
    EXPECT_EQ(ClassOf(type).FindMember("third"), nullptr);
}

TEST_F(Registration, DescribesMembers) {
    // The context comes last here and doesn't count as an argument: with one optional parameter,
    // it is "other" that becomes optional.
    ORX_PARAM parameters[] = {
        {"index", integerArgument}, {"other", ORX_DT_CLASSSELF}, {nullptr, ORX_DATATYPE_CONTEXT | byValue}};
    ORX_METHOD item = rowNamed("Item"), item2 = rowNamed("ITEM");
    item.parameters = parameters;
    item.parameterCount = 3;
    item.optionalCount = 1;
    item.flags = ORX_METHOD_DEFAULT;
    item.result = ORX_DT_CLASSSELF;
    item.id = 5;
    // The two names differ just in case, so this row becomes a second form of the same member.
    item2.id = 6;
    ORX_DATATYPE type = Class("Thing", {item, item2}, ORX_CLASS_CREATABLE);
    // Without this stop, a refused row would let the lines below follow a null pointer.
    ASSERT_EQ(rowError, 0);
    const ProcDescriptor* newest = ClassOf(type).FindMember("item")->overloads.get();
    EXPECT_EQ(newest->memberId, 6u);
    const ProcDescriptor& form = *newest->next;
    EXPECT_EQ(form.resultType, type);
    EXPECT_EQ(form.classType, type);
    // ORX_DT_CLASSSELF is replaced by the class's own type. As the parameter isn't passed by
    // value, the low bits change from 8 to 5.
    ORX_DATATYPE receivesObject = (type & ~0x8u) | 0x5 | ORX_DATATYPE_OPTIONAL;
    // The receiver, 0x10b, is put in front of the declared parameters.
    EXPECT_EQ(form.parameters, (std::vector<ORX_DATATYPE>{0x10b, integerArgument, receivesObject,
                                                          ORX_DATATYPE_CONTEXT | byValue}));
    EXPECT_EQ(form.parameterNames, (std::vector<std::string>{"index", "other"}));
    // The empty name finds the form flagged as default, id 5, though the other form is newer.
    EXPECT_EQ(ClassOf(type).FindMember("")->overloads->memberId, 5u);
    EXPECT_EQ(ClassOf(type).FindMemberById(6), newest);
}

TEST_F(Registration, LinksClasses) {
    ORX_DATATYPE base = Class("Base"), sealed = Class("Sealed", {}, ORX_CLASS_NOSUBCLASSES);
    // Builds Base, Child and Grandchild as one chain; Other is a second branch under Base, and
    // Sealed stands alone.
    ORX_DATATYPE child = Class("Child", {}, ORX_CLASS_CHECKED, base),
                 grandchild = Class("Grandchild", {}, 0, child);
    ORX_DATATYPE other = Class("Other", {}, 0, base);
    // An error travels as a type word: 0x000F in the low half and the code in the high half.
    // 0xF7B5 is 63413, that is -2123 as a signed 16-bit number.
    EXPECT_EQ(Class("BASE"), 0xF7B5000F);
    EXPECT_EQ(OrxTypeError(Class("New", {}, 0, sealed)), -2466);
    EXPECT_EQ(OrxTypeError(Class("New", {}, 0, ORX_DATATYPE_INTEGER)), -2437);
    EXPECT_EQ(OrxTypeError(Class("")), -1043);

    uint16_t baseHandle = typeHandleOf(base), childHandle = typeHandleOf(child),
             grandchildHandle = typeHandleOf(grandchild), otherHandle = typeHandleOf(other);
    // Counts the links upwards: Grandchild to Child to Base makes 2. Against the direction the
    // answer is -1, and a handle of 0 is taken as 0 steps away.
    EXPECT_EQ(derivationSteps(*instance, grandchildHandle, baseHandle), 2);
    EXPECT_EQ(derivationSteps(*instance, baseHandle, grandchildHandle), -1);
    EXPECT_EQ(derivationSteps(*instance, 0, baseHandle), 0);
    EXPECT_EQ(commonBaseClass(*instance, grandchildHandle, otherHandle), baseHandle);
    // A handle of 0 puts up no condition, so the other class is the answer; classes without a
    // common ancestor give 0.
    EXPECT_EQ(commonBaseClass(*instance, childHandle, 0), childHandle);
    EXPECT_EQ(commonBaseClass(*instance, typeHandleOf(sealed), otherHandle), 0);
    EXPECT_TRUE(allowsCheckedObjectConversion(*instance, grandchildHandle, childHandle));
    EXPECT_FALSE(allowsCheckedObjectConversion(*instance, grandchildHandle, otherHandle));

    // Base is already above Grandchild, so this link would make a walk up the parents endless. The
    // refusal leaves Base without a parent.
    EXPECT_EQ(OrxSetClassParent(instance, base, 0, grandchild), -2437);  // a circle
    EXPECT_EQ(OrxSetClassParent(instance, base, 0, base), -2437);
    EXPECT_EQ(ClassOf(base).parent, nullptr);
    // Moves Grandchild directly under Base. This has to come after the checks above, which count
    // on the longer chain.
    EXPECT_EQ(OrxSetClassParent(instance, grandchild, 0, base), 0);
    EXPECT_EQ(ClassOf(grandchild).parent, &ClassOf(base));
    EXPECT_EQ(OrxSetClassParent(instance, ORX_DATATYPE_LONG, 0, base), -2438);

    EXPECT_EQ(OrxGetClass(instance, "child"), child);
    // 0xFBCD is -1075 in the same encoding, the code that registering a variable of an unknown
    // class gives too.
    EXPECT_EQ(OrxGetClass(instance, "nothing"), 0xFBCD000F);
    ORX_DATATYPE found = 0;
    EXPECT_EQ(OrxLocateType(instance, "CHILD", &found), 0);
    EXPECT_EQ(found, child);
    EXPECT_EQ(OrxLocateType(instance, "nothing", &found), 1);
    // A null pointer for the result gives the same answer as an unknown name.
    EXPECT_EQ(OrxLocateType(instance, "child", nullptr), 1);
}

TEST_F(Registration, RegistersConstantsAndVariables) {
    int16_t number = 5;
    char characters[] = "hello world";
    // The descriptor points to text that `lent` owns, so `lent` has to live until the constant is
    // registered.
    OrxText lent("hello");
    ORX_DESCR text = lent.Descr();
    ORX_DATATYPE thing = Class("Thing");
    // A string of exactly seven characters, which is why "hello world" is cut to "hello w".
    ORX_DATATYPE fixed = makeType(TypeCode::FixedString, 7);
    struct {
        const char* name;
        ORX_DATATYPE type;
        int16_t scope;
        const void* value;
        // "Six" can be tried three times because a refused constant leaves no name behind. Names
        // collide regardless of case and scope, and with built-in ones as well.
        ORX_ERROR answer;
    } constants[] = {{"Five", ORX_DATATYPE_INTEGER, 1, &number, 0},
                     {"FIVE", ORX_DATATYPE_INTEGER, 2, &number, -2110},
                     {"Abs", ORX_DATATYPE_INTEGER, 2, &number, -2110},
                     {"Six", ORX_DATATYPE_INTEGER, 3, &number, -2477},
                     {"Six", thing, 1, &number, -2476},
                     {"Six", ORX_DATATYPE_VOID, 1, &number, -1},
                     {"Greeting", ORX_DATATYPE_STRING, 1, &text, 0},
                     {"Cut", fixed, 1, characters, 0}};
    for (auto& [name, type, scope, value, answer] : constants)
        EXPECT_EQ(OrxRegisterConst(instance, name, type, scope, value), answer) << name;
    auto value = [&](const char* name) {
        return static_cast<ConstantSymbol*>(lookupSymbol(name, *instance))->value;
    };
    EXPECT_EQ(value("five").asInteger, 5);
    EXPECT_EQ(textOf(value("greeting").asString), "hello");
    EXPECT_EQ(textOf(value("cut").asString), "hello w");

    ORX_BOUNDS bounds[] = {{1, 10}, {0, 4}}, reversed{5, 1};
    constexpr ORX_DATATYPE integers = ORX_DATATYPE_INTEGER | ORX_DATATYPE_ARRAY;
    constexpr ORX_DATATYPE dynamic = ORX_DATATYPE_INTEGER | ORX_DATATYPE_DYNAMIC;
    EXPECT_EQ(OrxRegisterVar(instance, "total", ORX_DATATYPE_INTEGER, 3), -2477);
    EXPECT_EQ(OrxRegisterVar(instance, "five", ORX_DATATYPE_INTEGER, 1), -2110);
    EXPECT_EQ(OrxRegisterVar(instance, "list", integers, 1), -2365);
    // The failed lookup returns an error word instead of a type. Passing it on yields the error
    // inside it, so a caller may check once at the end.
    EXPECT_EQ(OrxRegisterVar(instance, "it", OrxGetClass(instance, "Nobody"), 1), -1075);
    // Changes the handle within the type word to one that no class has.
    EXPECT_EQ(OrxRegisterVar(instance, "it", thing + 0x700000, 1), -2286);
    EXPECT_EQ(OrxRegisterVar(instance, "it", ORX_DATATYPE_NONE, 1), -2286);
    // A dynamic array needs no bounds, whereas a fixed one is refused above without them.
    EXPECT_EQ(OrxRegisterVar(instance, "list", dynamic, 1), 0);
    EXPECT_EQ(lookupSymbol("list", *instance)->type, ORX_DATATYPE_INTEGER | 0x4400);
    // From here on: not an array, dynamic with bounds, no dimensions, lower above upper, null
    // bounds. None of these attempts takes the name, so the last call can still use "grid".
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", ORX_DATATYPE_INTEGER, 1, 2, bounds), -2366);
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", dynamic, 1, 2, bounds), -2364);
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", integers, 1, 0, bounds), -2364);
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", integers, 1, 1, &reversed), -2364);
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", integers, 1, 2, nullptr), -2363);
    EXPECT_EQ(OrxRegisterVarArray(instance, "grid", integers, 1, 2, bounds), 0);
    auto* grid = static_cast<VariableSymbol*>(lookupSymbol("grid", *instance));
    // Bounds are stored in reverse: entry 0 is the last dimension given, {0, 4}.
    EXPECT_EQ(grid->arrayBounds->bounds[0].upper, 4);

    EXPECT_EQ(OrxRegisterVar(instance, "it", thing, 1), 0);
    // The two refused calls after this one leave "it" as the default. Unregistering the variable
    // clears the default, so that no pointer to it remains.
    EXPECT_EQ(OrxSetDefaultVariable(instance, "it"), 0);
    EXPECT_EQ(OrxSetDefaultVariable(instance, "nobody"), -1045);
    EXPECT_EQ(OrxSetDefaultVariable(instance, "list"), -2505);
    EXPECT_EQ(instance->names->defaultVariableClass, &ClassOf(thing));
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "it"), 0);
    EXPECT_EQ(instance->names->defaultVariable, nullptr);
}

TEST_F(Registration, RegistersLibraryFunctions) {
    // The first type is the result; the parameters follow, so a count of 2 uses three entries.
    ORX_DATATYPE types[] = {ORX_DATATYPE_LONG, integerArgument, ORX_DATATYPE_STRING};
    int16_t number = 5;
    OrxRegisterConst(instance, "Five", ORX_DATATYPE_INTEGER, 1, &number);
    EXPECT_EQ(OrxRegisterDLLProcEx(instance, 2, "Send", 2, types, "net", -1), -1055);
    EXPECT_EQ(OrxRegisterDLLProc(instance, "five", 2, types, "net", -1), -2408);
    EXPECT_EQ(OrxRegisterDLLProc(instance, "Send", 1, types, "net", 12), 0);
    // The names of the parameters follow the function's name, separated by line breaks. The form
    // joins the older "Send", regardless of case.
    EXPECT_EQ(OrxRegisterDLLProcEx2(instance, 7, "SEND\nport\nwords", 2, types, "net", -1, nullptr), 0);
    const ProcDescriptor& newest = FormsOf("send");
    EXPECT_EQ(newest.parameterNames, (std::vector<std::string>{"port", "words"}));
    // The 7 passed in is stored as convention 5.
    EXPECT_EQ(newest.convention, 5);
    EXPECT_EQ(newest.EntryText(), "SEND");
    // A number of 12 gives the entry "@12"; with -1 the entry is found by name instead.
    EXPECT_EQ(newest.next->EntryText(), "@12");

    // A form of a built-in name: only this form can be taken back.
    EXPECT_EQ(OrxRegisterDLLProc(instance, "Abs", 2, types, "math", -1), 0);
    EXPECT_EQ(FormsOf("abs").convention, 1);
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "Abs"), 0);
    EXPECT_EQ(FormsOf("abs").convention, 13);
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "send"), 0);
    // The call before removed both forms of "send" at once, so nothing is left to find.
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "send"), -1045);
}

TEST_F(Registration, RefusesParametersThatCantBePassed) {
    for (ORX_DATATYPE type : {0, 2, 3, 12, 14, 200}) {
        // The result type is valid throughout, so the refusal is due to the parameter.
        ORX_DATATYPE types[] = {ORX_DATATYPE_LONG, type};
        EXPECT_EQ(OrxRegisterDLLProc(instance, "Send", 1, types, "net", 12), Message::InvalidType) << type;
    }
}

TEST_F(Registration, UnregisteringATypeTakesWhatNeedsIt) {
    ORX_DATATYPE first = Class("First");
    ORX_PARAM parameter{nullptr, first | byValue};
    ORX_METHOD uses = rowNamed("Uses"), function = rowNamed("Helper");
    // Both rows share one parameter of class First, so each must go when that class goes.
    uses.parameters = function.parameters = &parameter;
    uses.parameterCount = function.parameterCount = 1;
    function.binding = ORXFUNC_PLAIN;
    Class("Child", {}, 0, first);
    ORX_DATATYPE other = Class("Other", {rowNamed("Stays"), uses});
    OrxRegisterMethod(instance, ORX_DT_NOT_A_CLASS, 1, &function, nullptr);
    OrxRegisterVar(instance, "object", first, 1);

    EXPECT_EQ(OrxUnregisterType(instance, "nothing"), -2286);
    EXPECT_EQ(OrxUnregisterType(instance, "first"), 0);
    // The name is gone at once, while the class's dependents stay until the cleaning below.
    EXPECT_EQ(OrxUnregisterType(instance, "first"), -2286);
    notes.clear();
    EXPECT_EQ(OrxUnregisterClean(instance, Note), 0);
    // Child goes for its parent, Other.Uses and Helper for their parameter, and the variable for
    // its type. First itself isn't reported, and Other keeps "Stays".
    EXPECT_EQ(notes, "!Child Other.Uses Helper object ");
    EXPECT_EQ(lookupSymbol("object", *instance), nullptr);
    EXPECT_EQ(descriptorFromTypeHandle(*instance, typeHandleOf(first)), nullptr);
    notes.clear();
    OrxUnregisterClean(instance, Note);
    EXPECT_EQ(notes, "");

    // The cleaning already took this member, so the failure is expected; the message quotes the
    // name as the caller spelled it.
    EXPECT_EQ(OrxUnregisterMethod(instance, other, "uses"), -2478);
    char text[100];
    ORX_ERROR code = 0;
    OrxGetInstanceError(instance, &code, text, sizeof text);
    EXPECT_STREQ(text, "uses is not a member of the class Other");
    EXPECT_EQ(OrxUnregisterMethod(instance, other, "stays"), 0);
    EXPECT_EQ(OrxUnregisterMethod(instance, ORX_DATATYPE_LONG, "stays"), -2438);
    // Built-in functions can't be taken away during a compile. The flag is reset before TearDown
    // ends the instance.
    instance->compiling = true;
    EXPECT_EQ(OrxUnregisterVarFunc(instance, "abs"), -2501);
    instance->compiling = false;
}

TEST_F(Registration, ClassesInUseOutliveTheirNames) {
    ORX_DATATYPE type = Class("Thing"), other = Class("Other");
    // Holds the class as something using it would, so that unregistering and cleaning take its
    // name but not the class.
    ClassOf(type).AddUse();
    OrxUnregisterType(instance, "Thing");
    // Cleaning works without a callback too.
    OrxUnregisterClean(instance, nullptr);
    EXPECT_EQ(OrxTypeError(Class("New", {}, 0, type)), -2437) << "the parent may go at any time";
    EXPECT_EQ(OrxSetClassParent(instance, other, 0, type), -2437);
    EXPECT_TRUE(OrxIsTypeError(OrxGetClass(instance, "Thing")));
    ASSERT_NE(classFromType(*instance, type), nullptr);
    // Gives the use back as the last step, because `type` may not lead to a class afterwards.
    ClassOf(type).ReleaseUse();
}
