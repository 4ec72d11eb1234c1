#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "reporting/databases/query/queried_object.h"
#include "reporting/universe/universe.h"

namespace reporting {

// Totals that are computed from the same rows.
struct MeasureGroup {
    std::vector<ElementId> counted{};  // tables whose rows are counted or added up
    std::string where{};               // WHERE text of their objects
    std::vector<ElementId> named{};    // tables in the texts of the totals
    std::vector<ElementId> tables{};   // all tables, with those of restrictions
    std::vector<ElementId> objects{};  // the measures that have these totals
    bool ignoresRepeated = true;       // true if all are like min and max
};

struct MeasureTotal {
    std::string text;
    std::size_t group;
    ColumnType type;
    bool isCount;
    bool countsRows;  // count(*), which counts all joined rows
};

// An expression with totals: sum(a.x)/sum(b.y) has two, of different tables.
struct TotalsFormula {
    std::vector<std::string> texts{};   // before, between and behind the totals
    std::vector<std::size_t> totals{};  // indexes in Measures::Totals()

    // Puts the totals' texts into the expression. A total behind "/" is taken from `divisorTexts`.
    std::string With(const std::vector<std::string>& totalTexts,
                     const std::vector<std::string>& divisorTexts) const;
};

// The totals of a query, each once.
class Measures {
public:
    explicit Measures(const Universe& usedUniverse) : universe(usedUniverse) {}

    TotalsFormula Add(ElementId object, const QueriedObject& measure);
    TotalsFormula AddCondition(const std::string& name,
                               const ItemSql& condition);  // compares totals
    // For queries without totals: a measure that has a value in each row. All of these form a single group.
    TotalsFormula AddEachRow(const QueriedObject& measure);

    const std::vector<MeasureTotal>& Totals() const { return totals; }
    const std::vector<MeasureGroup>& Groups() const { return groups; }

private:
    struct Source {
        std::string name;
        std::vector<ElementId> tables;
        ElementId object;
        std::string where{};
        std::vector<ElementId> chosen{};  // tables whose rows count(*) counts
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
