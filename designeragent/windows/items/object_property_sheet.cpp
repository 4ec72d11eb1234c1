/*
 * Edits an object through three groups of controls: definition, properties and advanced settings.
 * The Bind methods run once and connect each control with a value in `edit`; a handler changes
 * `edit` and then calls Changed(). ShowValues goes the other way and sets the controls from
 * `edit`, including which of them are enabled or visible. Most choices are connected to signals
 * that only the user causes, so that showing a value doesn't count as choosing it. Questions to
 * the database run through tryToAskDatabase, and their results are used only if it succeeds.
 */
#include "designeragent/windows/items/object_property_sheet.h"

#include <QRegularExpressionValidator>
#include <algorithm>
#include <array>

#include "designeragent/items/list_of_values.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/settings/user_right.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/items/list_of_values_dialog.h"
#include "designeragent/windows/items/object_names_dialog.h"
#include "designeragent/windows/sql/sql_editor.h"

using namespace reporting;

namespace {

// In the order of the list in the window.
constexpr std::array types = {ColumnType::text, ColumnType::date, ColumnType::number, ColumnType::time,
                              ColumnType::longText};

constexpr int rightToEditLists = 40;
constexpr int rightToExportLists = 41;

// Only narrows: it disables controls but doesn't enable one, so callers first set the state that
// the item allows. A hidden control is disabled too. The result tells whether the right is fully
// usable.
bool mayUse(RightLevel level, std::initializer_list<QWidget*> controls) {
    for (QWidget* control : controls) {
        if (level != RightLevel::usable) control->setEnabled(false);
        control->setVisible(level != RightLevel::hidden);
    }
    return level == RightLevel::usable;
}

bool mayUse(int right, std::initializer_list<QWidget*> controls) {
    return mayUse(userRight(right), controls);
}

}  // namespace

// The base gets a reference to `edit` before that member is constructed, so its constructor may
// keep the reference but not use the object. The Bind methods need the widgets that setupUi
// creates.
ObjectPropertySheet::ObjectPropertySheet(EditedUniverse& ofUniverse)
    : ItemPropertySheet(ofUniverse, "Dsgn Object", edit), edit(ofUniverse.Document()) {
    controls.setupUi(this);
    UseButtons(*controls.buttons);
    BindDefinition();
    BindProperties();
    BindAdvanced();
}

// The box keeps a reference and a pointer to `value`, so that must live as long as the sheet. The
// pointer lets ShowValues set the box again.
void ObjectPropertySheet::BindBox(QCheckBox& box, bool& value) {
    boxes.emplace_back(&box, &value);
    connect(&box, &QCheckBox::toggled, this, [this, &value](bool isOn) {
        value = isOn;
        Changed();
    });
}

// ---- The definition

void ObjectPropertySheet::BindDefinition() {
    BindNamePage(*controls.name, *controls.description);
    Bind(*controls.select, edit.values.select);
    Bind(*controls.where, edit.values.where);
    // `activated` comes only from the user, so setting the index in ShowDefinition doesn't choose
    // a type. The row is the place in `types`: row 2 is a number.
    connect(controls.type, &QComboBox::activated, this, [this](int index) {
        edit.ChooseType(types[std::size_t(index)]);
        Changed();
    });
    connect(controls.editSelect, &QPushButton::clicked, this,
            [this] { EditSql(edit.values.select, "SELECT of " + Subject()); });
    connect(controls.editWhere, &QPushButton::clicked, this,
            [this] { EditSql(edit.values.where, "WHERE of " + Subject()); });
    // The space keeps the two texts apart: "a.x" and "b.y = 1" would otherwise join to "a.xb.y =
    // 1".
    connect(controls.tables, &QPushButton::clicked, this,
            [this] { ChooseTables(edit.values.select + ' ' + edit.values.where, edit.values.tables); });
    connect(controls.check, &QPushButton::clicked, this, [this] { CheckSql(); });
}

void ObjectPropertySheet::ShowDefinition() {
    // A type that isn't in the list gives -1, which shows an empty box instead of a wrong type.
    auto type = std::ranges::find(types, edit.values.type);
    controls.type->setCurrentIndex(type == types.end() ? -1 : int(type - types.begin()));
    controls.type->setEnabled(!edit.IsReadOnly());
    for (QPushButton* button : {controls.editSelect, controls.editWhere, controls.tables})
        button->setEnabled(!edit.IsReadOnly());
    // The check needs some SQL but no right to change it, so it also works for an item that is
    // read-only.
    controls.check->setEnabled(!edit.values.select.empty() || !edit.values.where.empty());
}

