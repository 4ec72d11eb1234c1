/*
 * Checks how a name is resolved: in the instance's own tables first, then by asking the callbacks
 * that a host registered. Each test starts with a fresh instance, and the recording callbacks
 * write their questions into a static string, so a test sees both what was found and how often the
 * host was asked. Later tests set the compile state by hand and call EndCompile themselves, to see
 * which names, classes and remembered misses outlast a compile.
 */
#include "core/symbols/lookup.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "core/instance/instance.h"
#include "core/orx.h"
#include "core/symbols/host_class.h"

namespace {

class Lookup : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        asked.clear();
        answer = 0;
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    void Ask(ORX_CALLBACK callback) { ASSERT_EQ(OrxRegisterCallbacks(instance, 1, &callback), 0); }
    // Records the question, then plays the host that `answer` selects. With 1 it registers a class
    // if `what` is 1 and otherwise writes another name over the one asked for; other values are
    // just returned. It is static, as are `asked` and `answer`, because a plain function pointer
    // carries no fixture.
    static int16_t NoteName(char* name, int16_t what, orxContext* context) {
        asked += std::string(name) + std::to_string(what) + " ";
        if (answer == 1 && what == 1) {
            OrxRegisterClass(context->Instance(), name, 0, nullptr, 0, nullptr, 0, nullptr, nullptr, nullptr,
                             0, nullptr, nullptr);
        } else if (answer == 1) {
            std::strcpy(name, "Abs");
        }
        return answer;
    }
    void Variable(const char* name) { EXPECT_EQ(OrxRegisterVar(instance, name, ORX_DATATYPE_LONG, 1), 0); }
    bool Knows(const char* name) { return lookupSymbol(name, *instance); }

    orxInstance* instance = nullptr;
    static inline std::string asked;
    static inline int16_t answer;
};

}  // namespace

TEST_F(Lookup, AsksTheHostOnceForAnUnknownName) {
    EXPECT_FALSE(Knows("thing"));
    Ask(NoteName);
    EXPECT_EQ(lookupSymbol("thing", *instance, AskHost::No), nullptr);
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(Knows("thing"));
        EXPECT_TRUE(OrxIsTypeError(OrxGetClass(instance, "thing")));
    }
    // Two rounds leave one entry per kind of question, because the answer 0 is remembered:
    // "thing2" comes from the symbol lookup, "thing1" from the class lookup.
    EXPECT_EQ(asked, "thing2 thing1 ");
    // Registering must override the remembered misses. A class and a variable can share the name,
    // and both are found afterwards.
    OrxRegisterClass(instance, "Thing", 0, nullptr, 0, nullptr, 0, nullptr, nullptr, nullptr, 0, nullptr,
                     nullptr);
    Variable("Thing");
    EXPECT_TRUE(Knows("thing"));
    EXPECT_FALSE(OrxIsTypeError(OrxGetClass(instance, "thing")));

    answer = 2;  // nobody knows, but may next time
    EXPECT_FALSE(Knows("other"));
    EXPECT_FALSE(Knows("other"));
    EXPECT_EQ(asked, "thing2 thing1 other2 other2 ");
}

TEST_F(Lookup, TakesWhatTheHostRegistersOrRenames) {
    ORX_NAME_CALLBACK refuse = [](char*, int16_t, orxContext*) -> int16_t { return 2; };
    Ask(refuse);  // a later answer of 1 still counts
    Ask(NoteName);
    answer = 1;
    // The lookup goes on with the name that the callback wrote into the buffer, so the symbol
    // found is not called "absolute".
    EXPECT_EQ(lookupSymbol("absolute", *instance)->name, "Abs");
    EXPECT_FALSE(OrxIsTypeError(OrxGetClass(instance, "Thing")));
    EXPECT_FALSE(OrxIsTypeError(OrxGetClassEx(instance, "thing", 1)));
}

TEST_F(Lookup, CallbacksMayRegisterOthers) {
    ORX_NAME_CALLBACK addOthers = [](char*, int16_t, orxContext* context) -> int16_t {
        ORX_CALLBACK other = NoteName;
        // The list of callbacks grows while it is being walked, so the walk can't rely on a
        // position that growth would invalidate. The newcomers are asked within the same lookup.
        for (int i = 0; i < 20; ++i) OrxRegisterCallbacks(context->Instance(), 1, &other);
        return 0;
    };
    Ask(addOthers);
    EXPECT_FALSE(Knows("x"));
    // Twenty answers of "x2 ", three characters each, make 60.
    EXPECT_EQ(asked.size(), 20 * std::strlen("x2 "));
}

TEST_F(Lookup, NamedTypesMayBeTheHosts) {
    ORX_DATATYPE hidden = OrxRegisterClass(instance, "Hidden", 0, nullptr, 0, nullptr, 0, nullptr, nullptr,
                                           nullptr, ORX_CLASS_UNNAMED, nullptr, nullptr);
    EXPECT_EQ(getNamedTypeWord(*instance, "hidden", true), hidden);
    // The same class is reported as 0 when the last argument is false, because it was registered
    // as unnamed.
    EXPECT_EQ(getNamedTypeWord(*instance, "hidden", false), 0u);
    EXPECT_EQ(getNamedTypeWord(*instance, "Money", false), 0u);
    ORX_TYPE_CALLBACK money = [](const char* name, orxContext*) {
        return std::strcmp(name, "Money") ? ORX_DATATYPE_NONE : ORX_DATATYPE_CURRENCY;
    };
    Ask(money);
    EXPECT_EQ(getNamedTypeWord(*instance, "Money", false), ORX_DATATYPE_CURRENCY);
}

