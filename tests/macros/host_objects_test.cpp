/*
 * Runs macros against counted C++ objects and checks three things: what the macro printed, the
 * order of events in the journal, and how many objects are alive. SetUp registers Node with its
 * members and some functions, then shares one Node as Root. TearDown expects Root to be the only
 * object left before the instance ends, and none afterwards, so a test has to let go of whatever
 * it put in global variables. The journal and the suspending thread are globals because functions
 * without an object use them too.
 */
#include <malloc.h>

#include <stdexcept>

#include "core/instance/instance.h"
#include "core/memory/heap.h"
#include "core/orx_class.h"
#include "macros.h"

// Macros that use the objects and functions of a host.

namespace {

std::string journal;

// Texts for a macro are created on the thread that called the method, and the method knows that
// thread only through its context.
orxThread* threadOf(orxContext* context) {
    orxThread* thread = nullptr;
    OrxContext(context, ORX_CONTEXT_THREAD, &thread);
    return thread;
}

class Node : public OrxObject {
public:
    static constexpr const char* className = "Node";

    Node() { alive++; }
    ~Node() override {
        // An owner that has no other reference dies in this call, so its "gone " stands in the
        // journal before the one of this object.
        SetOwner(nullptr);
        alive--;
        journal += "gone ";
    }

    int16_t Size() { return size; }
    void SetSize(int16_t newSize) { size = newSize; }
    ORX_DESCR Label(orxContext* context) { return OrxCreateSzDescr(threadOf(context), label.c_str()); }
    void SetLabel(const char* newLabel) { label = newLabel; }
    OrxText Repeated(int32_t times) {
        // The length is cast to 16 bits without a sign, so 32768 still arrives as 32768 and it is
        // up to OrxText and its caller to refuse it.
        return OrxText(std::string(size_t(times), 'a').c_str(), uint16_t(times));
    }
    ORX_DESCR Created(int32_t times, orxContext* context) {
        return OrxCreateSzDescr(threadOf(context), std::string(size_t(times), 'b').c_str());
    }
    // The caller gets the reference that the new object starts with, so none is added here.
    // Owner() returns an object that is already held elsewhere and therefore has to add one.
    Node* Child(int16_t childSize) {
        auto* child = new Node;
        child->size = childSize;
        return child;
    }
    Node* Owner() {
        if (owner) owner->AddReference();
        return owner;
    }
    void SetOwner(Node* newOwner) {
        // The new owner is referenced before the old one is dropped. If both are the same object
        // with a single reference, the other order would destroy it in between.
        if (newOwner) newOwner->AddReference();
        if (owner) owner->DropReference();
        owner = newOwner;
    }
    void Note() { journal += "note "; }
    // Overwrites the global variable Other with a null object while a method of that very object
    // is running. The variable's reference is gone from then on, so only the call itself can keep
    // the object until it returns.
    void Leave(orxContext* context) {
        void* nothing = nullptr;
        orxInstance* instance = nullptr;
        OrxContext(context, ORX_CONTEXT_INSTANCE, &instance);
        OrxCreateGlobal(instance, "Other", OrxGetClass(instance, className), &nothing, 0);
        journal += "left ";
    }
    int16_t Add(int16_t number, Node* other) {
        journal += "add ";
        return int16_t(size + number + other->size);
    }

    int32_t Long(int32_t value) { return value + 1; }
    float Single(float value) { return value / 2; }
    double Double(double value) { return value / 2; }
    ORX_CURRENCY Currency(ORX_CURRENCY value) { return value * 2; }
    OrxDate Date(OrxDate value) { return {value.value + 1}; }
    ORX_DESCR String(const char* value, orxContext* context) {
        return OrxCreateSzDescr(threadOf(context), (std::string("<") + value + ">").c_str());
    }
    ORX_VARIANT Variant(ORX_VARIANT value) {
        // A text is replaced by a newly allocated one, so the result doesn't share the argument's
        // text. Values of other types go back as they came.
        if (value.type == ORX_VT_STRING) value.asString = OrxAllocString("own");
        return value;
    }
    ORX_VARIANT OddVariant(int16_t type) {
        ORX_VARIANT odd{uint16_t(type), {}, 0x7777, {}};
        // The object is put in without a reference of its own. The results made this way are
        // expected to be refused, and Root has to outlive that: TearDown still counts it.
        odd.asObject = static_cast<OrxObject*>(this);
        return odd;
    }
    // Hands back the very descriptor that the macro passed, without a copy. The macro's variable
    // and the result name the same text at this point.
    ORX_DESCR SameString(ORX_DESCR* value) { return *value; }
    ORX_VARIANT SameVariant(ORX_VARIANT value) { return value; }
    void Scribble(ORX_VARIANT value) { *value.asString = 'X'; }
    // Writes through the addresses of the macro's variables. The numbers can simply be
    // overwritten, but the text and the variant may hold a string already, which has to be freed
    // first or nobody could free it later. The 50000 arrives as 5, since a currency counts
    // ten-thousandths.
    void Fill(int16_t* integer, int32_t* whole, float* single, double* real, ORX_CURRENCY* amount,
              ORX_DESCR* text, ORX_VARIANT* variant, orxContext* context) {
        *integer = 1;
        *whole = 2;
        *single = 3;
        *real = 4;
        *amount = 50000;
        OrxFreeDescr(text);
        *text = OrxCreateSzDescr(threadOf(context), "six");
        OrxVariantClear(variant);
        variant->type = ORX_VT_INTEGER;
        variant->asInteger = 7;
    }

