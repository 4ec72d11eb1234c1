#pragma once

#include <QDialog>

#include "designeragent/format/format_exchange.h"
#include "reporting/databases/value_formatter.h"

class QFormLayout;

namespace wexlan {

class FormatPreview;

// Shows the format that several things have in common, and changes at OK what the user has set.
class ZuFormatDialog : public QDialog {
    Q_OBJECT

public:
    ZuFormatDialog(QWidget* parent, const QString& title, ZuFormatDialogExchange& formatExchange,
                   mavik::ValueFormatter valueFormatter);

    void accept() override;

private:
    QWidget* NumberPage();
    QWidget* AlignmentPage();
    QWidget* FontPage();
    QWidget* BordersPage();
    QWidget* ShadingPage();

    // What a control tells when the user has chosen something.
    template <class Value>
    auto Setter(std::optional<Value> mavik::ObjectFormat::*attribute) {
        return [this, attribute](auto chosen) {
            changes.*attribute = Value(chosen);
            ShowPreview();
        };
    }
    void AddSwitch(QFormLayout& rows, const char* text, std::optional<bool> mavik::ObjectFormat::*attribute);
    void ShowPreview();

    ZuFormatDialogExchange& exchange;
    const mavik::ValueFormatter formatValue;
    const mavik::ObjectFormat common;
    mavik::ObjectFormat changes;
    FormatPreview* preview;
};

}  // namespace wexlan
