#include "reporting/databases/query/compared_rows.h"

#include <algorithm>
#include <optional>

#include "reporting/databases/query/queried_object.h"
#include "reporting/databases/query/query_error.h"

namespace reporting {

namespace {

using Kind = ConditionNode::Kind;

std::optional<std::size_t> findCompared(const QueryConditions& conditions) {
    for (std::size_t place = 0; place < conditions.Count(); ++place) {
        ConditionOperator comparison = conditions.At(place).comparison;
        if (comparison == ConditionOperator::both || comparison == ConditionOperator::except) return place;
    }
    return std::nullopt;
}

// Finds alternatives that one SELECT can't have: "Except", and a total beside values, which also count where
// the total has no rows.
class ApartAlternatives {
public:
    ApartAlternatives(const Universe& usedUniverse, const Query& usedQuery)
        : universe(usedUniverse), query(usedQuery) {
        isListed = std::ranges::all_of(query.results, [&](ElementId id) {
            QueriedObject object = queriedObject(universe, id);
            return !object.isTotal && !object.isEachRow;
        });
    }

    // The uppermost ones; null: there are none.
    const ConditionNode* Find(const ConditionNode& node) const {
        if (!HasExcept(node) && !MixesTotals(node)) return nullptr;
        if (node.kind == Kind::any && node.children.size() > 1) return &node;
        for (const ConditionNode& child : node.children) {
            if (const ConditionNode* found = Find(child)) return found;
        }
        return nullptr;
    }

    // Each one that stands apart by itself, and all others together.
    std::vector<ConditionNode> Separate(const ConditionNode& alternatives) const {
        std::vector<ConditionNode> separated;
        ConditionNode others{Kind::any, 0, {}};
        Separate(alternatives, separated, others);
        if (!others.children.empty()) separated.push_back(others);
        return separated;
    }

    // Whether all values that stand beside totals are shown. Then they are the same for all rows of a group,
    // and one SELECT can ask for them together.
    bool AreShown(const ConditionNode& node) const {
        if (HasExcept(node)) return false;
        if (node.kind != Kind::any || !MixesTotals(node))
            return std::ranges::all_of(node.children,
                                       [&](const ConditionNode& child) { return AreShown(child); });
        return !Has(node, [&](const QueryCondition& condition) {
            bool isShown = !condition.isPredefined &&
                           std::ranges::find(query.results, condition.element) != query.results.end();
            return !isShown && !comparesTotals(universe, condition);
        });
    }

    // The same conditions, but a total must be among those that fulfil them. Nothing: there is none.
    std::optional<ConditionNode> ByTotals(const ConditionNode& node) const {
        if (node.kind == Kind::condition)
            return HasTotal(node) ? std::optional<ConditionNode>(node) : std::nullopt;
        ConditionNode changed = node, byOne{Kind::any, 0, {}};
        std::size_t last = 0;
        for (std::size_t i = 0; i < node.children.size(); ++i) {
            std::optional<ConditionNode> part = ByTotals(node.children[i]);
            if (!part) continue;
            byOne.children.push_back(std::move(*part));
            last = i;
        }
        if (byOne.children.empty()) return std::nullopt;
        if (node.kind == Kind::any) return byOne;
        if (byOne.children.size() == 1)
            changed.children[last] = byOne.children.front();
        else
            changed.children.push_back(std::move(byOne));
        return changed;
    }

