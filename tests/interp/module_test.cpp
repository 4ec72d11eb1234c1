/*
 * Writes binary modules with ModuleBuilder and loads them back through the Orx functions, to check
 * the bytes, the tables that loading fills and the life of a loaded module. The fixture gives each
 * test an instance, a thread, a builder and a temporary folder. Begin starts a file, procedures
 * and tables are added to the shared builder, and Write puts the file under the name given to
 * Begin. Load and LoadError then read it by name, so a test writes before it loads.
 */
#include <gtest/gtest.h>

#include "compiler/module/module_builder.h"
#include "core/codes/types.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/orx_class.h"
#include "core/symbols/host_class.h"
#include "core/symbols/lookup.h"
#include "core/symbols/procedure_symbol.h"
#include "core/threads/thread.h"
#include "interp/assembler.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"
#include "platform/spelled_names.h"
#include "platform/text.h"
#include "temporary_folder.h"

namespace {

class Account : public OrxObject {
public:
    static constexpr const char* className = "Account";
    int32_t Balance() { return 10; }
};

int32_t twice(int32_t number) {
    return number * 2;
}

// Modules are written as a compile writes them, and loaded again.
class Modules : public testing::Test {
protected:
    // The work is in Start and End so that a test can also change to a fresh instance halfway,
    // while its folder keeps the written files.
    void SetUp() override { Start(); }
    void TearDown() override { End(); }

    void Start() {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        ASSERT_EQ(OrxCreateThread(instance, &thread), 0);
        OrxSetDLLFuncs(instance, LoadLibrary, FindEntry, FreeLibrary);
        builder = std::make_unique<ModuleBuilder>(*instance, *instance);
    }
    void End() {
        builder.reset();
        EXPECT_EQ(OrxTerminate(instance), 0);
        // Libraries opened for modules, even for a load that failed, have to be freed by now.
        EXPECT_EQ(openLibraries, 0);
    }

    // There is one library, which has strlen alone.
    static inline int openLibraries = 0;
    // The && raises the count only when the name matches. The handle is the counter's address,
    // which merely has to be non-null.
    static ORX_LIBRARY LoadLibrary(orxContext*, const char* name) {
        return std::string_view(name) == "libc.so.6" && ++openLibraries ? &openLibraries : nullptr;
    }
    // An entry only has to be non-null here, so the address of LoadLibrary will do; no procedure
    // in these tests calls it.
    static ORX_ENTRY FindEntry(orxContext*, ORX_LIBRARY, const char* name) {
        return std::string_view(name) == "strlen" ? reinterpret_cast<ORX_ENTRY>(&LoadLibrary) : nullptr;
    }
    static void FreeLibrary(orxContext*, ORX_LIBRARY) { openLibraries--; }

    void Begin(const char* file, uint16_t classHandle = 0) {
        instance->names->EndCompile();
        builder->Init(file, classHandle);
        // This variable takes index 0 in the module's variables, so those that a test adds start
        // at index 1.
        constexpr uint16_t lockFlags = 0x203;
        builder->AddVariable("_", {ORX_DATATYPE(TypeCode::Lock), 0, lockFlags}, 4,
                             ModuleBuilder::moduleScope);
    }

    uint16_t AddProcedure(const char* name, std::string_view source,
                          std::vector<ORX_DATATYPE> parameters = {},
                          ORX_DATATYPE result = ORX_DATATYPE_VOID) {
        uint16_t index = builder->AddProcedureName(name);
        EndProcedure(index, source, std::move(parameters), result);
        return index;
    }

    // Apart from AddProcedureName so that procedures can be ended in another order than they were
    // named, and can be given variables in between.
    void EndProcedure(uint16_t index, std::string_view source, std::vector<ORX_DATATYPE> parameters = {},
                      ORX_DATATYPE result = ORX_DATATYPE_VOID) {
        std::vector<uint8_t> code = assemble(source);
        std::vector<std::string> names;
        for (size_t i = 0; i < parameters.size(); i++) names.push_back("p" + std::to_string(i));
        builder->EndProcedure({.index = index,
                               .resultType = result,
                               .parameters = std::move(parameters),
                               .parameterNames = std::move(names),
                               .isPrivate = false,
                               .firstLine = 1,
                               .lastLine = 2,
                               .code = code.data(),
                               .codeSize = uint16_t(code.size())});
    }