    void Fail(int16_t code, const char* text, orxContext* context) {
        OrxContext(context, ORX_CONTEXT_SETERROR, &code);
        if (text) OrxContext(context, ORX_CONTEXT_SETTEXT, const_cast<char*>(text));
    }
    void Throw() { throw std::runtime_error("thrown"); }
    int16_t Raise(orxContext* context) {
        // Unless the instance raises errors at once, this call returns and the method runs to its
        // end. The error takes effect afterwards, and the 3 is not assigned.
        OrxThreadError(threadOf(context), 5);
        journal += "back ";
        return 3;
    }

    // Derived classes are counted here too, as their objects run the constructor and destructor of
    // Node.
    static inline int alive = 0;
    int16_t size = 1;
    std::string label;
    Node* owner = nullptr;
};

class Leaf : public Node {
public:
    static constexpr const char* className = "Leaf";
    int16_t Colour() { return 7; }
};

class Copied : public Node {
public:
    static constexpr const char* className = "Copied";
};

// Every object knows what it is.
void typeOf(void* object, ORX_DATATYPE*, const char** name, orxContext*) {
    *name = dynamic_cast<Leaf*>(static_cast<OrxObject*>(object)) ? "Leaf" : "Node";
}
// Knows Leaf as the only target and doesn't look at the wanted type. A Leaf comes back with a
// reference added for the receiver; another object gives null, which the macro sees as error 441.
void* convert(void* object, void*, ORX_DATATYPE, void*, orxContext*) {
    auto* leaf = dynamic_cast<Leaf*>(static_cast<OrxObject*>(object));
    if (leaf) leaf->AddReference();
    return static_cast<OrxObject*>(leaf);
}

orxThread* suspending = nullptr;

// The body runs twice for one call in the macro. The first time it leaves a piece of suspend data,
// suspends the thread and returns a 1 that the macro doesn't get. When the thread is resumed the
// state is set, the data is popped and the result is 42. If the call is given up instead, the data
// is not popped and its release function runs.
int32_t suspendOnce(orxContext* context) {
    auto release = [](orxContext*, void*) {
        journal += "released ";
        return ORX_ERROR{0};
    };
    uint16_t state = 0;
    void* kept = nullptr;
    OrxGetSuspend(context, &state);
    journal += state ? "again " : "first ";
    if (state) return OrxPopSuspendData(context, &kept) ? 0 : 42;
    OrxPushSuspendData(context, nullptr, release);
    OrxThreadSuspend(suspending);
    return 1;
}
int32_t halt() {
    OrxThreadHalt(suspending);
    return 1;
}
// Takes no context parameter, so it asks the thread for the current one. The state and the suspend
// data then work as they do for a function that is given its context.
void pause() {
    orxContext* context = nullptr;
    OrxGetThreadContext(suspending, &context);
    suspendOnce(context);
}

class HostObjects : public Macros {
protected:
    void SetUp() override {
        Macros::SetUp();
        OrxRegisterObjects<Node>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_CHECKED);
        // Reading and setting a property are two rows with the same name. A method without a
        // context parameter is registered in the same way as one that has it.
        EXPECT_EQ(OrxRegisterMembers<Node>(
                      instance,
                      {OrxPropertyGet<&Node::Size>("Size"), OrxPropertySet<&Node::SetSize>("Size"),
                       OrxPropertyGet<&Node::Label>("Label"), OrxPropertySet<&Node::SetLabel>("Label"),
                       OrxPropertyGet<&Node::Owner>("Owner"), OrxPropertySet<&Node::SetOwner>("Owner"),
                       OrxMethod<&Node::Child>("Child", {"size"}), OrxMethod<&Node::Note>("Note"),
                       OrxMethod<&Node::Long>("MakeLong"), OrxMethod<&Node::Single>("MakeSingle"),
                       OrxMethod<&Node::Double>("MakeDouble"), OrxMethod<&Node::Currency>("MakeCurrency"),
                       OrxMethod<&Node::Date>("MakeDate"), OrxMethod<&Node::String>("MakeString"),
                       OrxMethod<&Node::Variant>("MakeVariant"), OrxMethod<&Node::SameString>("SameString"),
                       OrxMethod<&Node::SameVariant>("SameVariant"), OrxMethod<&Node::Fill>("Fill")}),
                  0);
        EXPECT_EQ(OrxRegisterMembers<Node>(
                      instance, {OrxMethod<&Node::Scribble>("Scribble"), OrxMethod<&Node::Leave>("Leave"),
                                 OrxMethod<&Node::Add>("Add"), OrxMethod<&Node::Fail>("Fail"),
                                 OrxMethod<&Node::Raise>("Raise"), OrxMethod<&Node::Throw>("Throw"),
                                 OrxMethod<&Node::Repeated>("Repeated"), OrxMethod<&Node::Created>("Created"),
                                 OrxMethod<&Node::OddVariant>("OddVariant")}),
                  0);
        EXPECT_EQ(OrxRegisterFunctions(instance, {OrxMethod<&suspendOnce>("Wait"), OrxMethod<&pause>("Pause"),
                                                  OrxMethod<&halt>("Halt")}),
                  0);
        // The instance takes over the reference of the new object, so nothing is dropped here.
        EXPECT_EQ(OrxShareObject(instance, "Root", new Node), 0);
        suspending = thread;
        // Comes last, because the Root of an earlier test wrote its "gone " while that test was
        // torn down.
        journal.clear();
    }
    void TearDown() override {
        EXPECT_EQ(Node::alive, 1);
        Macros::TearDown();
        EXPECT_EQ(Node::alive, 0);
    }
};

}  // namespace

