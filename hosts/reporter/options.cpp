/*
 * Turns the command line into Options in one pass, led by a table that ties an option to its task
 * and to the number of names it takes. Names and options may be mixed in any order, because the
 * names are counted after the loop, when the task is settled. Bad input doesn't throw but sets
 * isWrong, upon which main prints usage and returns 1.
 */
#include "options.h"

#include <algorithm>
#include <iterator>
#include <string_view>

const char* const usage =
    "usage: reporter [--document FILE] SCRIPT.spt [PROCEDURE]\n"
    "       reporter --document FILE --run NAME [PROCEDURE]\n"
    "       reporter --document FILE --store SCRIPT.spt\n"
    "       reporter --document FILE --edit NAME\n"
    "       reporter --document FILE --take-out NAME\n"
    "       reporter --document FILE --scripts\n"
    "Runs a script over a document: its Main, or another procedure. A procedure of version 3.1 (.procedure)\n"
    "becomes a script beside it, which is run.\n"
    "  --document FILE   the document that the script finds as ActiveDocument\n"
    "  --run NAME        runs a script that the document keeps\n"
    "  --store SCRIPT    keeps a script in the document, under the name of its file. One that was changed\n"
    "                    there becomes a file\n"
    "  --edit NAME       opens a script that the document keeps in quillon. The document gets what was\n"
    "                    saved there when quillon is closed\n"
    "  --take-out NAME   moves a script from the document into the file NAME.spt\n"
    "  --scripts         lists the scripts that the document keeps\n";

namespace {

struct TaskOption {
    std::string_view option;
    Task task;
    std::size_t leastNames, mostNames;
};
// The row for run must stay first, as readOptions starts from it when no task option is given.
constexpr TaskOption taskOptions[] = {
    {"", Task::run, 1, 2},        {"--run", Task::runKept, 1, 2},      {"--store", Task::keep, 1, 1},
    {"--edit", Task::edit, 1, 1}, {"--take-out", Task::takeOut, 1, 1}, {"--scripts", Task::listKept, 0, 0}};

}  // namespace

Options readOptions(const std::vector<std::string>& arguments) {
    Options options;
    std::vector<std::string> names;
    const TaskOption* chosen = std::begin(taskOptions);
    for (std::size_t i = 0; i < arguments.size(); i++) {
        const auto* known = std::ranges::find(taskOptions, arguments[i], &TaskOption::option);
        // As the last argument, --document has no value. It then falls through to the final
        // branch, since the table doesn't hold it, and counts as wrong.
        if (arguments[i] == "--document" && i + 1 < arguments.size()) {
            options.document = arguments[++i];
        } else if (!arguments[i].starts_with("--")) {
            names.push_back(arguments[i]);
        } else if (known != std::end(taskOptions) && chosen->task == Task::run) {
            // A second task option isn't accepted: after --run, chosen is no longer run, so --edit
            // ends in the branch below.
            chosen = known;
        } else {
            options.isWrong = true;
        }
    }
    options.task = chosen->task;
    // For example, --run A B has two names and passes, while --store a.spt B exceeds its limit of
    // one.
    if (names.size() < chosen->leastNames || names.size() > chosen->mostNames) options.isWrong = true;
    if (options.task != Task::run && options.document.empty()) options.isWrong = true;
    if (!names.empty()) options.script = names[0];
    if (names.size() > 1) options.procedure = names[1];
    return options;
}
