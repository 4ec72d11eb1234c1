/*
 * Lets the user edit one SQL text and pick columns and objects for it from two lists. The
 * constructor fills the field and the lists; opening an entry leads to InsertColumn or
 * InsertObject, which turn it into SQL and pass it to Insert. Expand swaps the typed field for a
 * second one that shows what withShownReferences makes of the text, and insertions are ignored
 * while that is on. The caller reads the result with Text().
 */
#include "designeragent/windows/sql/sql_editor.h"

#include "designeragent/items/shown_references.h"
#include "designeragent/windows/item_views.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

SqlEditor::SqlEditor(QWidget* parent, const Universe& ofUniverse, ElementReference element,
                     const std::string& text, const QString& title,
                     const std::function<void(const std::string& text)>& checkText)
    : DesignerDialog(parent, element.kind == ElementKind::join ? "Dsgn Join Sql" : "Dsgn Edit Sql"),
      universe(ofUniverse),
      items(universe),
      classes(items, universe),
      opened(text) {
    controls.setupUi(this);
    setWindowTitle(title);
    controls.text->setTabChangesFocus(true);
    controls.text->setPlainText(QString::fromStdString(text));
    controls.text->moveCursor(QTextCursor::End);
    controls.text->setFocus();
    // Has to follow setPlainText and come before any typing, since Text() compares the field with
    // it to find out whether the text was changed.
    shown = controls.text->toPlainText();
    ListTables();
    controls.classes->setModel(&classes);
    controls.classes->setCurrentIndex(classes.IndexOf(element));
    if (element.kind == ElementKind::join) {  // it can't refer to objects
        controls.classPart->hide();
        controls.expands->hide();
        resize(sizeHint().expandedTo({480, 0}));  // wide enough for long texts
    }
    onItemOpened(*controls.tables, [this] { InsertColumn(controls.tables->currentIndex()); });
    onItemOpened(*controls.classes, [this] { InsertObject(controls.classes->currentIndex()); });
    connect(controls.expands, &QCheckBox::toggled, this, &SqlEditor::Expand);
    // The lambda holds its own copy of the function, as the parameter is a reference that may not
    // outlive the constructor.
    connect(controls.check, &QPushButton::clicked, this, [this, checkText] { checkText(Text()); });
}

// A text opened as "a\r\nb" reads back from the field as "a\nb". Returning `opened` for an
// unchanged field keeps its "\r\n", so that merely opening and confirming doesn't alter the text.
std::string SqlEditor::Text() const {
    const QString text = controls.text->toPlainText();
    return text == shown ? opened : text.toStdString();
}

void SqlEditor::ListTables() {
    QList<QTreeWidgetItem*> tables;
    for (const Table* table : universe.Tables()) {
        tables << new QTreeWidgetItem({QString::fromStdString((*table)->name)});
        for (const TableColumn& column : universe.ColumnsOf(*table))
            new QTreeWidgetItem(tables.back(), {QString::fromStdString(column.name)});
    }
    controls.tables->addTopLevelItems(tables);
}

// ---- Inserting and expanding

void SqlEditor::Insert(const std::string& text) {
    if (controls.expands->isChecked()) return;
    controls.text->insertPlainText(QString::fromStdString(text));
    // The list takes the focus again when it has handled the key or the click.
    QMetaObject::invokeMethod(controls.text, qOverload<>(&QWidget::setFocus), Qt::QueuedConnection);
}

// Top-level rows are tables and insert nothing. The parent's row serves as the index in
// universe.Tables(), so the list must keep the order in which ListTables added the tables.
void SqlEditor::InsertColumn(const QModelIndex& index) {
    if (!index.parent().isValid()) return;
    const Table& table = universe.Tables()[std::size_t(index.parent().row())];
    Insert(nameInSql(universe, *table, index.data().toString().toStdString()));
}

void SqlEditor::InsertObject(const QModelIndex& index) {
    const ElementReference item = classes.ItemAt(index);
    if (item.kind == ElementKind::object) Insert("@Select(" + pathOfItem(universe, item) + ')');
}

// Expands the selection, or all if nothing is selected. The typed text is only hidden, and keeps its undo
// history.
void SqlEditor::Expand(bool isExpanded) {
    QPlainTextEdit &typedText = *controls.text, &behind = *controls.behind;
    if (isExpanded) {
        QTextCursor selected = typedText.textCursor();
        if (!selected.hasSelection()) selected.select(QTextCursor::Document);
        // With the characters from 5 up to 12 selected, start is 5 and length 7. If they expand to
        // 30 characters, the selection in `behind` runs from 5 to 35 and marks what was expanded.
        const int start = selected.selectionStart(), length = selected.selectionEnd() - start;
        QString text = typedText.toPlainText();
        const QString expanded =
            QString::fromStdString(withShownReferences(universe, text.mid(start, length).toStdString()));
        behind.setPlainText(text.replace(start, length, expanded));
        QTextCursor cursor = behind.textCursor();
        cursor.setPosition(start);
        cursor.setPosition(start + int(expanded.size()), QTextCursor::KeepAnchor);
        behind.setTextCursor(cursor);
    }
    typedText.setVisible(!isExpanded);
    behind.setVisible(isExpanded);
}
