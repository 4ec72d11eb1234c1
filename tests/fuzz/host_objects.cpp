#include "fuzz/host_objects.h"

#include <cstdlib>
#include <cstring>

#include "core/orx_class.h"

namespace {

class Node : public OrxObject {
public:
    static constexpr const char* className = "Node";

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
        if (newInner) newInner->Check().AddReference();
        if (inner) inner->DropReference();
        inner = newInner;
    }
    Node* Make(const char* text, ORX_VARIANT value) {
        Check();
        auto* made = new Node;
        made->size = text && value.type == ORX_VT_INTEGER ? text[0] + value.asInteger : 0;
        return made;
    }
    int32_t Add(int32_t number, Node* other) { return Check().size + number + (other ? other->Size() : 0); }
    ORX_VARIANT Change(int16_t* integer, double* real, ORX_DESCR* text, ORX_VARIANT* variant) {
        Check();
        ++*integer;
        double number = *integer;
        std::memcpy(real, &number, sizeof number);  // a macro's variable stands at any address
        OrxFreeDescr(text);
        OrxVariantClear(variant);
        variant->type = ORX_VT_LONG;
        variant->asLong = *integer;
        return *variant;
    }

private:
    static constexpr uint32_t alive = 0x4e4f4445;

    Node& Check() {
        if (mark != alive) std::abort();
        return *this;
    }

    volatile uint32_t mark = alive;  // also when it is gone
    int32_t size = 1;
    Node* inner = nullptr;
};

// Its members are known to itself alone: `child` is an object, the others are numbers.
class Page : public OrxObject {
public:
    static constexpr const char* className = "Page";

    static int32_t Invoke(void* object, uint16_t classHandle, const char* member, int16_t count,
                          ORX_VARIANT* arguments, int16_t, const char* const*, uint16_t kinds,
                          ORX_VARIANT* result, int16_t, orxContext*) {
        auto* page = dynamic_cast<Page*>(static_cast<OrxObject*>(object));
        if (!page) std::abort();
        bool assigns = kinds & (ORXINVOKE_PROPERTYSET | ORXINVOKE_PROPERTYPUTREF);
        if (assigns) page->size = count && arguments[0].type == ORX_VT_LONG ? arguments[0].asLong : count;
        if (assigns || !result) return ORX_INVOKE_DONE;
        *result = {};
        if (member && member[0] == 'c') {
            result->type = ORX_VT_OBJECT;
            result->classHandle = classHandle;
            result->asObject = static_cast<OrxObject*>(new Page);
        } else {
            result->type = ORX_VT_LONG;
            result->asLong = page->size + count;
        }
        return ORX_INVOKE_DONE;
    }

private:
    int32_t size = 20;
};

}  // namespace

void orxShareHostObjects(orxInstance* instance) {
    OrxRegisterObjects<Node>(instance, ORX_CLASS_CREATABLE);
    OrxRegisterMembers<Node>(
        instance,
        {OrxPropertyGet<&Node::Size>("Size"), OrxPropertySet<&Node::SetSize>("Size"),
         OrxPropertyGet<&Node::Inner>("Inner"), OrxPropertySet<&Node::SetInner>("Inner"),
         OrxMethod<&Node::Make>("Make"), OrxMethod<&Node::Add>("Add"), OrxMethod<&Node::Change>("Change")});
    OrxShareObject(instance, "Root", new Node);

    ORX_DATATYPE type = OrxRegisterObjects<Page>(instance, ORX_CLASS_LATE_BOUND);
    const ORX_METHOD invoke = OrxReservedMethod("_dynamicInvoke", Page::Invoke);
    int16_t failingRow = 0;
    OrxRegisterMethod(instance, type, 1, &invoke, &failingRow);
    OrxShareObject(instance, "Book", new Page);
}
