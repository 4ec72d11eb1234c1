#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "designeragent/joins/join_detection.h"
#include "designeragent/strategies/candidate_import.h"

enum class Measure { count, sum, smallest, largest };

// A table of the database, under its name in the universe.
struct DraftTable {
    std::string name{};
    std::vector<reporting::TableColumn> columns{};
    std::set<std::size_t> chosen{};  // indexes of the columns that become objects; none: all
};

// The universe that the creation wizard makes. Throws a UniverseError if something can't be done.
class UniverseDraft {
public:
    UniverseDocument& Document() { return document; }
    const reporting::Universe& Universe() const { return document.Universe(); }

    struct Identity {
        std::string name{}, connectionName{}, connectionText{};
        std::map<std::string, std::string> connectionParameters{};
    };
    bool LosesContentsBy(const Identity& identity) const;  // since another database has other tables
    void Begin(const Identity& identity);
    void Change(const std::function<void(reporting::Universe&)>& change);
    void Undo();  // the last change of classes and objects
    void Redo();

    // Adds a class for each table, or the missing objects to the class that it has. Returns the classes.
    reporting::Selection AddTables(const std::vector<DraftTable>& tables);
    // Returns the names of classes that were left out, since the universe has them already.
    std::vector<std::string> AddCandidates(const std::vector<ChosenCandidate>& chosen,
                                           const std::vector<TableToInsert>& missingTables,
                                           reporting::ElementId intoClass);
    // Returns 0 if the column can't have this measure, or has it already. Where the name is taken, that of
    // the table stands behind it.
    reporting::ElementId AddMeasure(Measure measure, const DraftTable& table,
                                    const reporting::TableColumn& column);
    reporting::ElementId MeasuresClass() const;  // 0: there was no measure yet

    // The joins between the tables that objects use.
    static std::vector<reporting::JoinValues> FindJoins(const reporting::Universe& universe,
                                                        reporting::Connection& connection);
    // Adds the joins, and removes all tables that no object uses.
    void Finish(const std::vector<reporting::JoinValues>& joins);
    void TakeFinishBack();

    std::unique_ptr<UniverseDocument> Result() const;  // without a history

private:
    bool HasOtherDatabase(const Identity& identity) const;
    void Add(const std::function<void(reporting::Universe&)>& change);

    UniverseDocument document;
    reporting::ElementId measuresClass = 0;
};
