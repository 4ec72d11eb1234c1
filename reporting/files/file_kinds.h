#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace reporting {

// The kinds of files, with the numbers that agents and scripts use.
enum class FileKind : int {
    unknown = 0,
    universe = 55,
    formatTemplate = 59,
    script = 71,
    document = 72,
    text = 121,
    html = 122,
    rtf = 123,
    sql = 125,
    procedure = 175,  // of version 3.1
    workbook = 300,
    worksheet = 301,
    csv = 302,
    dbase = 303,
    pdf = 304
};

std::string_view extensionOf(FileKind kind);  // ".universe"; empty: unknown
FileKind kindOfFile(std::string_view path);   // by its extension, case-insensitive

// Appends the extension of the kind if it is missing: "Sales.v2" becomes "Sales.v2.universe".
std::string withExtension(std::string_view name, FileKind kind);

// Whether the name has any extension. False for "Sales of St. Gallen" and "Sales 2026.12b".
bool hasExtension(std::string_view path);

// The name of a document or universe: that of its file without folder and extension.
std::string nameOfFile(std::string_view path);

// False for "folder/" and "folder/.universe".
bool hasFileName(std::string_view path);

// The names of all files of one kind in a folder, sorted.
std::vector<std::string> namesOfKind(const std::string& folder, FileKind kind);

}  // namespace reporting