    void WriteEmptyMain(const char* file) {
        Begin(file);
        AddProcedure("Main", emptyMain);
        builder->Write();
    }

    Module& Load(const char* file) {
        ORX_MODULE handle = 0;
        EXPECT_EQ(OrxLoad(instance, file, &handle), 0);
        return *findModule(*instance, handle);
    }
    ORX_ERROR LoadError(const char* file) {
        ORX_MODULE handle = 0;
        return OrxLoad(instance, file, &handle);
    }

    // Has to run before WriteFullModule, which looks these symbols up and uses what it finds.
    void RegisterHost() {
        OrxRegisterObjects<Account>(instance);
        OrxRegisterMembers<Account>(instance, {OrxMethod<&Account::Balance>("Balance")});
        OrxRegisterFunctions(instance, {OrxMethod<&twice>("Twice")});
    }

    // A module that has something in every section.
    void WriteFullModule(const char* file);
    // Procedure 0 is Later, which copies its argument to its result, so 7 comes back. The first
    // pointer is for the result, the second for the parameter. Procedure 1 is Main, which has
    // neither and gets no list.
    void RunFullModule(ORX_MODULE module) {
        int32_t number = 7, answer = 0;
        void* arguments[] = {&answer, &number};
        EXPECT_EQ(OrxCallProc(thread, module, 0, arguments), 0);
        EXPECT_EQ(answer, 7);
        EXPECT_EQ(OrxCallProc(thread, module, 1, nullptr), 0);
    }

    static constexpr const char* emptyMain = "ENTER 0 4 0 4\nSTATEMENT 1\nLEAVE 0\n";
    TemporaryFolder folder;
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    std::unique_ptr<ModuleBuilder> builder;
};

void Modules::WriteFullModule(const char* file) {
    constexpr int module = ModuleBuilder::moduleScope, global = ModuleBuilder::globalScope;
    Begin(file);
    // An Integer of 2 bytes and a Double of 8 take 10 bytes when packed, with the Double at 2, or
    // 16 when aligned, with the Double at 8. Each offset is therefore given as a pair.
    uint16_t record = builder->AddType(ModuleRecord{
        .name = "Point",
        .signature = 0,
        .sizeOffset = builder->AddRecordOffset({10, 16}),
        .flags = 0,
        .members = {{ORX_DATATYPE_INTEGER}, {ORX_DATATYPE_DOUBLE, builder->AddRecordOffset({2, 8})}},
        .memberNames = {"x", "y"}});
    uint16_t array = builder->AddType(ModuleArray{.elementType = makeType(TypeCode::Record, record),
                                                  .elementSize = builder->AddRecordOffset({10, 16}),
                                                  .bounds = {{1, 3}}});
    uint32_t text = builder->AddConstant("text", 4);
    builder->AddVariable("point", {makeType(TypeCode::Record, record), 8, 4}, 16, module);
    builder->AddVariable("points", {makeType(TypeCode::Record, array, ORX_DATATYPE_ARRAY), 0, 0x17}, 8,
                         module);
    builder->AddVariable("caption", {ORX_DATATYPE_STRING, 8, 0x16}, 8, module);
    builder->AddVariable("title", {ORX_DATATYPE_STRING, 0, 0x20, text}, 4, module);
    builder->AddVariable("counter", {ORX_DATATYPE_LONG, 1, 4}, 4, global);
    builder->AddVariable("limit", {ORX_DATATYPE_STRING, 0, 0x20, text}, 4, global);

    ProcDescriptor length;
    length.library = "libc.so.6";
    length.entryName = "strlen";
    length.bindingKind = uint16_t(BindingKind::Library);
    length.resultType = ORX_DATATYPE_LONG;
    length.parameters = {ORX_DATATYPE_STRING | ORX_DATATYPE_BYVAL};
    builder->AddExternalCall("Length", length);
    auto* twice = static_cast<ProcedureSymbol*>(lookupSymbol("Twice", *instance));
    builder->AddExternalCall("Twice", *twice->overloads);
    HostClass* account = classFromType(*instance, OrxGetClass(instance, "Account"));
    builder->AddExternalCall("Balance", *account->FindMember("Balance")->overloads);
    // No test writes a module Other, yet this one loads: the modules that it refers to need not be
    // there yet.
    builder->AddExternalFunction("Other", "Work", ORX_DATATYPE_VOID, {ORX_DATATYPE_LONG});
    builder->AddDataTypes({ORX_DATATYPE_LONG});
    builder->AddSizeVector("\1\0\4", 3);

    // Later gets number 0 and Main number 1. Main is ended first, so code has to go by the number
    // and not by the order of ending.
    uint16_t later = builder->AddProcedureName("Later");
    uint16_t main = builder->AddProcedureName("Main");
    builder->AddVariable("s", {ORX_DATATYPE_STRING, 0, 0x16}, 8, main);
    builder->AddVariable("kept", {ORX_DATATYPE_LONG, 4, 0}, 4, main);
    EndProcedure(main, "ENTER 1 16 0 4\nSTATEMENT 1\nLEAVE 0\n");
    EndProcedure(later, "ENTER 0 4 4 4\nSTATEMENT 1\nPUSH_PARAM4 -52\nSTORE_LOC4 -56\nLEAVE 0\n",
                 {ORX_DATATYPE_LONG}, ORX_DATATYPE_LONG);
    builder->Write();
}

}  // namespace

