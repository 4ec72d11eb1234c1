#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/databases/query/queried_object.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Totals that are computed from the same rows.
struct MeasureGroup {
    std::vector<ElementId> counted{};  // the tables whose rows they add up
    std::string where{};               // that their objects have
    std::vector<ElementId> named{};    // by the totals themselves
    std::vector<ElementId> tables{};   // and by what restricts them
    std::vector<ElementId> objects{};  // whose totals they are
    bool ignoresRepeated = true;       // so do all of them
};

struct MeasureTotal {
    std::string text;
    std::size_t group;
    ColumnType type;
    bool isCount;
    bool countsRows;  // of whatever is joined, as count(*) does
};

// An expression in which totals stand: sum(a.x)/sum(b.y) has two of different tables.
struct TotalsFormula {
    std::vector<std::string> texts{};   // around the totals
    std::vector<std::size_t> totals{};  // by their places

    // A total that something is divided by has another text.
    std::string With(const std::vector<std::string>& totalTexts,
                     const std::vector<std::string>& divisorTexts) const;
};

// The totals of a query, each once.
class Measures {
public:
    explicit Measures(const Universe& usedUniverse) : universe(usedUniverse) {}

    TotalsFormula Add(ElementId object, const QueriedObject& measure);
    TotalsFormula AddCondition(const std::string& name,
                               const ItemSql& condition);  // one that compares totals
    // For queries without totals: a measure that has a value in each row. All such are taken from the same
    // rows.
    TotalsFormula AddEachRow(const QueriedObject& measure);

    const std::vector<MeasureTotal>& Totals() const { return totals; }
    const std::vector<MeasureGroup>& Groups() const { return groups; }

private:
    struct Source {
        std::string name;
        std::vector<ElementId> tables;
        ElementId object;
        std::string where{};
        std::vector<ElementId> chosen{};  // whose rows count(*) counts
    };

    TotalsFormula Add(const std::string& text, const ItemSql& sql, const Source& source, ColumnType type);
    std::size_t AddTotal(const std::string& text, const Source& source, ColumnType type, bool isCount,
                         bool ignoresRepeated);
    std::size_t GroupOf(const std::string& text, const Source& source);

    const Universe& universe;
    std::vector<MeasureTotal> totals;
    std::vector<MeasureGroup> groups;
};

}  // namespace reporting
