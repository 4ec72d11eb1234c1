#pragma once

#include <QPointer>
#include <QString>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "reporting/universe/element_id.h"

class CandidateBrowserDialog;
class JoinBrowserDialog;
class LoopResolutionDialog;
class QDialog;
class TableBrowserDialog;
class UniverseWindows;
class ViewValuesDialog;

// The dialogs for tables, joins and contexts, with the commands that open them.
class StructureDialogs {
public:
    explicit StructureDialogs(UniverseWindows& ofUniverse);
    ~StructureDialogs();
    StructureDialogs(const StructureDialogs&) = delete;
    StructureDialogs& operator=(const StructureDialogs&) = delete;

    void EditJoin(reporting::ElementId id);
    // Opens a window beside the structure, one for each table. Without a column, it shows all columns.
    void ShowValues(reporting::ElementId table, const std::string& column = "");

    void ShowTableBrowser();
    void ShowCandidateBrowser();
    void ShowJoinBrowser();  // for the selected tables, or for all

    bool AreLoopsShown() const;
    void EditContext(reporting::ElementId id);
    void DetectContexts();
    void ExplainMissingProposals() const;
    void ShowLists();  // the drawing itself doesn't show contexts

    // The dialogs, ready to be shown.
    std::unique_ptr<QDialog> JoinDialog(reporting::ElementId id) const;
    std::unique_ptr<QDialog> NewJoinDialog() const;     // between the selected tables when they are two
    std::unique_ptr<QDialog> NewContextDialog() const;  // of the selected joins
    std::unique_ptr<QDialog> RenameDialog() const;      // of the selected tables
    std::unique_ptr<QDialog> CountDialog() const;       // of the selected tables, or of all

private:
    void AddCommands();
    void AddTableCommands();
    std::vector<reporting::ElementId> SelectedTables() const;
    std::vector<reporting::ElementId> SelectedOrAllTables() const;
    bool IsLeftOf(reporting::ElementId table, reporting::ElementId other) const;  // in the drawing
    void AddLoopCommands();
    void DetectLoops();
    void ShowLoops();
    bool ConfirmMissingCardinalities() const;
    void DuplicateTables();
    void CountRows();
    void ShowValuesOfSelected();

    UniverseWindows& universe;
    std::map<reporting::ElementId, QPointer<ViewValuesDialog>> values;
    QPointer<LoopResolutionDialog> loops;
    QPointer<TableBrowserDialog> tableBrowser;
    QPointer<CandidateBrowserDialog> candidateBrowser;
    QPointer<JoinBrowserDialog> joinBrowser;
};
