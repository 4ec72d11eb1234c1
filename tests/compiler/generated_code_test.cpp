#include <gtest/gtest.h>

#include <filesystem>
#include <sstream>
#include <string>

#include "core/orx_class.h"
#include "file_contents.h"
#include "memory_files.h"

// Compiles the macros of tests/compiler/code. Behind a statement stands the code that it has to become:
//     i = 5   '= PUSHI_5, PUSHA_LOC 0, STORE2
// Operands that are the handle of a class stand there by its name.

// Under a name of their own, for other tests have classes with the same names and members.
namespace generated_code {

class Account : public OrxObject {
public:
    static constexpr const char* className = "Account";
    Account* Parent() { return this; }
    void Deposit(double) {}
    int32_t Count() { return 0; }
    void SetCount(int32_t) {}
    int16_t Item(int16_t) { return 0; }
    void SetItem(int16_t, int16_t) {}
};
class Loose : public OrxObject {
public:
    static constexpr const char* className = "Loose";
};

}  // namespace generated_code

namespace {

using generated_code::Account;
using generated_code::Loose;

class GeneratedCode : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(OrxInitiate(&instance, 0), 0);
        MemoryFiles::Serve(instance);
        OrxRegisterObjects<Account>(instance, ORX_CLASS_CREATABLE);
        OrxRegisterObjects<Loose>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_LATE_BOUND);
        ASSERT_EQ(OrxRegisterMembers<Account>(
                      instance,
                      {OrxPropertyGet<&Account::Parent>("Parent"), OrxMethod<&Account::Deposit>("Deposit"),
                       OrxPropertyGet<&Account::Count>("Count"), OrxPropertySet<&Account::SetCount>("Count"),
                       OrxPropertyGet<&Account::Item>("Item"), OrxPropertySet<&Account::SetItem>("Item")}),
                  0);
    }
    void TearDown() override { EXPECT_EQ(OrxTerminate(instance), 0); }

    const std::string& Compile(const std::string& source) {
        MemoryFiles::files["main.orx"] = source;
        EXPECT_EQ(OrxCompile(instance, "main.orx", "main", nullptr, nullptr, nullptr, nullptr), 0);
        return MemoryFiles::files["main"];
    }

    orxInstance* instance = nullptr;
};

// Name and operands of an instruction in a listing; nothing for a line of the source. Places in the code and
// the numbers of routines, which stand in brackets, are left out.
std::string instructionIn(const std::string& line) {
    size_t start = line.find_first_not_of(' ');
    if (start == 0 || start == line.npos || line[start] != '|') return "";
    std::istringstream words(line.substr(start + 1));
    std::string offset, instruction, number, word;
    words >> offset >> instruction >> number;
    while (words >> word) {
        if (word == "[")
            words >> number >> word;
        else
            instruction += " " + word;
    }
    return instruction;
}

std::string withClassHandles(orxInstance* instance, std::string code) {
    for (const std::string name : {Account::className, Loose::className}) {
        const std::string handle = std::to_string(OrxGetClass(instance, name.c_str()) >> 16);
        for (size_t at; (at = code.find(name)) != code.npos;) code.replace(at, name.size(), handle);
    }
    return code;
}

// In the listing every source line is followed by its instructions.
void checkCode(orxInstance* instance, const std::string& file, const std::string& listing) {
    std::istringstream lines(listing);
    std::string line, code, expected, statement;
    bool isChecked = false;
    auto check = [&] {
        if (!isChecked) expected = code;
        EXPECT_EQ(code, expected) << file << ": " << statement;
        code.clear();
    };
    while (std::getline(lines, line)) {
        if (std::string instruction = instructionIn(line); !instruction.empty()) {
            if (!instruction.starts_with("STATEMENT ")) code += (code.empty() ? "" : ", ") + instruction;
            continue;
        }
        check();
        constexpr std::string_view mark = "'= ";
        size_t start = line.find(mark);
        isChecked = start != line.npos;
        if (isChecked) expected = withClassHandles(instance, line.substr(start + mark.size()));
        statement = line.substr(0, start);
    }
    check();
}

}  // namespace

TEST_F(GeneratedCode, IsWhatStatementsStandFor) {
    for (const auto& file : std::filesystem::directory_iterator("tests/compiler/code")) {
        Compile(contentsOf(file.path()));
        ASSERT_EQ(OrxDumpModule(instance, "main"), 0);
        checkCode(instance, file.path().filename(), MemoryFiles::files["main.orm"]);
    }
}

TEST_F(GeneratedCode, IsTheSameEveryTime) {
    const std::string source = contentsOf("tests/fuzz/corpus/compiler/every_statement");
    const std::string module = Compile(source);
    EXPECT_EQ(Compile(source), module);
    TearDown();
    SetUp();
    EXPECT_EQ(Compile(source), module);
}
