/*
 * Lets macros read, assign and call members that an object looks up by name at run time. A test
 * writes a member path as bytes, and the fixture stores it as a constant and builds a statement
 * that applies it to the root node in a global. The interpreter calls invoke, which records each
 * attempt in the journal and passes it on to Node::Invoke. Tests compare the result, the error and
 * the journal, which shows the order in which ways were tried. The count of living nodes reveals
 * objects that are not released.
 */
#include <gtest/gtest.h>

#include "core/orx_class.h"
#include "interp/machine.h"

// Members that an object finds by name while the macro runs.

namespace {

std::string journal;
int alive = 0;

// Knows the property `size`, the method `sum`, `child`, which is another node, and what the tests below need.
// Its default member gives an element by number, without one its inner node or its size.
class Node : public OrxObject {
public:
    static constexpr const char* className = "Node";

    Node() { alive++; }
    ~Node() override { alive--; }

    int32_t Invoke(const std::string& member, std::vector<int32_t> numbers, ORX_VARIANT* arguments,
                   uint16_t kinds, ORX_VARIANT& result, orxContext* context);

    int32_t size = 5;
    Node* inner = nullptr;
    bool hasMembers = true;

private:
    int32_t Give(int32_t number, ORX_VARIANT& result) {
        result.type = ORX_VT_LONG;
        result.asLong = number;
        return ORX_INVOKE_DONE;
    }
    int32_t Give(Node* node, ORX_VARIANT& result) {
        result.type = ORX_VT_OBJECT;
        result.asObject = static_cast<OrxObject*>(node);
        return ORX_INVOKE_DONE;
    }
};

int32_t Node::Invoke(const std::string& member, std::vector<int32_t> numbers, ORX_VARIANT* arguments,
                     uint16_t kinds, ORX_VARIANT& result, orxContext* context) {
    // An assignment is settled before all else: only size with one value is accepted, and any
    // other member fails.
    if (kinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF)) {
        if (member != "size" || numbers.size() != 1) return ORX_INVOKE_FAILED;
        return size = numbers[0], ORX_INVOKE_DONE;
    }
    if (member.empty()) {
        // The number selects an element: 1 on a node of size 5 gives 105, which tells the default
        // member apart from a plain size.
        if (!numbers.empty()) return Give(100 * numbers[0] + size, result);
        if (!inner) return Give(size, result);
        // The result takes over a reference, so the inner node needs one more than the one its
        // owner holds.
        return inner->AddReference(), Give(inner, result);
    }
    // Unknown differs from failed: it makes the interpreter go on to the default member, which is
    // answered above and so works even without named members.
    if (!hasMembers) return ORX_INVOKE_UNKNOWN;
    if (member == "sum") {
        int32_t sum = 0;
        for (int32_t number : numbers) sum = 10 * sum + number;
        return Give(sum, result);
    }
    if (member == "extend") {
        auto& text = *static_cast<orxRef<char>*>(arguments[0].asReference.Get());
        // The new text is built before the old one is freed, as it is copied from it.
        std::string extended = text.Get() + std::string("!");
        OrxFreeString(text);
        return text = OrxAllocString(extended.c_str()), Give(0, result);
    }
    if (!numbers.empty()) return ORX_INVOKE_FAILED;
    if (member == "size") return Give(size, result);
    if (member == "child") {
        auto* child = new Node;
        child->size = size + 1;
        return Give(child, result);
    }
    if (member == "nothing") return Give(nullptr, result);
    if (member == "stop") return ORX_INVOKE_STOP;
    if (member == "wait") {
        uint16_t state;
        OrxGetSuspend(context, &state);
        // The first call asks for a suspension and gives 0. When the thread resumes, the call is
        // repeated with the state set, and that answer counts.
        if (!state) OrxThreadSuspend(context->Thread());
        return Give(state, result);
    }
    int16_t code = 1000;
    OrxContext(context, ORX_CONTEXT_SETERROR, &code);
    return ORX_INVOKE_FAILED;
}

int32_t invoke(void* object, uint16_t classHandle, const char* member, int16_t count, ORX_VARIANT* arguments,
               int16_t namedCount, const char* const* names, uint16_t kinds, ORX_VARIANT* result, int16_t,
               orxContext* context) {
    const char* className = nullptr;
    EXPECT_EQ(OrxContext(context, ORX_CONTEXT_CLASSNAME, &className), 0);
    EXPECT_STREQ(className, Node::className);
    std::vector<int32_t> numbers;
    for (int i = 0; i < count; i++) numbers.push_back(arguments[i].asLong);
    // An entry reads name/count:kinds, followed by the names of arguments. Reading shows as 3,
    // assigning as 4 or 8 and a plain call as 1.
    journal +=
        (member ? member : "") + std::string("/") + std::to_string(count) + ":" + std::to_string(kinds);
    for (int i = 0; i < namedCount; i++) journal += std::string(",") + names[i];
    journal += " ";
    ORX_VARIANT unwanted{}, given{};
    auto* node = static_cast<Node*>(static_cast<OrxObject*>(object));
    int32_t answer = node->Invoke(member ? member : "", numbers, arguments, kinds, given, context);
    if (given.type == ORX_VT_OBJECT) given.classHandle = classHandle;
    (result ? *result : unwanted) = given;
    return answer;
}

