#include "designeragent/windows/sql/sql_editor.h"

#include <QPushButton>
#include <algorithm>
#include <utility>

#include "designeragent/windows/item_views.h"
#include "designeragent/windows/sql/parts_model.h"
#include "designeragent/windows/sql/ui_sql_editor.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

SqlEditor::SqlEditor(QWidget* parent, const QString& placeName, const Universe& namedUniverse,
                     const QString& title)
    : DesignerDialog(parent, placeName),
      universe(namedUniverse),
      controls(std::make_unique<Ui::SqlEditor>()) {
    controls->setupUi(this);
    setWindowTitle(title);
    controls->text->setTabChangesFocus(true);
    ShowTables();
    ShowClasses();
    onItemOpened(*controls->tables, [this] { InsertColumn(controls->tables->currentIndex()); });
    onItemOpened(*controls->classes, [this] { InsertObject(controls->classes->currentIndex()); });
    connect(controls->expands, &QCheckBox::toggled, this, &SqlEditor::Expand);
    connect(controls->check, &QPushButton::clicked, this, [this] { CheckText(Text()); });
    connect(controls->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(controls->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

SqlEditor::~SqlEditor() = default;

void SqlEditor::showEvent(QShowEvent* event) {
    if (!std::exchange(isInitialised, true)) Initialise();
    DesignerDialog::showEvent(event);
}

void SqlEditor::Initialise() {
    loaded = LoadText();
    controls->text->setPlainText(QString::fromStdString(loaded));
    shown = controls->text->toPlainText();
    controls->text->setFocus();
    controls->text->moveCursor(QTextCursor::End);
}

std::string SqlEditor::Text() const {
    QString text = controls->text->toPlainText();
    return text == shown ? loaded : text.toStdString();
}

void SqlEditor::accept() {
    StoreText(Text());
    DesignerDialog::accept();
}

// ---- Tables and objects

void SqlEditor::ShowTables() {
    auto table = [this](int row) -> const Table& { return universe.Tables()[std::size_t(row)]; };
    Parts parts;
    parts.groupCount = int(universe.Tables().Count());
    parts.groupName = [table](int row) { return QString::fromStdString(table(row)->name); };
    parts.partCount = [this, table](int row) { return int(universe.ColumnsOf(table(row)).size()); };
    parts.partName = [this, table](int row, int column) {
        return QString::fromStdString(universe.ColumnsOf(table(row))[std::size_t(column)].name);
    };
    controls->tables->setModel(new PartsModel(parts, this));
}

void SqlEditor::ShowClasses() {
    classes = universe.ClassesInOrder();
    auto shownClass = [this](int row) -> const ClassValues& {
        return **universe.Classes().Find(classes[std::size_t(row)]);
    };
    Parts parts;
    parts.groupCount = int(classes.size());
    parts.groupName = [shownClass](int row) { return QString::fromStdString(shownClass(row).name); };
    parts.partCount = [shownClass](int row) { return int(shownClass(row).objects.size()); };
    parts.partName = [this, shownClass](int row, int object) {
        ElementId id = shownClass(row).objects[std::size_t(object)];
        return QString::fromStdString((*universe.Objects().Find(id))->name);
    };
    controls->classes->setModel(new PartsModel(parts, this));
}

void SqlEditor::SelectObject(ElementId id) {
    const Object* object = universe.Objects().Find(id);
    if (!object) return;
    auto row = std::ranges::find(classes, (*object)->classId) - classes.begin();
    const auto& objects = (*universe.Classes().Find((*object)->classId))->objects;
    auto part = std::ranges::find(objects, id) - objects.begin();
    const QAbstractItemModel& model = *controls->classes->model();
    controls->classes->setCurrentIndex(model.index(int(part), 0, model.index(int(row), 0)));
}

void SqlEditor::HideObjects() {
    controls->classPart->hide();
    controls->expands->hide();
}

// ---- Inserting and expanding

void SqlEditor::Insert(const QString& text) {
    if (controls->expands->isChecked()) return;
    controls->text->insertPlainText(text);
    // The list takes the focus again when it has handled the key or the click.
    QMetaObject::invokeMethod(controls->text, qOverload<>(&QWidget::setFocus), Qt::QueuedConnection);
}

void SqlEditor::InsertColumn(const QModelIndex& index) {
    if (!index.parent().isValid()) return;
    std::string table = index.parent().data().toString().toStdString();
    std::string column = index.data().toString().toStdString();
    Insert(QString::fromStdString(nameInSql(universe, **universe.FindTable(table), column)));
}

void SqlEditor::InsertObject(const QModelIndex& index) {
    if (!index.parent().isValid()) return;
    const ClassValues& owner = **universe.Classes().Find(classes[std::size_t(index.parent().row())]);
    ElementId object = owner.objects[std::size_t(index.row())];
    Insert(QString::fromStdString("@Select(" + pathOfItem(universe, {ElementKind::object, object}) + ')'));
}

// Expands the selection, or all if nothing is selected. The typed text is only hidden, and keeps its undo
// history.
void SqlEditor::Expand(bool isExpanded) {
    QPlainTextEdit &typedText = *controls->text, &behind = *controls->behind;
    if (isExpanded) {
        QTextCursor selected = typedText.textCursor();
        if (!selected.hasSelection()) selected.select(QTextCursor::Document);
        const int start = selected.selectionStart(), length = selected.selectionEnd() - start;
        QString text = typedText.toPlainText();
        const QString expanded = QString::fromStdString(ExpandText(text.mid(start, length).toStdString()));
        behind.setPlainText(text.replace(start, length, expanded));
        QTextCursor cursor = behind.textCursor();
        cursor.setPosition(start);
        cursor.setPosition(start + int(expanded.size()), QTextCursor::KeepAnchor);
        behind.setTextCursor(cursor);
    }
    typedText.setVisible(!isExpanded);
    behind.setVisible(isExpanded);
}
