#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "reporting/universe/element_id.h"

// What the structure of a universe consists of: tables, joins, contexts and notes.
namespace reporting {

// In whole units of the drawing's grid.
struct GridPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;

    bool operator==(const GridPoint&) const = default;
};

enum class ColumnType : std::uint8_t { other = 0, number = 1, text = 2, date = 3, longText = 4, time = 5 };
enum class ColumnKey : std::uint8_t { notRead = 1, none = 2, primary = 3, foreign = 5 };

struct TableColumn {
    std::string name{};
    ColumnType type = ColumnType::text;
    ColumnKey key = ColumnKey::notRead;
    std::optional<bool> isPrimaryToo{};  // a foreign one; nothing: its file doesn't tell. See primary_keys.h

    bool operator==(const TableColumn&) const = default;
};

enum class TableRows : std::uint8_t { none = 0, joinedColumns = 1, allColumns = 2 };

struct TableValues {
    std::string name{};     // as SQL calls it, with its owner where that is needed; an alias: its own name
    ElementId aliasOf = 0;  // the table that an alias stands for; it has no columns of its own
    std::vector<TableColumn> columns{};
    std::int32_t rowCount = 0;  // n + 1 or the complement of n; 0: not counted
    std::vector<ElementId> incompatibleObjects{};
    std::vector<ElementId> incompatibleConditions{};

    std::optional<GridPoint> place{};  // in the drawing; nothing: not arranged yet
    TableRows rows = TableRows::allColumns;
    std::int32_t shownRows = 0;  // 0: as many as the settings say
    std::int32_t firstRow = 0;

    bool IsAlias() const { return aliasOf != 0; }
    void TakeDrawing(const TableValues& other) {
        place = other.place;
        rows = other.rows;
        shownRows = other.shownRows;
        firstRow = other.firstRow;
    }
    bool operator==(const TableValues&) const = default;
};

// How many rows of the left end and of the right one belong together.
enum class Cardinality : std::uint8_t {
    unknown = 0,
    oneToOne = 1,
    oneToMany = 2,
    manyToOne = 3,
    manyToMany = 4
};

struct JoinEnd {
    ElementId table = 0;               // 0: the join has no second table
    std::vector<std::string> columns;  // that the text compares

    bool operator==(const JoinEnd&) const = default;
};

struct JoinValues {
    std::string text{};  // as typed: customer.country_code=country.country_code
    std::array<JoinEnd, 2> ends{};
    Cardinality cardinality = Cardinality::unknown;
    std::uint8_t optionalEnd = 0;  // 1 or 2: rows stay although that end has none to match
    bool isDotted = false;         // a user's mark, which only the drawing shows

    // How the user has routed the line. Nothing: it is routed automatically.
    std::optional<GridPoint> handle{};
    std::array<std::int32_t, 2> elbows{};
    std::array<bool, 2> leavesLeft{};

    void TakeDrawing(const JoinValues& other) {
        handle = other.handle;
        elbows = other.elbows;
        leavesLeft = other.leavesLeft;
    }
    bool operator==(const JoinValues&) const = default;
};

struct ContextValues {
    std::string name{};
    std::string description{};
    std::vector<ElementId> joins{};

    bool operator==(const ContextValues&) const = default;
};

struct NoteValues {
    std::string text{};
    GridPoint place{};

    bool operator==(const NoteValues&) const = default;
};

// Moves an element in the drawing. Elements without a place there stay as they are.
inline void moveInDrawing(GridPoint& place, GridPoint distance) {
    place.x += distance.x;
    place.y += distance.y;
}

inline void moveInDrawing(TableValues& table, GridPoint distance) {
    if (table.place) moveInDrawing(*table.place, distance);
}

inline void moveInDrawing(JoinValues& join, GridPoint distance) {
    if (!join.handle) return;
    moveInDrawing(*join.handle, distance);
    for (std::int32_t& elbow : join.elbows) elbow += distance.x;
}

}  // namespace reporting
