/*
 * Builds the pages on which the parameters of a universe are edited: its definition, limits for
 * queries, an SQL option, and a summary with comments. The pages have no store of their own. Their
 * widgets write each edit straight into the objects passed by reference, so these must outlive the
 * pages. Most widgets are filled before their signals are connected, so that opening a page
 * doesn't count as an edit.
 */
#include "designeragent/windows/parameters/parameter_pages.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QSpinBox>

#include "designeragent/print/universe_contents.h"
#include "designeragent/windows/connections/connection_choice.h"
#include "designeragent/windows/text_field.h"
#include "reporting/databases/date_time.h"
#include "reporting/universe/names.h"

using namespace reporting;

// ---- Definition

DefinitionPage::DefinitionPage(UniverseDefinition& universeDefinition, const std::string& folder)
    : definition(universeDefinition), presentText(definition.connectionText), place(new QLabel) {
    // The handler keeps a reference to the string, so it must be given a member of the definition
    // and not a temporary. Its signal comes from typing, not from text set by program.
    auto textField = [this](std::string& text, const char* name) {
        auto* field = new QLineEdit(QString::fromStdString(text));
        field->setObjectName(name);
        field->setCursorPosition(0);
        connect(field, &QLineEdit::textEdited, this,
                [&text](const QString& typed) { text = typed.toStdString(); });
        return field;
    };
    QLineEdit* name = textField(definition.name, "name");
    setFocusProxy(name);
    // A present name above the limit raises it, since setMaxLength would cut the name.
    name->setMaxLength(std::max(int(longestName), int(name->text().size())));
    // Adds the universe's own connection to the manager, so that it can be chosen beside the
    // others. The result may be null; no text with a path is kept then.
    const reporting::NamedConnection* present =
        manager.connections.AddOfUniverse({.name = definition.connectionName,
                                           .text = definition.connectionText,
                                           .parameters = definition.connectionParameters},
                                          folder);
    if (present) presentTextWithPath = present->text;
    auto* connection = new reporting::ConnectionChoice(manager, present);
    connect(connection, &reporting::ConnectionChoice::chosen, this, &DefinitionPage::UseConnection);
    place->setWordWrap(true);
    place->setTextFormat(Qt::PlainText);
    ShowPlace();
    auto* rows = new QFormLayout(this);
    rows->addRow("&Name:", name);
    rows->addRow("Descri&ption:", textField(definition.description, "description"));
    rows->addRow("Conne&ction:", connection);
    rows->addRow("Database:", place);
}

void DefinitionPage::UseConnection(const reporting::NamedConnection& chosen) {
    definition.connectionName = chosen.name;
    // Choosing the universe's own connection again restores the text as it was stored. A relative
    // path of a database file thus stays relative, instead of turning into the full path that the
    // manager uses.
    definition.connectionText = chosen.text == presentTextWithPath ? presentText : chosen.text;
    definition.connectionParameters = chosen.parameters;
    ShowPlace();
    // Sent after the definition has been changed, so that receivers read the new connection.
    Q_EMIT connectionChanged();
}

// Shows the attributes of the universe's connection, such as the driver and the database.
void DefinitionPage::ShowPlace() {
    ConnectionText text(definition.connectionText);
    QStringList parts;
    for (const auto& [name, value] : text.Attributes()) {
        // Leaves the password off the page.
        if (name != "PWD") parts << QString::fromStdString(name + " = " + value);
    }
    place->setText(parts.join("\n"));
}

// ---- Controls

