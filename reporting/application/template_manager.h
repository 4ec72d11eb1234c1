#pragma once

#include <string>

#include "reporting/application/modules.h"
#include "reporting/documents/document.h"

namespace reporting {

// A template is a text file with CSS, which the web page of a report takes in.
class TemplateManager : public ModuleObject {
public:
    enum class Command : int { add = 920, replace = 924 };

    // False: the file can't be read.
    bool Run(Command command, const std::string& path, Document& document, Report& report) const;
};

}  // namespace reporting
