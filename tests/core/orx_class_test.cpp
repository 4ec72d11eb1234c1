/*
 * Checks the templates that let C++ functions be called from a script. An adapter is called with
 * arguments laid out on an imitation of the macro's stack, and its result is read from the call
 * record. The rows describing the same functions are then compared with the type codes expected
 * from their signatures. Account serves both purposes and also counts its living objects, which
 * shows when the last reference destroys one.
 */
#include "core/orx_class.h"

#include <gtest/gtest.h>

#include <string>

#include "core/memory/cells.h"
#include "core/memory/heap.h"

namespace {

class Logger {  // moves the OrxObject part of an account away from its start
public:
    virtual ~Logger() = default;
    std::string log;
};

class Account : public Logger, public OrxObject {
public:
    static constexpr const char* className = "Account";
    static inline int living = 0;

    Account() { ++living; }
    ~Account() override { --living; }

    // Takes one argument of each kind and leaves traces of them: most go into the log, the target
    // gets 7, and the result is -2 just if `other` is this very object and the context is null.
    int16_t Everything(int16_t integer, const char* text, double number, ORX_CURRENCY amount,
                       ORX_VARIANT value, float single, int32_t* target, orxContext* context,
                       Account* other) {
        log = std::to_string(integer) + text + std::to_string(number) + std::to_string(amount) +
              std::to_string(value.asLong) + std::to_string(single);
        *target = 7;
        return other == this && !context ? -2 : 0;
    }
    Account* Me() { return this; }
    OrxDate Opened() const noexcept { return {36526.5}; }
    void SetOwner(const char*, orxContext*) {}
};

double twice(double value) {
    return 2 * value;
}

// A macro's stack: the first argument is pushed last.
class Stack {
public:
    template <typename T>
    void Push(T value) {
        writeAt<T>(top, value);
        // Rounds up to whole cells of four bytes, so an int16_t takes 4 and a double 8.
        top += (sizeof value + 3) / 4 * 4;
    }
    void PushAddress(void* address) { Push(orxRef<void>(address)); }
    ORX_CALL Call(ORX_ADAPTER adapter) {
        ORX_CALL call{};
        // The adapter finds its arguments below this address. `top` itself stays put, so one Stack
        // can serve several calls.
        call.stack = top;
        adapter(&call);
        return call;
    }

private:
    uint8_t cells[128] = {};
    uint8_t* top = cells;
};

}  // namespace

TEST(OrxClass, AdaptersTakeArgumentsOfEveryType) {
    auto* account = new Account;
    // Scripts hold the OrxObject part, whose address differs from the Account's. The adapter has
    // to convert it back for both the receiver and `other`.
    void* object = static_cast<OrxObject*>(account);
    ORX_BSTR text = OrxAllocString("t");
    auto* target = static_cast<int32_t*>(orxHeap::OwnerOf(text)->Alloc(4));
    ORX_VARIANT value{};
    value.asLong = 99;

    Stack stack;
    // Pushed in reverse: `other`, the context, the target and so on, with the receiver last, on
    // top.
    stack.PushAddress(object);
    stack.PushAddress(nullptr);
    stack.PushAddress(target);
    stack.Push(0.5f);
    stack.Push(value);
    stack.Push(ORX_CURRENCY{12345678901});
    stack.Push(1.25);
    stack.PushAddress(text);
    stack.Push(int16_t{-3});
    stack.PushAddress(object);
    EXPECT_EQ(stack.Call(OrxAdapter<&Account::Everything>).asInteger, -2);
    EXPECT_EQ(account->log, "-3t1.25000012345678901990.500000");
    EXPECT_EQ(*target, 7);

    // Reuses the stack, since the receiver is still on top and these two methods take nothing
    // else. The result must be the OrxObject address again.
    EXPECT_EQ(stack.Call(OrxAdapter<&Account::Me>).asObject, object);
    EXPECT_EQ(stack.Call(OrxAdapter<&Account::Opened>).asDouble, 36526.5);
    Stack number;
    number.Push(21.0);
    EXPECT_EQ(number.Call(OrxAdapter<&twice>).asDouble, 42);

    OrxFreeMem(target);
    OrxFreeString(text);
    // Drops the reference that came with `new`; this destroys the account, so it isn't deleted.
    account->DropReference();
}

TEST(OrxClass, ObjectsLiveInScriptMemoryAsLongAsTheyAreHeld) {
    // The count is compared with its earlier value, so objects from other tests don't matter.
    int before = Account::living;
    auto* account = new Account;
    EXPECT_TRUE(orxInScriptMemory(account));
    EXPECT_EQ(account->AddReference(), 2);
    EXPECT_EQ(account->DropReference(), 1);
    EXPECT_EQ(Account::living, before + 1);
    EXPECT_EQ(account->DropReference(), 0);
    EXPECT_EQ(Account::living, before);
}

TEST(OrxClass, RowsFollowTheSignature) {
    // Eight names serve nine parameters, because the context is skipped: "h" lands at index 8.
    OrxRow row = OrxMethod<&Account::Everything>("Everything", {"a", "b", "c", "d", "e", "f", "g", "h"});
    // The target's 0x81 is the one code without the 0x100 bit, as it is the one argument to be
    // written through.
    const ORX_DATATYPE types[] = {0x180, 0x104, 0x183, 0x184, 0x107, 0x182, 0x81, 0x109, 0x2108};
    ASSERT_EQ(row.parameters.size(), std::size(types));
    for (std::size_t i = 0; i < std::size(types); ++i) EXPECT_EQ(row.parameters[i].type, types[i]) << i;
    EXPECT_STREQ(row.parameters[6].name, "g");
    EXPECT_EQ(row.parameters[7].name, nullptr) << "the context has no name";
    EXPECT_STREQ(row.parameters[8].name, "h");
    EXPECT_STREQ(row.classNames[8], "Account");
    EXPECT_EQ(row.method.result, ORX_DATATYPE_INTEGER);
    EXPECT_EQ(row.method.binding, ORXFUNC_VIRTUAL);

    row = OrxPropertySet<&Account::SetOwner>("Owner");
    // 0x904 is the text argument's 0x104 with 0x800 added, the mark of the assigned value.
    EXPECT_EQ(row.parameters[0].type, 0x904u) << "the value is the last argument before the context";
    EXPECT_EQ(row.parameters[1].type, 0x109u);
    EXPECT_EQ(row.method.result, ORX_DATATYPE_VOID);

    EXPECT_EQ(OrxPropertyGet<&Account::Opened>("Opened").method.result, ORX_DATATYPE_DATE);
    // With no parameters, the first class name is that of the result.
    EXPECT_STREQ(OrxMethod<&Account::Me>("Me").classNames[0], "Account");
    EXPECT_EQ(OrxMethod<&twice>("Twice").method.binding, ORXFUNC_PLAIN);
}
