/*
 * Shows candidates as a tree of classes and turns the selection back into a list of candidates.
 * Show keeps the candidates and gives each of their items its index in that vector; Choose later
 * walks the tree and looks them up by it. Dragging uses the same list as Chosen().
 */
#include "designeragent/windows/strategies/candidate_tree.h"

#include <map>

#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/strategies/candidate_data.h"

using namespace reporting;

static constexpr int placeRole = Qt::UserRole;  // the index of a candidate; classes have none

CandidateTree::CandidateTree(QWidget* parent) : QTreeWidget(parent) {
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setSelectionMode(ExtendedSelection);
    setExpandsOnDoubleClick(false);  // a double-click inserts
    setDragEnabled(true);
}

void CandidateTree::Show(std::vector<Candidate> shown) {
    // Items refer to this vector by index, so it and the tree have to be replaced together.
    candidates = std::move(shown);
    clear();
    std::map<std::vector<std::string>, QTreeWidgetItem*> classes;  // by their paths
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        QTreeWidgetItem* parent = invisibleRootItem();
        std::vector<std::string> path;
        // Keys are whole paths, so classes of the same name under different parents stay apart.
        // {"Sales", "Customer"} and {"Sales", "Product"} share one "Sales" item with two classes
        // in it.
        for (const std::string& name : candidates[i].classes) {
            path.push_back(name);
            // A reference into the map: a new path starts as null, and the assignment below stores
            // the new item for later candidates.
            QTreeWidgetItem*& known = classes[path];
            if (!known) known = AddClass(parent, name);
            parent = known;
        }
        const ObjectValues& values = candidates[i].values;
        auto* item = new QTreeWidgetItem(parent, {QString::fromStdString(values.name)});
        item->setIcon(0, candidates[i].isCondition ? conditionIcon() : objectIcon(values.qualification));
        item->setToolTip(0, QString::fromStdString(values.description));
        item->setData(0, placeRole, qulonglong(i));
    }
    for (int i = 0; i < topLevelItemCount(); ++i) topLevelItem(i)->setExpanded(true);
}

QTreeWidgetItem* CandidateTree::AddClass(QTreeWidgetItem* parent, const std::string& name) {
    auto* item = new QTreeWidgetItem(parent, {QString::fromStdString(name)});
    item->setIcon(0, classIcon());
    return item;
}

std::vector<ChosenCandidate> CandidateTree::Chosen() const {
    std::vector<ChosenCandidate> chosen;
    Choose(*invisibleRootItem(), 0, chosen);
    return chosen;
}

// `classes` counts the classes around the item that are inserted with it.
void CandidateTree::Choose(const QTreeWidgetItem& item, std::size_t classes,
                           std::vector<ChosenCandidate>& chosen) const {
    // With "Customer" inside "Sales" and an object in "Customer", selecting "Sales" gives the
    // object a count of 2, selecting only "Customer" gives 1, and selecting just the object gives
    // 0. An object selected along with its class is still added once.
    bool isChosen = classes > 0 || item.isSelected();
    QVariant place = item.data(0, placeRole);
    if (place.isValid() && isChosen) chosen.push_back({candidates[place.toULongLong()], classes});
    for (int i = 0; i < item.childCount(); ++i) Choose(*item.child(i), isChosen ? classes + 1 : 0, chosen);
}

// The dragged items are ignored, since they lack the contents of selected classes that aren't
// selected themselves.
QMimeData* CandidateTree::mimeData(const QList<QTreeWidgetItem*>&) const {
    return new CandidateData(Chosen());
}
