#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "reporting/universe/question_joins.h"

namespace reporting {

// What users can ask in place of a question that is refused. Each was tried, so that following the advice
// leads to an answer. The texts begin with a blank; empty: nothing of that kind helps.
class OtherQuestions {
public:
    OtherQuestions(const Universe& usedUniverse, const QuestionJoins& usedJoins, const AskedTables& refused,
                   bool areTotalsAsked);

    // Whatever helps most: aliases, or else another object, or else fewer. `ways` are those of the question.
    std::string AdviceFor(const std::vector<JoinTree>& ways) const;
    // "Ask for objects of "payer" in their place."
    std::string AdviceToReplaceBy(const std::vector<ElementId>& aliases) const;
    std::string AdviceToLeaveOut() const;

private:
    // Tables that help, and contexts of which one has to be chosen as well, if any.
    struct Help {
        std::vector<ElementId> tables{}, contexts{};
    };
    struct TwoSteps {
        Help first{}, second{};
    };
    using Change = std::function<AskedTables(ElementId table)>;

    Help Try(const std::vector<ElementId>& tables, const Change& change) const;
    std::string NamesOf(const Help& help) const;
    std::string TextOf(const std::string& before, const Help& help, const std::string& after) const;
    std::string AdviceToMakeObjects(const std::vector<ElementId>& aliases) const;
    Help TryToAdd(const AskedTables& question, const std::vector<JoinTree>& ways) const;
    TwoSteps TryToAddAfter(const std::vector<ElementId>& tables, const Change& change) const;
    AskedTables ReplacedBy(ElementId alias) const;
    std::vector<ElementId> AliasesFor(const std::vector<JoinTree>& ways) const;

    const Universe& universe;
    const QuestionJoins& joins;
    const AskedTables& asked;
    const bool hasTotals;
    std::set<ElementId> askable;  // tables with objects
};

std::vector<ElementId> startsOf(const std::vector<JoinTree>& ways);  // each once
// The links that only some of the ways have.
std::vector<TableLink> linksApart(const std::vector<JoinTree>& ways);

// Aliases of the asked tables that tell these keys apart from others: library_town for the town, and for the
// county library_county, which that leads to. Measures have none.
std::vector<ElementId> aliasesBeside(const Universe& universe, const std::vector<TableLink>& links,
                                     const AskedTables& asked);

}  // namespace reporting
