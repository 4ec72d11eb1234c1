/*
 * Checks that names a host registers can be used in macros: classes, members, functions,
 * constants, variables and record types. The fixture opens an instance, writes a small Sub Main
 * into a temporary file, compiles it and gathers the reported errors as text, so an expected empty
 * string means a clean compile. The tests supply the names at three moments: before compiling, in
 * the callback that runs ahead of a compile, and in callbacks that run when a macro mentions an
 * unknown name.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <stdexcept>
#include <string>

#include "core/orx_class.h"
#include "temporary_folder.h"

namespace {

// The macros here are compiled and not run, so the signatures of these members matter and their
// results don't.
class Account : public OrxObject {
public:
    static constexpr const char* className = "Account";

    double Balance() { return 0; }
    void Deposit(double) {}
    void DepositText(const char*) {}
    Account* Parent() { return this; }
    int16_t Item(int16_t index) { return index; }
    void SetItem(int16_t, int16_t) {}
};

double twice(double value) {
    return 2 * value;
}

class HostNames : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(OrxInitiate(&instance, 0), 0); }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    // The errors, as "line:number ".
    std::string Compile(const char* statements, ORX_PRECOMPILE_CALLBACK before = nullptr) {
        folder.Write("macro.orx", "Sub Main\n" + std::string(statements) + "\nEnd Sub\n");
        errors.clear();
        OrxCompile(instance, "macro.orx", nullptr, Note, nullptr, "-X", before);
        return errors;
    }
    // Returning 0 lets the compile go on, which is how one macro can yield two errors.
    static ORX_ERROR Note(int16_t, ORX_ERROR code, int32_t line, const char*, const char*) {
        errors += std::to_string(line) + ":" + std::to_string(code) + " ";
        return 0;
    }

    TemporaryFolder folder;
    orxInstance* instance = nullptr;
    static inline std::string errors;
};

}  // namespace

TEST_F(HostNames, AreKnownToMacros) {
    OrxRegisterObjects<Account>(instance, ORX_CLASS_CREATABLE);
    // Deposit is registered twice and told apart by its parameter, a number or a text. The Default
    // marks on both Item entries let the macro write Savings(4) and a(3) = without naming Item.
    ASSERT_EQ(OrxRegisterMembers<Account>(
                  instance,
                  {OrxPropertyGet<&Account::Balance>("Balance"), OrxPropertyGet<&Account::Parent>("Parent"),
                   OrxMethod<&Account::Deposit>("Deposit", {"amount"}),
                   OrxMethod<&Account::DepositText>("Deposit", {"text"}),
                   OrxPropertyGet<&Account::Item>("Item", {"index"}).Default(),
                   OrxPropertySet<&Account::SetItem>("Item", {"index"}).Default()}),
              0);
    ASSERT_EQ(OrxRegisterFunctions(instance, {OrxMethod<&twice>("Twice", {"number"})}), 0);
    ASSERT_EQ(OrxShareObject(instance, "Savings", new Account), 0);
    int16_t five = 5;
    ASSERT_EQ(OrxRegisterConst(instance, "Five", ORX_DATATYPE_INTEGER, 1, &five), 0);
    ORX_TYPE_MEMBER member{"number", ORX_DATATYPE_INTEGER, 0};
    // Registering a type returns a data type that may carry an error instead, so OrxTypeError has
    // to extract it before comparing.
    ASSERT_EQ(OrxTypeError(OrxRegisterType(instance, "Pair", 1, &member)), 0);
    EXPECT_EQ(Compile("Dim p As Pair, a As Account, n As New Account, x As Double\n"
                      "p.number = Five\n"
                      "x = Twice(Five) + Savings.Balance + Savings(4)\n"
                      "Savings.Deposit amount := x\n"
                      "Savings.Deposit \"ten\"\n"
                      "Set a = Savings.Parent.Parent\n"
                      "a(3) = a(4) + a.Item(5)\n"
                      "Clipboard.SetText \"hello\", 1"),
              "");
    // Withdraw is no member of Account and Ten was never registered, each giving its own error on
    // its own line.
    EXPECT_EQ(Compile("Savings.Withdraw 5\nSavings.Deposit Ten"), "2:-2478 3:-2113 ");
}

TEST_F(HostNames, MayHoldForOneCompile) {
    // The callback gets no arguments and captures nothing, so it asks for the instance that is
    // compiling.
    ORX_PRECOMPILE_CALLBACK before = [] {
        orxInstance* current = nullptr;
        OrxGetCurrentInstance(&current);
        EXPECT_EQ(OrxTypeError(OrxRegisterObjects<Account>(current)), 0);
        EXPECT_EQ(OrxRegisterVar(current, "only", ORX_DATATYPE_LONG, 1), 0);
        // Terminating is refused during a compile; the later compiles and TearDown still need the
        // instance.
        EXPECT_EQ(OrxTerminate(current), -1104);
    };
    constexpr const char* statements = "Dim a As Account\nonly = 3";
    // The second round shows that the same names can be registered again, because those of the
    // first compile are gone.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Compile(statements, before), "");
    EXPECT_EQ(Compile(statements), "2:-2125 3:-2113 ");
    EXPECT_TRUE(OrxIsTypeError(OrxGetClass(instance, "Account")));
}

TEST_F(HostNames, DontGetStuckWhenTheHostThrows) {
    ORX_PRECOMPILE_CALLBACK before = [] { throw std::runtime_error("thrown"); };
    EXPECT_EQ(Compile("Print 1", before), "1:51 ");
    // The file "nowhere" can't be opened, so this callback gets called and throws. The exception
    // must come back as error 51 and not pass through the compiler.
    ORX_COMPILE_CALLBACK refuse = [](int16_t, ORX_ERROR, int32_t, const char*, const char*) -> ORX_ERROR {
        throw std::runtime_error("thrown");
    };
    EXPECT_EQ(OrxCompile(instance, "nowhere", nullptr, refuse, nullptr, nullptr, nullptr), 51);
    EXPECT_EQ(Compile("Print 1"), "");
}

TEST_F(HostNames, MayBeRegisteredWhenAMacroNamesThem) {
    // The callbacks are plain functions without captures, so what they share has to be static.
    static std::string asked;
    static const ORX_MISSINGMEMBER_CALLBACK addMember = [](ORX_DATATYPE, void*, const char* member,
                                                           orxContext* context) -> int16_t {
        orxInstance* caller = nullptr;
        OrxContext(context, ORX_CONTEXT_INSTANCE, &caller);
        asked += std::string(member) + " ";
        // The comparison turns the API's 0 for success into the 1 that tells the compiler the name
        // now exists.
        return OrxRegisterMembers<Account>(caller, {OrxPropertyGet<&Account::Balance>(member)}) == 0;
    };
    ORX_NAME_CALLBACK add = [](char* name, int16_t, orxContext* context) -> int16_t {
        orxInstance* caller = nullptr;
        OrxContext(context, ORX_CONTEXT_INSTANCE, &caller);
        asked += std::string(name) + " ";
        int16_t five = 5;
        if (!std::strcmp(name, "Five"))
            return OrxRegisterConst(caller, name, ORX_DATATYPE_INTEGER, 1, &five) == 0;
        if (!std::strcmp(name, "Twice"))
            return OrxRegisterFunctions(caller, {OrxMethod<&twice>("Twice")}) == 0;
        // Any name other than the three known ones is declined with 0, which leaves Other as the
        // one error.
        if (std::strcmp(name, "Account")) return 0;
        // The class starts without Balance; using a.Balance makes the compiler ask addMember for
        // it.
        return !OrxIsTypeError(OrxRegisterClass(caller, name, 0, nullptr, 0, nullptr, 0, nullptr, addMember,
                                                nullptr, 0, nullptr, nullptr));
    };
    ORX_CALLBACK callback = add;
    OrxRegisterCallbacks(instance, 1, &callback);
    constexpr const char* statements =
        "Dim a As Account, x As Double\nx = Twice(Five) + a.Balance + Twice(Five) + a.Balance + Other";
    // Five comes before Twice because the argument is resolved before the function around it.
    // Twice, Five and Balance are used twice in the macro but asked for once.
    const std::string all = "Account Five Twice Balance Other ";
    // Temporary names must come first: those registered without the flag stay in the instance, so
    // a later round would ask for Other alone.
    for (auto [flags, askedAgain] : {std::pair(uint32_t{ORX_INSTANCE_TEMPORARY_NAMES}, all), {0, "Other "}}) {
        OrxSetInstanceFlags(instance, flags);
        for (const std::string& expected : {all, askedAgain}) {
            asked.clear();
            EXPECT_EQ(Compile(statements), "3:-2113 ");
            EXPECT_EQ(asked, expected);
        }
    }
}

// In a macro the type of a name may also be one of the language.
TEST_F(HostNames, MayStandForTypesOfTheLanguage) {
    ORX_TYPE_CALLBACK money = [](const char* name, orxContext*) {
        // strcmp gives 0 for equal names, so Money falls to the second choice and becomes
        // Currency.
        return std::strcmp(name, "Money") ? ORX_DATATYPE_NONE : ORX_DATATYPE_CURRENCY;
    };
    ORX_CALLBACK callback = money;
    OrxRegisterCallbacks(instance, 1, &callback);
    EXPECT_EQ(Compile("Dim price As Money\nprice = 2.5"), "");
}
