/*
 * Builds a tabbed dialog on the formats of the selected objects and gathers what the user alters.
 * The constructor reads the common format once, the pages fill their controls from it, and each
 * control writes its choice into `changes` and refreshes the preview. `common` is never altered,
 * so the preview lays `changes` over it. Only accept passes `changes` on to the selection, once
 * the formatter has taken the number format; until then the selected objects keep their formats.
 */
#include "designeragent/windows/format/format_dialog.h"

#include <QDialogButtonBox>
#include <QFontComboBox>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QIntValidator>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QTabWidget>

#include "designeragent/windows/format/format_controls.h"
#include "designeragent/windows/format/format_preview.h"
#include "designeragent/windows/text_field.h"
#include "reporting/universe/format_names.h"

using namespace reporting;

namespace {

// An empty value, for objects that differ, stays empty here. It doesn't become code 0, which would
// show up as a real choice.
template <class Code>
std::optional<int> codeOf(const std::optional<Code>& value) {
    return value ? std::optional(int(*value)) : std::nullopt;
}

}  // namespace

// `common` is read through `formats`, so `formats` has to stay declared before it. The preview is
// created ahead of the pages, as the functions they connect draw on it.
FormatDialog::FormatDialog(QWidget* parent, const QString& title, FormatSelection& selectedFormats,
                           ValueFormatter valueFormatter)
    : DesignerDialog(parent, "Dsgn Format"),
      formats(selectedFormats),
      formatter(std::move(valueFormatter)),
      common(formats.Common()),
      preview(new FormatPreview) {
    setWindowTitle(title);
    auto* pages = new QTabWidget;
    pages->addTab(NumberPage(), "&Number");
    pages->addTab(AlignmentPage(), "&Alignment");
    pages->addTab(FontPage(), "&Font");
    pages->addTab(BordersPage(), "&Borders");
    pages->addTab(ShadingPage(), "&Shading");
    auto* ends = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(pages);
    layout->addWidget(preview);
    layout->addWidget(ends);
    // The field becomes a descendant of the dialog only when the layout takes `pages` in, so a
    // search by name before that would give null.
    findChild<QLineEdit*>("numberFormat")->setFocus();
    ShowPreview();
}

void FormatDialog::accept() {
    // Only a format that the user has entered is tested, by formatting the sample with it. An
    // untouched or emptied field passes, and so does any text if the formatter has no `byFormat`.
    std::string format = changes.numberFormat.value_or("");
    if (!format.empty() && formatter.byFormat && !formatter.byFormat(formats.Sample(), format)) {
        QMessageBox::warning(this, windowTitle(),
                             QString("%1 is no number format. It is written as in macros, such as #,##0.00, "
                                     "where ? and what spreadsheets put into brackets are unknown.")
                                 .arg(QString::fromStdString(format)));
        // The dialog stays open and `changes` is kept, so the user can correct the text.
        return;
    }
    formats.Change(changes);
    DesignerDialog::accept();
}

QWidget* FormatDialog::NumberPage() {
    auto* format = new QLineEdit(QString::fromStdString(common.numberFormat.value_or("")));
    format->setObjectName("numberFormat");
    auto* known = new QListWidget;
    known->setObjectName("knownFormats");
    for (const std::string& text : formats.NumberFormats()) known->addItem(QString::fromStdString(text));
    // Marks the common format in the list. No signal is connected yet, so this isn't taken for a
    // choice of the user.
    for (QListWidgetItem* item : known->findItems(format->text(), Qt::MatchExactly))
        known->setCurrentItem(item);
    // An emptied field is recorded as an empty text, which differs from no change at all.
    connect(format, &QLineEdit::textChanged, this, [this](const QString& text) {
        changes.numberFormat = text.toStdString();
        ShowPreview();
    });
    // Deselects the known format as soon as the typed text departs from it: with #,##0 selected,
    // one more character clears the selection. It can then be chosen again, which a still selected
    // item wouldn't report.
    connect(format, &QLineEdit::textEdited, known, [known](const QString& text) {
        for (QListWidgetItem* item : known->selectedItems()) item->setSelected(item->text() == text);
    });
    // Uses the selection: a list has a current item as soon as it gets the focus.
    connect(known, &QListWidget::itemSelectionChanged, this, [=] {
        // When typing has cleared the selection, this loop finds nothing and the typed text stays.
        // The comparison keeps equal text from being replaced.
        for (const QListWidgetItem* item : known->selectedItems())
            if (item->text() != format->text()) replaceText(*format, item->text());
    });
    auto* page = new QWidget;
    auto* rows = new QFormLayout(page);
    rows->addRow("F&ormat:", format);
    rows->addRow("&Known formats:", known);
    return page;
}

// One member pointer serves for reading `common` and for writing `changes`, so a switch can't show
// one attribute and set another.
void FormatDialog::AddSwitch(QFormLayout& rows, const char* text,
                             std::optional<bool> ObjectFormat::*attribute) {
    rows.addRow("", switchOf(text, common.*attribute, Setter(attribute)));
}

