/*
 * Edits a join by its tables, columns, comparison, text and cardinality, which all depend on each
 * other. A handler passes the user's change to `edit`, and Load then shows the whole state again,
 * so that controls agree with `edit` and not directly with each other. `isLoading` stops handlers
 * whose signals also come from such a refresh. Nothing reaches the universe before accept(), which
 * checks the join, asks the user where needed and stores it as one step of the document.
 */
#include "designeragent/windows/joins/edit_join_dialog.h"

#include <QMainWindow>
#include <QPushButton>
#include <QScrollBar>

#include "designeragent/joins/join_expression.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/sql/sql_editor.h"
#include "designeragent/windows/text_field.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/databases/sql_check.h"

using namespace reporting;

namespace {

constexpr const char* theJoin = "the join";

constexpr std::size_t bothSides[] = {JoinEdit::left, JoinEdit::right};

}  // namespace

// Pointers to the controls of one side, so that the same code serves left and right. The dialog
// owns the widgets.
struct EditJoinDialog::SideControls {
    QComboBox* table;
    QListWidget* columns;
    QCheckBox* isOptional;
    QRadioButton *isOne, *isMany;
    QLabel* rows;
};

EditJoinDialog::SideControls EditJoinDialog::ControlsOf(std::size_t side) const {
    const Ui::EditJoinDialog& all = controls;
    if (side == JoinEdit::left)
        return {all.leftTable, all.leftColumns, all.leftIsOptional,
                all.leftIsOne, all.leftIsMany,  all.leftRows};
    return {all.rightTable, all.rightColumns, all.rightIsOptional,
            all.rightIsOne, all.rightIsMany,  all.rightRows};
}

EditJoinDialog::EditJoinDialog(UniverseWindows& ofUniverse, const JoinEdit& openedJoin)
    : DesignerDialog(&ofUniverse.Frame().Window(), "Dsgn Edit Join"), universe(ofUniverse), edit(openedJoin) {
    controls.setupUi(this);
    setWindowTitle(edit.IsNew() ? "New Join" : "Join");
    // The tables are filled before the handlers are connected: adding names to an empty box makes
    // its first row current, which would otherwise choose that table in `edit`.
    FillTables();
    controls.text->setPlainText(QString::fromStdString(edit.Text()));  // where undo ends
    controls.isDotted->setChecked(edit.isDotted);
    for (std::size_t side : bothSides) ConnectSide(side);
    ConnectOthers();
    Load();
    // The focus is on OK, so that a key or the wheel doesn't change an existing join by accident.
    if (!edit.IsNew()) controls.ends->button(QDialogButtonBox::Ok)->setFocus();
    // The rest is only for a join that can't be changed, because of the join itself or of the
    // whole document.
    if (!edit.IsReadOnly() && !universe.Document().isReadOnly) return;
    for (QWidget* control : findChildren<QWidget*>()) {
        // Only direct children are disabled, as Qt disables what is inside them too.
        if (control->parentWidget() == this && control != controls.ends) control->setEnabled(false);
    }
    for (QWidget* readable :
         std::initializer_list<QWidget*>{controls.textLabel, controls.text, controls.check})
        readable->setEnabled(true);
    // The text is enabled but read-only, so it can still be scrolled, selected and copied.
    controls.text->setReadOnly(true);
    controls.ends->setStandardButtons(QDialogButtonBox::Close);
}

void EditJoinDialog::FillTables() {
    QStringList names;
    // The boxes list the tables in the order of the universe, so a row is also the table's index
    // there; ConnectSide and Load rely on this.
    for (const Table* table : universe.Document().Universe().Tables())
        names << QString::fromStdString((*table)->name);
    for (std::size_t side : bothSides) {
        QComboBox& table = *ControlsOf(side).table;
        table.addItems(names);
        // Qt makes the list only as wide as the box, which may cut names.
        table.view()->setMinimumWidth(table.view()->sizeHintForColumn(0) +
                                      table.view()->verticalScrollBar()->sizeHint().width());
    }
}

