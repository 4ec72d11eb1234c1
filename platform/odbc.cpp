#include "platform/odbc.h"

#include <optional>

namespace platform {

bool bindOdbc(Odbc& functions, const std::function<Function(const char* name)>& find) {
    bool complete = true;
#define ODBC_FUNCTION(name)                                                         \
    functions.name = reinterpret_cast<decltype(functions.name)>(find("SQL" #name)); \
    complete = complete && functions.name;
#include "platform/odbc_functions.inc"
#undef ODBC_FUNCTION
    // Drivers load and unload this library with each connection. Held, it doesn't lose its memory each time.
    if (complete) openLibrary("libodbcinst.so.2");
    return complete;
}

const Odbc* odbc() {
    static const std::optional<Odbc> functions = []() -> std::optional<Odbc> {
        void* library =
            openLibrary(odbcLibrary);  // never closed: connections last as long as their owners like
        if (!library) return std::nullopt;
        Odbc found;
        if (bindOdbc(found, [=](const char* name) { return findFunction(library, name); })) return found;
        closeLibrary(library);
        return std::nullopt;
    }();
    return functions ? &*functions : nullptr;
}

}  // namespace platform
