#pragma once

#include "designeragent/format/format_selection.h"
#include "designeragent/windows/designer_dialog.h"
#include "reporting/databases/value_formatter.h"

class QFormLayout;

class FormatPreview;

// Shows the format that several objects have in common. OK changes only the attributes that the user has set.
class FormatDialog : public DesignerDialog {
    Q_OBJECT

public:
    FormatDialog(QWidget* parent, const QString& title, FormatSelection& selectedFormats,
                 reporting::ValueFormatter valueFormatter);

    void accept() override;
    const reporting::ObjectFormat& Changes() const { return changes; }

private:
    QWidget* NumberPage();
    QWidget* AlignmentPage();
    QWidget* FontPage();
    QWidget* BordersPage();
    QWidget* ShadingPage();

    // The function that a control calls with the user's choice.
    template <class Value>
    auto Setter(std::optional<Value> reporting::ObjectFormat::*attribute) {
        return [this, attribute](auto chosen) {
            changes.*attribute = Value(chosen);
            ShowPreview();
        };
    }
    void AddSwitch(QFormLayout& rows, const char* text,
                   std::optional<bool> reporting::ObjectFormat::*attribute);
    void ShowPreview();

    FormatSelection& formats;
    const reporting::ValueFormatter formatter;
    const reporting::ObjectFormat common;
    reporting::ObjectFormat changes;
    FormatPreview* preview;
};
