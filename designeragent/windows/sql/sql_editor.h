#pragma once

#include <functional>
#include <string>

#include "designeragent/windows/classes/item_tree_model.h"
#include "designeragent/windows/designer_dialog.h"
#include "designeragent/windows/sql/ui_sql_editor.h"

// A dialog for the SQL text of an object, a condition or a join, with lists of the tables and objects that it
// can refer to.
class SqlEditor : public DesignerDialog {
    Q_OBJECT

public:
    // `checkText` lets the database check the typed text, and shows the result.
    SqlEditor(QWidget* parent, const reporting::Universe& ofUniverse, reporting::ElementReference element,
              const std::string& text, const QString& title,
              const std::function<void(const std::string& text)>& checkText);

    std::string Text() const;

private:
    void ListTables();
    void InsertColumn(const QModelIndex& index);
    void InsertObject(const QModelIndex& index);
    void Insert(const std::string& text);
    void Expand(bool isExpanded);

    const reporting::Universe& universe;
    TreeItems items;
    ItemTreeModel classes;
    const std::string opened;
    QString shown;  // `opened` as the field returns it: with other line ends and spaces
    Ui::SqlEditor controls;
};