    // What is left of the conditions where there is nothing to add up. Nothing: they can't hold there.
    std::optional<ConditionNode> WithoutTotals(const ConditionNode& node) const {
        if (node.kind == Kind::condition)
            return HasTotal(node) ? std::nullopt : std::optional<ConditionNode>(node);
        ConditionNode left{node.kind, 0, {}};
        for (const ConditionNode& child : node.children) {
            std::optional<ConditionNode> part = WithoutTotals(child);
            if (part) left.children.push_back(std::move(*part));
            if (!part && node.kind == Kind::all) return std::nullopt;
        }
        return left.children.empty() ? std::nullopt : std::optional(std::move(left));
    }

private:
    template <class Test>
    bool Has(const ConditionNode& node, Test test) const {
        if (node.kind == Kind::condition) return test(query.conditions.At(node.condition));
        return std::ranges::any_of(node.children,
                                   [&](const ConditionNode& child) { return Has(child, test); });
    }
    bool HasExcept(const ConditionNode& node) const {
        return Has(node,
                   [](const auto& condition) { return condition.comparison == ConditionOperator::except; });
    }
    bool HasTotal(const ConditionNode& node) const {
        return Has(node, [&](const auto& condition) { return comparesTotals(universe, condition); });
    }
    // Totals in the results would differ between the alternatives.
    bool MixesTotals(const ConditionNode& node) const {
        return isListed && HasTotal(node) &&
               Has(node, [&](const auto& condition) { return !comparesTotals(universe, condition); });
    }
    void Separate(const ConditionNode& alternatives, std::vector<ConditionNode>& separated,
                  ConditionNode& others) const {
        for (const ConditionNode& child : alternatives.children) {
            if (!HasExcept(child) && !(isListed && HasTotal(child))) {
                others.children.push_back(child);
            } else if (child.kind == Kind::any) {
                Separate(child, separated, others);
            } else {
                separated.push_back(child);
            }
        }
    }

    const Universe& universe;
    const Query& query;
    bool isListed;  // the results are values alone, so that rows of several SELECTs can be united
};

// The tree with one of the alternatives in their place, and the conditions that are left in it.
ConditionNode withOne(const QueryConditions& conditions, const ConditionNode& node,
                      const ConditionNode* alternatives, const ConditionNode& one, QueryConditions& left) {
    if (&node == alternatives) return withOne(conditions, one, nullptr, one, left);
    ConditionNode copy{node.kind, left.Count(), {}};
    if (node.kind == Kind::condition) left.Add(conditions.At(node.condition));
    for (const ConditionNode& child : node.children)
        copy.children.push_back(withOne(conditions, child, alternatives, one, left));
    return copy;
}

bool areEqual(const QueryConditions& conditions, const ConditionNode& one, const ConditionNode& other) {
    if (one.kind != other.kind) return false;
    if (one.kind == Kind::condition) return conditions.At(one.condition) == conditions.At(other.condition);
    return std::ranges::equal(one.children, other.children,
                              [&](const auto& a, const auto& b) { return areEqual(conditions, a, b); });
}

// What must all hold, each once.
ConditionNode withoutRepeated(const QueryConditions& conditions, const ConditionNode& root) {
    if (root.kind != Kind::all) return root;
    ConditionNode once{Kind::all, 0, {}};
    for (const ConditionNode& child : root.children) {
        bool isKnown = std::ranges::any_of(
            once.children, [&](const ConditionNode& known) { return areEqual(conditions, known, child); });
        if (!isKnown) once.children.push_back(child);
    }
    return once;
}

class ComparedRows {
public:
    ComparedRows(const Universe& usedUniverse, const QuerySurroundings& usedSurroundings,
                 SelectedColumns selectedColumns)
        : universe(usedUniverse), surroundings(usedSurroundings), columns(selectedColumns) {}

    // `partCount` is of how many parts of a query this is one.
    RowSet Of(const Query& query, std::size_t partCount = 1) const {
        if (query.conditions.Count() > 0) {
            ConditionNode once = withoutRepeated(query.conditions, query.conditions.Root());
            if (once.children.size() < query.conditions.Root().children.size())
                return Of(WithConditions(query, once, nullptr, once), partCount);
            ApartAlternatives apart(universe, query);
            if (const ConditionNode* alternatives = apart.Find(query.conditions.Root())) {
                return !findCompared(query.conditions) && apart.AreShown(query.conditions.Root())
                           ? Together(query, apart, partCount)
                           : ForEach(query, *alternatives, apart.Separate(*alternatives), partCount);
            }
        }
        std::optional<std::size_t> compared = findCompared(query.conditions);
        return compared ? Compared(query, *compared, partCount)
                        : selectStatement(universe, query, surroundings, columns);
    }

private:
    // The values that totals choose, and those for which these don't matter. Outer joins may give a total a
    // row without values, which conditions on values alone don't find.
    RowSet Together(const Query& query, const ApartAlternatives& apart, std::size_t partCount) const {
        const ConditionNode& root = query.conditions.Root();
        std::optional<ConditionNode> left = apart.WithoutTotals(root);
        if (!left) return selectStatement(universe, query, surroundings, columns);
        ConditionNode byTotals = *apart.ByTotals(root);
        RowSet rows = selectStatement(universe, WithConditions(query, byTotals, nullptr, byTotals),
                                      surroundings, columns);
        return joinRows(rows, "UNION", Of(WithConditions(query, *left, nullptr, *left), partCount));
    }

