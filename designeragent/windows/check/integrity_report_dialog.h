#pragma once

#include <memory>

#include "designeragent/windows/check/integrity_results_model.h"
#include "designeragent/windows/check/integrity_run.h"
#include "designeragent/windows/designer_dialog.h"

class UniverseWindows;
namespace Ui {
class IntegrityReportDialog;
}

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
    void ShowElement(const QModelIndex& index, bool opensIt);
    void ShowInStructure(reporting::Selection elements);
    void ShowInClasses(reporting::ElementReference element);
    void Print();

    UniverseWindows& universe;
    std::unique_ptr<Ui::IntegrityReportDialog> controls;
    IntegrityResultsModel model;
    std::unique_ptr<IntegrityRun> run;
    CheckOptions options;  // of the last run
    QString summary;       // of its findings
};
