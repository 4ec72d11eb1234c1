/*
 * Rewrites one line of an old procedure as a macro statement. convertProcedureLine first evens out
 * the blanks, then splits the line into a command word and the argument after it. The word picks a
 * row of the commands table, and fillPattern puts the argument into that row's statement. A line
 * that can't be converted is kept as a remark, so no text of the procedure is lost without a
 * trace.
 */
#include "scriptagent/text/procedure_line.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "platform/letter_case.h"
#include "scriptagent/text/statement_text.h"

namespace {

// Shared by several rows, because these statements are the same for queries, graphs and reports.
constexpr std::string_view closeActive = "ActiveDocument.Close",
                           closeNamed = "Application.Documents.Item({name}).Close",
                           refreshActive = "ActiveDocument.Refresh",
                           refreshNamed = "Application.Documents.Item({name}).Refresh",
                           sendActive = "ActiveDocument.Send",
                           sendNamed = "Application.Documents.Item({name}).Send",
                           printActive = "ActiveDocument.Print",
                           printNamed = "Application.Documents.Item({name}).Print",
                           receiveDocuments = "Application.Documents.Receive";

// Other commands have no equivalent.
constexpr struct {
    std::string_view word;
    std::string_view statement;
    // Used when the line has an argument. In rows without it, the argument fills {name} if the
    // statement has one and is dropped otherwise, so "quit now" gives just Application.Exit.
    std::string_view statementWithName = {};  // empty: the same
} commands[] = {{"closedata", closeActive, closeNamed},
                {"closegraph", closeActive, closeNamed},
                {"closequery", closeActive, closeNamed},
                {"closereport", closeActive, closeNamed},
                {"executeexternprogram", "Shell ({name})"},
                {"executegraph", refreshActive, refreshNamed},
                {"executeprocedure", "Application.Scripts.Open({name}).Execute"},
                {"executequery", refreshActive, refreshNamed},
                {"executereport", refreshActive, refreshNamed},
                {"exportgraph", sendActive, sendNamed},
                {"exportprocedure", "Application.Scripts.Open({name}).Send"},
                {"exportquery", sendActive, sendNamed},
                {"exportreport", sendActive, sendNamed},
                {"exporttoascii", "ActiveDocument.DataProviders.Item(1).ConvertTo 4, 0"},
                {"exporttodbase", "ActiveDocument.DataProviders.Item(1).ConvertTo 1, 0"},
                {"exporttoexcel", "ActiveDocument.DataProviders.Item(1).ConvertTo 2, 0"},
                {"exporttolotus", "ActiveDocument.DataProviders.Item(1).ConvertTo 3, 0"},
                {"importgraph", receiveDocuments},
                {"importprocedure", "Application.Scripts.Receive"},
                {"importquery", receiveDocuments},
                {"importreport", receiveDocuments},
                {"openquery", "Application.Documents.Open({name})"},
                {"printgraph", printActive, printNamed},
                {"printreport", printActive, printNamed},
                {"quit", "Application.Exit"},
                {"setcurrentquery", "Application.Documents.Item({name}).Activate"},
                {"setdocumentname", "ActiveDocument.Title = {name}"},
                {"setvar", "{assignments}"},
                {"viewhelpquery", "MsgBox ActiveDocument.Comments",
                 "MsgBox Application.Documents.Item({name}).Comments"}};

// Replaces each run of blanks and tabs outside of quotes by one blank, and removes those at the ends.
std::string withSingleBlanks(std::string_view line) {
    std::string text;
    bool isQuoted = false;
    for (char character : line) {
        // The quote itself is kept, since the names are cut out by their quotes later.
        if (character == '"') isQuoted = !isQuoted;
        bool isBlank = character == ' ' || character == '\t';
        if (!isBlank || isQuoted)
            text += character;
        else if (!text.empty() && text.back() != ' ')
            text += ' ';
    }
    // Each run left at most one blank, so removing one is enough. Blanks at the start were never
    // added, as text was still empty.
    if (text.ends_with(' ')) text.pop_back();
    return text;
}

bool isQuoted(std::string_view text) {
    // True only if the second quote is the last character: "a" is one quoted text, while "a" "b"
    // is two. A single quote alone is too short.
    return text.size() > 1 && text.front() == '"' && text.find('"', 1) == text.size() - 1;
}

// `"a" "1" "b" "2"` sets the variables a and b.
std::string assignmentsOf(std::string_view text) {
    std::vector<std::string_view> quoted;
    for (std::size_t start; (start = text.find('"')) != text.npos;) {
        std::size_t end = text.find('"', start + 1);
        // A quote that is never closed ends the search, and the pieces found before it still
        // count.
        if (end == text.npos) break;
        // The piece keeps both of its quotes, so it can go into the statement as a finished
        // literal.
        if (end > start + 1) quoted.push_back(text.substr(start, end - start + 1));
        text.remove_prefix(end + 1);
    }
    std::string assignments;
    // Takes names and values in turn. A last name without a value is left out, so "a" "1" "b" sets
    // only a.
    for (std::size_t i = 0; i + 1 < quoted.size(); i += 2) {
        // The first assignment gets no line break, because it continues the line on which the
        // statement starts.
        if (i > 0) assignments += "\r\n\t";
        assignments += "Application.Variables.Item(";
        assignments += quoted[i];
        assignments += ").Value = ";
        assignments += quoted[i + 1];
    }
    return assignments;
}

}  // namespace

std::string convertProcedureLine(std::string_view line) {
    std::string whole = withSingleBlanks(line);
    if (whole.starts_with('#')) return "rem " + whole.substr(1);
    std::size_t end = std::min(whole.find(' '), whole.size());
    // Without an argument, end is the size of the line and end + 1 lies beyond it, where substr
    // would throw. For "quit" the start is therefore limited to 4, which gives an empty argument.
    std::string word = whole.substr(0, end), argument = whole.substr(std::min(end + 1, whole.size()));
    const auto* command =
        std::ranges::find_if(commands, [&](auto& row) { return platform::equalNoCase(row.word, word); });
    // An empty line matches no command either and becomes a remark without text.
    if (command == std::end(commands) || argument.starts_with('&')) return "rem " + whole;

    // A question mark counts as no argument, so "printreport ?" prints the active document.
    if (argument == "?") argument.clear();
    bool usesName = !argument.empty() && !command->statementWithName.empty();
    return fillPattern(usesName ? command->statementWithName : command->statement,
                       [&](std::string_view value) {
                           if (value == "assignments") return assignmentsOf(argument);
                           std::string_view name = argument;
                           // Quotes around the name are taken off first, because quotedText adds
                           // its own and would double those inside: Sales and "Sales" both become
                           // "Sales".
                           return quotedText(isQuoted(name) ? name.substr(1, name.size() - 2) : name);
                       });
}
