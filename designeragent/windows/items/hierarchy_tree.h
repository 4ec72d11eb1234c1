#pragma once

#include <QTreeWidget>

#include "designeragent/items/hierarchy_edit.h"

// Hierarchies with their objects. Hierarchies can be renamed in place, and items can be dropped between
// others.
class HierarchyTree : public QTreeWidget {
    Q_OBJECT

public:
    explicit HierarchyTree(QWidget* parent = nullptr);

    void Show(const HierarchyEdit& edit, const reporting::Universe& universe);
    void Select(const HierarchyEdit::Items& items);  // the last one becomes current
    HierarchyEdit::Items Selected() const;
    HierarchyEdit::Item Current() const;
    void EditName(HierarchyEdit::Item hierarchy);

Q_SIGNALS:
    void nameEdited(int hierarchy, const QString& name);  // also if it is unchanged
    void itemsDropped(const QObject* source, HierarchyEdit::Item behind);

protected:
    void dropEvent(QDropEvent* event) override;

private:
    QTreeWidgetItem* Find(HierarchyEdit::Item item) const;
};
