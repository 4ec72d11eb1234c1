#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <list>

#include "designeragent/classes/tree_search.h"
#include "designeragent/items/item_edit.h"
#include "designeragent/windows/items/text_binding.h"
#include "designeragent/windows/property_sheet.h"

// The property sheet of a class, an object or a condition. It shows the item that is selected in the class
// tree, and closes when its item is deleted.
class ItemPropertySheet : public PropertySheet {
    Q_OBJECT

public:
    reporting::ElementReference Item() const { return edit.Item(); }
    void ShowItem(reporting::ElementReference item, bool isNew = false);
    void Mark(const TreeMatch& found);
    bool HasChanges() override { return edit.IsChanged(); }

protected:
    ItemPropertySheet(EditedUniverse& ofUniverse, const QString& placeName, ItemEdit& itemEdit);

    void Bind(QLineEdit& field, std::string& text, int longest);
    void Bind(QPlainTextEdit& field, std::string& text);
    void BindNamePage(QLineEdit& name, QPlainTextEdit& description);

    virtual void ShowValues() {}                    // in all controls but text fields
    virtual void TextChanged() {}                   // updates values that depend on a text
    void Changed();                                 // to be called after a choice of the user
    void CheckSql() { CheckSql(edit.SqlCheck()); }  // and show the result
    void CheckSql(const ItemEdit::Check& check);
    void EditSql(std::string& text, const QString& title);
    void ChooseTables(const std::string& texts, std::vector<reporting::ElementId>& tables);

    bool CanBeApplied() override { return edit.HasName(); }
    void Apply() override;
    void Discard() override;
    QString Subject() override;

private:
    void Typed();
    void Load();
    void ShowWhyReadOnly();
    void UniverseChanged();

    ItemEdit& edit;
    QLineEdit* nameField = nullptr;
    QLabel* whyReadOnly = nullptr;
    std::list<TextBinding> texts;
    QList<QWidget*> textFields;
    bool isLoading = false;
    Subscription subscription;
};
