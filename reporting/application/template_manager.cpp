/*
 * Reads a CSS file and puts its text into a report's style, behind the present style or instead of
 * it.
 */
#include "reporting/application/template_manager.h"

#include <optional>

#include "platform/files.h"

namespace reporting {

bool TemplateManager::Run(Command command, const std::string& path, Document& document,
                          Report& report) const {
    std::optional<std::string> style = platform::readWholeFile(path);
    if (!style) return false;
    // The document gets the old report and a changed copy, which differs in its style alone.
    Report changed = report;
    bool addsStyle = command == Command::add && !report.style.empty();
    changed.style = addsStyle ? report.style + '\n' + *style : *style;
    document.ChangeReport(report, std::move(changed));
    return true;
}

}  // namespace reporting
