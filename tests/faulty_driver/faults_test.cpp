#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <memory>

#include "reporting/databases/catalogue.h"
#include "reporting/databases/installed_drivers.h"
#include "temporary_folder.h"

using namespace reporting;

// These are a program of their own, as ODBC reads its list of drivers once in a process.
class FaultyDriver : public testing::Test {
protected:
    static void SetUpTestSuite() {
        folder = std::make_unique<TemporaryFolder>();
        std::filesystem::path programs = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::string library = programs.parent_path() / "lib/libfaulty_driver.so";
        folder->Write("odbcinst.ini",
                      "[Gone]\nDescription=Driver\nDriver=libgone.so\n[Faulty]\nDriver=" + library +
                          "\n[Moved]\nDriver=/gone/driver.so\n"
                          "[SQLite3]\nDescription=SQLite\nDriver=libsqlite3odbc.so\n");
        setenv("ODBCSYSINI", folder->Path("").c_str(), 1);
    }
    static void TearDownTestSuite() { folder.reset(); }

    static std::unique_ptr<Connection> Connect(const std::string& fault) {
        return std::make_unique<Connection>("DRIVER=Faulty;SERVER=here;DATABASE=" + fault, "");
    }

    static inline std::unique_ptr<TemporaryFolder> folder;
};

TEST_F(FaultyDriver, IsNotOfferedWithoutItsLibrary) {
    EXPECT_EQ(installedDrivers(), (std::vector<std::string>{"Faulty", "SQLite3"}));
}

TEST_F(FaultyDriver, IsToldOfWhenItsAnswersCannotBe) {
    for (const char* fault : {"columns", "rows", "length"}) {
        try {
            Catalogue(*Connect(fault)).Tables();
            FAIL() << fault;
        } catch (const DatabaseError& error) {
            EXPECT_EQ(std::string(error.what()).find("The driver of the database is faulty: "), 0u)
                << error.what();
        }
    }
}

TEST_F(FaultyDriver, IsLeftBehindWhenItNeverLogsOut) {
    std::unique_ptr<Connection> connection = Connect("logout");
    connection->Open();
    auto start = std::chrono::steady_clock::now();
    connection.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(3));
}