TEST_F(HostObjects, TakeAndGiveValuesOfEveryType) {
    // The values show that the argument and the result both went through: 99999 + 1, 5 / 2, 1.25 *
    // 2, and the last day of 1998 plus one. Fill meets variables that already hold texts.
    EXPECT_EQ(RunMain(R"(
        Print Root.Size; Root.MakeLong(99999); Root.MakeSingle(5); Root.MakeDouble(0.5); Root.MakeCurrency(1.25@)
        Print Root.MakeDate(#12/31/1998#) = #1/1/1999#; Root.MakeString("abc")
        Print Root.MakeVariant(7); Root.MakeVariant("text"); Root.MakeVariant(2.5)
        Dim i As Integer, l As Long, f As Single, d As Double, c As Currency, s As String, v
        s = "before": v = "before"
        Root.Fill i, l, f, d, c, s, v
        Print i; l; f; d; c; s; v)"),
              " 1  100000  2.5  .25  2.5 -1 <abc> 7 own 2.5  1  2  3  4  5 six 7 ");
}

// A routine may return what it was given: the macro's variables keep their texts.
TEST_F(HostObjects, GiveTextsBack) {
    // The x texts are exactly as long as the ones they replace. If a variable shared its buffer
    // with s or v, writing the new text into the old place would show there.
    EXPECT_EQ(RunMain(R"(
        Dim s As String, v, other As String, more
        s = "string": v = "variant"
        other = Root.SameString(s): more = Root.SameVariant(v)
        Print other; " "; more; " ";
        other = "xxxxxx": more = "xxxxxxx"
        Print s; " "; v; " "; Root.SameString("a" & s); " "; Root.SameVariant("a" & v))"),
              "string variant string variant astring avariant");
}

TEST_F(HostObjects, GetCopiesOfStringsWhenTheHostWantsThem) {
    OrxSetInstanceFlags(instance, ORX_INSTANCE_COPY_VARIANTS);
    // Scribble writes an X over the first character of its argument. The variable still reads
    // "text", so the method had a copy.
    EXPECT_EQ(RunMain("Dim v\nv = \"text\"\nRoot.Scribble v\nPrint v"), "text");
}

TEST_F(HostObjects, MakeTexts) {
    // 32767 characters are the most a text can have. One more gives error 14 whichever way the
    // method makes the text, and s keeps its "aaa".
    EXPECT_EQ(RunMain(R"(
        Dim s As String
        s = Root.Repeated(3)
        Print s; Root.Repeated(2) & Root.Created(1); Root.Repeated(0); Len(Root.Repeated(32767));
        On Error Resume Next
        s = Root.Repeated(32768)
        Print Err; s;
        Err = 0
        s = Root.Created(32768)
        Print Err; s)"),
              "aaaaab 32767  14 aaa 14 aaa");
}

TEST_F(HostObjects, LiveAsLongAsAMacroNeedsThem) {
    EXPECT_EQ(RunMain(R"(
        Dim n As Node, other As New Node
        Set n = New Node
        n.Size = 3
        Set n = n
        Print n.Size; n Is Root; other.Size
        Print n.Child(4).Child(5).Size; n.Child(size:=6).Size
        Root.Note
        Set n = Root
        Print n Is Root)"),
              " 3  0  1  5  6 -1 ");
    // The children 4, 5 and 6 are results that no variable holds, and they go before the note.
    // Then Set n = Root lets the first object go, and the end of Main the one in other. Set n = n
    // must not destroy anything.
    EXPECT_EQ(journal, "gone gone gone note gone gone ");
    EXPECT_EQ(RunMain("Dim n As Node\nPrint \"x\"\nn.Note"), "xE91");
}

TEST_F(HostObjects, CanTakeThePlaceOfOthers) {
    auto* node = new Node;
    node->size = 5;
    EXPECT_EQ(OrxShareObject(instance, "Abs", node), -2110);
    // The refused call above left the reference with the test, so the same object can be shared
    // again. This time it is taken over, and the old Root goes.
    EXPECT_EQ(OrxShareObject(instance, "Root", node), 0);
    EXPECT_EQ(RunMain("Print Root.Size"), " 5 ");
    EXPECT_EQ(journal, "gone ");
}

TEST_F(HostObjects, AreLetGoWhenTheirClassIsNotRegisteredAnyMore) {
    OrxRegisterObjects<Leaf>(instance, ORX_CLASS_CREATABLE);
    Compile("main", "Global kept\nSub Main\nSet kept = New Leaf\nEnd Sub\n");
    EXPECT_EQ(Run("main"), "");
    EXPECT_EQ(OrxUnregisterType(instance, "Leaf"), 0);
    EXPECT_EQ(OrxUnregisterClean(instance, nullptr), 0);
    // Root and the Leaf in the global variable. Unregistering the class doesn't take the object
    // away from the variable; freeing the variable does.
    EXPECT_EQ(Node::alive, 2);
    EXPECT_EQ(OrxFreeGlobal(instance, "kept"), 0);
    EXPECT_EQ(Node::alive, 1);
}

TEST_F(HostObjects, StayUntilTheirMethodsEnd) {
    EXPECT_EQ(OrxShareObject(instance, "Other", new Node), 0);
    EXPECT_EQ(RunMain("Other.Leave\nPrint Other Is Nothing"), "-1 ");
    // "left " comes first: the object was still there for the rest of its method, although its
    // variable was empty by then.
    EXPECT_EQ(journal, "left gone ");
}

TEST_F(HostObjects, HaveOtherObjectsAsProperties) {
    // The child of size 4 is held by n as its owner and by nothing else once the statement is
    // over. It replaces Root there, which stays alive through its own variable, and it goes
    // together with n.
    EXPECT_EQ(RunMain(R"(
        Dim n As New Node
        Print n.Owner Is Nothing;
        Set n.Owner = Root
        Print n.Owner Is Root; n.Owner.Size;
        Set n.Owner = n.Child(4)
        Print n.Owner.Size; Root.Size)"),
              "-1 -1  1  4  1 ");
}

TEST_F(HostObjects, CanBeKeptAnywhere) {
    // SizeOf adds 1 to the object it was given, so two variables with the same object show it: own
    // gives 10 and plain 11, made gives 20 and common 21. Global variables keep their objects
    // after a run, which is why Main empties common and commonPair.second.
    Compile("main", R"(
        Type Pair
            first As Node
            second As Node
        End Type
        Dim plain As Node, made As New Node, pair As Pair
        Global common As Node, commonPair As Pair
        Function SizeOf(n As Node) As Integer
            SizeOf = n.Size
            n.Size = n.Size + 1
        End Function
        Sub Main
            Dim own As New Node, list(2) As Node
            own.Size = 10: made.Size = 20
            Set plain = own: Set common = made: Set list(1) = New Node
            Set pair.second = own: Set commonPair.second = list(1)
            Print SizeOf(own); SizeOf(made); SizeOf(plain); SizeOf(common); SizeOf(list(1));
            Print pair.second.Size; commonPair.second.Size;
            Set common = Nothing: Set commonPair.second = Nothing
            On Error Resume Next
            Print pair.first.Size
            Print Err;
            Print commonPair.first.Size
            Print Err; common Is Nothing
        End Sub)");
    EXPECT_EQ(Run("main"), " 10  20  11  21  1  12  2  91  91 -1 ");
}

// The arguments are found from the last to the first, and the first may drop what the last one is.
TEST_F(HostObjects, StayWhileTheyArePassed) {
    // In the first call n is already on the stack when Drop empties the variable, so Add still
    // reads 40: 1 + 1 + 40 = 42. The journal has "add " before "gone ". In the second call the
    // object of n isn't an argument and goes before "add ", while the one of v goes after it: 1 +
    // 1 + 1 = 3.
    Compile("main", R"(
        Dim n As Node, v
        Function Drop() As Integer
            Set n = Nothing
            v = 1
            Drop = 1
        End Function
        Sub Main
            Set n = New Node
            n.Size = 40
            Print Root.Add(Drop(), n); n Is Nothing;
            Root.Note
            Set v = New Node
            Set n = New Node
            Print Root.Add(Drop(), v)
            Root.Note
        End Sub)");
    EXPECT_EQ(Run("main"), " 42 -1  3 ");
    EXPECT_EQ(journal, "add gone note gone add gone note ");
}

TEST_F(HostObjects, FitVariantParametersFromEveryPlace) {
    // SizeOf overwrites its parameter with 0. The second Print finds all the objects in their
    // places, so that assignment changed only what the parameter held and not the variable, array
    // element or field behind it.
    Compile("main", R"(
        Type Pair
            first As Node
        End Type
        Global common As Node
        Function SizeOf(object) As Integer
            Dim n As Node
            Set n = object
            SizeOf = n.Size
            object = 0
        End Function
        Sub Main
            Dim n As New Node, some(3) As Node, p(3) As Pair
            Set some(2) = n.Child(2)
            Set p(1).first = n.Child(3)
            Set common = n.Child(4)
            Print SizeOf(n); SizeOf(some(2)); SizeOf(p(1).first); SizeOf(common); SizeOf(n.Child(5));
            Print n.Size; some(2).Size; p(1).first.Size; common.Size
            Set common = Nothing
        End Sub)");
    EXPECT_EQ(Run("main"), " 1  2  3  4  5  1  2  3  4 ");
}

TEST_F(HostObjects, BelongToDerivedClasses) {
    ORX_DATATYPE node = OrxGetClass(instance, "Node");
    const ORX_METHOD rows[] = {OrxReservedMethod("_typeOf", typeOf), OrxReservedMethod("_cvtype", convert)};
    int16_t failingRow = 0;
    EXPECT_EQ(OrxRegisterMethod(instance, node, 2, rows, &failingRow), 0);
    // Comes after Node has its two reserved methods, which also serve Leaf through its base class.
    // The same base lets a Leaf use Size.
    OrxRegisterObjects<Leaf>(instance, ORX_CLASS_CREATABLE, node);
    EXPECT_EQ(OrxRegisterMembers<Leaf>(instance, {OrxPropertyGet<&Leaf::Colour>("Colour")}), 0);
    // Set l = v has to turn an object of a variant into a Leaf and succeeds. Set l = Root fails
    // with 441, since Root is a plain Node.
    EXPECT_EQ(RunMain(R"(
        Dim n As Node, l As New Leaf, v
        l.Size = 4
        Set n = l
        Print n.Size; l.Colour;
        If TypeOf n Is Leaf Then Print "leaf ";
        If TypeOf Root Is Leaf Then Print "wrong ";
        Set v = n
        Set l = Nothing
        Set l = v
        If TypeOf v Is Leaf Then Print "leaf ";
        Print l.Colour; l Is n;
        On Error Resume Next
        Set l = Root
        Print Err)"),
              " 4  7 leaf leaf  7 -1  441 ");
}

// Replaces the object of the macro's variable, whose address is the last thing on the stack.
static void renew(ORX_CALL* call) {
    // The stack holds the address of the variable, and the variable holds the object, hence the
    // two steps. The old object loses the variable's reference, and the new one brings its own, so
    // none is added.
    auto& variable = **reinterpret_cast<const orxRef<orxRef<OrxObject>>*>(call->stack - sizeof(orxRef<void>));
    if (variable) variable->DropReference();
    auto* made = new Node;
    made->size = 9;
    variable = made;
}
// Serves only to describe one Node parameter to the registration. The test puts renew in its place
// as the entry.
static void takeNode(Node*) {}

// A procedure may have got a variable of a derived class, which can't take every object.
TEST_F(HostObjects, ReplaceThoseOfVariablesOfTheSameClass) {
    OrxRegisterObjects<Leaf>(instance, ORX_CLASS_CREATABLE, OrxGetClass(instance, "Node"));
    OrxRow row = OrxMethod<&takeNode>("Renew");
    // Without this bit the parameter is passed by reference, so renew finds the address of a
    // variable on the stack and not an object.
    row.parameters[0].type &= ~ORX_DATATYPE_BYVAL;
    row.method.entry = reinterpret_cast<ORX_ENTRY>(renew);
    EXPECT_EQ(OrxRegisterFunctions(instance, {row}), 0);
    // In Change the parameter n is a Node, but with l it stands for a Leaf variable. A plain Node
    // must not get in there: the call gives error 5 and l keeps its object of size 1. With a Node
    // variable the replacement works, also through Change, and prints 9.
    Compile("main", R"(
        Sub Change(n As Node)
            Renew n
        End Sub
        Sub Main
            Dim n As New Node, l As New Leaf
            Renew n: Print n.Size;
            n.Size = 1
            Change n: Print n.Size;
            On Error Resume Next
            Change l: Print Err; l.Size
        End Sub)");
    EXPECT_EQ(Run("main"), " 9  9  5  1 ");
}

TEST_F(HostObjects, AreMadeForResultsThatNobodySet) {
    OrxRegisterObjects<Copied>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_BY_COPY,
                               OrxGetClass(instance, "Node"));
    // A function whose class is held by copy returns a new object of size 1 if nothing was
    // assigned. With an ordinary class the result is Nothing, and reading Size gives error 91.
    Compile("main", R"(
        Function Made As Copied
        End Function
        Function Missing As Node
        End Function
        Sub Main
            Print Made.Size;
            On Error Resume Next
            Print Missing.Size
            Print Err
        End Sub)");
    EXPECT_EQ(Run("main"), " 1  91 ");
}

