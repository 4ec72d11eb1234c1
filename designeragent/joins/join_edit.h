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
    bool isOptional = false;  // rows of the other side stay when this one has none for them
};

// A join while a user changes it: what its dialog shows, and what a change does to the rest. The universe is
// only read; it takes over the values when the dialog ends.
class JoinEdit {
public:
    static constexpr std::size_t left = 0, right = 1;

    // The join's second end is shown on the left when it stands there in the drawing.
    JoinEdit(const reporting::Universe& ofUniverse, const reporting::DatabaseCapabilities& databaseCan,
             std::size_t usualComparison, const reporting::Join& join, bool isTurned);
    // A new join, of the tables that are given.
    JoinEdit(const reporting::Universe& ofUniverse, const reporting::DatabaseCapabilities& databaseCan,
             std::size_t usualComparison, reporting::ElementId leftTable = 0,
             reporting::ElementId rightTable = 0);

    bool IsNew() const { return id == 0; }
    reporting::ElementId Id() const { return id; }  // 0: a new one
    bool IsReadOnly() const { return id != 0 && !reporting::isOwnElement(id); }
    const JoinSide& operator[](std::size_t side) const { return sides[side]; }
    const std::string& Text() const { return values.text; }
    std::vector<std::string> ColumnsOf(std::size_t side) const;

    // What follows from the choices of columns replaces the text.
    void ChooseTable(std::size_t side, reporting::ElementId table);
    void ChooseColumns(std::size_t side, std::vector<std::string> columns);
    void ChooseComparison(std::size_t number);
    void SetOptional(std::size_t side, bool isOptional);  // a text that says more stays
    // What was written there and said more, the longest of several. Empty: nothing, or it is there again.
    std::string ReplacedText() const;

    void SetText(const std::string& text);  // the choices follow it as soon as it is a whole join
    void ReadText();                        // the same; a UniverseError tells why it is none

    // "=" and so on, or the only word for what the text does: "Between", "Complex".
    std::vector<std::string> Comparisons() const;
    std::size_t Comparison() const { return comparison; }
    bool MayBeOptional() const;

    bool hasCardinality = true;  // else it counts as unknown
    bool isDotted = false;
    void SetRows(std::size_t side, JoinRows rows) { sides[side].rows = rows; }
    void TakeCardinality(reporting::Cardinality detected);  // in the order of the text
    std::string RowsText(std::size_t side) const;           // "0,1", "1,n"; empty: unknown
    std::string Sentence() const;                           // that explains them, on two lines

    // The join as it stands in the dialog. A UniverseError tells what is wrong with its text.
    reporting::JoinValues Values() const;
    // The same, refused too when another join means the same.
    reporting::JoinValues CheckedValues() const;
    // Writes it and selects a new one.
    void Store(reporting::Universe& changed) const;

private:
    bool IsReversed(const std::array<reporting::JoinEnd, 2>& ends) const;
    std::string NameOf(std::size_t side) const;
    void FollowComparison(const std::array<reporting::JoinEnd, 2>& ends);
    void Choose(const std::function<void()>& change);
    bool SaysWhatIsChosen() const;  // the text, and nothing else
    std::string ChosenText() const;

    const reporting::Universe& universe;
    reporting::DatabaseCapabilities capabilities;
    reporting::ElementId id = 0;  // 0: a new one
    reporting::JoinValues values;
    std::array<JoinSide, 2> sides;
    std::size_t comparison;
    std::string replaced;
};
