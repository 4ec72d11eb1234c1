/*
 * Finds the trees of joins that connect the tables of a question and narrows them until one is
 * left or several stay equally good. The constructor sorts the joins of the universe by context
 * once. `Find` then widens its search in steps: the own joins of chosen contexts, these with the
 * describing joins, each context with the joins bound to none, and in some cases all joins
 * regardless of contexts. Searches within a context go through `FindIn`, which marks trees with
 * that context for the later comparisons. Farther trees are dropped, while ties stay as several
 * results, and `ContextsToChoose` repeats `Find` on a copy to learn which context would settle
 * them.
 */
#include "reporting/universe/question_joins.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <tuple>

#include "reporting/universe/context_surroundings.h"
#include "reporting/universe/element_ids.h"

namespace reporting {

namespace {

// Ties stay: of the values 2, 1, 1 the last two trees are left, in their order. `valueOf` is
// called again while trees are being erased, so it must not read the list itself.
template <class Value>
void keepLeast(std::vector<JoinTree>& trees, Value valueOf) {
    // The minimum of an empty range is undefined.
    if (trees.empty()) return;
    auto least = std::ranges::min(trees | std::views::transform(valueOf));
    std::erase_if(trees, [&](const JoinTree& tree) { return valueOf(tree) != least; });
}

// Whether keys lead from there to the starts of all others, as far as these links have them.
bool leadsToOthers(const std::vector<TableLink>& links, ElementId start, const std::vector<JoinTree>& trees) {
    auto isLinked = [&](ElementId table) {
        return std::ranges::any_of(links, [&](const TableLink& link) { return has(link.tables, table); });
    };
    const std::vector<ElementId> above = tablesAbove(links, {start});
    // A start that these links don't have can't qualify, but as another's start it is passed over
    // and doesn't count against that one.
    return isLinked(start) && std::ranges::all_of(trees, [&](const JoinTree& other) {
               return has(above, other.start) || !isLinked(other.start);
           });
}

// Compares the joins of the links in their order, and neither starts nor contexts. Trees of
// different searches can match, since their links point to joins of the same universe.
bool haveSameLinks(const JoinTree& one, const JoinTree& other) {
    return std::ranges::equal(one.links, other.links, {}, &TableLink::joins, &TableLink::joins);
}

// The joins of texts and authors, by their places. Whoever chooses loans means the authors of what was lent,
// whatever context has the authors.
std::vector<bool> findDescriptions(const Universe& universe, const RowSubjects& subjects) {
    std::vector<bool> describes(universe.Joins().Count());
    for (const TableLink& link : linksOf(universe)) {
        if (!subjects.Describes(link, SubjectKey::subject) &&
            !subjects.Describes(link, SubjectKey::distinction))
            continue;
        for (const Join* join : link.joins) describes[universe.Joins().PlaceOf(join->Id())] = true;
    }
    return describes;
}

// Whether contexts lack the way that all joins have, and offer a far one at most.
bool lackNearest(const std::vector<JoinTree>& inContexts, const std::vector<JoinTree>& all) {
    // With no trees from contexts this is true, which lets `Find` fall back on all joins where no
    // context connects the tables.
    return std::ranges::none_of(inContexts, [&](const JoinTree& tree) {
        return std::ranges::any_of(all, [&](const JoinTree& other) { return haveSameLinks(tree, other); });
    });
}

}  // namespace

// Counts in how many trees each context occurs. With {1, 2} for one tree and {2, 3} for another
// the result is 1 and 3, since 2 would leave both ways open.
std::vector<ElementId> contextsToChoose(const std::vector<JoinTree>& trees) {
    std::map<ElementId, int> counts;
    for (const JoinTree& tree : trees) {
        for (ElementId context : tree.contexts) ++counts[context];
    }
    std::vector<ElementId> single;
    for (auto [context, count] : counts) {
        // Where a single context occurs in all the trees together, there is no other to weigh it
        // against, so none is offered.
        if (count == 1 && counts.size() > 1) single.push_back(context);
    }
    return single;
}

// Members are initialized in the order of their declaration, so `subjects` has to stay declared
// before `everything`, which receives it. The universe is held by reference and the lists point to
// its joins, so it has to outlive this object.
QuestionJoins::QuestionJoins(const Universe& usedUniverse, const std::vector<ElementId>& chosenContexts)
    : universe(usedUniverse),
      chosen(chosenContexts),
      subjects(std::make_shared<RowSubjects>(universe)),
      everything(universe, linksOf(universe), subjects) {
    const auto& joins = universe.Joins();
    std::vector<bool> isBound(joins.Count());
    for (const Context* context : universe.Contexts()) {
        for (ElementId join : (*context)->joins) isBound[joins.PlaceOf(join)] = true;
    }
    std::ranges::copy_if(joins, std::back_inserter(free),
                         [&](const Join* join) { return !isBound[joins.PlaceOf(join->Id())]; });
    const std::vector<bool> describes = findDescriptions(universe, *subjects);
    for (const Context* context : universe.Contexts()) {
        std::vector<bool> isOwn(joins.Count());
        for (ElementId join : (*context)->joins) isOwn[joins.PlaceOf(join)] = true;
        std::vector<const Join*> own, described, all;
        // Going by place keeps the lists in the order of the universe. If a context has joins 0
        // and 1, join 2 is in no context and join 3 describes but belongs to another context, then
        // `own` is 0, 1, `described` is 0, 1, 3 and `all` is 0, 1, 2.
        for (std::size_t place = 0; place < joins.Count(); ++place) {
            if (isOwn[place]) own.push_back(&joins[place]);
            if (isOwn[place] || describes[place]) described.push_back(&joins[place]);
            if (isOwn[place] || !isBound[place]) all.push_back(&joins[place]);
        }
        contexts.push_back({context->Id(), std::move(own), std::move(described),
                            JoinTrees(universe, linksOf(universe, all), subjects)});
    }
}

std::vector<JoinTree> QuestionJoins::FindInChosen(const AskedTables& asked,
                                                  std::vector<const Join*> ContextJoins::*used) const {
    // The trees of several chosen contexts are only put together here; `Find` compares them
    // afterwards.
    std::vector<JoinTree> trees;
    for (const ContextJoins& joins : contexts) {
        if (has(chosen, joins.context))
            std::ranges::move(
                FindIn(joins, JoinTrees(universe, linksOf(universe, joins.*used), subjects), asked),
                std::back_inserter(trees));
    }
    return trees;
}

std::vector<JoinTree> QuestionJoins::FindInAnyContext(const AskedTables& asked) const {
    std::vector<JoinTree> trees;
    for (const ContextJoins& joins : contexts)
        std::ranges::move(FindIn(joins, joins.all, asked), std::back_inserter(trees));
    KeepNearest(trees);
    for (const ContextJoins& context : contexts) {
        // `KeepNearest` leaves either only trees of chosen contexts or only others, so the first
        // tree tells whether a chosen context is among the nearest.
        if (trees.empty() || !has(chosen, context.context) || !has(trees.front().contexts, context.context))
            continue;
        std::vector<JoinTree> own = FindWithoutShortcut(context, asked, trees.front());
        if (!own.empty()) return own;
    }
    return trees;
}

// Where the nearest tree leaves a chosen context and comes back to it, the context's own joins are meant.
// None: it doesn't, or they lead nowhere.
std::vector<JoinTree> QuestionJoins::FindWithoutShortcut(const ContextJoins& context,
                                                         const AskedTables& asked,
                                                         const JoinTree& nearest) const {
    const ContextSurroundings surroundings(universe, context.own, free);
    if (!surroundings.HasShortcut(nearest.links)) return {};
    for (auto used : {&ContextJoins::own, &ContextJoins::described}) {
        std::set<const Join*> useful = surroundings.JoinsFor(asked.all);
        useful.insert((context.*used).begin(), (context.*used).end());
        std::vector<const Join*> joins;
        // The set is ordered by address, which can differ from run to run, so the joins are picked
        // in the order of the universe.
        std::ranges::copy_if(universe.Joins(), std::back_inserter(joins),
                             [&](const Join* join) { return useful.contains(join); });
        std::vector<JoinTree> trees =
            FindIn(context, JoinTrees(universe, linksOf(universe, joins), subjects), asked);
        // The added surroundings could connect the tables without the context, so a tree needs one
        // of its own joins. If it also has one-to-many joins, it has to match the nearest tree
        // outside the context.
        std::erase_if(trees, [&](const JoinTree& tree) {
            return !surroundings.HasOwnJoin(tree.links) ||
                   (tree.distance.spreads > 0 && !surroundings.IsAlikeOutside(tree.links, nearest.links));
        });
        if (!trees.empty()) return trees;
    }
    return {};
}

void QuestionJoins::KeepNearest(std::vector<JoinTree>& trees) const {
    keepLeast(trees, [&](const JoinTree& tree) {
        const JoinDistance rank = rankOf(tree);
        // Compared from left to right, and false is less than true. A chosen tree with 3 joins
        // beats another with 1 if both have the same `spreads`, but a chosen tree with more
        // `spreads` loses.
        return std::tuple(rank.spreads, !IsChosen(tree), rank.apart, rank.joins);
    });
}

// From the same table the nearest way is meant, as in a single context.
std::vector<JoinTree> QuestionJoins::NearestOfEachStart(const std::vector<JoinTree>& trees) const {
    std::vector<JoinTree> nearest;
    // Only a strictly nearer tree with the same start removes one. Distances 2 and 3 from one
    // table and 4 from another leave the 2 and the 4; two equal ones from the same table both
    // stay.
    std::ranges::copy_if(trees, std::back_inserter(nearest), [&](const JoinTree& tree) {
        return std::ranges::none_of(trees, [&](const JoinTree& other) {
            return other.start == tree.start && other.distance < tree.distance;
        });
    });
    return withoutImplied(universe, nearest);
}

// A chosen context may have a loop of its own. Then a single nearer way from the same rows counts, such as
// the town of a lesson itself where those of its coach and of its player are as near.
std::vector<JoinTree> QuestionJoins::BesideLoops(const AskedTables& asked,
                                                 const std::vector<JoinTree>& ways) const {
    std::vector<JoinTree> trees;
    for (const ContextJoins& joins : contexts) {
        if (has(chosen, joins.context))
            std::ranges::move(FindIn(joins, joins.all, asked), std::back_inserter(trees));
    }
    KeepNearest(trees);
    trees = NearestOfEachStart(trees);
    // One tree has to be left, and it has to beat each of the ways from their own start. Otherwise
    // the ways come back unchanged and the question stays ambiguous.
    const bool isNearer =
        trees.size() == 1 && std::ranges::all_of(ways, [&](const JoinTree& way) {
            return way.start == trees.front().start && trees.front().distance < way.distance;
        });
    return isNearer ? trees : ways;
}

std::vector<JoinTree> QuestionJoins::Find(const AskedTables& asked) const {
    // Each wider search runs only if the one before found nothing, so a chosen context that
    // connects the tables by itself wins even over a shorter way elsewhere.
    std::vector<JoinTree> trees = FindInChosen(asked, &ContextJoins::own);
    if (trees.empty()) trees = FindInChosen(asked, &ContextJoins::described);
    if (trees.empty()) trees = contexts.empty() ? everything.Find(asked) : FindInAnyContext(asked);
    KeepNearest(trees);
    const bool isPlain = !trees.empty() && (trees.front().distance.spreads == 0 || IsChosen(trees.front()));
    if (!contexts.empty() && !isPlain) {
        // Contexts tell ways apart. They take no single one away, nor replace several near ones by a far one.
        std::vector<JoinTree> all = everything.Find(asked);
        // If no context connects the tables, one way over all joins is taken, but two give an
        // empty result. If contexts offered only other ways, all of the nearest are returned, even
        // several.
        if (!all.empty() && all.front().distance.spreads > 0 && lackNearest(trees, all))
            return all.size() == 1 || !trees.empty() ? all : std::vector<JoinTree>();
    }
    const std::vector<JoinTree> nearest = NearestOfEachStart(trees);
    if (nearest.size() < 2 || contexts.empty()) return nearest;
    // The first tree speaks for the rest, as `KeepNearest` never leaves chosen and other trees
    // together.
    if (IsChosen(nearest.front())) return BesideLoops(asked, nearest);
    // Keys that stand in different contexts leave no more ways than there are without contexts.
    const std::vector<JoinTree> all = everything.Find(asked);
    // If three ways are left and the search over all joins finds just one, equal to the second,
    // only the second is returned. Without such a match all three stay.
    auto single = std::ranges::find_if(
        nearest, [&](const JoinTree& tree) { return all.size() == 1 && haveSameLinks(tree, all.front()); });
    return single == nearest.end() ? nearest : std::vector<JoinTree>{*single};
}

std::vector<JoinTree> QuestionJoins::FindInAll(const AskedTables& asked) const {
    return everything.Find(asked);
}

bool QuestionJoins::IsChosen(const JoinTree& tree) const {
    return std::ranges::any_of(tree.contexts, [&](ElementId context) { return has(chosen, context); });
}

std::vector<ElementId> QuestionJoins::ContextsToChoose(const AskedTables& asked,
                                                       const std::vector<JoinTree>& trees) const {
    std::vector<ElementId> single = contextsToChoose(trees);
    if (single.empty()) return single;
    QuestionJoins other = *this;
    std::erase_if(single, [&](ElementId context) {
        // Replaces the user's own choice in the copy, so each context is tested alone, and it
        // stays only if `Find` then gives exactly one tree.
        other.chosen = {context};
        return other.Find(asked).size() != 1;
    });
    return PlainestOf(single, trees);
}

// Cancellations have the way of bookings in their context too, but whoever has to choose looks for bookings.
std::vector<ElementId> QuestionJoins::PlainestOf(const std::vector<ElementId>& some,
                                                 const std::vector<JoinTree>& trees) const {
    std::vector<ElementId> plainest;
    for (const JoinTree& tree : trees) {
        const ContextJoins* least = nullptr;
        for (const ContextJoins& joins : contexts) {
            bool isOffered = has(some, joins.context) && has(tree.contexts, joins.context);
            // On equal sizes the earlier context stays. A tree without an offered context adds
            // nothing, so the result can be shorter than the list of trees.
            if (isOffered && (!least || joins.own.size() < least->own.size())) least = &joins;
        }
        if (least) plainest.push_back(least->context);
    }
    return plainest;
}

// Of tables that are as near, the one counts that the context is about: the sales, not the promotions.
std::vector<JoinTree> QuestionJoins::FindIn(const ContextJoins& joins, const JoinTrees& used,
                                            const AskedTables& asked) const {
    std::vector<JoinTree> trees = used.Find(asked);
    if (trees.size() > 1) {
        const std::vector<TableLink> links = linksOf(universe, joins.own);
        // The condition needs all starts, while `keepLeast` moves and erases the trees, so it
        // reads a copy.
        const std::vector<JoinTree> all = trees;
        // Trees that lead to the others have the lesser value, false. If none does, all have the
        // same value and all stay.
        keepLeast(trees, [&](const JoinTree& tree) { return !leadsToOthers(links, tree.start, all); });
    }
    // The same way found in two contexts makes two trees, each with one context, until later steps
    // compare them.
    for (JoinTree& tree : trees) tree.contexts = {joins.context};
    return trees;
}

}  // namespace reporting