// What compilers write for a member and for its arguments.
std::string member(const std::string& name) {
    // The length includes the closing zero: size becomes 5, its four letters and 0.
    return char(name.size() + 1) + name + '\0';
}
std::string list(int count, const std::vector<std::string>& names = {}) {
    // The low six bits hold the count less one, so it must lie between 1 and 64. Three arguments
    // give 0x42; two with names give 0xc1, then the number of names and the names themselves.
    std::string text(1, char((names.empty() ? 0x40 : 0xc0) | (count - 1)));
    if (!names.empty()) text += char(names.size());
    for (const std::string& name : names) text += member(name);
    return text;
}

class LateCalls : public testing::Test {
protected:
    LateCalls() {
        journal.clear();
        ORX_DATATYPE type = OrxRegisterObjects<Node>(machine.instance);
        const ORX_METHOD row = OrxReservedMethod("_dynamicInvoke", invoke);
        int16_t failingRow;
        EXPECT_EQ(OrxRegisterMethod(machine.instance, type, 1, &row, &failingRow), 0);
        machine.module.typeHandleMap = {0, uint16_t(type >> 16)};
        machine.module.constantData.Create(machine.instance->Heap(), 4096);
        ModuleGlobal& global = machine.module.globals.emplace_back();
        global.variable.type = makeType(TypeCode::Class, 1);
        global.storage = machine.instance->Heap().Alloc(sizeof(ObjectCell));
        // The cell holds root without a reference of its own; the one from creating the node is
        // dropped in the destructor, after the cell is freed.
        writeAt<ObjectCell>(global.storage, {static_cast<OrxObject*>(root), 1, 0});
    }
    ~LateCalls() override {
        orxHeap::Free(machine.module.globals[0].storage);
        root->DropReference();
        EXPECT_EQ(alive, 0);
    }

    // Pushes a text, which the module keeps.
    std::string Text(const std::string& text, int slot = 0) {
        // Each text is a 16-bit length and its characters, placed behind the previous one. All
        // texts of a test share the 4096 bytes, because nothing is taken back between runs.
        uint8_t* place = machine.module.constantData.At(constantsEnd, uint32_t(text.size()) + 3);
        writeAt<uint16_t>(place, uint16_t(text.size()));
        text.copy(reinterpret_cast<char*>(place + 2), text.size());
        std::string code = "CONST_STRING " + std::to_string(slot) + " " + std::to_string(constantsEnd) + "\n";
        constantsEnd += uint32_t(text.size()) + 4;
        return code;
    }
    std::string Object(const std::string& members) {
        return "PUSH4_NONULL_GLOBAL 1\n" + Text(members + '\0');
    }

    // Runs a statement that leaves a Long on the stack.
    ORX_ERROR Run(const std::string& statement) {
        std::string code =
            "ENTER 2 32 0 4\n STATEMENT 1\n" + statement + "\n STORE_LOC4 -52\n STATEMENT 2\n LEAVE 0";
        // The result is a member, not a local variable, because a suspended run writes it only
        // after this method has returned. An error in the macro is turned into its own number and
        // the thread is halted; other outcomes are returned as they are, with the thread left
        // alone.
        ORX_ERROR error = machine.Run(machine.Add(code, {}, ORX_DATATYPE_LONG), &result);
        if (error != -1003) return error;
        error = machine.Error().error;
        EXPECT_EQ(OrxThreadHalt(machine.thread), 0);
        return error;
    }

    Machine machine;
    Node* root = new Node;
    int32_t result = 0;
    uint32_t constantsEnd = 0;
};

}  // namespace

// Arguments are pushed from 1 upwards but arrive with the last one first, so sum makes 321 of 1, 2
// and 3. When child refuses an argument, it is read without one and the number goes to the default
// member of the result: 100 * 1 + 6 = 106. A result that is an object is read through its default
// member when a Long is wanted.
TEST_F(LateCalls, TryEveryWayToReadAMember) {
    struct {
        std::string members;
        int arguments;  // 1, 2 and so on
        ORX_ERROR error;
        int32_t result;
        const char* calls;
    } cases[] = {
        {member("size"), 0, 0, 5, "size/0:3 "},
        {member("sum") + list(3), 3, 0, 321, "sum/3:3 "},
        {member("sum") + list(2, {"b", "a"}), 2, 0, 21, "sum/2:3,b,a "},
        {list(1), 1, 0, 105, "/1:3 "},
        {member("child") + member("child") + member("size"), 0, 0, 7, "child/0:3 child/0:3 size/0:3 "},
        {member("child") + list(1), 1, 0, 106, "child/1:3 child/0:3 /1:3 "},
        {member("child"), 0, 0, 6, "child/0:3 /0:3 "},
        {"", 0, 0, 5, "/0:3 "},
        {member("stop"), 0, 438, 0, "stop/0:3 "},
        {member("nothing") + member("size"), 0, 91, 0, "nothing/0:3 "},
        {member("fail") + member("size"), 0, 1000, 0, "fail/0:3 "},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.calls);
        std::string code = Object(test.members);
        for (int i = 1; i <= test.arguments; i++) code += "PUSHI4 " + std::to_string(i) + "\n CVT_L_V\n";
        result = 0;
        EXPECT_EQ(Run(code + "DYNBIND_GET 1 " + std::to_string(test.arguments) + "\n CVT_V_L"), test.error);
        EXPECT_EQ(result, test.result);
        EXPECT_EQ(std::exchange(journal, ""), test.calls);
        EXPECT_EQ(alive, 1);
    }
}

