#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace reporting {

// A kind of file is told by its extension. The numbers are those that agents and scripts use.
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

std::string_view extensionOf(FileKind kind);  // ".universe"; empty for a kind that has none
FileKind kindOfFile(std::string_view path);   // by its extension, in any letter case

// The name with the extension of the kind, unless it ends in it already: "Sales.v2" becomes
// "Sales.v2.universe".
std::string withExtension(std::string_view name, FileKind kind);

// Of any kind. False for "Sales of St. Gallen" and "Sales 2026.12b".
bool hasExtension(std::string_view path);

// The name of a document or universe is that of its file without folder and extension.
std::string nameOfFile(std::string_view path);

// False: what stands behind the folder is nothing, or an extension that was given to an empty name.
bool hasFileName(std::string_view path);

// The names of all files of one kind in a folder, sorted.
std::vector<std::string> namesOfKind(const std::string& folder, FileKind kind);

}  // namespace reporting
