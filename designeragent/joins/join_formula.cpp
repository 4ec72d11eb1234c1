#include "designeragent/joins/join_formula.h"

#include "reporting/universe/join_text.h"

using reporting::ElementKind;
using reporting::UniverseError;

void showJoinFormula(UniverseDocument& document) {
    const reporting::Selection& selected = document.Universe().Selected();
    bool isOneJoin = selected.size() == 1 && selected.begin()->kind == ElementKind::join;
    const reporting::Join* join =
        isOneJoin ? document.Universe().Joins().Find(selected.begin()->id) : nullptr;
    if (!join) return document.formula.Clear();
    FormulaText::Subject subject{(*join)->text, {}};
    if (join->IsOwn() && !document.isReadOnly)
        subject.store = [&document, id = join->Id()](const std::string& text) {
            changeJoinText(document, id, text);
        };
    document.formula.Show(std::move(subject));
}

void changeJoinText(UniverseDocument& document, reporting::ElementId join, const std::string& text) {
    document.Run("Edit Join", [&](reporting::Universe& universe) {
        if (text.empty())
            throw UniverseError("A join needs a text, such as orders.customer_id=customer.customer_id.");
        if (reporting::findJoin(universe, text, join))
            throw UniverseError("The join " + text + " exists already.");
        std::array<reporting::JoinEnd, 2> ends = reporting::readJoinEnds(universe, text);
        universe.Joins().Modify(join, [&](reporting::JoinValues& values) {
            values.text = text;
            values.ends = std::move(ends);
        });
        return true;
    });
}
