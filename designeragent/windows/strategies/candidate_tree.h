#pragma once

#include <QTreeWidget>
#include <vector>

#include "designeragent/strategies/candidate_import.h"

// The objects and conditions that a strategy proposes, in their classes.
class CandidateTree : public QTreeWidget {
    Q_OBJECT

public:
    explicit CandidateTree(QWidget* parent = nullptr);

    void Show(std::vector<reporting::Candidate> shown);
    std::vector<ChosenCandidate> Chosen() const;  // a selected class stands for all that it contains

protected:
    Qt::DropActions supportedDropActions() const override { return Qt::CopyAction; }
    QMimeData* mimeData(const QList<QTreeWidgetItem*>& dragged) const override;

private:
    QTreeWidgetItem* AddClass(QTreeWidgetItem* parent, const std::string& name);
    void Choose(const QTreeWidgetItem& item, std::size_t classes, std::vector<ChosenCandidate>& chosen) const;

    std::vector<reporting::Candidate> candidates;
};
