#pragma once

#include <atomic>
#include <memory>
#include <thread>

#include "designeragent/check/integrity_check.h"
#include "designeragent/windows/designer_pane.h"

class QLabel;
class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;

// What the integrity check finds, beside the other windows of the universe. The check runs in a thread of its
// own on a copy of the universe. Choosing a finding selects its element, and Enter or a double-click shows
// it.
class IntegrityPane : public DesignerPane {
    Q_OBJECT

public:
    explicit IntegrityPane(UniverseWindows& ofUniverse);
    ~IntegrityPane() override;

    void SetActive(bool isActive) override;
    void Start();
    QSize sizeHint() const override { return {460, 400}; }

Q_SIGNALS:
    void finished();

private:
    void Stop();
    void Show(const IntegrityReport& report);
    void AddItems(QTreeWidgetItem* parent, const std::vector<Finding>& findings);
    void SelectElementOf(QTreeWidgetItem* item);
    void ShowElementOf(QTreeWidgetItem* item);

    QTreeWidget* results;
    QLabel* state;
    QPushButton* again;
    QPushButton* stop;

    std::thread worker;
    std::atomic<bool> isStopped = false;
    std::unique_ptr<mavik::Connection> connection;  // that the worker uses
};