TEST_F(LateCalls, FollowDefaultMembersTenTimes) {
    std::string size = Object(member("size")) + "DYNBIND_GET 1 0\n CVT_V_L";
    root->hasMembers = false;
    root->inner = new Node;
    root->inner->size = 8;
    EXPECT_EQ(Run(size), 0);
    EXPECT_EQ(result, 8);
    EXPECT_EQ(std::exchange(journal, ""), "size/0:3 /0:3 size/0:3 ");

    root->inner->DropReference();
    // The node now gives itself as its default member, which would go on without end. After ten
    // such steps an eleventh failure of size ends the search with error 438. No reference is added
    // here, since nodes do not release their inner node.
    root->inner = root;
    EXPECT_EQ(Run(size), 438);
    std::string calls;
    for (int i = 0; i < 10; i++) calls += "size/0:3 /0:3 ";
    EXPECT_EQ(journal, calls + "size/0:3 ");
}

// The value to assign is pushed before the object. PUSHZ4 supplies the Long that Run stores.
// Reading child as an object leaves its default member alone, so the journal has no further entry.
TEST_F(LateCalls, AssignAndCall) {
    EXPECT_EQ(Run("PUSHI4 9\n CVT_L_V\n" + Object(member("size")) + "DYNBIND_LET 1 0\n PUSHZ4"), 0);
    EXPECT_EQ(root->size, 9);
    EXPECT_EQ(Run("PUSHI4 7\n CVT_L_V\n" + Object(member("size")) + "DYNBIND_SET 1 0\n PUSHZ4"), 0);
    EXPECT_EQ(root->size, 7);
    EXPECT_EQ(Run(Object(member("sum") + list(1)) + "PUSHI4 1\n CVT_L_V\n DYNBIND_CALL 1 1\n PUSHZ4"), 0);
    EXPECT_EQ(Run(Object(member("child")) + "DYNBIND_GETREF 1 0\n CVT_V2OBJ 1\n POP4\n PUSHZ4"), 0);
    EXPECT_EQ(journal, "size/1:4 size/1:8 sum/1:1 child/0:3 ");
}

TEST_F(LateCalls, WriteBackWhatAProcedureChanged) {
    // Reads a member as for an argument passed by reference, then pushes 33 as the changed value
    // and writes it back through the same member. In the second run the child that owns size is
    // only a temporary object and has to live until then.
    std::string pass =
        "DYNBIND_GETNODEFMEM 0 1 0\n CVT_V_L\n POP4\n PUSHI4 33\n CVT_L_V\n DYNBIND_COPYBACK 0\n";
    EXPECT_EQ(Run(Object(member("size")) + pass + "PUSHZ4"), 0);
    EXPECT_EQ(root->size, 33);
    // The owner lives until then, and a member that refuses the value goes unnoticed.
    EXPECT_EQ(Run(Object(member("child") + member("size")) + pass + "PUSHZ4"), 0);
    EXPECT_EQ(Run(Object(member("sum")) + pass + "PUSHZ4"), 0);
    EXPECT_EQ(journal, "size/0:3 size/1:4 child/0:3 size/0:3 size/1:4 sum/0:3 sum/1:4 ");
}

TEST_F(LateCalls, LendStringsOnlyForTheCall) {
    std::string text = "PUSHA_LOC_DESCR 0\n";
    // The method frees the text it is lent and puts a longer one in its place. Comparing the
    // variable with ab! afterwards gives -1, so its descriptor has taken over the new text along
    // with its length.
    EXPECT_EQ(Run(Text("ab", 8) + text + "STORE_DESCR\n" + Object(member("extend") + list(1)) + text +
                  "CVT_BYREF_V 8\n DYNBIND_GET 1 1\n CVT_V_L\n POP4\n" + text + Text("ab!", 8) +
                  "EQ_STR\n CVT_I_L\n" + text + "FREE_DESCR\n POP4"),
              0);
    EXPECT_EQ(result, -1);
}

TEST_F(LateCalls, RepeatACallThatSuspendedTheThread) {
    EXPECT_EQ(Run(Object(member("wait")) + "DYNBIND_GET 1 0\n CVT_V_L"), ORX_INTERRUPTED);
    EXPECT_EQ(OrxResumeThread(machine.thread, ORX_RESUME_CONTINUE), 0);
    EXPECT_EQ(result, 1);
    EXPECT_EQ(journal, "wait/0:3 wait/0:3 ");
}