TEST_F(HostObjects, AreAskedForOnceInWithBlocks) {
    // If Root.Child ran again for each dot, the sum would be lost with its object. It runs once: 3
    // + 4 = 7, and the inner block 20 + 1 = 21. In the second turn the division fails, the block
    // has no object, and the last error is 91.
    EXPECT_EQ(RunMain(R"(
        Dim i As Integer
        On Error Resume Next
        For i = 0 To 1
            With Root.Child(3 / (1 - i))  ' a new one each time, and an error in the second turn
                .Size = .Size + 4
                With .Child(20)
                    .Size = .Size + 1: Print .Size;
                End With
                Print .Size;
            End With
            Print Err;
        Next)"),
              " 21  7  0  91 ");
    // Each level of the recursion needs its own object for With, even in a Static Sub. The
    // innermost prints first, then the outer ones still find 2 and 3.
    Compile("main", R"(
        Static Sub Dive(depth As Integer)
            With Root.Child(depth)
                If depth > 1 Then Dive depth - 1
                Print .Size;
            End With
        End Sub
        Sub Main
            Dive 3
        End Sub)");
    EXPECT_EQ(Run("main"), " 1  2  3 ");
}

TEST_F(HostObjects, GetPropertiesBackThatAProcedureChanged) {
    // A property passed to a procedure is read before the call and set after it, with conversions
    // both ways: 20 becomes 21, then 42 as a Double, then 84 as a variant. The same holds for a
    // property of an object in a field or array element: 3, 6, 12.
    Compile("main", R"(
        Type Holder
            item As Node
        End Type
        Sub Bump(n As Integer)
            n = n + 1
        End Sub
        Sub Grow(r As Double)
            r = r * 2
        End Sub
        Sub Repeat(s As String)
            s = s & s
        End Sub
        Sub Twice(v)
            v = v + v
        End Sub
        Sub Main
            Root.Size = 20
            Bump Root.Size
            Grow Root.Size
            Twice Root.Size
            Root.Label = ""
            Print Len(Root.Label);
            Root.Label = "a"
            Repeat Root.Label
            Twice Root.Label
            Print Root.Size; Root.Label;
            Dim held As Holder, nodes(1, 2) As Node
            Set held.item = Root: Set nodes(1, 2) = Root
            Root.Size = 3
            Grow held.item.Size: Grow nodes(1, 2).Size
            Print Root.Size
        End Sub)");
    EXPECT_EQ(Run("main"), " 0  84 aaaa 12 ");
}