TEST_F(Modules, AnEmptySourceHasItsBytes) {
    Begin("empty.orb");
    builder->Write();
    const uint8_t expected[] = {
        0x00, 0x00, 0x04, 0x00, 0x56, 0x4e, 0x54, 0x51, 0x02, 0x00, 0x01,              // header
        0x00, 0x00, 0x12, 0x00, 0x00, 0x00, 0x14, 0x00, 0xe0, 0x80, 0x00, 0x00, 0x00,  // record offsets
        0x00, 0x04, 0x00, 0x00, 0x00, 0x04, 0x00, 0x00, 0x00, 0x00, 0x00,              //
        0x00, 0x00, 0x19, 0x00, 0x00, 0x00, 0x03, 0x00, 0x01, 0x00, 0x04, 0x00, 0x00,  // module variables
        0x00, 0x03, 0x02, 0x1f, 0x7f, 0x0e, 0x00, 0x00, 0x00, 0x00, 0x00, 0x03, 0x02,  //
        0x03, 0x00, 0x5f, 0x00, 0x00,                                                  //
        0x00, 0x00, 0x04, 0x00, 0x00, 0x00, 0x01, 0x00, 0x00, 0x00};                   // procedure offsets
    // Made from a range, since a C string would end at the first zero.
    EXPECT_EQ(folder.Read("empty.orb"), std::string(std::begin(expected), std::end(expected)));
}

TEST_F(Modules, ComeBackAsTheyWereWritten) {
    RegisterHost();
    WriteFullModule("full.orb");
    std::string first = folder.Read("full.orb");
    // The same builder has to give the same bytes again, so nothing of the first round may be left
    // in it.
    WriteFullModule("full.orb");
    EXPECT_EQ(folder.Read("full.orb"), first);

    Module& module = Load("full.orb");
    const auto& record = std::get<ModuleRecord>(module.userTypes[0]);
    EXPECT_EQ(record.name, "Point");
    EXPECT_EQ(record.memberNames, (std::vector<std::string>{"x", "y"}));
    EXPECT_EQ(record.sizeOffset, 10);
    EXPECT_EQ(record.members[1].offset, 2);
    const auto& array = std::get<ModuleArray>(module.userTypes[1]);
    EXPECT_EQ(array.elementSize, 10);
    EXPECT_EQ(array.bounds[0].upper, 3);

    EXPECT_EQ(module.variableNames,
              (std::vector<std::string>{"_", "point", "points", "caption", "title", "_"}));
    // point ends at 8 + 16 = 24; points and caption add 8 bytes each, which makes 40.
    EXPECT_EQ(module.dataSize, 24 + 2 * 8);
    // title went in as a String with a constant of 4 bytes and comes back as a FixedString of
    // length 4.
    EXPECT_EQ(module.variables.variables[4].type, makeType(TypeCode::FixedString, 4));
    ASSERT_EQ(module.globals.size(), 2u);
    EXPECT_EQ(module.globals[0].name, "counter");
    EXPECT_NE(module.globals[0].storage, nullptr);

    // The references are in the order of adding: Length, Twice, Balance. An index counts in the
    // table for its kind of reference, such as libraryFunctions or memberBindings.
    ASSERT_EQ(module.callReferences.size(), 3u);
    EXPECT_NE(module.libraryFunctions[module.callReferences[0].index].entry, nullptr);
    EXPECT_EQ(module.memberBindings[module.callReferences[1].index],
              static_cast<ProcedureSymbol*>(lookupSymbol("twice", *instance))->overloads.get());
    EXPECT_EQ(module.ClassHandle(typeHandleOf(module.callReferences[2].interface)),
              typeHandleOf(OrxGetClass(instance, "Account")));
    EXPECT_EQ(module.externalFunctions[0].name, "Work");
    EXPECT_EQ(module.externalModules[0].name, "Other");

    const ModuleProcedure& main = module.procedures[1];
    EXPECT_EQ(main.name, "Main");
    EXPECT_EQ(main.localNames, (std::vector<std::string>{"s", "kept"}));
    RunFullModule(module.handle);
}