void EditJoinDialog::ConnectSide(std::size_t side) {
    SideControls shown = ControlsOf(side);
    connect(shown.table, &QComboBox::currentIndexChanged, this, [this, side](int place) {
        // This signal also comes when the program changes the row, and with -1 when none is
        // chosen.
        if (isLoading || place < 0) return;
        edit.ChooseTable(side, universe.Document().Universe().Tables()[std::size_t(place)].Id());
        Load();
    });
    connect(shown.columns, &QListWidget::itemSelectionChanged, this, [this, side, list = shown.columns] {
        if (isLoading) return;
        std::vector<std::string> chosen;
        // The columns are gathered from top to bottom, whatever the order in which the user
        // selected them.
        for (int row = 0; row < list->count(); row++) {
            if (list->item(row)->isSelected()) chosen.push_back(list->item(row)->text().toStdString());
        }
        edit.ChooseColumns(side, std::move(chosen));
        Load();
    });
    // `clicked` comes only from the user, so this needs no test of `isLoading`.
    connect(shown.isOptional, &QCheckBox::clicked, this, [this, side](bool isOptional) {
        edit.SetOptional(side, isOptional);
        Load();
    });
    // The number of rows affects only the cardinality controls, so those alone are refreshed. The
    // inner handler copies `side` and `rows`, since it outlives this call.
    auto count = [&](QRadioButton* button, JoinRows rows) {
        connect(button, &QRadioButton::clicked, this, [this, side, rows] {
            edit.SetRows(side, rows);
            LoadCardinality();
        });
    };
    count(shown.isOne, JoinRows::one);
    count(shown.isMany, JoinRows::many);
}

void EditJoinDialog::ConnectOthers() {
    connect(controls.comparison, &QComboBox::currentIndexChanged, this, [this](int number) {
        // With fewer than two comparisons there is nothing to choose. A real choice is remembered
        // for KeepComparisonForNewJoins.
        if (isLoading || controls.comparison->count() < 2) return;
        chosenComparison = std::size_t(number);
        edit.ChooseComparison(*chosenComparison);
        Load();
    });
    connect(controls.text, &QPlainTextEdit::textChanged, this, [this] {
        if (isLoading) return;
        edit.SetText(controls.text->toPlainText().toStdString());
        // Typed text can change the tables, columns and comparison shown, so everything is loaded,
        // but the field itself is rewritten only if its text differs.
        Load();
    });
    connect(controls.isDotted, &QCheckBox::clicked, this,
            [this](bool isDotted) { edit.isDotted = isDotted; });
    connect(controls.cardinality, &QGroupBox::toggled, this,
            [this](bool isOn) { edit.hasCardinality = isOn; });
    connect(controls.detect, &QPushButton::clicked, this, &EditJoinDialog::Detect);
    connect(controls.check, &QPushButton::clicked, this, [this] { Check(edit); });
    connect(controls.editSql, &QPushButton::clicked, this, &EditJoinDialog::EditSql);
}

// ---- What the controls show

void EditJoinDialog::Load() {
    // Until the end of this method, the signals that the changes below cause are ignored. Without
    // this, clearing a list would clear the choice in `edit`.
    isLoading = true;
    for (std::size_t side : bothSides) {
        const Universe& tables = universe.Document().Universe();
        std::size_t place = tables.Tables().IndexOf(edit[side].table);
        // The index counts only if the side has a table; otherwise the box shows no choice.
        ControlsOf(side).table->setCurrentIndex(edit[side].table ? int(place) : -1);
        ControlsOf(side).isOptional->setChecked(edit[side].isOptional);
        // A side that is already optional can be switched off even when `edit` no longer permits
        // it to be switched on.
        ControlsOf(side).isOptional->setEnabled(edit.MayBeOptional() || edit[side].isOptional);
        LoadColumns(side);
    }
    controls.comparison->clear();
    for (const std::string& name : edit.Comparisons())
        controls.comparison->addItem(QString::fromStdString(name));
    // A single entry is shown whatever the join's comparison is; from two entries on, the join's
    // own is selected.
    controls.comparison->setCurrentIndex(controls.comparison->count() > 1 ? int(edit.Comparison()) : 0);

    QString text = QString::fromStdString(edit.Text());
    // Writing equal text again would disturb the cursor and add a step to undo while the user
    // types.
    if (controls.text->toPlainText().toStdString() != edit.Text()) replaceText(*controls.text, text);
    bool hasText = !text.trimmed().isEmpty();
    controls.check->setEnabled(hasText);
    // The OK button is missing once the dialog has only Close. Text of blanks alone, such as "  ",
    // counts as empty.
    if (QPushButton* ok = controls.ends->button(QDialogButtonBox::Ok)) ok->setEnabled(hasText);
    LoadCardinality();
    isLoading = false;
}

void EditJoinDialog::LoadColumns(std::size_t side) {
    QListWidget& list = *ControlsOf(side).columns;
    QStringList names, shown;
    for (const std::string& name : edit.ColumnsOf(side)) names << QString::fromStdString(name);
    for (int row = 0; row < list.count(); row++) shown << list.item(row)->text();
    // The rows are replaced only if the names differ, which keeps the scroll position. Afterwards
    // row and index in `names` match in both cases.
    if (names != shown) {
        list.clear();
        list.addItems(names);
    }
    const Universe& tables = universe.Document().Universe();
    for (int row = 0; row < list.count(); row++) {
        bool isChosen = std::ranges::any_of(edit[side].columns, [&](const std::string& column) {
            // The universe decides whether names are equal, as its rule may differ from a plain
            // comparison of strings.
            return tables.IsSameName(column, names[row].toStdString());
        });
        list.item(row)->setSelected(isChosen);
    }
}