// ---- The properties

void ObjectPropertySheet::BindProperties() {
    for (auto [button, qualification] : {std::pair(controls.dimension, Qualification::dimension),
                                         std::pair(controls.detail, Qualification::detail),
                                         std::pair(controls.measure, Qualification::measure)}) {
        // `clicked` doesn't come from setChecked, so ShowProperties can set the buttons without
        // qualifying the object again.
        connect(button, &QRadioButton::clicked, this, [this, qualification = qualification] {
            edit.Qualify(qualification);
            Changed();
        });
    }
    connect(controls.periods, &QPushButton::clicked, this, &ObjectPropertySheet::NamePeriods);
    connect(controls.owner, &QComboBox::activated, this, [this](int index) {
        // The row is a place in `owners`, which ShowOwners keeps in the order of the box.
        edit.values.detailOf = owners[std::size_t(index)];
        Changed();
    });
    connect(controls.aggregate, &QComboBox::activated, this, [this](int index) {
        // The rows of the box must follow the order of Aggregate, as ShowProperties casts the
        // value back to a row.
        edit.values.aggregate = Aggregate(index);
        Changed();
    });
    connect(controls.hasList, &QCheckBox::clicked, this, [this](bool isOffered) {
        edit.OfferList(isOffered);
        Changed();
    });
    BindBox(*controls.listOption0, edit.values.values.options[0]);
    BindBox(*controls.listOption1, edit.values.values.options[1]);
    BindBox(*controls.listOption2, edit.values.values.options[2]);
    Bind(*controls.listName, edit.values.values.name, int(ObjectEdit::longestListName));
    // The pattern also accepts an empty name. It limits what is typed, while a text that the
    // program sets isn't held back.
    controls.listName->setValidator(
        new QRegularExpressionValidator(QRegularExpression("[A-Za-z0-9_-]*"), controls.listName));
    connect(controls.editList, &QPushButton::clicked, this, &ObjectPropertySheet::EditList);
    connect(controls.showList, &QPushButton::clicked, this, &ObjectPropertySheet::ShowList);
    connect(controls.proposeListName, &QPushButton::clicked, this, [this] {
        edit.values.values.name = edit.ProposedListName();
        Changed();
    });
}

void ObjectPropertySheet::ShowProperties() {
    bool canChange = !edit.IsReadOnly();
    Qualification qualification = edit.values.qualification;
    controls.dimension->setChecked(qualification == Qualification::dimension);
    controls.detail->setChecked(qualification == Qualification::detail);
    controls.measure->setChecked(qualification == Qualification::measure);
    for (QRadioButton* button : {controls.dimension, controls.measure}) button->setEnabled(canChange);
    // An object that can't be a detail keeps this button disabled even if the other two can be
    // used.
    controls.detail->setEnabled(canChange && edit.CanBeDetail());

    // A detail shows the owner row and a measure the aggregate row; a dimension shows neither.
    controls.qualificationForm->setRowVisible(controls.owner, qualification == Qualification::detail);
    controls.qualificationForm->setRowVisible(controls.aggregate, qualification == Qualification::measure);
    controls.qualificationForm->setRowVisible(controls.lacksTotal, edit.LacksTotal());
    controls.owner->setEnabled(canChange);
    controls.aggregate->setEnabled(canChange);
    controls.aggregate->setCurrentIndex(int(edit.values.aggregate));
    controls.periods->setEnabled(canChange && edit.CanHavePeriods());
    if (qualification == Qualification::detail) ShowOwners();
    ShowListOfValues();
}

// Any question to the database also reads its capabilities.
void ObjectPropertySheet::NamePeriods() {
    // The question itself is empty, but it must come before the dialog, which reads the
    // capabilities from the document. If it fails, the periods stay as they were.
    if (!tryToAskDatabase(universe, "Asking the database for its functions...", [](auto&, auto&) {})) return;
    ObjectNamesDialog dialog(this, universe.Document().databaseCan.knowsPeriods, edit.periods, Subject());
    if (!dialog.exec()) return;
    edit.periods = dialog.Names();
    Changed();
}

bool ObjectPropertySheet::ConfirmDeletions() {
    return universe.Frame().Ask().ConfirmDeletion(universe.Document().Universe(), edit.PeriodsToDelete());
}