TEST_F(Modules, DamagedFilesAreRefused) {
    RegisterHost();
    WriteFullModule("full.orb");
    const std::string whole = folder.Read("full.orb");
    auto loadBytes = [this](const std::string& bytes) {
        std::filesystem::remove("damaged.orb");  // writing over a file would wait for the disk
        folder.Write("damaged.orb", bytes);
        return LoadError("damaged.orb");
    };
    for (size_t length = 0; length < whole.size(); length++) {
        ORX_ERROR error = loadBytes(whole.substr(0, length));
        EXPECT_TRUE(error == -1012 || error == -1013) << length << " bytes: " << error;
    }
    // Only bytes that mean nothing can have other values.
    std::string other = whole;
    for (size_t place = 0; place < whole.size(); place++) {
        for (uint8_t change : {0xff, 0x80, 0x01}) {
            std::string damaged = whole;
            damaged[place] = char(damaged[place] ^ change);
            ORX_ERROR error = loadBytes(damaged);
            EXPECT_TRUE(error == 0 || error == -1012 || error == -1013) << place << ": " << error;
            if (error) continue;
            // Without this the next round would find damaged already loaded and get that module
            // instead of reading the new bytes.
            EXPECT_EQ(OrxUnloadByName(instance, "damaged"), 0);
            // Collects each place where a change went through. The last load has x in these places
            // at once and must still run, so the bytes can't matter even together.
            other[place] = 'x';
        }
    }
    ASSERT_EQ(loadBytes(other), 0);
    RunFullModule(Load("damaged").handle);
}

TEST_F(Modules, FilesOfOtherFormatsAreRefused) {
    WriteEmptyMain("good.orb");
    const std::string good = folder.Read("good.orb");
    // Each pair sets one byte of the header. Byte 2 is 4 in a good file, so its neighbours 3 and 5
    // are both refused.
    for (auto [place, value] : {std::pair(0, 1), {2, 3}, {2, 5}, {4, 0}, {8, 1}}) {
        std::string other = good;
        other[size_t(place)] = char(value);
        folder.Write("other.orb", other);
        EXPECT_EQ(LoadError("other.orb"), -1013) << place;
    }
    std::string otherPlatform = good;
    otherPlatform[10] = 9;
    folder.Write("platform.orb", otherPlatform);
    EXPECT_EQ(LoadError("platform.orb"), 0);
    EXPECT_EQ(LoadError("missing"), 53);
    EXPECT_EQ(instance->LastError().text, "File 'missing' not found");
}