TEST_F(Lookup, RegistrationsForOneCompileGoWithIt) {
    NameScopes& names = *instance->names;
    instance->compiling = true;
    // What is registered at this moment of a compile is temporary; after the switch back to
    // Ordinary it is lasting, even while `compiling` is still set.
    names.moment = RegistrationMoment::BeforeCompile;
    Variable("temporary");
    ORX_DATATYPE type = OrxRegisterClass(instance, "Temporary", 0, nullptr, 0, nullptr, 0, nullptr, nullptr,
                                         nullptr, 0, nullptr, nullptr);
    names.moment = RegistrationMoment::Ordinary;
    Variable("permanent");
    // A lasting variable can't take a temporary class as its type, since the type would go first.
    EXPECT_EQ(OrxRegisterVar(instance, "object", type, 1), -2493);
    declareMe(type, *instance);
    for (const char* name : {"temporary", "permanent", "me"}) EXPECT_TRUE(Knows(name)) << name;
    instance->compiling = false;
    names.EndCompile();
    EXPECT_TRUE(Knows("permanent"));
    for (const char* name : {"temporary", "me"}) EXPECT_FALSE(Knows(name)) << name;
    EXPECT_TRUE(OrxIsTypeError(OrxGetClass(instance, "Temporary")));
    EXPECT_EQ(descriptorFromTypeHandle(*instance, typeHandleOf(type)), nullptr);
    ORX_DATATYPE next = OrxRegisterClass(instance, "Next", 0, nullptr, 0, nullptr, 0, nullptr, nullptr,
                                         nullptr, 0, nullptr, nullptr);
    EXPECT_EQ(next, type);  // the handle is free again
}

TEST_F(Lookup, TemporaryClassesInUseKeepTheirHandles) {
    instance->compiling = true;
    instance->names->moment = RegistrationMoment::BeforeCompile;
    ORX_DATATYPE type = OrxRegisterClass(instance, "Temporary", 0, nullptr, 0, nullptr, 0, nullptr, nullptr,
                                         nullptr, 0, nullptr, nullptr);
    void* nothing = nullptr;
    // The global counts as a use of the class. EndCompile then takes away the name but leaves the
    // handle valid, so that the global's type can still be resolved.
    EXPECT_EQ(OrxCreateGlobal(instance, "object", type, &nothing, 0), 0);
    instance->compiling = false;
    instance->names->EndCompile();
    EXPECT_TRUE(OrxIsTypeError(OrxGetClass(instance, "Temporary")));
    EXPECT_NE(classFromType(*instance, type), nullptr);
    EXPECT_EQ(OrxFreeGlobal(instance, "object"), 0);
}

TEST_F(Lookup, InnerNamesHideOuterOnes) {
    NameScopes& names = *instance->names;
    Variable("value");
    Symbol* registered = lookupSymbol("value", *instance);
    // The tables run from the outermost to the innermost, so each insertion must hide the one
    // before it. In another order the newest symbol would not win.
    for (SymbolTable* table : {&names.temporaryNames, &names.unitNames, &names.localNames}) {
        Symbol* inner = table->Insert(std::make_unique<VariableSymbol>(instance, "VALUE"));
        EXPECT_EQ(lookupSymbol("value", *instance), inner);
    }
    // Ending the procedure drops the local names, which uncovers the unit's; ending the compile
    // uncovers the registered variable.
    names.EndProcedure();
    EXPECT_EQ(lookupSymbol("value", *instance), names.unitNames.First());
    names.EndCompile();
    EXPECT_EQ(lookupSymbol("value", *instance), registered);
}

// A class may learn its members only when a macro names them.
TEST_F(Lookup, MissingMembersAreAskedForOnce) {
    // Has no captures, so it can serve as a callback. A null `member` asks for the default member,
    // which is what FindMember("") leads to. It returns 1 just when the class's own data pointer
    // came back and the temporary row was registered.
    auto missing = [](ORX_DATATYPE type, void* data, const char* member, orxContext* context) -> int16_t {
        asked += std::string(member ? member : "(default)") + " ";
        if (!member || std::strcmp(member, "Late")) return 0;
        ORX_METHOD row{};
        row.name = member;
        row.invokeKind = ORXINVOKE_FUNC;
        row.flags = ORX_METHOD_TEMPORARY;
        return data == &asked && OrxRegisterMethod(context->Instance(), type, 1, &row, nullptr) == 0;
    };
    ORX_DATATYPE type = OrxRegisterClass(instance, "Thing", 0, &asked, 0, nullptr, 0, nullptr, missing,
                                         nullptr, 0, nullptr, nullptr);
    HostClass& thing = *classFromType(*instance, type);
    // Within one compile the second round asks nothing, for hits and misses alike. EndCompile
    // forgets the misses and drops the temporary member, so the next compile asks the same three
    // questions again.
    for (int compile = 0; compile < 2; ++compile) {
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(thing.FindMember("none"), nullptr);
            EXPECT_EQ(thing.FindMember(""), nullptr);
            EXPECT_NE(thing.FindMember("Late"), nullptr);
        }
        instance->names->EndCompile();
    }
    EXPECT_EQ(asked, "none (default) Late none (default) Late ");
}
