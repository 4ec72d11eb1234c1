#pragma once

#include <QWidget>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_frame.h"

class PropertySheet;

// A universe as its property sheets and dialogs see it: an open one, or the draft of the wizard.
class EditedUniverse {
public:
    virtual ~EditedUniverse() = default;

    // Runs a command on the document. If it is refused, shows the reason and returns false.
    bool Run(const std::string& name, const std::function<void(reporting::Universe&)>& action) {
        return Frame().Attempt([&] { Document().Run(name, action); });
    }

    virtual DesignerFrame& Frame() const = 0;
    virtual UniverseDocument& Document() const = 0;
    virtual QWidget* DialogParent() = 0;
    virtual void AddSheet(PropertySheet& sheet) = 0;    // closes with the universe
    virtual void Execute(DesignerCommand command) = 0;  // of the main window, by its key in a sheet
};