TEST_F(HostObjects, ReportErrorsByNumberAndText) {
    EXPECT_EQ(RunMain(R"(
        On Error Resume Next
        Root.Fail 1000, "out of order"
        Print Err; Error$;
        Root.Fail 6, ""
        Print Err; Error$;
        Dim n
        n = Root.Raise()
        Print Err; n;
        Root.Fail 1000, "out of order"
        Err = 0
        Print Error$)"),
              " 1000 out of order 6 Overflow 5 ");
    EXPECT_EQ(journal, "back ");

    Compile("main", "Sub Main\nRoot.Fail 1000, \"out of order\"\nEnd Sub\n");
    // An error that nobody handles leaves the thread in its run, where the number, line and text
    // can be asked for. OrxThreadHalt ends that run.
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_NOT_HANDLED);
    ORX_ERROR_INFO error{};
    EXPECT_EQ(OrxGetErrorInfo(thread, &error, sizeof error), 0);
    EXPECT_EQ(error.error, 1000);
    EXPECT_EQ(error.line, 2);
    EXPECT_STREQ(error.text, "out of order");
    EXPECT_EQ(OrxThreadHalt(thread), 0);

    OrxSetInstanceFlags(instance, ORX_INSTANCE_RAISE_AT_ONCE);
    journal.clear();
    // Here Raise is left at once, so "back " isn't written.
    EXPECT_EQ(RunMain("Dim n\nn = Root.Raise()"), "E5");
    EXPECT_EQ(journal, "");
}

