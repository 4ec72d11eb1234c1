#pragma once

#include <QTreeWidget>

#include "designeragent/items/hierarchy_edit.h"

// Hierarchies with their objects. A user names hierarchies in their place, and drops items between the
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
    void nameEdited(int hierarchy, const QString& name);  // also when it is as it was
    void itemsDropped(const QObject* source, HierarchyEdit::Item behind);

protected:
    void dropEvent(QDropEvent* event) override;

private:
    QTreeWidgetItem* Find(HierarchyEdit::Item item) const;
};
