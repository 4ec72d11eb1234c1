/*
 * Compiles each faulty macro of a directory and compares the messages with those written in the
 * macro itself. The test first registers the classes that the macros use; checkReports then
 * compiles one file, while note gathers the messages by line in a global map, and takes them out
 * again line by line. What is left in the map at the end is an error too.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <string>

#include "core/orx_class.h"
#include "file_contents.h"
#include "memory_files.h"

// Compiles the macros of tests/compiler/errors. Behind each faulty line stands what has to be reported there:
//     x = )   '! -2393 Syntax error

namespace {

class Account : public OrxObject {
public:
    static constexpr const char* className = "Account";
    double Balance() { return 0; }
    Account* Parent() { return this; }
    void Deposit(double) {}
    int16_t Count() { return 0; }
    void SetCount(int16_t) {}
};
class Loose : public OrxObject {
public:
    static constexpr const char* className = "Loose";
};
class Fancy : public OrxObject {
public:
    static constexpr const char* className = "Fancy";
};
class Purse : public OrxObject {
public:
    static constexpr const char* className = "Purse";
    double Content() { return 0; }
};

std::map<int32_t, std::string> reports;  // by line

ORX_ERROR note(int16_t, ORX_ERROR code, int32_t line, const char*, const char* text) {
    std::string& report = reports[line];
    // Several messages of one line are joined by " / " in the order they came, and the macro has
    // to list them the same way.
    report += (report.empty() ? "" : " / ") + std::to_string(code) + " " + text;
    return 0;
}

void checkReports(orxInstance* instance, const std::filesystem::path& file) {
    const std::string source = contentsOf(file);
    MemoryFiles::files["main"] = source;
    reports.clear();
    // Each file must have at least one error, and none may leave a module.
    EXPECT_NE(OrxCompile(instance, "main", "module", note, nullptr, nullptr, nullptr), 0);
    EXPECT_FALSE(MemoryFiles::files.contains("module"));

    std::istringstream lines(source);
    std::string text;
    for (int32_t line = 1; std::getline(lines, text); line++) {
        constexpr std::string_view mark = "'! ";
        size_t expected = text.find(mark);
        // A line without the mark expects nothing, so a message too many fails as well as a
        // missing one.
        EXPECT_EQ(reports[line], expected == text.npos ? "" : text.substr(expected + mark.size()))
            << file.filename() << ":" << line << ": " << text;
        // Looking up a line creates an empty entry, so it has to go even where nothing was
        // reported.
        reports.erase(line);
    }
    EXPECT_TRUE(reports.empty()) << file.filename() << ": " << reports.begin()->second;
}

}  // namespace

TEST(ErrorReports, StandAtTheirLines) {
    orxInstance* instance;
    ASSERT_EQ(OrxInitiate(&instance, 0), 0);
    MemoryFiles::Serve(instance);
    OrxRegisterObjects<Account>(instance, ORX_CLASS_CREATABLE);
    // The classes differ in their flags, so that the same statement can be right for one and an
    // error for another.
    OrxRegisterObjects<Loose>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_LATE_BOUND);
    OrxRegisterObjects<Fancy>(instance, ORX_CLASS_CREATABLE | ORX_CLASS_NO_DEFAULT | ORX_CLASS_NEW_ARGUMENTS);
    // Balance and Parent can only be read, Goal only be set, and Count both.
    ASSERT_EQ(
        OrxRegisterMembers<Account>(
            instance,
            {OrxPropertyGet<&Account::Balance>("Balance"), OrxPropertyGet<&Account::Parent>("Parent"),
             OrxMethod<&Account::Deposit>("Deposit", {"amount"}), OrxPropertyGet<&Account::Count>("Count"),
             OrxPropertySet<&Account::SetCount>("Count"), OrxPropertySet<&Account::SetCount>("Goal")}),
        0);
    // Without flags, unlike the classes above; its Content is the default property.
    OrxRegisterObjects<Purse>(instance);
    OrxRegisterClass(instance, "Stranger", 0, nullptr, 0, nullptr, 0, nullptr, nullptr, nullptr, 0, nullptr,
                     nullptr);
    ASSERT_EQ(OrxRegisterMembers<Purse>(instance, {OrxPropertyGet<&Purse::Content>("Content").Default()}), 0);
    for (const auto& file : std::filesystem::directory_iterator("tests/compiler/errors"))
        checkReports(instance, file.path());
    EXPECT_EQ(OrxTerminate(instance), 0);
}
