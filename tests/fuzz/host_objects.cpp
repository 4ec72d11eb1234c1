/*
 * Registers three kinds of host objects with an engine instance for fuzzed macros to use. A Node
 * is reached through typed member functions, a Page through one callback that gets the member's
 * name, and a Leaf through a type description or by name. Nodes and Pages verify the object they
 * are called on, and a Leaf verifies objects passed to it, so a mixed-up pointer ends the process
 * at once. Members of all three can hand out new objects of the same class, which live by their
 * reference counts.
 */
#include "fuzz/host_objects.h"

#include <cstdlib>
#include <cstring>

#include "core/orx_automation.h"

namespace {

class Node : public OrxObject {
public:
    static constexpr const char* className = "Node";

    // Checking first makes a second destruction of the same node end the process. The node holds
    // one reference to inner and gives it back here, which may destroy a whole chain of nodes.
    ~Node() override {
        Check();
        if (inner) inner->DropReference();
        mark = 0;
    }

    int32_t Size() { return Check().size; }
    void SetSize(int32_t newSize) { Check().size = newSize; }
    Node* Inner() {
        if (Check().inner) inner->AddReference();
        return inner;
    }
    void SetInner(Node* newInner) {
        if (newInner == &Check()) return;  // a ring would never go
        // The new node is counted before the old one is dropped. When both are the same node with
        // a count of 1, it goes to 2 and back, where the other order would destroy it in between.
        if (newInner) newInner->Check().AddReference();
        if (inner) inner->DropReference();
        inner = newInner;
    }
    Node* Make(const char* text, ORX_VARIANT value) {
        Check();
        auto* made = new Node;
        // The text "A" and the Integer 2 give 65 + 2 = 67. A null text or a variant of another
        // type gives 0.
        made->size = text && value.type == ORX_VT_INTEGER ? text[0] + value.asInteger : 0;
        return made;
    }
    // Calling other->Size() checks the second node too, and a null one counts as 0.
    int32_t Add(int32_t number, Node* other) { return Check().size + number + (other ? other->Size() : 0); }
    // Writes through each parameter and leaves them in agreement: an integer of 4 becomes 5, the
    // real 5.0 and the variant a Long of 5, while the text is freed.
    ORX_VARIANT Change(int16_t* integer, double* real, ORX_DESCR* text, ORX_VARIANT* variant) {
        Check();
        int16_t count;  // a macro's variable stands at any address
        std::memcpy(&count, integer, sizeof count);
        double number = ++count;
        std::memcpy(integer, &count, sizeof count);
        std::memcpy(real, &number, sizeof number);
        OrxFreeDescr(text);
        // The old value has to go before the type is overwritten, because the type tells what
        // there is to free.
        OrxVariantClear(variant);
        variant->type = ORX_VT_LONG;
        variant->asLong = count;
        return *variant;
    }

private:
    static constexpr uint32_t alive = 0x4e4f4445;

    // Returns the node itself, so that a member can check and use it in one expression. Each
    // public member passes through here before it touches other fields.
    Node& Check() {
        if (mark != alive) std::abort();
        return *this;
    }

    // Without volatile the compiler could drop the store in the destructor, since no valid code
    // reads a member after that.
    volatile uint32_t mark = alive;  // also when it is gone
    int32_t size = 1;
    Node* inner = nullptr;
};

// Its members are known to itself alone: `child` is an object, the others are numbers.
class Page : public OrxObject {
public:
    static constexpr const char* className = "Page";

    // Serves reading, assigning and calling alike; the bits in kinds tell an assignment from the
    // rest.
    static int32_t Invoke(void* object, uint16_t classHandle, const char* member, int16_t count,
                          ORX_VARIANT* arguments, int16_t, const char* const*, uint16_t kinds,
                          ORX_VARIANT* result, int16_t, orxContext*) {
        // The engine hands back an untyped pointer to the OrxObject base. It must become that type
        // again before dynamic_cast can tell whether it really is a Page.
        auto* page = dynamic_cast<Page*>(static_cast<OrxObject*>(object));
        if (!page) std::abort();
        bool assigns = kinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF);
        // A first argument of type Long becomes the size. Otherwise the number of arguments does,
        // so a lone string sets 1 and no argument sets 0.
        if (assigns) page->size = count && arguments[0].type == ORX_VT_LONG ? arguments[0].asLong : count;
        if (assigns || !result) return ORX_INVOKE_DONE;
        *result = {};
        // The first letter alone decides, and a missing name counts as a number.
        if (member && member[0] == 'c') {
            result->type = ORX_VT_OBJECT;
            result->classHandle = classHandle;
            result->asObject = static_cast<OrxObject*>(new Page);
        } else {
            result->type = ORX_VT_LONG;
            // A new page called with two arguments gives 20 + 2 = 22.
            result->asLong = page->size + count;
        }
        return ORX_INVOKE_DONE;
    }

private:
    int32_t size = 20;
};

// An automation object, whose members macros reach by name or by its description.
class Leaf : public OrxAutomationObject {
public:
    static constexpr ORX_GUID id = {1, 2, 3, {}};

