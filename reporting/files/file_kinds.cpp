/*
 * Tells the kind of a file by its extension, and adds or removes extensions. Both directions use
 * the one table `kinds`, searched from its top: rowOfFile looks for the extension, extensionOf for
 * the kind. hasExtension alone goes by the form of the name and not by the table.
 */
#include "reporting/files/file_kinds.h"

#include <algorithm>

#include "platform/character_kinds.h"
#include "platform/files.h"
#include "platform/letter_case.h"

namespace reporting {

namespace {

struct KindRow {
    FileKind kind;
    std::string_view extension;
};
// New files get the first extension of their kind.
constexpr KindRow kinds[] = {{FileKind::universe, ".universe"},
                             {FileKind::formatTemplate, ".template"},
                             {FileKind::script, ".spt"},
                             {FileKind::document, ".document"},
                             {FileKind::text, ".txt"},
                             {FileKind::html, ".htm"},
                             {FileKind::html, ".html"},
                             {FileKind::rtf, ".rtf"},
                             {FileKind::csv, ".csv"},
                             {FileKind::sql, ".sql"},
                             {FileKind::procedure, ".procedure"},
                             {FileKind::workbook, ".xlsx"},
                             {FileKind::worksheet, ".wk1"},
                             {FileKind::dbase, ".dbf"},
                             {FileKind::pdf, ".pdf"}};

// The name must be longer than the extension, so ".universe" alone isn't a universe. This also
// keeps the subtraction from going below zero.
bool endsIn(std::string_view name, std::string_view extension) {
    return name.size() > extension.size() &&
           platform::equalNoCase(name.substr(name.size() - extension.size()), extension);
}

KindRow rowOfFile(std::string_view path) {
    const auto* row =
        std::ranges::find_if(kinds, [&](const KindRow& one) { return endsIn(path, one.extension); });
    // The row for unknown kinds has an empty extension, so nameOfFile can cut by its length and
    // removes nothing: "Sales.v2" stays whole.
    return row == std::end(kinds) ? KindRow{FileKind::unknown, ""} : *row;
}

}  // namespace

// The first row of a kind wins, so html gives ".htm".
std::string_view extensionOf(FileKind kind) {
    const auto* row = std::ranges::find(kinds, kind, &KindRow::kind);
    return row == std::end(kinds) ? "" : row->extension;
}

FileKind kindOfFile(std::string_view path) {
    return rowOfFile(path).kind;
}

std::string withExtension(std::string_view name, FileKind kind) {
    std::string file(name);
    // Compares kinds and not texts: for html, "a.html" stays as it is, though new names get
    // ".htm". For sql it becomes "a.html.sql".
    return kindOfFile(file) == kind ? file : file.append(extensionOf(kind));
}

bool hasExtension(std::string_view path) {
    // Without a slash, rfind gives npos, and adding 1 wraps to 0: the whole path is the name.
    std::string_view name = path.substr(path.rfind('/') + 1);
    std::size_t point = name.rfind('.');
    // A point at the start marks a hidden file and not an extension.
    if (point == name.npos || point == 0) return false;
    std::string_view extension = name.substr(point + 1);
    // A letter is what differs between its lower and upper case. An extension must start with one:
    // "Sales.v2" has an extension, but " Gallen" starts with a space and "12b" with a digit.
    auto isLetter = [](char c) { return platform::toLower(c) != platform::toUpper(c); };
    auto isPart = [&](char c) { return isLetter(c) || platform::isDigit(c); };
    return !extension.empty() && isLetter(extension.front()) && std::ranges::all_of(extension, isPart);
}

std::string nameOfFile(std::string_view path) {
    // The folder is cut off first, so that ".universe" in a folder isn't taken for an extension
    // after a name; it is returned whole.
    std::string_view name = path.substr(path.rfind('/') + 1);
    return std::string(name.substr(0, name.size() - rowOfFile(name).extension.size()));
}

bool hasFileName(std::string_view path) {
    std::string_view name = path.substr(path.rfind('/') + 1);
    return !name.empty() && std::ranges::find(kinds, name, &KindRow::extension) == std::end(kinds);
}

std::vector<std::string> namesOfKind(const std::string& folder, FileKind kind) {
    std::vector<std::string> names;
    for (const std::string& file : platform::namesIn(folder)) {
        // "a.htm" and "a.html" are of one kind and both give "a", so a name can occur twice.
        if (kindOfFile(file) == kind) names.push_back(nameOfFile(file));
    }
    // Sorts by character codes, so capitals come before small letters.
    std::ranges::sort(names);
    return names;
}

}  // namespace reporting
