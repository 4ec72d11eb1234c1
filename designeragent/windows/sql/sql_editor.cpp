#include "designeragent/windows/sql/sql_editor.h"

#include <QKeyEvent>
#include <QPushButton>
#include <algorithm>
#include <utility>

#include "designeragent/document/typed_work.h"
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
    connect(controls->tables, &QTreeView::activated, this, &SqlEditor::InsertColumn);
    connect(controls->classes, &QTreeView::activated, this, &SqlEditor::InsertObject);
    connect(controls->text, &QPlainTextEdit::textChanged, this, &SqlEditor::typed);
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

// Enter in a list types what is chosen there, and must not press OK as well.
void SqlEditor::keyPressEvent(QKeyEvent* event) {
    bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter || !qobject_cast<QTreeView*>(focusWidget())) DesignerDialog::keyPressEvent(event);
}

void SqlEditor::Initialise() {
    loaded = LoadText();
    controls->text->setPlainText(QString::fromStdString(loaded));
    shown = controls->text->toPlainText();
    controls->text->setFocus();
    controls->text->moveCursor(QTextCursor::End);
}

std::string SqlEditor::Text() const {
    QString text = controls->expands->isChecked() ? written : controls->text->toPlainText();
    return text == shown ? loaded : text.toStdString();
}

bool SqlEditor::HasWork() const {
    return isWork(countTyped(loaded, Text()));
}

void SqlEditor::accept() {
    StoreText(Text());
    DesignerDialog::accept();
}

// ---- What a text may name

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

// ---- Typing for the user

void SqlEditor::Insert(const QString& text) {
    if (controls->text->isReadOnly()) return;
    controls->text->insertPlainText(text);
    // The list is still busy with the key that chose this.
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

// Only the selection is expanded, or all when nothing is selected.
void SqlEditor::Expand(bool isExpanded) {
    QPlainTextEdit& field = *controls->text;
    if (isExpanded) {
        written = field.toPlainText();
        QTextCursor cursor = field.textCursor();
        if (!cursor.hasSelection()) cursor.select(QTextCursor::Document);
        int start = cursor.selectionStart();
        QString selected = written.mid(start, cursor.selectionEnd() - start);
        cursor.insertText(QString::fromStdString(ExpandText(selected.toStdString())));
        int end = cursor.position();
        cursor.setPosition(start);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        field.setTextCursor(cursor);
    } else {
        field.setPlainText(written);
        field.selectAll();
    }
    field.setReadOnly(isExpanded);
}
