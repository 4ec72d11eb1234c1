/*
 * Builds the summary page of a universe: its dates, revision and contents as labels, and the
 * comments as a field to edit. The universe is read once, when the page is made, so the labels
 * don't follow later changes. The comments are written back to the caller's string, which must
 * outlive the page.
 */
#include "designeragent/windows/parameters/parameter_summary_page.h"

#include <QFormLayout>
#include <QLabel>

#include "designeragent/print/universe_contents.h"
#include "designeragent/windows/text_field.h"
#include "reporting/databases/date_time.h"

using namespace reporting;

static QLabel* labelWith(const std::string& text, const char* name) {
    auto* label = new QLabel(QString::fromStdString(text));
    // Users' names and other texts appear as they are, even if they look like markup.
    label->setTextFormat(Qt::PlainText);
    label->setObjectName(name);
    return label;
}

ParameterSummaryPage::ParameterSummaryPage(const Universe& universe, std::string& comments) {
    auto* remarks = new TextField;
    remarks->setPlainText(QString::fromStdString(comments));
    remarks->setObjectName("comments");
    // The handler keeps a reference to the caller's string and replaces all of it at each change.
    connect(remarks, &QPlainTextEdit::textChanged, this,
            [&comments, remarks] { comments = remarks->toPlainText().toStdString(); });

    const UniverseRevision& revision = universe.revision;
    auto* rows = new QFormLayout(this);
    if (revision.created.empty()) {  // it was never saved
        // A universe without a stored date shows the present time and no modification.
        rows->addRow("Created:", labelWith(toText(presentTime()), "created"));
    } else {
        rows->addRow("Created:", labelWith(momentAndUser(revision.created, revision.createdBy), "created"));
        rows->addRow("Modified:",
                     labelWith(momentAndUser(revision.modified, revision.modifiedBy), "modified"));
    }
    rows->addRow("Revision:", labelWith(std::to_string(revision.number), "revision"));
    std::string contents;
    // Joins the counts with line breaks between them: two counts give two lines, and none gives an
    // empty label.
    for (const std::string& count : universeContents(universe))
        contents += (contents.empty() ? "" : "\n") + count;
    rows->addRow("Contents:", labelWith(contents, "contents"));
    rows->addRow("Co&mments:", remarks);
}