TEST_F(HostObjects, MayThrowExceptions) {
    // The exception doesn't reach the host program: the macro gets error 51 with the exception's
    // text.
    EXPECT_EQ(RunMain("On Error Resume Next\nRoot.Throw\nPrint Err; Error$"), " 51 thrown");
    EXPECT_EQ(RunMain("Root.Throw"), "E51");
    OrxSetCallBackEx(
        instance, [](ORX_ERROR, orxContext*) -> ORX_ERROR { throw std::runtime_error("asked"); }, 1, 1);
    EXPECT_EQ(RunMain("Print 1"), "E51");
    // The throwing callback has to go first, or the next run would fail in it too.
    OrxSetCallBack(instance, nullptr, 0);
    EXPECT_EQ(RunMain("On Error Resume Next\nRoot.Fail 1000, \"own\"\nPrint Error$"), "own");

    // Also from what is called at the end: the thread is free for another run, and the program goes on.
    ORX_CALLBACK refusal(ORX_CALLBACK_MODULE_UNLOADING,
                         [](int32_t, orxContext*) -> int16_t { throw std::runtime_error("kept"); });
    EXPECT_EQ(OrxRegisterCallbacks(instance, 1, &refusal), 0);
    EXPECT_EQ(RunMain("Print \"run\""), "run");
    EXPECT_EQ(RunMain("Print \"run again\""), "run again");
    // Static, so that the hook, a plain function without captures, can reach the original close.
    static ORX_FILE_SYSTEM files;
    OrxGetFileSystem(instance, &files, sizeof files);
    ORX_FILE_SYSTEM hooks = files;
    hooks.close = [](ORX_FILE file) -> int32_t {
        // The file is really closed before the exception, so only the report of it fails.
        files.close(file);
        throw std::runtime_error("closed");
    };
    OrxSetFileSystem(instance, &hooks, sizeof hooks);
    constexpr int16_t notWritten = -2245;
    EXPECT_EQ(OrxCompile(instance, "source", "other", nullptr, nullptr, nullptr, nullptr), notWritten);
}