TEST_F(Modules, AreKnownByTheirNames) {
    folder.Write("a/x");
    folder.Write("b/x");
    WriteEmptyMain("a/m.orb");
    WriteEmptyMain("b/m.orb");
    ORX_MODULE first = Load("a/m.orb").handle;
    // Folder, extension and case do not count: b/M is taken for the m that came from a, and no
    // second module is loaded.
    EXPECT_EQ(Load("b/M").handle, first);
    char name[141];
    EXPECT_EQ(OrxGetModuleName(instance, first, name), 0);
    EXPECT_STREQ(name, "m");
    EXPECT_EQ(OrxUnload(instance, first), 0);
    // A new load gets a new handle, so the old one stays invalid instead of coming to mean the new
    // module.
    EXPECT_NE(Load("a/m").handle, first);
    EXPECT_EQ(OrxUnload(instance, first), -1016);
    EXPECT_EQ(OrxGetModuleName(instance, first, name), -1016);
    EXPECT_EQ(OrxUnloadByName(instance, "elsewhere/m.orb"), 0);
    // Unloading by a name that is no longer loaded is no error, unlike unloading by an old handle.
    EXPECT_EQ(OrxUnloadByName(instance, "elsewhere/m.orb"), 0);
    EXPECT_EQ(OrxFindModule(instance, "m", &first), -1016);
    EXPECT_EQ(LoadError(std::string(141, 'x').c_str()), 64);

    std::string foreign;
    // The letter takes two bytes in UTF-8, so the name of 200 bytes is cut to 69 letters, 138
    // bytes, and not inside a letter.
    for (int i = 0; i < 100; i++) foreign += "\u0436";
    const std::string file = platform::nameFromUtf8(foreign + ".orb");
    WriteEmptyMain(file.c_str());
    EXPECT_EQ(OrxGetModuleName(instance, Load(file.c_str()).handle, name), 0);
    EXPECT_EQ(platform::toUtf8(name), foreign.substr(0, 2 * 69)) << "whole letters";

    // m is not loaded now and was written only to a and b, so it has to be found through this
    // path.
    OrxSetBinaryPath(instance, "b;a");
    EXPECT_EQ(LoadError("m"), 0);
}

TEST_F(Modules, GoWhenNothingNeedsThem) {
    for (const char* file : {"b.orb", "c.orb"}) WriteEmptyMain(file);
    Begin("a.orb");
    builder->AddExternalModule("b");
    builder->AddExternalModule("c");
    builder->Write();
    Module& a = Load("a");
    useExternalModule(*instance, a, 0);
    useExternalModule(*instance, a, 1);
    // The host asks for c by itself, so c stays when a goes, while b was there only for a and goes
    // with it.
    ORX_MODULE found = Load("c").handle;
    a.useCount++;
    EXPECT_EQ(OrxUnload(instance, a.handle), -1018);
    a.useCount--;
    EXPECT_EQ(OrxUnload(instance, a.handle), 0);
    EXPECT_EQ(OrxFindModule(instance, "b", &found), -1016);
    EXPECT_EQ(OrxFindModule(instance, "c", &found), 0);
}

TEST_F(Modules, TellTheHostWhenTheyComeAndGo) {
    // Static because the callback is a plain function pointer, for which the lambda can't capture
    // anything.
    static std::string told;
    ORX_EVENT_CALLBACK tell = [](int32_t kind, orxContext* context) -> int16_t {
        ORX_MODULE module = 0;
        EXPECT_EQ(OrxContext(context, ORX_CONTEXT_MODULE, &module), 0);
        told += std::to_string(kind) + ":" + std::to_string(module >> 16) + " ";
        return 0;
    };
    told.clear();
    ORX_CALLBACK callbacks[] = {{ORX_CALLBACK_MODULE_LOADED, tell}, {ORX_CALLBACK_MODULE_UNLOADING, tell}};
    ASSERT_EQ(OrxRegisterCallbacks(instance, 2, callbacks), 0);
    WriteEmptyMain("m.orb");
    Load("m");
    Load("m");
    EXPECT_EQ(OrxRun(thread, "m", ""), 0);
    // Two loads and a run of the loaded module tell of one load. The run unloads the module at its
    // end, which is the second event. The 0 is the upper half of the module's handle.
    EXPECT_EQ(told, "3:0 4:0 ");
}