QWidget* FormatDialog::AlignmentPage() {
    auto* page = new QWidget;
    auto* rows = new QFormLayout(page);
    // Both lists start at code 1, so code 0 can't be chosen. Codes still count from the start of
    // the name table: the first entry offered is code 1.
    rows->addRow("&Horizontal:", choiceOf(horizontalAlignmentNames, 1, codeOf(common.horizontal),
                                          Setter(&ObjectFormat::horizontal)));
    rows->addRow("&Vertical:", choiceOf(verticalAlignmentNames, 1, codeOf(common.vertical),
                                        Setter(&ObjectFormat::vertical)));
    AddSwitch(*rows, "&Wrap long texts", &ObjectFormat::wrapsWords);
    return page;
}

QWidget* FormatDialog::FontPage() {
    auto* name = new QFontComboBox;
    // A font box starts with a font of its own, so the text is set even if the objects differ: it
    // is then blank. Connecting afterwards keeps this from becoming a change.
    name->setEditText(QString::fromStdString(common.fontName.value_or("")));
    connect(name, &QComboBox::editTextChanged, this,
            [set = Setter(&ObjectFormat::fontName)](const QString& text) { set(text.toStdString()); });

    constexpr int largest = 400;
    auto* size = new QComboBox;
    // Must come before the validator and the edit text, which both need the line edit that an
    // editable box has.
    size->setEditable(true);
    size->setValidator(new QIntValidator(1, largest, size));
    for (int points : {8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48, 72})
        size->addItem(QString::number(points));
    // The first item added becomes the current one, so without this line the box would show 8 for
    // objects of different sizes.
    size->setEditText(common.fontSize ? QString::number(*common.fontSize) : "");
    connect(size, &QComboBox::editTextChanged, this,
            [set = Setter(&ObjectFormat::fontSize)](const QString& text) { set(text.toInt()); });

    auto* page = new QWidget;
    auto* rows = new QFormLayout(page);
    rows->addRow("Fa&mily:", name);
    rows->addRow("Si&ze:", size);
    AddSwitch(*rows, "Bol&d", &ObjectFormat::isBold);
    AddSwitch(*rows, "&Italic", &ObjectFormat::isItalic);
    AddSwitch(*rows, "&Underlined", &ObjectFormat::isUnderlined);
    AddSwitch(*rows, "Struc&k out", &ObjectFormat::isStruckOut);
    rows->addRow("&Colour:", colourChoice(common.textColour, Setter(&ObjectFormat::textColour)));
    return page;
}

QWidget* FormatDialog::BordersPage() {
    constexpr const char* labels[] = {"&Top:", "&Left:", "Botto&m:", "&Right:"};  // as borderSides
    auto* page = new QWidget;
    auto* rows = new QFormLayout(page);
    for (std::size_t i = 0; i < std::size(borderSides); i++) {
        // Each entry holds the name of a side and the member pointers to its style and colour, so
        // one loop body serves every side.
        const auto& [name, style, colour] = borderSides[i];
        QComboBox* lines = choiceOf(borderStyleNames, 0, codeOf(common.*style), Setter(style));
        QComboBox* colours = colourChoice(common.*colour, Setter(colour));
        // The colour list has no label of its own in the row, so assistive software needs this
        // name to tell the sides apart.
        colours->setAccessibleName(QString("Colour of the %1 border").arg(name));
        auto* row = new QHBoxLayout;
        row->addWidget(lines, 1);
        row->addWidget(colours, 1);
        auto* label = new QLabel(labels[i]);
        // A form layout sets the buddy itself only if the field is a widget. Here it is a layout,
        // so without this the shortcut of the label would lead nowhere.
        label->setBuddy(lines);
        rows->addRow(label, row);
    }
    return page;
}

QWidget* FormatDialog::ShadingPage() {
    auto* page = new QWidget;
    auto* rows = new QFormLayout(page);
    rows->addRow("Back&ground:", colourChoice(common.background, Setter(&ObjectFormat::background)));
    // Offers only the first `plainShadings` names. As the part starts at the front of the table,
    // positions and codes still agree.
    rows->addRow("&Pattern:", choiceOf(std::span(shadingNames).first(plainShadings), 0,
                                       codeOf(common.shading), Setter(&ObjectFormat::shading)));
    rows->addRow("&Colour of the pattern:",
                 colourChoice(common.shadingColour, Setter(&ObjectFormat::shadingColour)));
    return page;
}

// If the objects share bold and the user has just set italic, the sample is shown with both.
void FormatDialog::ShowPreview() {
    ObjectFormat both = common;
    both.Take(changes);
    Value sample = formats.Sample();
    bool isNumber = std::holds_alternative<double>(sample);
    std::string format = both.numberFormat.value_or("");
    std::optional<std::string> text;
    if (!format.empty() && formatter.byFormat) text = formatter.byFormat(sample, format);
    // Reached without a number format, without `byFormat`, or if it gave no text, as may happen
    // while a format is half typed. Then the plain value is shown, and only a number goes through
    // `withUserSign`.
    if (!text)
        text = isNumber && formatter.withUserSign ? formatter.withUserSign(toText(sample)) : toText(sample);
    preview->Show(both, QString::fromStdString(*text), isNumber);
}
