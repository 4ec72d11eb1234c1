#pragma once

#include <memory>
#include <string>
#include <vector>

#include "designeragent/windows/designer_dialog.h"
#include "reporting/universe/universe.h"

class QModelIndex;
class QTreeView;

namespace Ui {
class SqlEditor;
}

// A dialog for one SQL text, with lists of the tables and objects that it can refer to. Derived classes load
// and store the text.
class SqlEditor : public DesignerDialog {
    Q_OBJECT

public:
    SqlEditor(QWidget* parent, const QString& placeName, const reporting::Universe& namedUniverse,
              const QString& title);
    ~SqlEditor() override;

    void accept() override;
    std::string Text() const;  // as it will be stored

protected:
    void showEvent(QShowEvent* event) override;

    virtual void Initialise();  // when the dialog opens
    virtual std::string LoadText() const = 0;
    virtual void StoreText(const std::string& text) = 0;
    virtual void CheckText(const std::string& text) = 0;  // and show the result
    virtual std::string ExpandText(const std::string& text) const { return text; }

    void SelectObject(reporting::ElementId object);
    void HideObjects();  // for texts that can't refer to them

private:
    void ShowTables();
    void ShowClasses();
    void InsertColumn(const QModelIndex& index);
    void InsertObject(const QModelIndex& index);
    void Insert(const QString& text);
    void Expand(bool isExpanded);

    const reporting::Universe& universe;
    std::unique_ptr<Ui::SqlEditor> controls;
    std::vector<reporting::ElementId> classes;  // as they are listed
    bool isInitialised = false;
    std::string loaded;
    QString shown;  // `loaded` as the field returns it: with other line ends and spaces
};
