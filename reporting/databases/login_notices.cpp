#include <chrono>
#include <cstdio>

#include "platform/libraries.h"
#include "platform/shared_file.h"
#include "platform/terminal.h"
#include "reporting/databases/connection.h"

// What a server of PostgreSQL tells while a program logs in, its library writes to the terminal as it is. As
// it could be anybody's server, its driver calls this function, by its name, in place of the library's own.
// It does the same in steps, and between the first two the library learns where notices go.

namespace {

constexpr const char* libraryName = "libpq.so.5";

enum class Step { failed, reads, writes, done };

// A function of the library, which the driver has loaded.
template <class Function>
Function* inLibrary(const char* name) {
    static void* const library = platform::openLibrary(libraryName);
    return reinterpret_cast<Function*>(library ? platform::findFunction(library, name) : nullptr);
}

void tell(void* /*nobody*/, const char* notice) {
    std::fputs(platform::asMessage(notice).c_str(), stderr);
}

}  // namespace

extern "C" void* PQconnectdbParams(const char* const* names, const char* const* values, int expandsName);

void* PQconnectdbParams(const char* const* names, const char* const* values, int expandsName) {
    static const auto start =
        inLibrary<void*(const char* const*, const char* const*, int)>("PQconnectStartParams");
    static const auto useNotices =
        inLibrary<void*(void*, void (*)(void*, const char*), void*)>("PQsetNoticeProcessor");
    static const auto goOn = inLibrary<Step(void*)>("PQconnectPoll");
    static const auto streamOf = inLibrary<int(const void*)>("PQsocket");
    if (!start || !useNotices || !goOn || !streamOf) return nullptr;
    void* connection = start(names, values, expandsName);
    if (!connection) return connection;
    useNotices(connection, tell, nullptr);
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(reporting::Connection::longestLogin);
    for (Step next = Step::writes; next == Step::reads || next == Step::writes; next = goOn(connection)) {
        const int stream = streamOf(connection);
        if (stream < 0 || std::chrono::steady_clock::now() > end)
            break;  // the driver tells that it has failed
        const auto access = next == Step::reads ? platform::FileAccess::read : platform::FileAccess::write;
        platform::waitForStream(stream, access, 1000);
    }
    return connection;
}
