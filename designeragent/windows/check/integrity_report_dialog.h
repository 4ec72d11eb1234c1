#pragma once

#include <memory>

#include "designeragent/windows/check/integrity_run.h"
#include "designeragent/windows/check/ui_integrity_report_dialog.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;

// The findings of an integrity check, open beside the structure. Selecting a finding shows its element, Enter
// or a double-click opens it.
class IntegrityReportDialog : public DesignerDialog {
    Q_OBJECT

public:
    explicit IntegrityReportDialog(UniverseWindows& ofUniverse);
    ~IntegrityReportDialog() override;

    void RunIntegrityCheck(const CheckOptions& wanted);

Q_SIGNALS:
    void finished();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool IsRunning() const { return run && !run->IsOver(); }
    void Stop();
    void AddFindings(const IntegrityReport& untilNow);
    void Finish();
    void ShowButtons();
    QTreeWidgetItem* LineOf(const IntegrityResultItem& finding) const;
    void ShowTask(const QString& task);
    void ShowElements(const QTreeWidgetItem* line, bool opensThem);
    void ShowInStructure(reporting::Selection elements);
    void ShowInClasses(reporting::ElementReference element);
    void Print();

    UniverseWindows& universe;
    Ui::IntegrityReportDialog controls;
    QTreeWidgetItem* taskLine = nullptr;  // the last one, while the check runs
    std::unique_ptr<IntegrityRun> run;
    CheckOptions options;  // of the last run
    QString summary;       // of its findings
};