// Can also be called outside Load, because setChecked doesn't send the `clicked` that the handlers
// of these buttons wait for.
void EditJoinDialog::LoadCardinality() {
    for (std::size_t side : bothSides) {
        SideControls shown = ControlsOf(side);
        if (edit[side].rows == JoinRows::one) shown.isOne->setChecked(true);
        if (edit[side].rows == JoinRows::many) shown.isMany->setChecked(true);
        shown.rows->setText(QString::fromStdString(edit.RowsText(side)));
    }
    const std::string sentence = edit.Sentence();
    controls.sentence->setText(sentence.empty() ? "\n"
                                                : QString::fromStdString(sentence));  // always two lines
}

// ---- The database

void EditJoinDialog::Detect() {
    universe.Frame().Attempt([&] {
        // The values are taken before the question, so the detection works on the join as it is
        // edited now, stored or not.
        JoinValues join = edit.Values();
        Cardinality found = Cardinality::unknown;
        bool isAnswered = askDatabase(universe, "Detecting the cardinality...",
                                      [&](const Universe& copy, Connection& connection) {
                                          CardinalityDetector detector(copy, connection);
                                          found = detector.DetectWithJoinsBeside(join, edit.Id());
                                      });
        // No answer ends quietly and keeps the cardinality. An answer of unknown is an error that
        // the user is told about.
        if (!isAnswered) return;
        if (found == Cardinality::unknown)
            throw UniverseError(
                "The database doesn't tell the cardinality of this join. It does for joins by \"=\" between "
                "tables that it has.");
        edit.TakeCardinality(found);
        LoadCardinality();
    });
}

FormulaText::Check EditJoinDialog::SqlCheck(const JoinEdit& shown) const {
    // The check holds its own copy of the values, so it doesn't depend on `shown`, which may be a
    // local of the caller.
    return [join = shown.Values()](const Universe& copy, Connection& connection) {
        return faultOf(copy, connection, join);
    };
}

void EditJoinDialog::Check(const JoinEdit& shown) {
    // SqlCheck is called inside Attempt, so that an error while it takes the values is handled
    // there too.
    universe.Frame().Attempt([&] { showCheck(universe, theJoin, SqlCheck(shown)); });
}

void EditJoinDialog::EditSql() {
    auto check = [this](const std::string& typed) {
        // The typed text goes into a copy, so checking it in the editor leaves the join unchanged
        // until OK.
        JoinEdit shown = edit;
        shown.SetText(typed);
        Check(shown);
    };
    SqlEditor editor(this, universe.Document().Universe(), {ElementKind::join, edit.Id()}, edit.Text(),
                     "SQL of the Join", check);
    if (!editor.exec()) return;
    edit.SetText(editor.Text());
    // The text is set before it is read, and Load follows in either case, so text that can't be
    // read still appears in the dialog.
    universe.Frame().Attempt([&] { edit.ReadText(); });
    Load();
}

void EditJoinDialog::KeepComparisonForNewJoins() {
    // Keeps only a comparison that the user picked and the join still has. If row 2 was picked but
    // later text led to row 0, nothing is saved; the same holds if none was picked, as an empty
    // optional equals no number.
    if (chosenComparison != edit.Comparison() || edit.Comparisons().size() < 2) return;
    DesignerSettings& settings = universe.Frame().Settings();
    settings.defaultJoinOperator = std::uint32_t(*chosenComparison);
    settings.Save();
}

void EditJoinDialog::accept() {
    // Set as the last step, so a refusal or an error on the way leaves it false and the dialog
    // open with the user's input.
    bool isStored = false;
    universe.Frame().Attempt([&] {
        // Called for its checks, before the user is asked anything. The questions and the SQL
        // check come before Run, so the document changes only when all of them have passed.
        edit.CheckedValues();
        if (!agreesToReplaceText(universe, edit)) return;
        checkWhereWanted(universe, theJoin, SqlCheck(edit));
        universe.Document().Run(edit.IsNew() ? "New Join" : "Edit Join",
                                [&](Universe& changed) { edit.Store(changed); });
        isStored = true;
    });
    if (!isStored) return;
    KeepComparisonForNewJoins();
    DesignerDialog::accept();
}

// True without a question if no text would be lost; otherwise the user sees the old and the new
// text and decides.
bool agreesToReplaceText(UniverseWindows& universe, const JoinEdit& edit) {
    const std::string replaced = edit.ReplacedText();
    return replaced.empty() || universe.Frame().Ask().ConfirmLoss(
                                   QString::fromStdString("Replace the join's text\n\n" + replaced +
                                                          "\n\nby this one?\n\n" + edit.Text()),
                                   "Replace");
}