TEST_F(Modules, RunTheirMain) {
    ORX_MODULE module = 0;
    WriteEmptyMain("m.orb");
    EXPECT_EQ(OrxRun(thread, "m", "text"), 0);
    EXPECT_EQ(OrxFindModule(instance, "m", &module), -1016);
    EXPECT_EQ(OrxRunObject(thread, "m", "", &module), -2455);

    Begin("none.orb");
    AddProcedure("Other", emptyMain);
    builder->Write();
    EXPECT_EQ(OrxRun(thread, "none", ""), -1017);
    EXPECT_EQ(OrxFindModule(instance, "none", &module), -1016);

    Begin("stops.orb");
    AddProcedure("Main", "ENTER 0 4 0 4\nSTATEMENT 1\nSTOP\nSTATEMENT 2\nLEAVE 0\n");
    builder->Write();
    // STOP leaves the thread in the middle of Main. Until it is resumed, the thread takes no other
    // run and the module counts as in use.
    EXPECT_EQ(OrxRun(thread, "stops", ""), ORX_INTERRUPTED);
    EXPECT_EQ(OrxRun(thread, "m", ""), -1022);
    EXPECT_EQ(OrxFindModule(instance, "stops", &module), 0);
    EXPECT_EQ(OrxUnload(instance, module), -1018);
    // The rest of Main runs now, and then the module is unloaded, as after a run without a stop.
    EXPECT_EQ(OrxResumeThread(thread, ORX_RESUME_NEXT_STATEMENT), 0);
    EXPECT_EQ(OrxFindModule(instance, "stops", &module), -1016);
}

TEST_F(Modules, NeedWhatTheyWereCompiledWith) {
    RegisterHost();
    WriteFullModule("full.orb");

    ProcDescriptor missing;
    missing.library = "libc.so.6";
    missing.entryName = "nosuch";
    missing.bindingKind = uint16_t(BindingKind::Library);
    Begin("nosuch.orb");
    builder->AddExternalCall("nosuch", missing);
    builder->Write();
    // The library opens but has no such entry, so the load fails with a library open; End checks
    // that it was freed.
    EXPECT_EQ(LoadError("nosuch"), 35);
    EXPECT_EQ(instance->LastError().text, "Sub or Function 'nosuch' in DLL 'libc.so.6' not found");

    // The new instance has no host symbols. Each registration below takes away one error, and the
    // file loads although the method Balance is still unregistered.
    End();
    Start();
    EXPECT_EQ(LoadError("full"), -2448);
    OrxRegisterObjects<Account>(instance);
    EXPECT_EQ(LoadError("full"), -2551);
    OrxRegisterFunctions(instance, {OrxMethod<&twice>("Twice")});
    EXPECT_EQ(LoadError("full"), 0);
}

TEST_F(Modules, ListTheirProcedures) {
    Begin("m.orb");
    AddProcedure("Main", emptyMain);
    // Add is listed but never run, so its code need not fit its parameters.
    AddProcedure("Add", emptyMain, {ORX_DATATYPE_LONG, ORX_DATATYPE_INTEGER}, ORX_DATATYPE_DOUBLE);
    builder->Write();
    ORX_MODULE module = Load("m").handle;

    char names[8] = "xxxxxxx";
    // The names p0 and p1 with a zero after each, and a last zero, take 3 + 3 + 1 = 7 bytes. With
    // room for 6 nothing is written at all.
    EXPECT_EQ(OrxGetParameterNames(instance, module, 1, names, 6), -1090);
    EXPECT_STREQ(names, "xxxxxxx");
    EXPECT_EQ(OrxGetParameterNames(instance, module, 1, names, 7), 0);
    EXPECT_EQ(std::string(names, 7), std::string("p0\0p1\0\0", 7));

    orxProcEnumerator* enumerator = nullptr;
    ORX_PROC_INFO info{};
    ASSERT_EQ(OrxBeginEnumProc(instance, module, &enumerator), 0);
    // A wrong size is refused without moving on, so the next call still gives the first procedure.
    EXPECT_EQ(OrxGetNextProc(enumerator, &info, 152), -1047);
    EXPECT_EQ(OrxGetNextProc(enumerator, &info, sizeof info), 0);
    EXPECT_STREQ(info.name, "Main");
    EXPECT_EQ(OrxGetNextProc(enumerator, &info, sizeof info), 0);
    EXPECT_EQ(OrxGetNextProc(enumerator, &info, sizeof info), ORX_ENUM_END);
    EXPECT_EQ(OrxUnload(instance, module), 0);
    // The enumerator outlives its module: it reports an error from then on, and still has to be
    // ended.
    EXPECT_EQ(OrxGetNextProc(enumerator, &info, sizeof info), -1053);
    EXPECT_EQ(OrxEndEnumProc(enumerator), 0);
}