    static Query WithConditions(const Query& query, const ConditionNode& root,
                                const ConditionNode* alternatives, const ConditionNode& one) {
        Query part = query;
        part.conditions = {};
        part.conditions.Arrange(withOne(query.conditions, root, alternatives, one, part.conditions));
        return part;
    }

    // "A or Except" has the rows for A, whatever the second list takes away from the others.
    RowSet ForEach(const Query& query, const ConditionNode& alternatives,
                   const std::vector<ConditionNode>& separated, std::size_t partCount) const {
        constexpr std::size_t mostParts = 64;  // each pair doubles them
        partCount *= separated.size();
        if (partCount > mostParts)
            throw QueryError(
                "The conditions have too many alternatives to measures. With the objects of their other "
                "conditions among the results, there may be any number.");
        RowSet rows;
        for (const ConditionNode& one : separated) {
            RowSet part = Of(WithConditions(query, query.conditions.Root(), &alternatives, one), partCount);
            rows = rows.text.empty() ? part : joinRows(rows, "UNION", part);
        }
        return rows;
    }

    RowSet Compared(const Query& query, std::size_t place, std::size_t partCount) const {
        QueryCondition condition = query.conditions.At(place);
        bool isBoth = condition.comparison == ConditionOperator::both;
        std::vector<Operand> operands = condition.operands;
        if (operands.size() < 2 || operands[1].values.empty()) {
            throw QueryError("The condition on \"" + queriedObject(universe, condition.element).name +
                             "\" compares the rows for two lists, and the second list is missing.");
        }
        RowSet rows[2];
        for (std::size_t side : {0, 1}) {
            Query half = query;
            condition.comparison = ConditionOperator::inList;
            condition.operands = {operands[side]};
            half.conditions.Replace(place, condition);
            rows[side] = Of(half, 2 * partCount);
        }
        return joinRows(rows[0], isBoth ? "INTERSECT" : "EXCEPT", rows[1]);
    }

    const Universe& universe;
    const QuerySurroundings& surroundings;
    SelectedColumns columns;
};

// Totals differ between the two lists, so the rows are compared without them. Those for "Both" count both
// lists, those for "Except" the first one.
RowSet rowsWithTotals(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
                      SelectedColumns columns) {
    if (ApartAlternatives(universe, query).Find(query.conditions.Root())) {
        throw QueryError(
            "With a measure, \"Except\" can't be an alternative to other conditions. Ask for the "
            "measure in a query of its own.");
    }
    RowSet chosen = ComparedRows(universe, surroundings, SelectedColumns::values).Of(query);
    Query counted = query;
    while (std::optional<std::size_t> place = findCompared(counted.conditions)) {
        QueryCondition condition = counted.conditions.At(*place);
        if (condition.comparison == ConditionOperator::except) condition.operands.resize(1);
        condition.comparison = ConditionOperator::inList;
        counted.conditions.Replace(*place, condition);
    }
    return selectAmong(universe, counted, surroundings, columns, chosen);
}

}  // namespace

RowSet rowsOf(const Universe& universe, const Query& query, const QuerySurroundings& surroundings,
              SelectedColumns columns) {
    bool hasTotals =
        std::ranges::any_of(query.results, [&](ElementId id) { return queriedObject(universe, id).isTotal; });
    if (hasTotals && findCompared(query.conditions))
        return rowsWithTotals(universe, query, surroundings, columns);
    return ComparedRows(universe, surroundings, columns).Of(query);
}

}  // namespace reporting
