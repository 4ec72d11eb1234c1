/*
 * Tests the globals that an instance shares between its host and its modules. Values are created,
 * read, replaced and freed through the host calls, and then modules are bound to the same storage
 * by name, type and signature. The fixture starts an instance with a registered object class, and
 * after ending it checks that no object has outlived it. Error numbers and heap block counts show
 * whether a refused or finished operation left anything behind.
 */
#include "core/symbols/shared_globals.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/heap.h"
#include "core/memory/layout.h"
#include "core/orx_class.h"
#include "core/values/descriptor.h"
#include "interp/modules/module.h"
#include "interp/modules/module_globals.h"

namespace {

// Counts its living objects, and can look up a global from its destructor. That lookup runs in the
// middle of the instance's shutdown, when the globals are being taken down.
class Thing : public OrxObject {
public:
    static constexpr const char* className = "Thing";
    static inline int living = 0;
    static inline orxInstance* asked = nullptr;
    Thing() { ++living; }
    ~Thing() override {
        --living;
        ORX_VAR_INFO info;
        if (asked) OrxGetGlobal(asked, "first", &info, sizeof info);
    }
};

class SharedGlobalsTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        thing = OrxRegisterObjects<Thing>(instance);
    }
    void TearDown() override {
        EXPECT_EQ(OrxTerminate(instance), 0);
        EXPECT_EQ(Thing::living, 0);
    }

    template <typename T>
    ORX_ERROR Set(const char* name, ORX_DATATYPE type, T value, int16_t constant = 0) {
        return OrxCreateGlobal(instance, name, type, &value, constant);
    }
    ORX_VAR_INFO Get(const char* name) {
        ORX_VAR_INFO info{};
        EXPECT_EQ(OrxGetGlobal(instance, name, &info, sizeof info), 0) << name;
        return info;
    }
    std::string LastError() {
        char text[100];
        ORX_ERROR code = 0;
        OrxGetInstanceError(instance, &code, text, sizeof text);
        return text;
    }

    // Members of the fixture are built before SetUp runs, so these replacements are in place when
    // the instance starts.
    ReplacedMessage noClipboard{258, "off"};  // it would be among the Globals, and so would DDE
    ReplacedMessage noDde{259, "off"};
    orxInstance* instance = nullptr;
    ORX_DATATYPE thing = 0;
};

}  // namespace

TEST_F(SharedGlobalsTest, KeepTheirPlaceAndType) {
    EXPECT_EQ(Set("Total", ORX_DATATYPE_INTEGER, int16_t{5}), 0);
    ORX_VAR_INFO total = Get("TOTAL");
    EXPECT_STREQ(total.name, "Total");
    EXPECT_EQ(total.type, ORX_DATATYPE_INTEGER);
    EXPECT_EQ(total.scope, ORX_SCOPE_GLOBAL);
    // Adding many more globals must not move the first one, since hosts and modules keep its
    // address.
    for (int i = 0; i < 300; ++i)
        ASSERT_EQ(Set(("v" + std::to_string(i)).c_str(), ORX_DATATYPE_VARIANT, ORX_VARIANT{}), 0);
    EXPECT_EQ(readAt<int16_t>(total.value), 5);
    // Names match without regard to case. An equal type overwrites the value in place; another
    // type, or another value for a constant, gives 904.
    EXPECT_EQ(Set("total", ORX_DATATYPE_INTEGER, int16_t{6}), 0);
    EXPECT_EQ(readAt<int16_t>(total.value), 6);
    EXPECT_EQ(Set("total", ORX_DATATYPE_LONG, int32_t{6}), 904);
    EXPECT_EQ(LastError(), "Global variable 'total' type mismatch");
    EXPECT_EQ(Set("Pi", ORX_DATATYPE_DOUBLE, 3.14, 1), 0);
    EXPECT_EQ(Set("Pi", ORX_DATATYPE_DOUBLE, 3.2, 1), 904);

    EXPECT_EQ(Set("date", ORX_DATATYPE_DATE, 1.0), -1043);
    EXPECT_EQ(Set("record", ORX_DATATYPE_STRUCTURE, 1.0), -1043);
    // A buffer one byte too small for the info structure is refused.
    EXPECT_EQ(OrxGetGlobal(instance, "total", &total, sizeof total - 1), -1046);
    EXPECT_EQ(OrxFreeGlobal(instance, "total"), 0);
    EXPECT_EQ(OrxFreeGlobal(instance, "total"), -1045);

    // From here case counts, so PI is not found beside Pi and can be created with a type of its
    // own.
    OrxSetInstanceFlags(instance, ORX_INSTANCE_CASE);
    EXPECT_EQ(OrxGetGlobal(instance, "PI", &total, sizeof total), -1045);
    EXPECT_EQ(Set("PI", ORX_DATATYPE_LONG, 3), 0);
    EXPECT_EQ(OrxGetInstanceFlags(instance), ORX_INSTANCE_CASE);
}

