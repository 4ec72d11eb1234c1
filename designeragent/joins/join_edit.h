#pragma once

#include <array>
#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "reporting/databases/capabilities.h"
#include "reporting/universe/universe.h"

// How many rows of a join's side belong to one row of the other.
enum class JoinRows : std::uint8_t { unknown, one, many };

struct JoinSide {
    reporting::ElementId table = 0;      // 0: none is chosen
    std::vector<std::string> columns{};  // the chosen ones, in the table's order
    JoinRows rows = JoinRows::unknown;
    bool isOptional = false;  // outer join: rows of the other side stay even if this one has none for them
};

// A join that is edited in a dialog. The chosen columns change the text of the join, and the other way round.
// Store writes the join to the universe.
class JoinEdit {
public:
    static constexpr std::size_t left = 0, right = 1;

    // With "isTurned", the second end of the join is on the left.
    JoinEdit(const reporting::Universe& ofUniverse, const reporting::DatabaseCapabilities& databaseCan,
             std::size_t usualComparison, const reporting::Join& join, bool isTurned);
    // A new join of the given tables.
    JoinEdit(const reporting::Universe& ofUniverse, const reporting::DatabaseCapabilities& databaseCan,
             std::size_t usualComparison, reporting::ElementId leftTable = 0,
             reporting::ElementId rightTable = 0);

    bool IsNew() const { return id == 0; }
    reporting::ElementId Id() const { return id; }  // 0: a new one
    bool IsReadOnly() const { return id != 0 && !reporting::isOwnElement(id); }
    const JoinSide& operator[](std::size_t side) const { return sides[side]; }
    const std::string& Text() const { return values.text; }
    std::vector<std::string> ColumnsOf(std::size_t side) const;

    // A choice of tables, columns or a comparison replaces the text.
    void ChooseTable(std::size_t side, reporting::ElementId table);
    void ChooseColumns(std::size_t side, std::vector<std::string> columns);
    void ChooseComparison(std::size_t number);
    void SetOptional(std::size_t side, bool isOptional);  // a text with further conditions stays
    // The longest typed text that a choice has replaced. Empty: none, or the present text contains it.
    std::string ReplacedText() const;

    void SetText(const std::string& text);  // the choices follow it when it is a complete join
    void ReadText();  // updates the choices; throws a UniverseError if the text isn't a join

    // The comparisons to choose from, or one word for another kind of join: "Between", "Complex".
    std::vector<std::string> Comparisons() const;
    std::size_t Comparison() const { return comparison; }
    bool MayBeOptional() const;

    bool hasCardinality = true;  // false: it counts as unknown
    bool isDotted = false;
    void SetRows(std::size_t side, JoinRows rows) { sides[side].rows = rows; }
    void TakeCardinality(reporting::Cardinality detected);  // in the order of the text
    std::string RowsText(std::size_t side) const;           // "0,1", "1,n"; empty: unknown
    std::string Sentence() const;                           // that describes these rows, on two lines

    // The edited join. Throws a UniverseError if its text isn't a join.
    reporting::JoinValues Values() const;
    // The same, but throws as well if the universe has another join that compares the same columns.
    reporting::JoinValues CheckedValues() const;
    // Writes the join to the universe, and selects it if it is new.
    void Store(reporting::Universe& changed) const;

private:
    bool IsReversed(const std::array<reporting::JoinEnd, 2>& ends) const;
    std::string NameOf(std::size_t side) const;
    void ReadComparison(const std::array<reporting::JoinEnd, 2>& ends);
    void Choose(const std::function<void()>& change);
    bool HasChosenText() const;  // whether the text has nothing but the choices
    std::string ChosenText() const;

    const reporting::Universe& universe;
    reporting::DatabaseCapabilities capabilities;
    reporting::ElementId id = 0;  // 0: a new one
    reporting::JoinValues values;
    std::array<JoinSide, 2> sides;
    std::size_t comparison;
    std::string replaced;
};