ControlsPage::ControlsPage(UniverseDefinition& definition) {
    // Returns a reference into the definition, which the handlers in AddLimit go on using after
    // this constructor ends.
    auto limit = [&](Control control) -> QueryControl& { return definition.controls[std::size_t(control)]; };
    constexpr int minute = 60;
    auto* rows = new QFormLayout(this);
    AddLimit(*rows, "Limit the number of &rows:", limit(Control::rows), 10'000, 1, " rows");
    AddLimit(*rows, "Limit the length of te&xts:", limit(Control::textLength), 1000, 1, " characters");
    AddLimit(*rows, "Limit the wait for an &answer:", limit(Control::answerTime), 5, minute, " minutes");
    AddLimit(*rows, "Limit the time to &fetch the rows:", limit(Control::fetchTime), 5, minute, " minutes");
}

// Adds a row with a check box and a number. The number is shown in units and stored multiplied by
// them: a stored 300 with the unit 60 shows as 5 minutes, and 6 minutes are stored as 360.
void ControlsPage::AddLimit(QFormLayout& rows, const char* text, QueryControl& control, int usual, int unit,
                            const char* suffix) {
    constexpr int largest = 1'000'000;
    auto* isOn = new QCheckBox(text);
    auto* value = new QSpinBox;
    value->setRange(1, largest);
    value->setSuffix(suffix);
    // A value of 0 or less counts as no limit yet and shows the usual one. Nothing is stored here,
    // as the signal is connected further down: a stored 90 shows as 1 minute and stays 90 until
    // the user changes the number.
    value->setValue(control.value > 0 ? control.value / unit : usual);
    value->setAccessibleName(QString(text).remove('&'));
    isOn->setChecked(control.isOn);
    value->setEnabled(control.isOn);
    auto take = [&control, value, unit] { control.value = value->value() * unit; };
    connect(isOn, &QCheckBox::toggled, this, [&control, value, take](bool isNowOn) {
        value->setEnabled(isNowOn);
        control.isOn = isNowOn;
        // Switching a limit on for the first time stores the proposed number, such as 10000 rows.
        // The spin box hasn't changed and so sends no signal of its own. A number stored earlier
        // stays when the limit is switched off and on.
        if (control.value <= 0) take();
    });
    connect(value, &QSpinBox::valueChanged, this, take);
    rows.addRow(isOn, value);
    setTabOrder(isOn, value);  // the layout adds the field before its label
}

// ---- SQL

SqlOptionsPage::SqlOptionsPage(UniverseDefinition& definition) {
    auto* leavesOutRepeated = new QCheckBox("&Leave out repeated rows");
    // The box stands for the first SQL option and reads and writes it directly.
    leavesOutRepeated->setChecked(definition.sqlOptions[0]);
    connect(leavesOutRepeated, &QCheckBox::toggled, this,
            [&definition](bool isOn) { definition.sqlOptions[0] = isOn; });
    auto* explanation = new QLabel(
        "A query for cities then lists each one once, however many customers live there. Measures count all "
        "rows in any case.");
    explanation->setWordWrap(true);
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(leavesOutRepeated);
    rows->addWidget(explanation);
    rows->addStretch();
}

// ---- Summary

static QLabel* labelWith(const std::string& text, const char* name) {
    auto* label = new QLabel(QString::fromStdString(text));
    // Plain text keeps Qt from reading names or counts that look like markup as rich text.
    label->setTextFormat(Qt::PlainText);
    label->setObjectName(name);
    return label;
}

ParameterSummaryPage::ParameterSummaryPage(const Universe& universe, std::string& comments) {
    auto* remarks = new TextField;
    remarks->setPlainText(QString::fromStdString(comments));
    remarks->setObjectName("comments");
    // Connected after the field is filled, so the comments are written back on later changes only.
    connect(remarks, &QPlainTextEdit::textChanged, this,
            [&comments, remarks] { comments = remarks->toPlainText().toStdString(); });

    const UniverseRevision& revision = universe.revision;
    auto* rows = new QFormLayout(this);
    if (revision.created.empty()) {  // it was never saved
        // Without a stored date the present time stands in, and there is no row for a
        // modification.
        rows->addRow("Created:", labelWith(toText(presentTime()), "created"));
    } else {
        rows->addRow("Created:", labelWith(momentAndUser(revision.created, revision.createdBy), "created"));
        rows->addRow("Modified:",
                     labelWith(momentAndUser(revision.modified, revision.modifiedBy), "modified"));
    }
    rows->addRow("Revision:", labelWith(std::to_string(revision.number), "revision"));
    std::string contents;
    for (const std::string& count : universeContents(universe))
        contents += (contents.empty() ? "" : "\n") + count;
    rows->addRow("Contents:", labelWith(contents, "contents"));
    rows->addRow("Co&mments:", remarks);
}
