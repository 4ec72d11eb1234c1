#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "reporting/universe/row_subjects.h"

namespace reporting {

// The tables that a question asks for, by its values and conditions. A measure counts the rows of some of
// them, or adds them up.
struct AskedTables {
    std::vector<ElementId> all;
    std::vector<ElementId> counted{};
    std::vector<ElementId> shown{};  // those of values and measures; empty: all
};

// Any number of keys, each from many rows to one, is nearer than a single join from one row to several.
struct JoinDistance {
    std::uint32_t spreads = 0;  // joins that lead from one row to several
    std::uint32_t apart = 0;    // steps to what doesn't belong together, as a genre and its texts do
    std::uint32_t joins = 0;

    auto operator<=>(const JoinDistance&) const = default;
    JoinDistance operator+(const JoinDistance& other) const {
        return {spreads + other.spreads, apart + other.apart, joins + other.joins};
    }
};

// How joins lead from the rows of one table to all that a question asks for.
struct JoinTree {
    ElementId start = 0;
    bool isInQuestion = false;  // the start is asked for or counted, or one of its roles is
    JoinDistance distance{};  // to the asked tables: different joins to several rows, and all steps added up
    std::vector<TableLink> links{};
    std::vector<ElementId> contexts{};  // that have these joins; see question_joins.h
};

// How far its start is from what the question is about.
JoinDistance rankOf(const JoinTree& tree);

// Finds the trees that a question can mean among some links.
//
// A question is about the rows of one table, the start: that from which the fewest joins lead from one row to
// several, mostly none. Of equal ones it is the counted table or, without a measure, one that is asked for,
// and else the nearest. So "customers by product" is about the lines of orders, which refer to both, and
// "customers by year" about customers and the year that they refer to, though their orders have years too.
//
// Each table is reached from there by its own shortest chain, whatever else is asked for. Of equally short
// ones those count that need the fewest joins altogether, and that lead over the counted rows.
//
// What a row is as well, as teachers who study, connects nothing where other rows do: "exams by student" are
// those that students have taken.
//
// Where no start leads to all, rows belong together by the closest that they have in common: claims and
// carriers by their shipment, and not by the list of statuses that all of them refer to.
//
// Conditions don't change what the values beside a measure mean: "revenue by customer" is that of the same
// customers where it is only about shipments that others have complained about.
class JoinTrees {
public:
    // The subjects are those of the whole universe, which several searches can share.
    JoinTrees(const Universe& usedUniverse, std::vector<TableLink> usedLinks,
              std::shared_ptr<const RowSubjects> usedSubjects);
    JoinTrees(const Universe& usedUniverse, std::vector<TableLink> usedLinks)
        : JoinTrees(usedUniverse, std::move(usedLinks), std::make_shared<RowSubjects>(usedUniverse)) {}

    // One: that is meant. Several: nothing tells which. None: the links leave two of the tables apart.
    std::vector<JoinTree> Find(const AskedTables& asked) const;

private:
    using Place = std::size_t;  // of a table or a link
    struct Step {
        Place table, link;
        JoinDistance there, back;
    };
    enum class Direction { there, back };

    std::vector<JoinTree> WithConditions(const JoinTree& tree, const AskedTables& asked) const;
    JoinTrees Around(const JoinTree& tree) const;
    std::vector<JoinTree> FindNearest(const AskedTables& asked) const;
    std::vector<JoinTree> FindSeparately(const AskedTables& asked) const;
    std::vector<JoinTree> FindAmong(const std::vector<Place>& wanted, const AskedTables& asked) const;
    bool IsSubjectOf(ElementId table,
                     const TableLink& link) const;  // the link leads to what its rows are about
    bool ChoosesRows(const TableLink& link, const AskedTables& asked) const;
    std::vector<JoinDistance> DistancesFrom(Place table, Direction direction) const;
    std::vector<JoinTree> FindStarts(const std::vector<Place>& wanted, const AskedTables& asked) const;
    std::vector<bool> StartsInQuestion(const std::vector<Place>& wanted, const AskedTables& asked,
                                       const std::vector<JoinDistance>& sums) const;
    std::vector<JoinTree> NearestWithinRoles(const std::vector<Place>& wanted, const AskedTables& asked,
                                             const std::vector<std::vector<JoinDistance>>& distances,
                                             std::vector<JoinDistance> sums) const;
    std::vector<JoinTree> Nearest(const std::vector<JoinDistance>& sums,
                                  const std::vector<bool>& areInQuestion) const;
    std::vector<Place> RolesOf(Place table) const;
    std::size_t KeyCount(Place start, const std::vector<Place>& wanted) const;
    bool ChangesRole(Place start, const std::vector<Place>& wanted,
                     const std::vector<std::vector<JoinDistance>>& distances) const;
    std::vector<bool> WithinRoles(Place start) const;
    bool OnlyMentions(Place start, const std::vector<Place>& wanted,
                      const std::vector<std::vector<JoinDistance>>& distances) const;
    bool FollowsKeys(Place start, const std::vector<Place>& wanted) const;
    void RankBySpreads(const std::vector<Place>& wanted,
                       const std::vector<std::vector<JoinDistance>>& distances,
                       std::vector<JoinDistance>& sums) const;
    // The tables that keys lead to from some, or that they lead there from.
    std::vector<bool> AlongKeys(std::vector<bool> reached, Direction direction) const;
    std::vector<bool> AlongKeys(Place table, Direction direction) const;
    std::vector<Place> CommonTables(const std::vector<bool>& belowOne,
                                    const std::vector<bool>& belowOther) const;
    std::set<Place> LooseTables(const std::vector<Place>& wanted) const;
    JoinTrees WithFar(const std::set<Place>& loose) const;  // only where nothing else is in common
    bool OwnsMore(Place one, Place other, const std::vector<Place>& wanted) const;
    std::map<Place, Place> SpreadsFrom(Place start, const std::vector<Place>& wanted,
                                       const std::vector<std::vector<JoinDistance>>& distances) const;
    std::vector<std::vector<TableLink>> SmallestFrom(Place start, const std::vector<Place>& wanted) const;

    const Universe& universe;
    std::shared_ptr<const RowSubjects> subjects;
    std::vector<TableLink> links;
    std::vector<ElementId> tables;
    std::unordered_map<ElementId, Place> placeOf;
    std::vector<std::vector<Step>> steps;  // from each table
};

// Keys that repeat others make trees that join the same rows as another, or more that don't belong together.
// These go, and the others take over their contexts.
std::vector<JoinTree> withoutImplied(const Universe& universe, const std::vector<JoinTree>& trees);

}  // namespace reporting
