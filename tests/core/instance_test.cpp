#include "core/instance/instance.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/errors/messages.h"
#include "core/instance/instance_step.h"
#include "core/memory/script_memory.h"
#include "core/orx.h"

namespace {

class Instance : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiateEx(&instance, 0, 2), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    std::string Error(ORX_ERROR code, uint16_t size = 200) {
        char buffer[200] = "untouched";
        uint16_t length = OrxGetInstanceError(instance, &code, buffer, size);
        EXPECT_TRUE(length == 0 || length == std::strlen(buffer));
        return buffer;
    }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST(Instances, StandSideBySideAndLeaveNothing) {
    orxInstance *first = nullptr, *second = nullptr, *current = nullptr;
    std::size_t before = ScriptMemory::Get().ReservedBytes();
    ASSERT_EQ(OrxInitiate(&first, 7), 0);
    ASSERT_EQ(OrxInitiate(&second, 0), 0);
    EXPECT_EQ(OrxGetObjLongCount(first), 0);
    OrxGetCurrentInstance(&current);
    EXPECT_EQ(current, second);
    EXPECT_EQ(OrxTerminate(first), 0);
    EXPECT_EQ(OrxGetCurrentInstance(&current), 0);
    EXPECT_EQ(OrxTerminate(second), 0);
    EXPECT_EQ(OrxGetCurrentInstance(&current), -1003);
    EXPECT_EQ(current, nullptr);
    EXPECT_EQ(ScriptMemory::Get().ReservedBytes(), before);

    char text[40];
    EXPECT_EQ(OrxGetErrorText(7, text, sizeof text), 13);
    EXPECT_STREQ(text, "Out of memory");
}

TEST_F(Instance, KeepsLongsForTheHost) {
    struct {
        int16_t index;
        ORX_ERROR answer;
    } cases[] = {{-7, -2497}, {-6, 0}, {-2, 0}, {1, 0}, {2, -2497}};
    for (auto [index, answer] : cases) {
        ORX_LONG value = 0;
        EXPECT_EQ(OrxSetObjLong(instance, index, 100 + index), answer) << index;
        EXPECT_EQ(OrxGetInstanceLong(instance, index, &value), answer) << index;
        EXPECT_EQ(value, answer ? 0 : 100 + index);
    }
    ORX_LONG value = 0;
    OrxGetClientInstanceData(instance, &value);
    EXPECT_EQ(value, 98);
    EXPECT_EQ(OrxSetObjLongCount(instance, 5), 0);
    OrxGetObjLong(instance, 1, &value);
    EXPECT_EQ(value, 101);
    OrxGetObjLong(instance, 4, &value);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(OrxSetObjLongCount(instance, -1), -2497);
}

TEST_F(Instance, ContextKeepsTheErrorOfTheHighestPriority) {
    orxContext* context = nullptr;
    OrxGetInstanceContext(instance, &context);
    auto set = [&](ORX_ERROR code) { return OrxContext(context, ORX_CONTEXT_SETERROR, &code); };
    auto setInfo = [&](ORX_ERROR code, int16_t priority, const char* text = nullptr) {
        ORX_CONTEXT_ERROR error{code, text, priority, 0};
        return OrxContext(context, ORX_CONTEXT_SETERRORINFO, &error);
    };
    auto stored = [&] {
        ORX_ERROR code = 0;
        OrxContext(context, ORX_CONTEXT_GETERROR, &code);
        return code;
    };
    set(5);
    set(6);
    EXPECT_EQ(stored(), 6);
    std::string longText(2000, 't');
    OrxContext(context, ORX_CONTEXT_SETTEXT, longText.data());
    EXPECT_EQ(context->Error().text.size(), 1023u);
    EXPECT_EQ(setInfo(-1005, 0x7f00), 0);
    EXPECT_EQ(set(5), -2541);
    EXPECT_EQ(setInfo(9, 20), -2541);
    EXPECT_EQ(stored(), -1005);
    EXPECT_EQ(setInfo(9, 0x7f00, longText.c_str()), 0);
    context->RaiseStoredError();
    EXPECT_EQ(stored(), 0);
    EXPECT_EQ(Error(0), std::string(199, 't'));
    EXPECT_EQ(instance->LastError().code, 9);

    context->readOnly = true;
    EXPECT_EQ(set(5), -2540);
    context->readOnly = false;

    void* out = nullptr;
    EXPECT_EQ(OrxContext(context, ORX_CONTEXT_INSTANCE, &out), 0);
    EXPECT_EQ(out, instance);
    EXPECT_EQ(OrxContext(context, ORX_CONTEXT_THREAD, &out), -2451);
    EXPECT_EQ(OrxContext(context, ORX_CONTEXT_MODULE, &out), -2451);
    EXPECT_EQ(OrxContext(context, 13, &out), -2452);
    EXPECT_EQ(OrxContext(nullptr, ORX_CONTEXT_INSTANCE, &out), -2463);
    EXPECT_EQ(OrxLockParam(context, 1), -2451);
}

TEST_F(Instance, FindsErrorTexts) {
    EXPECT_EQ(Error(0), "");
    instance->SetLastError(28, "Out of stack space");
    EXPECT_EQ(Error(28, 5), "Out ");
    EXPECT_EQ(Error(28, 0), "untouched");
    EXPECT_EQ(Error(11), "Division by zero");
    EXPECT_EQ(Error(4321), "");
    OrxSetErrorTextCallBack(instance, [](ORX_ERROR code, char* buffer, uint16_t size) {
        return static_cast<uint16_t>(std::snprintf(buffer, size, "host's %d", code));
    });
    EXPECT_EQ(Error(4321), "host's 4321");
    OrxSetErrorTextCallBack(instance, [](ORX_ERROR, char*, uint16_t) -> uint16_t { throw 1; });
    EXPECT_EQ(Error(4321), "");

    EXPECT_EQ(OrxSetVarNameLength(instance, 0), -1);
    EXPECT_EQ(OrxSetVarNameLength(instance, 256), -1);
    EXPECT_EQ(OrxSetVarNameLength(instance, 8), 0);
    instance->SetErrorText(904, "ABCDEFGHIJKL");
    EXPECT_EQ(Error(904), "Global variable 'ABCDEFGH' type mismatch");

    // A host's own texts, here made of the index that it is asked for.
    OrxSetResourceRoutine(instance, [](orxInstance*, uint16_t index, char* buffer, uint16_t size) {
        return static_cast<uint16_t>(std::snprintf(buffer, size, "%%s%%s #%d", index));
    });
    instance->SetErrorText(53, "f");
    EXPECT_EQ(Error(53), "f #" + std::to_string(resourceIndex(53)));
}

TEST_F(Instance, MapsCallingConventions) {
    int16_t failing = -1;
    auto map = [&](std::initializer_list<ORX_CONVENTION_PAIR> pairs) {
        return OrxCallingConventionMap(instance, static_cast<uint16_t>(pairs.size()), pairs.begin(),
                                       &failing);
    };
    EXPECT_EQ(map({{0, 16}, {1, 8}}), -2520);
    EXPECT_EQ(failing, 1);
    EXPECT_EQ(instance->conventions[0], 18);
    EXPECT_EQ(map({{13, 16}}), -2519);
    EXPECT_EQ(map({{39, 16}}), -2520);
    EXPECT_EQ(map({{13, 13}, {26, 26}, {0, 16}, {0, 17}}), 0);
    EXPECT_EQ(instance->conventions[0], 17);
    EXPECT_EQ(instance->conventions[30], 30);
}

// One pair of steps for all instances of this program, told by the test what to do.
static ORX_ERROR startAnswer = 0, haltAnswer = 0;
static std::string stepsRun;
static InstanceStep lateStart(InstanceMoment::StartSql, [](orxInstance&) {
    stepsRun += "start ";
    return startAnswer;
});
static InstanceStep halt(InstanceMoment::Halt, [](orxInstance&) {
    stepsRun += "halt ";
    return haltAnswer;
});
static InstanceStep stop(InstanceMoment::StopFiles, [](orxInstance&) {
    stepsRun += "stop ";
    return ORX_ERROR{5};
});

TEST(Instances, SubsystemsCanRefuseTheStartAndTheEnd) {
    std::size_t before = ScriptMemory::Get().ReservedBytes();
    auto* instance = reinterpret_cast<orxInstance*>(1);
    stepsRun.clear();
    startAnswer = -1071;
    EXPECT_EQ(OrxInitiate(&instance, 0), -1071);
    EXPECT_EQ(OrxTerminate(instance), 0) << "nothing has to be ended";
    startAnswer = 0;
    EXPECT_EQ(OrxInitiate(&instance, 0), 0);
    haltAnswer = -1104;
    EXPECT_EQ(OrxTerminate(instance), -1104);
    EXPECT_EQ(OrxSetVarNameLength(instance, 9), 0) << "a refused end must leave the instance whole";
    haltAnswer = 0;
    EXPECT_EQ(OrxTerminate(instance), 0);
    EXPECT_EQ(stepsRun, "start stop start halt halt stop ");
    EXPECT_EQ(ScriptMemory::Get().ReservedBytes(), before);
}
