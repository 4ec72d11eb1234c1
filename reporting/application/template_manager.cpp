#include "reporting/application/template_manager.h"

#include <fstream>
#include <iterator>

namespace reporting {

bool TemplateManager::Run(Command command, const std::string& path, Document& document,
                          Report& report) const {
    std::ifstream file(path, std::ios::binary);
    std::string style(std::istreambuf_iterator<char>(file), {});
    if (!file.is_open() || file.bad()) return false;
    Report changed = report;
    bool addsStyle = command == Command::add && !report.style.empty();
    changed.style = addsStyle ? report.style + '\n' + style : style;
    document.ChangeReport(report, std::move(changed));
    return true;
}

}  // namespace reporting