TEST_F(HostObjects, FailWhereAMemberWithoutAdapterIsCalled) {
    ORX_METHOD row{};
    row.name = "Bare";
    row.id = 99;
    row.callingConvention = ORX_CONVENTION_METHOD;
    row.invokeKind = ORXINVOKE_FUNC;
    row.result = ORX_DATATYPE_VOID;
    EXPECT_EQ(OrxRegisterMethod(instance, OrxGetClass(instance, "Node"), 1, &row, nullptr), 0);
    // Registering the bare row succeeds. Its missing adapter shows only when the macro calls it,
    // as error 51.
    EXPECT_EQ(RunMain("On Error Resume Next\nPrint \"x\";\nRoot.Bare\nPrint Err"), "x 51 ");
}

TEST_F(HostObjects, ReturnVariantsOfTypesThatExist) {
    // The loop takes 9 and 12. Both are refused with error 51, and v stays empty.
    EXPECT_EQ(RunMain(R"(
        Dim v, i As Integer
        On Error Resume Next
        For i = 9 To 12 Step 3
            v = Root.OddVariant(i)
            Print Err; IsEmpty(v);
        Next)"),
              " 51 -1  51 -1 ");
}

TEST_F(HostObjects, AreCalledAgainAfterTheySuspendedTheThread) {
    // Each of the two calls suspends the thread once, so the program needs two resumes. The number
    // 42 shows that the repeated call got its data back.
    Compile("main", "Sub Main\nPrint Wait()\nPause\nPrint \"end\"\nEnd Sub\n");
    shown.clear();
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), ORX_INTERRUPTED);
    EXPECT_EQ(shown, " 42 ");
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(shown, " 42 end");
    EXPECT_EQ(journal, "first again first again ");
}

