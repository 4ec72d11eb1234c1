#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"

enum class Measure { count, sum, smallest, largest };

// A table of the database as its universe calls it.
struct DraftTable {
    std::string name;
    std::vector<mavik::TableColumn> columns;
};

// A universe as the creation wizard makes it. Whatever can't be done throws a UniverseError.
class UniverseDraft {
public:
    UniverseDocument& Document() { return *document; }
    const mavik::Universe& Universe() const { return document->Universe(); }

    struct Identity {
        std::string name{}, connectionName{}, connectionText{};
        std::map<std::string, std::string> connectionParameters{};
    };
    bool LosesContentsBy(const Identity& identity) const;  // as another connection has other tables
    void Begin(const Identity& identity);

    // A class for the table, or what its class lacks.
    void AddTable(const DraftTable& table);
    void AddColumn(const DraftTable& table, const std::string& column);
    // False: nothing was added, as the column can't be measured so or is already.
    bool AddMeasure(Measure measure, const DraftTable& table, const mavik::TableColumn& column);
    void Remove(const mavik::Selection& items);
    mavik::ElementId MeasuresClass();  // which is made when it is missing

    // Joins the tables, and leaves out those that no object uses.
    static std::vector<mavik::JoinValues> FindJoins(const mavik::Universe& universe,
                                                    mavik::Connection& connection);
    void Finish(const std::vector<mavik::JoinValues>& joins);
    void TakeFinishBack();

    std::unique_ptr<UniverseDocument> Result() const;  // without a history

private:
    void Change(const std::function<void(mavik::Universe&)>& change);

    std::unique_ptr<UniverseDocument> document = std::make_unique<UniverseDocument>();
    mavik::ElementId measuresClass = 0;
};
