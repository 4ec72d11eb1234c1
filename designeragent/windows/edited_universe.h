#pragma once

#include <QWidget>

#include "designeragent/document/universe_document.h"
#include "designeragent/windows/designer_frame.h"

class PropertySheet;

// A universe as its sheets and dialogs see it: open in windows of its own, or in the making.
class EditedUniverse {
public:
    virtual ~EditedUniverse() = default;

    virtual DesignerFrame& Frame() const = 0;
    virtual UniverseDocument& Document() const = 0;
    virtual QWidget* DialogParent() = 0;
    virtual void AddSheet(PropertySheet& sheet) = 0;    // which ends with the universe
    virtual void Execute(DesignerCommand command) = 0;  // from a sheet
};
