#pragma once

#include <vector>

#include "reporting/universe/join_trees.h"

namespace reporting {

// Those that leave a single one of several trees, so that choosing one helps. None: the trees differ by no
// context.
std::vector<ElementId> contextsToChoose(const std::vector<JoinTree>& trees);

// Which joins a question means, for lists, measures and conditions alike. `JoinTrees` tells it for the joins
// of one context, or for all joins of a universe without contexts.
//
// A join that belongs to no context belongs to each, so that a new context changes few answers.
class QuestionJoins {
public:
    // The contexts that the user chose come first, if their joins connect the tables.
    explicit QuestionJoins(const Universe& usedUniverse, const std::vector<ElementId>& chosenContexts = {});

    // One: that is meant. Several: nothing tells which, so a loop of the universe matters here, and the
    // question has to be refused. None: no context joins all of the tables.
    std::vector<JoinTree> Find(const AskedTables& asked) const;

    std::vector<JoinTree> FindInAll(const AskedTables& asked) const;  // whatever contexts joins are in

    bool IsChosen(const JoinTree& tree) const;  // it is one of a context that the user chose

    // Those contexts of the trees that leave the question a single way once the user chooses one; the
    // smallest for each way.
    std::vector<ElementId> ContextsToChoose(const AskedTables& asked,
                                            const std::vector<JoinTree>& trees) const;

private:
    struct ContextJoins {
        ElementId context;
        std::vector<const Join*> own;
        std::vector<const Join*> described;  // with the joins of texts and authors
        JoinTrees all;                       // with the joins that belong to no context
    };

    std::vector<ElementId> PlainestOf(const std::vector<ElementId>& some,
                                      const std::vector<JoinTree>& trees) const;
    std::vector<JoinTree> FindInChosen(const AskedTables& asked,
                                       std::vector<const Join*> ContextJoins::*used) const;
    std::vector<JoinTree> FindInAnyContext(const AskedTables& asked) const;
    std::vector<JoinTree> FindWithoutShortcut(const ContextJoins& context, const AskedTables& asked,
                                              const JoinTree& nearest) const;
    void KeepNearest(std::vector<JoinTree>& trees) const;
    std::vector<JoinTree> NearestOfEachStart(const std::vector<JoinTree>& trees) const;
    std::vector<JoinTree> BesideLoops(const AskedTables& asked, const std::vector<JoinTree>& ways) const;
    std::vector<JoinTree> FindIn(const ContextJoins& joins, const JoinTrees& used,
                                 const AskedTables& asked) const;

    const Universe& universe;
    std::vector<ElementId> chosen;
    std::shared_ptr<const RowSubjects> subjects;
    JoinTrees everything;
    std::vector<const Join*> free;  // those that belong to no context
    std::vector<ContextJoins> contexts;
};

}  // namespace reporting
