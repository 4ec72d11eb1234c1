/*
 * Offers a button for each measure and turns the chosen columns into measures of the draft. The
 * tree on the right shows just the class of measures, which the draft creates together with the
 * first one. ShowButtons() greys what the chosen columns can't have, but the draft has the final
 * word and may refuse single columns.
 */
#include "designeragent/windows/wizard/measures_page.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include "designeragent/windows/wizard/creation_wizard.h"
#include "designeragent/windows/wizard/draft_tree.h"

using namespace reporting;

MeasuresPage::MeasuresPage(CreationWizard& ofWizard) : DraftPage(ofWizard), whySumIsGrey(new QLabel) {
    setTitle("Measures");
    setSubTitle(
        "Measures are numbers that are computed for whatever a query asks. Open a table, choose a column, "
        "and say what to compute of it.");
    made->setAccessibleName("Measures");
    // In the order of the enum, since ShowButtons() turns an index back into a Measure.
    for (auto [text, measure] :
         {std::pair("&Count >", Measure::count), std::pair("&Sum >", Measure::sum),
          std::pair("S&mallest >", Measure::smallest), std::pair("&Largest >", Measure::largest)})
        measures.push_back(AddButton(text, [this, measure = measure] { AddMeasures(measure); }));
    Place(*database);
    // Only after Place(), which creates the grid. Row 2 is the free one below the trees.
    static_cast<QGridLayout*>(layout())->addWidget(whySumIsGrey, 2, 0, 1, 3);
}

void MeasuresPage::initializePage() {
    made->ShowOnly([this] { return wizard.Draft().MeasuresClass(); });
    DraftPage::initializePage();
}

void MeasuresPage::ShowButtons() {
    DraftPage::ShowButtons();
    bool hasColumn = false, hasNumber = false;
    for (const DatabaseTree::Choice& choice : database->ChosenColumns()) {
        for (std::size_t column : choice.columns) {
            hasColumn = true;
            hasNumber = hasNumber || database->ColumnsOf(choice.table)->at(column).type == ColumnType::number;
        }
    }
    // One number is enough for Sum: if a text and a number are chosen, the draft refuses the text
    // and sums the number.
    for (std::size_t i = 0; i < measures.size(); ++i)
        measures[i]->setEnabled(Measure(i) == Measure::sum ? hasNumber : hasColumn);
    whySumIsGrey->setText(hasColumn && !hasNumber
                              ? "Sum takes columns of numbers alone. Help tells what to do "
                                "about numbers that are kept as texts."
                              : "");
}

void MeasuresPage::AddMeasures(Measure measure) {
    std::vector<DraftTable> tables = TablesOf(database->ChosenColumns());
    Selection added;
    wizard.Frame().Attempt([&] {
        for (const DraftTable& table : tables) {
            for (std::size_t column : table.chosen) {
                // 0 stands for a refused column, which leaves nothing to select.
                if (ElementId object = wizard.Draft().AddMeasure(measure, table, table.columns[column]))
                    added.insert({ElementKind::object, object});
            }
        }
    });
    made->Select(added);
}