// The host passes over the call that suspended the thread: the next one is a new call.
TEST_F(HostObjects, AreCalledAnewBehindASkippedStatement) {
    Compile("main", "Sub Main\nPrint \"a\"; Wait()\nPrint Wait()\nPrint \"end\"\nEnd Sub\n");
    shown.clear();
    EXPECT_EQ(OrxRun(thread, "main", ""), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_NEXT_STATEMENT), ORX_INTERRUPTED);
    // The data of the skipped call is released, not popped, and the next Wait starts with a clear
    // state. What the skipped Print had already given out, the "a", remains.
    EXPECT_EQ(journal, "first released first ");
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(shown, "a 42 end");
}

TEST_F(HostObjects, LeaveNoMemoryBehindHoweverARunEnds) {
    // The command text chooses how the run ends. In way 1 the function fails after its result was
    // set. In ways 2 and 3 a text and a child object are waiting in the unfinished expression when
    // the thread stops. The statements that ignore their results leave objects and texts that no
    // variable takes.
    Compile("main", R"(
        Function Make(failing As Integer) As Node
            Set Make = New Node
            If failing Then Root.Fail 1000, "out of order"
        End Function
        Sub Main
            Dim way As Integer, n As New Node, other As Node, v, s As String
            way = Val(Command$)
            s = "text" & way
            v = Root.MakeVariant(s) & Root.MakeString(s)
            Set v = n.Child(1)
            Set other = n.Child(1).Child(2)
            n.Child 1: Root.Owner: Root.MakeString s: Root.MakeVariant s
            Set other = Make(way = 1)
            If way = 2 Then s = Root.MakeString(s) & n.Child(1).MakeLong(Wait())
            If way = 3 Then s = Root.MakeString(s) & n.Child(1).MakeLong(Halt())
        End Sub)");
    auto run = [&](int times) {
        constexpr ORX_ERROR ends[] = {0, ORX_NOT_HANDLED, ORX_INTERRUPTED, ORX_HALTED};
        for (int i = 0; i < times; i++) {
            // The journal would otherwise grow with the runs and count as memory.
            journal.clear();
            ASSERT_EQ(OrxRun(thread, "main", std::to_string(i % 4).c_str()), ends[i % 4]);
            // Needed after an error or a suspension, where the run isn't over and still holds its
            // objects. Only then can the count be back at Root.
            ASSERT_EQ(OrxThreadHalt(thread), 0);
            ASSERT_EQ(Node::alive, 1);
        }
    };
    auto scriptBlocks = [&] { return instance->Heap().LiveBlocks() + OrxGetBstrHeap()->LiveBlocks(); };
    // The first runs let buffers reach their lasting size before anything is measured.
    run(100);
    size_t blocks = scriptBlocks(), bytes = mallinfo2().uordblks;
    run(10000);
    EXPECT_EQ(scriptBlocks(), blocks);
    // Other memory may vary a little, but less than one byte for each of the 10000 runs.
    EXPECT_LT(mallinfo2().uordblks, bytes + 10000);
}
