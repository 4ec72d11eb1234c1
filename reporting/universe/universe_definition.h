#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "reporting/universe/element_id.h"
#include "reporting/universe/sql_text.h"

namespace reporting {

// A limit of queries: rows, characters of a text, or seconds.
struct QueryControl {
    bool isOn = false;
    std::int32_t value = 0;

    bool operator==(const QueryControl&) const = default;
};

enum class Control : std::uint8_t { rows, textLength, answerTime, fetchTime };

struct LinkedUniverse {
    std::uint32_t number = 0;  // the upper half of its elements' ids
    std::string name{}, description{};
    std::string file{};
    std::string origin{};                     // originOf the universe when it was last read
    std::vector<std::uint32_t> broughtBy{0};  // the links that bring it along; 0: the user linked it

    bool operator==(const LinkedUniverse&) const = default;
};

// The properties of a universe that undo can restore.
struct UniverseDefinition {
    std::string name{};
    std::string description{};
    std::string comments{};

    std::string connectionName{};
    std::string connectionText{};                               // for ODBC, never with a password
    std::map<std::string, std::string> connectionParameters{};  // such as NO_DISTINCT

    std::array<QueryControl, 4> controls{};
    std::array<bool, 7> sqlOptions{true};  // the first removes repeated rows
    std::string tableStrategy{}, joinStrategy{}, objectStrategy{};
    bool hasCaseSensitiveNames = false;  // of tables and columns
    SqlNames sqlNames{};                 // of the database that the names come from

    std::string readPassword{}, writePassword{};  // salted hashes
    std::vector<LinkedUniverse> links{};
    std::string pageSetup{};           // the paper that it is printed on
    bool usesHierarchies = false;      // false: reports drill down by the order of the classes
    std::vector<ElementId> classes{};  // the uppermost ones, in order

    const QueryControl& operator[](Control control) const { return controls[std::size_t(control)]; }
    bool operator==(const UniverseDefinition&) const = default;
};

// Written when the universe is saved. It is no part of undo, and doesn't count as a change.
struct UniverseRevision {
    std::string created{}, createdBy{};
    std::string modified{}, modifiedBy{};
    std::int32_t number = 0;
};

}  // namespace reporting
