/*
 * Loads the ODBC driver manager at run time into a table of functions, and reads long column
 * values in parts. The table is filled once, and every caller shares it.
 */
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
    // Keeps the library loaded, which drivers would load and unload with each connection.
    if (complete) openLibrary("libodbcinst.so.2");
    return complete;
}

const Odbc* odbc() {
    // The first call decides for the whole process: a failure is kept as well, so a library
    // installed later isn't noticed. On success the library stays open, since the table points
    // into it.
    static const std::optional<Odbc> functions = []() -> std::optional<Odbc> {
        void* library = openLibrary(odbcLibrary);
        if (!library) return std::nullopt;
        Odbc found;
        if (bindOdbc(found, [=](const char* name) { return findFunction(library, name); })) return found;
        closeLibrary(library);
        return std::nullopt;
    }();
    return functions ? &*functions : nullptr;
}

SQLRETURN readOdbcText(const Odbc& odbc, SQLHSTMT statement, SQLUSMALLINT column, std::string& text,
                       SQLLEN& length) {
    // Even, as a byte is written as two characters.
    constexpr std::size_t firstPart = 4096;
    std::string part(firstPart + 1, 0);
    for (;;) {
        SQLRETURN result = odbc.GetData(statement, column, SQL_C_CHAR, part.data(),
                                        static_cast<SQLLEN>(part.size()), &length);
        if (result == SQL_NO_DATA) return SQL_SUCCESS;
        if (!odbcSucceeded(result) || length == SQL_NULL_DATA) return result;
        if (length < 0 && length != SQL_NO_TOTAL) return SQL_ERROR;
        // The driver ends a part with a null character, so a length equal to the buffer's size
        // didn't fit. In 4097 bytes, a value of 4096 is whole, while one of 4097 gives 4096 now
        // and the rest in the next round.
        bool isWhole = length != SQL_NO_TOTAL && length < static_cast<SQLLEN>(part.size());
        text.append(part, 0, isWhole ? static_cast<std::size_t>(length) : part.size() - 1);
        if (isWhole) return SQL_SUCCESS;
        // 4097 becomes 8193: the room for text doubles and stays even, with one byte more for the
        // null character.
        part.resize(part.size() * 2 - 1);  // as some drivers scan the whole rest for each part
    }
}

}  // namespace platform
