#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/strategies/candidate_import.h"

enum class Measure { count, sum, smallest, largest };

// A table of the database as its universe calls it.
struct DraftTable {
    std::string name{};
    std::vector<reporting::TableColumn> columns{};
    std::set<std::size_t> chosen{};  // that become objects, by their places; none: all
};

// A universe as the creation wizard makes it. Whatever can't be done throws a UniverseError.
class UniverseDraft {
public:
    UniverseDocument& Document() { return document; }
    const reporting::Universe& Universe() const { return document.Universe(); }

    struct Identity {
        std::string name{}, connectionName{}, connectionText{};
        std::map<std::string, std::string> connectionParameters{};
    };
    bool LosesContentsBy(const Identity& identity) const;  // as another connection has other tables
    void Begin(const Identity& identity);
    void Change(const std::function<void(reporting::Universe&)>& change);
    void Undo();  // one by one, what was done with classes and objects
    void Redo();

    // A class for each table, or what its class lacks. Gives the classes.
    reporting::Selection AddTables(const std::vector<DraftTable>& tables);
    // Gives the names of classes that were left out, as there are such already.
    std::vector<std::string> AddCandidates(const std::vector<ChosenCandidate>& chosen,
                                           const std::vector<TableToInsert>& missingTables,
                                           reporting::ElementId intoClass);
    // 0: nothing was added, as the column can't be measured so or is already. Measures of columns with the
    // same name all get that of their table.
    reporting::ElementId AddMeasure(Measure measure, const DraftTable& table,
                                    const reporting::TableColumn& column);
    reporting::ElementId MeasuresClass() const;  // 0: there was no measure yet

    // The joins of the tables that objects use.
    static std::vector<reporting::JoinValues> FindJoins(const reporting::Universe& universe,
                                                        reporting::Connection& connection);
    // Joins these tables, and leaves out all others.
    void Finish(const std::vector<reporting::JoinValues>& joins);
    void TakeFinishBack();

    std::unique_ptr<UniverseDocument> Result() const;  // without a history

private:
    bool HasOtherDatabase(const Identity& identity) const;
    void Add(const std::function<void(reporting::Universe&)>& change);

    UniverseDocument document;
    reporting::ElementId measuresClass = 0;
};
