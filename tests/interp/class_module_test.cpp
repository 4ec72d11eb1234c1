/*
 * Checks how the interpreter treats host objects that it reaches through methods registered by
 * name. Keeper supplies those methods: a reference count, a pointer to one module's variables and
 * a default value of 7. The tests call the functions for values, module data and records directly,
 * without P-code, and then look at `references` and at the log in `calls`. A Keeper doesn't free
 * itself when its count falls, so the count can still be read; the fixture frees it at the end.
 */
#include "core/codes/types.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/symbols/host_class.h"
#include "core/symbols/name_scopes.h"
#include "core/values/descriptor.h"
#include "core/values/typed_data.h"
#include "core/values/variant.h"
#include "interp/machine.h"
#include "interp/modules/module_data.h"

namespace {

// A host class that keeps the variables of one module in each object.
class Keeper {
public:
    static inline std::string calls;
    static inline ORX_MODULE askedModule = 0;

    int references = 1;
    void* data = nullptr;

    static int32_t Add(void* object, orxContext*) { return ++static_cast<Keeper*>(object)->references; }
    static int32_t Drop(void* object, orxContext*) { return --static_cast<Keeper*>(object)->references; }
    // Null from here tells the interpreter that the object has no block yet.
    static void* Get(void*, void* object, orxContext* context) {
        calls += "get ";
        context->GetModule(askedModule);
        return static_cast<Keeper*>(object)->data;
    }
    static void Put(void*, void* object, void* data, orxContext*) {
        calls += data ? "put " : "forget ";
        static_cast<Keeper*>(object)->data = data;
    }
    // A null member asks for the default one, the one case that is answered.
    static int32_t Invoke(void*, uint16_t, const char* member, int16_t, ORX_VARIANT*, int16_t,
                          const char* const*, uint16_t, ORX_VARIANT* result, int16_t, orxContext*) {
        result->type = ORX_VT_INTEGER;
        result->asInteger = 7;
        return member ? ORX_INVOKE_FAILED : ORX_INVOKE_DONE;
    }
};

class Objects : public testing::Test {
protected:
    void SetUp() override {
        auto made = std::make_unique<HostClass>(machine.instance, "Keeper", true);
        keeperClass = machine.instance->names->registeredTypes.Insert(std::move(made));
        AddMethod("_addRef", Keeper::Add);
        AddMethod("_decRef", Keeper::Drop);
        AddMethod("_getInstanceData", Keeper::Get);
        AddMethod("_putInstanceData", Keeper::Put);
        AddMethod("_dynamicInvoke", Keeper::Invoke);
        // The Keeper lies in the instance's heap, so TearDown has to free it while the machine
        // still exists. Its members need no destructor.
        keeper = new (machine.instance->Heap().Alloc(sizeof(Keeper))) Keeper;
        Keeper::calls.clear();
    }
    void TearDown() override { orxHeap::Free(keeper); }

    void AddMethod(const char* name, auto method) {
        auto form = std::make_unique<ProcDescriptor>();
        // The cast drops the signature and nothing here records it, so the functions above must
        // match what the interpreter calls under that name.
        form->entry = reinterpret_cast<ORX_ENTRY>(method);
        keeperClass->AddMember(name, std::move(form));
    }

    ORX_VARIANT ObjectVariant() {
        ORX_VARIANT variant{};
        variant.type = ORX_VT_OBJECT;
        variant.classHandle = keeperClass->handle;
        variant.asObject = keeper;
        return variant;
    }

    Machine machine;
    HostClass* keeperClass = nullptr;
    Keeper* keeper = nullptr;
};

}  // namespace

TEST_F(Objects, AreCountedByTheVariantsThatHoldThem) {
    ORX_VARIANT variant{}, object = ObjectVariant();
    EXPECT_EQ(copyVariant(*machine.thread, variant, object), 0);
    EXPECT_EQ(keeper->references, 2);
    // Copying the object over itself has to add one reference and drop one.
    EXPECT_EQ(copyVariant(*machine.thread, variant, object), 0);
    EXPECT_EQ(keeper->references, 2);
    EXPECT_EQ(clearVariant(*machine.thread, variant), 0);
    EXPECT_EQ(keeper->references, 1);
}

