/*
 * Common behaviour of the sheets for classes, objects and conditions: their fields are bound to an
 * ItemEdit, which holds the values until Apply. A typed text or a choice goes through Typed, which
 * lets the derived sheet adapt dependent values and then calls Load to show everything again. A
 * change of the universe also leads to Load, or closes the sheet if the item can't be refreshed.
 * Derived sheets must call BindNamePage before ShowItem, which uses the name field.
 */
#include "designeragent/windows/items/item_property_sheet.h"

#include <QBoxLayout>
#include <QTabWidget>
#include <algorithm>
#include <utility>

#include "designeragent/classes/tree_items.h"
#include "designeragent/settings/designer_settings.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/items/item_tables_dialog.h"
#include "designeragent/windows/sql/sql_editor.h"
#include "reporting/universe/names.h"

// `itemEdit` is a member of the derived class and not constructed yet, so only a reference to it
// is kept here.
ItemPropertySheet::ItemPropertySheet(EditedUniverse& ofUniverse, const QString& placeName, ItemEdit& itemEdit)
    : PropertySheet(ofUniverse, placeName),
      edit(itemEdit),
      subscription(ofUniverse.Document().Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) UniverseChanged();
      })) {}

// ---- What it shows

void ItemPropertySheet::ShowItem(reporting::ElementReference item, bool isNew) {
    edit.Open(item, isNew);
    for (TextBinding& text : texts) text.Open();
    Load();
    // A sheet that is already visible keeps its focus, unless the item is new and its name is to
    // be typed over.
    if (isNew || !isVisible()) nameField->setFocus();
    if (isNew) nameField->selectAll();
}

// The offset in a QString, where characters beyond U+FFFF count twice.
static int placeIn(const QString& text, std::size_t characters) {
    // Converts the leading characters back and measures them: if a text starts with a character
    // beyond U+FFFF, 2 characters give the offset 3. A count past the end is cut to the length of
    // the text.
    QList<uint> all = text.toUcs4();
    return int(QString::fromUcs4(reinterpret_cast<const char32_t*>(all.constData()),
                                 std::min(qsizetype(characters), all.size()))
                   .size());
}

void ItemPropertySheet::Mark(const TreeMatch& found) {
    static constexpr const char* fields[] = {"name", "description", "select", "where"};  // by SearchedText
    // Found by object name, so the forms must use these names for their fields.
    auto* field = findChild<QWidget*>(fields[int(found.text)]);
    auto* pages = findChild<QTabWidget*>();
    for (int page = 0; pages && page < pages->count(); page++) {
        if (pages->widget(page)->isAncestorOf(field)) pages->setCurrentIndex(page);
    }
    if (auto* line = qobject_cast<QLineEdit*>(field)) {
        int start = placeIn(line->text(), found.start);
        line->setSelection(start, placeIn(line->text(), found.end) - start);
    } else if (auto* lines = qobject_cast<QPlainTextEdit*>(field)) {
        QTextCursor cursor = lines->textCursor();
        cursor.setPosition(placeIn(lines->toPlainText(), found.start));
        cursor.setPosition(placeIn(lines->toPlainText(), found.end), QTextCursor::KeepAnchor);
        lines->setTextCursor(cursor);
    }
    field->setFocus();
}

void ItemPropertySheet::Load() {
    // Filling the fields may report changes, which Typed ignores while this is set, as it would
    // call Load again.
    isLoading = true;
    setWindowTitle(Subject() + " - Properties");
    for (TextBinding& text : texts) text.Load();
    // Set by name, since QLineEdit and QPlainTextEdit share no base class with setReadOnly.
    for (QWidget* field : textFields) field->setProperty("readOnly", edit.IsReadOnly());
    ShowWhyReadOnly();
    ShowValues();
    isLoading = false;
    ShowButtons();
}

void ItemPropertySheet::ShowWhyReadOnly() {
    // Made at the first load, because the derived class sets up its layout after this base is
    // constructed. It must be a box layout, as the cast assumes.
    if (!whyReadOnly) {
        whyReadOnly = new QLabel;
        whyReadOnly->setWordWrap(true);
        static_cast<QBoxLayout*>(layout())->insertWidget(0, whyReadOnly);
    }
    whyReadOnly->setText(QString::fromStdString(edit.WhyReadOnly()));
    whyReadOnly->setVisible(edit.IsReadOnly());
}

void ItemPropertySheet::UniverseChanged() {
    if (edit.Item().id == 0) return;
    if (edit.Refresh()) {
        Load();
    } else {
        done(Rejected);
    }
}

QString ItemPropertySheet::Subject() {
    const reporting::Universe& model = universe.Document().Universe();
    return model.Exists(edit.Item()) ? QString::fromStdString(nameOf(model, edit.Item())) : "";
}

// ---- What the user changes

void ItemPropertySheet::Bind(QLineEdit& field, std::string& text, int longest) {
    texts.emplace_back(
        field, text, [this] { Typed(); }, longest);
    textFields << &field;
}

void ItemPropertySheet::Bind(QPlainTextEdit& field, std::string& text) {
    texts.emplace_back(field, text, [this] { Typed(); });
    textFields << &field;
}

void ItemPropertySheet::BindNamePage(QLineEdit& name, QPlainTextEdit& description) {
    nameField = &name;
    Bind(name, edit.Name(), int(reporting::longestName));
    Bind(description, edit.Description());
}

void ItemPropertySheet::Changed() {
    Typed();
}

void ItemPropertySheet::Typed() {
    if (isLoading) return;
    TextChanged();
    Load();
}

void ItemPropertySheet::EditSql(std::string& text, const QString& title) {
    auto check = [&](const std::string& typed) {
        // The check reads the SQL from `edit`, so the typed text takes the place of the present
        // one just for the check. It is kept only when the editor is accepted.
        const std::string present = std::exchange(text, typed);
        CheckSql();
        text = present;
    };
    SqlEditor editor(this, universe.Document().Universe(), edit.Item(), text, title, check);
    if (!editor.exec()) return;
    text = editor.Text();
    Changed();
}

void ItemPropertySheet::ChooseTables(const std::string& texts, std::vector<reporting::ElementId>& tables) {
    const reporting::Universe& model = universe.Document().Universe();
    ItemTablesDialog dialog(this, model, ItemTables(model, texts, tables), Subject());
    if (!dialog.exec()) return;
    tables = dialog.Chosen();
    Changed();
}

// ---- Checks by the database

// The name in the sheet, whether it is applied or not.
static std::string typedName(ItemEdit& edit, const QString& stored) {
    return edit.HasName() ? edit.Name() : stored.toStdString();
}

void ItemPropertySheet::CheckSql(const ItemEdit::Check& check) {
    showCheck(universe, typedName(edit, Subject()), check);
}

void ItemPropertySheet::Apply() {
    // Comes before edit.Apply, while the typed values are not yet in the universe.
    checkWhereWanted(universe, typedName(edit, Subject()), edit.SqlCheck());
    edit.Apply();
    Load();  // the name is trimmed now
}

void ItemPropertySheet::Discard() {
    edit.Discard();
    // A discarded new item may no longer exist, and then there is nothing to show.
    if (universe.Document().Universe().Exists(edit.Item())) Load();
}