void ObjectPropertySheet::ShowOwners() {
    std::vector<ElementId> possible = edit.PossibleOwners();
    // The box is filled again only if the ids differ. `owners` and the rows change together, since
    // the handler of the box uses the row as an index.
    if (possible != owners) {
        owners = std::move(possible);
        const Universe& model = universe.Document().Universe();
        QStringList names;
        for (ElementId id : owners) {
            const ObjectValues& object = **model.Objects().Find(id);
            names << QString("%1 (%2)").arg(
                QString::fromStdString(object.name),
                QString::fromStdString((*model.Classes().Find(object.classId))->name));
        }
        controls.owner->clear();
        controls.owner->addItems(names);
    }
    // An owner that is no longer possible, or none, leaves the box without a choice.
    auto chosen = std::ranges::find(owners, edit.values.detailOf);
    controls.owner->setCurrentIndex(chosen == owners.end() ? -1 : int(chosen - owners.begin()));
}

// The item's state comes first and the user's rights after it, because mayUse can only take away.
void ObjectPropertySheet::ShowListOfValues() {
    bool canChange = !edit.IsReadOnly();
    bool hasList = edit.values.values.exists;
    controls.hasList->setChecked(hasList);
    controls.hasList->setEnabled(canChange);
    for (QWidget* control : std::initializer_list<QWidget*>{
             controls.listName, controls.proposeListName, controls.listOption0, controls.listOption1,
             controls.listOption2, controls.editList, controls.showList})
        control->setEnabled(canChange && hasList);
    // These two are disabled but not passed to mayUse, so they stay visible even if the right is
    // hidden.
    if (!mayUse(rightToEditLists, {controls.proposeListName, controls.editList})) {
        controls.hasList->setEnabled(false);
        controls.listName->setEnabled(false);
    }
    mayUse(rightToExportLists, {controls.listOption2});
    mayUse(rightToSeeValues(), {controls.showList});
}

// A list of values uses the SQL of its object until it has its own.
void ObjectPropertySheet::EditList() {
    std::string& own = edit.values.values.sql;
    SqlEditor editor(this, universe.Document().Universe(), Item(), own.empty() ? edit.values.select : own,
                     "List of Values of " + Subject(),
                     [this](const std::string& typed) { CheckSql(edit.ListCheck(typed)); });
    if (!editor.exec()) return;
    // Text equal to the SELECT is stored as empty, so the list follows later changes of the
    // object. With the SELECT "a.x", OK on "a.x" stores nothing, while "a.y" becomes the list's
    // own SQL.
    own = editor.Text() == edit.values.select ? "" : editor.Text();
    Changed();
}

void ObjectPropertySheet::ShowList() {
    DatabaseValues values;
    // The question gets its own copies of the id, the object's edited values and the limit, so the
    // list reflects changes that aren't applied yet. Only the result is written through a
    // reference.
    auto read = [&values, id = Item().id, object = edit.values,
                 most = universe.Frame().Settings().tableValuesCount](const auto& copy, auto& connection) {
        values = readListOfValues(copy, connection, id, object, most);
    };
    if (tryToAskDatabase(universe, "Reading the values of " + Subject() + "...", read))
        ListOfValuesDialog(this, std::move(values), Subject()).exec();
}

// ---- Advanced

void ObjectPropertySheet::BindAdvanced() {
    connect(controls.securityLevel, &QComboBox::activated, this, [this](int index) {
        // The row number is the stored level, and ShowValues uses the level as the row.
        edit.values.securityLevel = std::uint8_t(index);
        Changed();
    });
    BindBox(*controls.use0, edit.values.uses[0]);
    BindBox(*controls.use1, edit.values.uses[1]);
    BindBox(*controls.use2, edit.values.uses[2]);
    Bind(*controls.databaseFormat, edit.values.databaseFormat, 255);
}

void ObjectPropertySheet::ShowValues() {
    // The boxes come first: they include the three list options, which ShowProperties then
    // disables again if there is no list or the user lacks the right.
    for (auto [box, value] : boxes) {
        box->setChecked(*value);
        box->setEnabled(!edit.IsReadOnly());
    }
    ShowDefinition();
    ShowProperties();
    controls.securityLevel->setCurrentIndex(edit.values.securityLevel);
    controls.securityLevel->setEnabled(!edit.IsReadOnly());
    // Only a date has a database format, so this follows the type that is chosen at the moment.
    controls.databaseFormat->setEnabled(edit.values.type == ColumnType::date);
}