TEST_F(SharedGlobalsTest, CopyTextsAndOwnObjects) {
    std::size_t before = OrxGetInstanceHeap(instance)->LiveBlocks();
    OrxText first("abc");
    EXPECT_EQ(Set("text", ORX_DATATYPE_STRING, first.Descr()), 0);
    // Changing the source must not show in the global, which holds its own copy until it is set
    // again.
    std::strcpy(first.Get(), "xyz");
    auto& text = *static_cast<ORX_DESCR*>(Get("text").value.Get());
    EXPECT_EQ(textOf(text), "abc");
    EXPECT_EQ(Set("text", ORX_DATATYPE_STRING, first.Descr()), 0);
    EXPECT_EQ(textOf(text), "xyz");

    auto* object = new Thing;
    EXPECT_EQ(Set("object", thing, static_cast<OrxObject*>(object)), 0);
    EXPECT_EQ(readAt<ObjectCell>(Get("object").value).object, static_cast<OrxObject*>(object));
    // The global takes over the caller's reference, so replacing the object destroys the old one
    // and leaves one living.
    EXPECT_EQ(Set("object", thing, static_cast<OrxObject*>(new Thing)), 0);
    EXPECT_EQ(Thing::living, 1);
    int elsewhere = 0;
    EXPECT_EQ(Set("other", thing, &elsewhere), -1043);
    EXPECT_EQ(OrxFreeAllGlobals(instance), 0);
    EXPECT_EQ(Thing::living, 0);
    EXPECT_EQ(OrxGetInstanceHeap(instance)->LiveBlocks(), before);
    EXPECT_EQ(Set("last", thing, static_cast<OrxObject*>(new Thing)), 0);  // goes with the instance
}

TEST_F(SharedGlobalsTest, CanBeReadByObjectsUntilTheInstanceEnds) {
    for (const char* name : {"first", "second"})
        EXPECT_EQ(Set(name, thing, static_cast<OrxObject*>(new Thing)), 0);
    // Each object now reads a global while it is destroyed. TearDown is called by hand to end the
    // instance under these conditions, and SetUp then makes a new one for the regular TearDown to
    // end.
    Thing::asked = instance;
    TearDown();
    Thing::asked = nullptr;
    SetUp();
}

TEST_F(SharedGlobalsTest, HaveRoomFor64KB) {
    int count = 0;
    while (Set(("v" + std::to_string(count)).c_str(), ORX_DATATYPE_VARIANT, ORX_VARIANT{}) == 0) ++count;
    // Each variant takes 16 bytes, so 4096 of them fill the 64 KB.
    EXPECT_EQ(count, 65536 / 16);
    auto* object = new Thing;
    // A refused object still belongs to the caller, who must drop the reference or TearDown would
    // find it living.
    EXPECT_EQ(Set("object", thing, static_cast<OrxObject*>(object)), 7);  // and leaves the reference
    EXPECT_EQ(object->DropReference(), 0);
}

TEST_F(SharedGlobalsTest, AreBoundToModules) {
    Module module, second;
    auto global = [](const char* name, ORX_DATATYPE type, uint16_t flags, uint32_t signature, uint16_t size) {
        return ModuleGlobal{name, {type, 0, flags, 0}, signature, size};
    };
    // The upper 16 bits select the entry in userTypes: 0 is the record and 1 is the array.
    constexpr ORX_DATATYPE record = ORX_DATATYPE_STRUCTURE, array = ORX_DATATYPE_STRING | 0x4400 | 1 << 16;
    module.userTypes = {ModuleRecord{"Pair", 77, 16, 0x12, {{4, 0, 0x12}, {4, 8, 0x12}}, {"a", "b"}},
                        ModuleArray{ORX_DATATYPE_STRING, 8, {}}};
    module.globals = {global("pair", record, 0x12, 5, 16), global("list", array, 0x13, 6, 8)};
    // Same name as Pair apart from case, but with another signature and one member fewer.
    second.userTypes = {ModuleRecord{"PAIR", 78, 16, 0x12, {{4, 0, 0x12}}, {"a"}}};
    second.globals = {global("new", ORX_DATATYPE_LONG, 0, 8, 4), global("PAIR", record, 0x12, 5, 16)};

    ASSERT_EQ(bindModuleGlobals(*instance, module), 0);
    EXPECT_EQ(module.globals[0].storage, Get("pair").value.Get());
    auto* list = static_cast<ORX_DESCR*>(module.globals[1].storage);
    EXPECT_EQ(arrayBlock(*list)->elementType, ORX_DATATYPE_STRING);
    EXPECT_EQ(bindModuleGlobals(*instance, second), 905);
    EXPECT_EQ(LastError(), "User-defined type 'PAIR' mismatch");
    // Binding is all or nothing: "new" comes before the global that fails and must not remain.
    EXPECT_EQ(instance->globals->Find("new"), nullptr);
    // With the global's own signature wrong as well, that mismatch is reported in place of the one
    // of its type.
    second.globals[1].signature = 9;
    EXPECT_EQ(bindModuleGlobals(*instance, second), 904);

    // The second string member lies at offset 8. Its text must be released together with the
    // record.
    auto& member = *reinterpret_cast<ORX_DESCR*>(static_cast<uint8_t*>(module.globals[0].storage) + 8);
    setStringDescrCtx(*instance, member, "owned by the record");
    // A global in use by a bound module cannot be freed; the module has to be unbound first.
    EXPECT_EQ(OrxFreeGlobal(instance, "pair"), 1);
    EXPECT_EQ(OrxFreeAllGlobals(instance), 1);
    unbindModuleGlobals(*instance, module);
    EXPECT_EQ(OrxFreeAllGlobals(instance), 0);
}
