/*
 * Lists the ODBC drivers and data sources of the machine, and tells from a connection text which
 * driver and which place it means. Each list comes through entriesOf and is read anew at each
 * call. For drivers a second step follows, in which hasLibrary looks for the file behind the
 * entry.
 */
#include "reporting/databases/installed_drivers.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "platform/letter_case.h"
#include "platform/libraries.h"
#include "reporting/databases/database_product.h"
#include "reporting/databases/odbc_handle.h"
#include "reporting/databases/sqlite_file.h"

namespace reporting {

namespace {

// `about` depends on the list: the attributes of a driver, or the name of the driver that a data
// source uses.
struct ListEntry {
    std::string name, about;
};

// The answers of SQLDrivers or SQLDataSources.
template <class List>
std::vector<ListEntry> entriesOf(List list) {
    OdbcHandle environment(SQL_HANDLE_ENV, nullptr);
    std::vector<ListEntry> entries;
    std::array<char, 512> name{};
    std::array<char, 4096> about{};
    SQLSMALLINT nameLength = 0, aboutLength = 0;
    SQLUSMALLINT direction = SQL_FETCH_FIRST;
    while (platform::odbcSucceeded(list(environment, direction, reinterpret_cast<SQLCHAR*>(name.data()),
                                        name.size(), &nameLength, reinterpret_cast<SQLCHAR*>(about.data()),
                                        about.size(), &aboutLength))) {
        // ODBC reports the full length even of a text that it had to cut, so the length is limited
        // to what the buffer holds. It can't be left out, as the attributes of a driver have zeros
        // between them.
        std::size_t length = std::clamp<std::size_t>(aboutLength, 0, about.size() - 1);
        entries.push_back({name.data(), std::string(about.data(), length)});
        // Without this the first entry would come again and again.
        direction = SQL_FETCH_NEXT;
    }
    return entries;
}

// From "Description=SQLite\0Driver=libsqlite3odbc.so\0".
std::string libraryOf(const std::string& attributes) {
    constexpr std::string_view name = "DRIVER=";
    for (std::size_t start = 0; start < attributes.size();) {
        // The copy ends at the next zero, so it is a single attribute. In the example the first
        // has 18 characters, and the next begins at 19, behind the zero.
        std::string attribute = attributes.c_str() + start;
        if (platform::equalNoCase(attribute.substr(0, name.size()), name))
            return attribute.substr(name.size());
        start += attribute.size() + 1;
    }
    return "";
}

// A library without a path is in a folder beside that of ODBC, or the system finds it.
bool hasLibrary(const ListEntry& driver) {
    std::string library = libraryOf(driver.about);
    if (library.empty()) return false;
    // The address of any function of the ODBC library leads to the folder that it was loaded from.
    std::string beside =
        platform::libraryFolderOf(reinterpret_cast<platform::Function>(odbcFunctions().DriverConnect));
    std::error_code unknown;
    // If `library` is an absolute path, it replaces the folders before it, so this line checks
    // that too. With the error code, a folder that can't be read counts as a missing file and
    // doesn't throw.
    if (std::filesystem::exists(std::filesystem::path(beside) / "odbc" / library, unknown)) return true;
    // The system searches its folders only for a name without a slash. Whether it opens is all
    // that matters, so it is closed at once.
    void* opened = library.find('/') == library.npos ? platform::openLibrary(library) : nullptr;
    if (opened) platform::closeLibrary(opened);
    return opened;
}

}  // namespace

std::vector<std::string> installedDrivers() {
    std::vector<std::string> names;
    for (const ListEntry& driver : entriesOf(odbcFunctions().Drivers)) {
        if (hasLibrary(driver)) names.push_back(driver.name);
    }
    return names;
}

std::vector<std::string> dataSources() {
    std::vector<std::string> names;
    for (const ListEntry& source : entriesOf(odbcFunctions().DataSources)) names.push_back(source.name);
    return names;
}

// A data source goes before DRIVER, even if the text has both.
std::string driverOf(const ConnectionText& text) {
    std::string source = text.Get("DSN");
    if (source.empty()) return text.Get("DRIVER");
    for (const ListEntry& entry : entriesOf(odbcFunctions().DataSources)) {
        if (platform::equalNoCase(entry.name, source)) return entry.about;
    }
    return "";
}

std::string placeOf(const ConnectionText& text) {
    if (std::string file = text.DatabaseFile(); !file.empty()) return file;
    const std::string server = text.Server(), source = text.Get("DSN"), ownPort = text.Get("PORT");
    // The server stands in the settings of the data source then, so its name is all that the text
    // can tell.
    if (server.empty() && !source.empty()) return "the data source " + source;
    const std::string port = ownPort.empty() ? std::string(productNamed(driverOf(text)).port) : ownPort;
    return (server.empty() ? "localhost" : server) + (port.empty() ? "" : ", port " + port);
}

// The file selects what counts: for one of SQLite the identity of the product, for any other the
// place where the product keeps its data.
bool suitsFile(const std::string& driver, const std::string& path) {
    const DatabaseProduct& product = productNamed(driver);
    return isSqliteFile(path) ? product.id == DatabaseProduct::Id::sqlite
                              : product.place == DataPlace::anywhere;
}

}  // namespace reporting
