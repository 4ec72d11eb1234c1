/*
 * Runs two engines side by side in one process to see that names, settings and output stay apart.
 * Each Engine owns an instance with its thread, and collects its own output. The module files are
 * shared, so one engine can be offered what another has compiled. Flags, settings and members are
 * set before compiling.
 */
#include "core/orx_class.h"
#include "macros.h"

// Several engines in one program, each with names and settings of its own.

namespace {

// Three classes share the name Device and a member Reading, but differ in its parameters or
// result, so that a mix-up between engines would show.
class Meter : public OrxObject {
public:
    static constexpr const char* className = "Device";
    int16_t Reading() { return 12; }
};
class Sensor : public OrxObject {
public:
    static constexpr const char* className = "Device";
    double Reading(double unit) { return 1.25 * unit; }
};

class Gauge : public OrxObject {
public:
    static constexpr const char* className = "Device";
    Gauge* Reading() { return new Gauge; }
};

class Engine {
public:
    Engine() {
        EXPECT_EQ(OrxInitiate(&instance, 0), 0);
        EXPECT_EQ(OrxCreateThread(instance, &thread), 0);
        MemoryFiles::Serve(instance);
        // Show is a plain function and finds its engine through this pointer, so an Engine has to
        // stay at its address while the instance lives.
        OrxSetClientInstanceData(instance, reinterpret_cast<ORX_LONG>(this));
        OrxSetUserIOCallBackEx(instance, Show, 1);
    }
    ~Engine() { EXPECT_EQ(OrxTerminate(instance), 0); }

    template <typename T, auto reading>
    void Register(int16_t limit) {
        OrxRegisterObjects<T>(instance);
        EXPECT_EQ(OrxRegisterMembers<T>(instance, {OrxMethod<reading>("Reading")}), 0);
        EXPECT_EQ(OrxShareObject(instance, "Port", new T), 0);
        EXPECT_EQ(OrxRegisterConst(instance, "Limit", ORX_DATATYPE_INTEGER, 1, &limit), 0);
    }
    void Compile(const char* module, const std::string& source) {
        MemoryFiles::files["source"] = source;
        EXPECT_EQ(OrxCompile(instance, "source", module, nullptr, nullptr, nullptr, nullptr), 0);
    }

    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    std::string shown;

private:
    static ORX_ERROR Show(const ORX_DESCR* text, ORX_DESCR*, orxContext* context) {
        orxInstance* caller = nullptr;
        ORX_LONG engine = 0;
        OrxContext(context, ORX_CONTEXT_INSTANCE, &caller);
        OrxGetClientInstanceData(caller, &engine);
        reinterpret_cast<Engine*>(engine)->shown.append(text->data, text->length);
        return 0;
    }
};

}  // namespace

TEST(Engines, TakeTurnsAndNeverSeeEachOther) {
    Engine plain, strict;
    OrxSetInstanceFlags(strict.instance, ORX_INSTANCE_CASE | ORX_INSTANCE_YEARS_1900);
    ORX_INTERNATIONAL settings;
    // Reads all settings first, so that writing them back changes only the two set below.
    OrxGetInternational(strict.instance, &settings, sizeof settings);
    settings.decimalSeparator = ',';
    settings.shortDate = "d.M.yyyy";
    OrxSetInternational(strict.instance, &settings, sizeof settings);
    plain.Register<Meter, &Meter::Reading>(5);
    strict.Register<Sensor, &Sensor::Reading>(7);

    // The last line is left open so that strict can add the argument its Reading needs.
    const std::string source = R"(
        Global common As Double
        Sub MAIN
            Dim total As Integer
            total = 1
            TOTAL = 2
            common = common + Limit / 2
            Print total; common;
            Print DateSerial(20, 2, 1);
            Print Port.Reading)";
    plain.Compile("plain", source + "\nEnd Sub\n");
    strict.Compile("strict", source + "(2)\nEnd Sub\n");

    // One statement of each at a time.
    auto interrupt = [](ORX_ERROR) { return ORX_INTERRUPTED; };
    for (Engine* engine : {&plain, &strict}) OrxSetCallBack(engine->instance, interrupt, 1);
    EXPECT_EQ(OrxRun(plain.thread, "plain", ""), ORX_INTERRUPTED);
    EXPECT_EQ(OrxRun(strict.thread, "strict", ""), ORX_INTERRUPTED);
    // Plain and strict take turns and must report the same state after each step, up to the end.
    for (ORX_ERROR state = ORX_INTERRUPTED; state == ORX_INTERRUPTED;) {
        state = OrxResumeThread(plain.thread, ORX_RESUME_SILENT);
        EXPECT_EQ(OrxResumeThread(strict.thread, ORX_RESUME_SILENT), state);
    }
    EXPECT_EQ(plain.shown, " 2  2.5 2/1/2020 12 ");
    // With case observed, TOTAL is another variable and total stays 1. The rest is 7 / 2 = 3,5,
    // the year 20 as 1920, and 1.25 * 2 = 2,5.
    EXPECT_EQ(strict.shown, " 1  3,5 1.2.1920 2,5 ");
}

TEST(Engines, RefuseModulesThatKnewOtherMembers) {
    Engine former, present;
    former.Register<Meter, &Meter::Reading>(5);
    present.Register<Gauge, &Gauge::Reading>(5);
    former.Compile("main", "Sub Main\nPrint Port.Reading\nEnd Sub\n");
    // Class, member and constant have the same names and value here; only the result type of
    // Reading differs. That is enough to refuse the module before it prints anything.
    EXPECT_EQ(OrxRun(present.thread, "main", ""), -1013);
    EXPECT_EQ(present.shown, "");
}