    static orxTypeInfo* Description() {
        static constexpr ORX_PARAMDESC variables[] = {{"l", {ORX_VT_LONG, 1}},
                                                      {"d", {ORX_VT_DOUBLE, 1}},
                                                      {"s", {ORX_VT_STRING, 1}},
                                                      {"v", {ORX_VT_VARIANT, 1}},
                                                      {"o", {ORX_VT_OBJECT, 1}}};
        static constexpr ORX_PARAMDESC values[] = {
            {"l", {ORX_VT_LONG}}, {"s", {ORX_VT_STRING}}, {"v", {ORX_VT_VARIANT}}, {"o", {ORX_VT_OBJECT}}};
        // The tables are static because the description goes on referring to them after this
        // function returns.
        static ORX_FUNCDESC members[4];
        auto* type = new orxTypeInfo(orxTypeInfo::Dispatch, "Leaf", id);
        // The type has to exist before its members are filled in, as the result of Child is of
        // this same type.
        const ORX_TYPEDESC leaf = {ORX_VT_USERDEFINED, 1, type};
        members[0] = {.memberId = 1, .name = "Child", .parameters = {}, .result = leaf};
        members[1] = {.memberId = 2, .name = "Change", .parameters = variables, .result = {ORX_VT_VARIANT}};
        members[2] = {.memberId = 3, .name = "Take", .parameters = values, .result = {ORX_VT_STRING}};
        members[3] = {.memberId = 4, .name = "Size", .parameters = std::span(values).first(1)};
        for (ORX_FUNCDESC& member : members) member.kind = ORX_FUNCDESC::Dispatch;
        members[3].invokeKind = ORXINVOKE_PROPERTYSET;
        type->functions = members;
        type->create = [](const ORX_GUID&) -> OrxAutomationObject* { return new Leaf; };
        return type;
    }

    // A caller that gets the object also gets a reference to drop; a refusal leaves the count
    // alone.
    OrxAutomationObject* GetInterface(const ORX_GUID& wanted) override {
        if (wanted != id && wanted != ORX_IID_DISPATCH) return nullptr;
        AddReference();
        return this;
    }
    // Needs room in ids for as many numbers as there are names. A leading small c gives 1, the id
    // that Invoke answers with a new Leaf.
    ORX_MEMBER_RESULT FindIds(std::span<const char* const> names, int32_t* ids) override {
        for (const char* name : names) *ids++ = name[0] == 'c' ? 1 : 2;
        return ORX_MEMBER_DONE;
    }
    ORX_MEMBER_RESULT Invoke(const ORX_MEMBER_CALL& call) override {
        for (ORX_VARIANT& argument : call.arguments) Use(argument);
        if (!call.result) return ORX_MEMBER_DONE;
        call.result->type = call.id == 1 ? ORX_VT_OBJECT : ORX_VT_INTEGER;
        call.result->asInteger = 7;
        if (call.id == 1) call.result->asObject = static_cast<OrxObject*>(new Leaf);
        return ORX_MEMBER_DONE;
    }

private:
    // Touches what a value refers to, so that a wrong pointer or type shows up here. References
    // are written through and plain values are read.
    static void Use(ORX_VARIANT& value) {
        void* variable = value.asReference.Get();
        switch (value.type) {
            case ORX_VT_STRING:
                // Copying by the stored length reads the whole string, and the copy is freed at
                // once.
                OrxFreeString(OrxAllocStringLen(value.asString, OrxStringLen(value.asString)));
                break;
            case ORX_VT_OBJECT:
                if (variable && !dynamic_cast<OrxAutomationObject*>(static_cast<OrxObject*>(variable)))
                    std::abort();
                break;
            case ORX_VT_LONG | ORX_VT_BYREF: std::memset(variable, 1, sizeof(int32_t)); break;
            case ORX_VT_DOUBLE | ORX_VT_BYREF: std::memset(variable, 1, sizeof(double)); break;
            case ORX_VT_STRING | ORX_VT_BYREF: Replace(*static_cast<orxRef<char>*>(variable)); break;
            // The variant behind the reference is treated by its own type, which may be a
            // reference again.
            case ORX_VT_VARIANT | ORX_VT_BYREF: Use(*static_cast<ORX_VARIANT*>(variable)); break;
            case ORX_VT_OBJECT | ORX_VT_BYREF: {
                auto& object = *static_cast<orxRef<void>*>(variable);
                if (object) static_cast<OrxObject*>(object.Get())->DropReference();
                // Stored as a pointer to the OrxObject base, since readers of the untyped pointer
                // cast it back to that.
                object = static_cast<OrxObject*>(new Leaf);
                break;
            }
            default: break;
        }
    }
    static void Replace(orxRef<char>& text) {
        OrxFreeString(text);
        text = OrxAllocString("changed");
    }
};

}  // namespace

void shareHostObjects(orxInstance* instance) {
    OrxRegisterObjects<Node>(instance, ORX_CLASS_CREATABLE);
    OrxRegisterMembers<Node>(
        instance,
        {OrxPropertyGet<&Node::Size>("Size"), OrxPropertySet<&Node::SetSize>("Size"),
         OrxPropertyGet<&Node::Inner>("Inner"), OrxPropertySet<&Node::SetInner>("Inner"),
         OrxMethod<&Node::Make>("Make"), OrxMethod<&Node::Add>("Add"), OrxMethod<&Node::Change>("Change")});
    OrxShareObject(instance, "Root", new Node);

    ORX_DATATYPE type = OrxRegisterObjects<Page>(instance, ORX_CLASS_LATE_BOUND);
    // This one reserved method takes the place of a member list, so Page::Invoke gets the names
    // that macros use.
    const ORX_METHOD invoke = OrxReservedMethod("_dynamicInvoke", Page::Invoke);
    int16_t failingRow = 0;
    OrxRegisterMethod(instance, type, 1, &invoke, &failingRow);
    OrxShareObject(instance, "Book", new Page);

    // Made once for the process, as Description fills a static table, while each fuzz input brings
    // a new instance to register it with.
    static orxTypeInfo* const leaf = Leaf::Description();
    __OrxRegisterTypeInfo(instance, leaf, 0, nullptr, 0);
}
