#include "designeragent/joins/join_formula.h"

#include "reporting/universe/join_text.h"

using mavik::ElementKind;
using mavik::UniverseError;

void showJoinFormula(UniverseDocument& document) {
    const mavik::Selection& selected = document.Universe().Selected();
    bool isOneJoin = selected.size() == 1 && selected.begin()->kind == ElementKind::join;
    const mavik::Join* join = isOneJoin ? document.Universe().Joins().Find(selected.begin()->id) : nullptr;
    if (!join) return document.formula.Clear();
    FormulaText::Subject subject{(*join)->text, {}};
    if (join->IsOwn() && !document.isReadOnly)
        subject.store = [&document, id = join->Id()](const std::string& text) {
            changeJoinText(document, id, text);
        };
    document.formula.Show(std::move(subject));
}

void changeJoinText(UniverseDocument& document, mavik::ElementId join, const std::string& text) {
    document.Run("Edit Join", [&](mavik::Universe& universe) {
        if (text.empty())
            throw UniverseError("A join needs a text, such as orders.customer_id=customer.customer_id.");
        if (mavik::findJoin(universe, text, join))
            throw UniverseError("The join " + text + " exists already.");
        std::array<mavik::JoinEnd, 2> ends = mavik::readJoinEnds(universe, text);
        universe.Joins().Modify(join, [&](mavik::JoinValues& values) {
            values.text = text;
            values.ends = std::move(ends);
        });
        return true;
    });
}