TEST_F(Objects, StandForTheirDefaultMember) {
    ORX_VARIANT object = ObjectVariant(), value{}, one{};
    one.type = ORX_VT_INTEGER;
    one.asInteger = 1;
    EXPECT_EQ(changeVariantType(*machine.thread, value, object, ORX_VT_LONG), 0);
    EXPECT_EQ(value.asLong, 7);
    EXPECT_EQ(applyBinaryOperator(*machine.thread, operators::plus, value, object, one), 0);
    EXPECT_EQ(value.asInteger, 8);

    // Without defaults the object has no value: the conversion gives 13 and the operator -2430,
    // and the count shows that the failed attempts hold nothing.
    machine.instance->flags |= ORX_INSTANCE_NO_DEFAULTS;
    EXPECT_EQ(changeVariantType(*machine.thread, value, object, ORX_VT_LONG), 13);
    EXPECT_EQ(applyBinaryOperator(*machine.thread, operators::plus, value, object, one), -2430);
    EXPECT_EQ(keeper->references, 1);
}

// A module without a class handle gives -2455 and a null object -2456. A module without variables
// succeeds with a null block, and the object isn't even asked.
TEST_F(Objects, KeepTheVariablesOfClassModules) {
    Module& module = machine.module;
    uint8_t* data = nullptr;
    EXPECT_EQ(getModuleDataBlock(*machine.thread, module, keeper, data), -2455);
    module.classHandle = keeperClass->handle;
    EXPECT_EQ(getModuleDataBlock(*machine.thread, module, nullptr, data), -2456);
    EXPECT_EQ(getModuleDataBlock(*machine.thread, module, keeper, data), 0);
    EXPECT_EQ(data, nullptr);
    EXPECT_EQ(Keeper::calls, "");  // there are no variables

    module.dataSize = 16;
    module.descriptorSlots = 1;
    module.variables = {0x12, {{ORX_DATATYPE_LONG, 0}, {ORX_DATATYPE_STRING, 0, 0x12}}};
    std::size_t before = machine.instance->Heap().LiveBlocks();
    // The first call finds nothing, makes a block and puts it; the second gets the same one.
    // ASSERT is needed since the lines after it write through `data`.
    ASSERT_EQ(getModuleDataBlock(*machine.thread, module, keeper, data), 0);
    EXPECT_EQ(Keeper::askedModule, Machine::handle);
    writeAt<int32_t>(data, 5);
    *reinterpret_cast<ORX_DESCR*>(data + 8) = newStringDescr(*machine.thread, "text");
    uint8_t* again = nullptr;
    ASSERT_EQ(getModuleDataBlock(*machine.thread, module, keeper, again), 0);
    EXPECT_EQ(again, data);
    EXPECT_EQ(Keeper::calls, "get put get ");

    // Another module's handle is refused before the object is asked. The first free gets the block
    // and makes the object forget it; the second finds null and still succeeds. The count of live
    // blocks shows that the string went with the block.
    EXPECT_EQ(OrxFreeObjectVars(machine.instance, Machine::handle + 1, keeper), -1053);
    EXPECT_EQ(OrxFreeObjectVars(machine.instance, Machine::handle, keeper), 0);
    EXPECT_EQ(OrxFreeObjectVars(machine.instance, Machine::handle, keeper), 0);
    EXPECT_EQ(Keeper::calls, "get put get get forget get ");
    EXPECT_EQ(machine.instance->Heap().LiveBlocks(), before);
}

TEST_F(Objects, AreCountedByTheVariablesThatHoldThem) {
    std::vector<ModuleType> types(1);
    ModuleRecord record;
    record.members = {{makeType(TypeCode::Class, keeperClass->handle), 1, 0x93}};
    types[0] = record;
    DataTypes dataTypes{ORX_NO_MODULE, &types, nullptr};
    uint8_t data[9] = {};
    auto apply = [&](DataOperation operation) {
        return applyDataOpToRecord(*machine.thread, dataTypes, record, data, operation);
    };
    // The member's cell starts at byte 1, so it is read and written unaligned. Initialise puts the
    // class handle there, Duplicate adds a reference and Release drops it.
    EXPECT_EQ(apply(DataOperation::Initialise), 0);
    EXPECT_EQ(readAt<ObjectCell>(data + 1).classHandle, keeperClass->handle);
    writeAddress(data + 1, keeper);
    EXPECT_EQ(apply(DataOperation::Duplicate), 0);
    EXPECT_EQ(keeper->references, 2);
    EXPECT_EQ(apply(DataOperation::Release), 0);
    EXPECT_EQ(keeper->references, 1);

    // With this flag, Release succeeds on an address that holds no object and sets it to null.
    machine.instance->flags |= ORX_INSTANCE_CHECK_OBJECTS;
    writeAt<uint32_t>(data + 1, 0x4ffffff0);  // nothing is there
    EXPECT_EQ(apply(DataOperation::Release), 0);
    EXPECT_EQ(readAddress(data + 1), nullptr);
}
