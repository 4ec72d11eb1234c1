/*
 * Connects the selected join with the formula bar. showJoinFormula shows the join that
 * elementToEdit finds, and can hand the bar two functions: one stores a new text through
 * changeJoinText, the other makes a check of a text without storing it.
 */
#include "designeragent/joins/join_formula.h"

#include "designeragent/loops/context_edit.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/join_text.h"

using reporting::ElementKind;
using reporting::ElementReference;
using reporting::UniverseError;

std::optional<ElementReference> elementToEdit(const reporting::Universe& universe) {
    std::vector<ElementReference> joins;
    for (ElementReference element : universe.Selected()) {
        // Selected elements of other kinds don't matter to the count of joins. A context needs a
        // selection that is exactly its own, and then goes before a single join.
        if (element.kind == ElementKind::join) joins.push_back(element);
        if (element.kind == ElementKind::context &&
            universe.Selected() == selectionOfContext(universe, element.id))
            return element;
    }
    return joins.size() == 1 ? std::optional(joins.front()) : std::nullopt;
}

static void changeJoinText(UniverseDocument& document, reporting::ElementId join, const std::string& text) {
    document.Run("Edit Join", [&](reporting::Universe& universe) {
        // Both refusals come before Modify, so the join keeps its former text.
        if (text.empty())
            throw UniverseError("A join needs a text, such as orders.customer_id=customer.customer_id.");
        if (reporting::findJoin(universe, text, join))
            throw UniverseError("The join " + text + " exists already.");
        universe.Joins().Modify(join, [&](reporting::JoinValues& values) {
            values = reporting::withText(universe, std::move(values), text);
        });
    });
}

static FormulaText::Check checkOf(const reporting::JoinValues& values, const std::string& text) {
    // Holds copies of the values and the text, as the check runs after this function has returned.
    return [values, text](const reporting::Universe& copy, reporting::Connection& connection) {
        return reporting::faultOf(copy, connection, reporting::withText(copy, values, text));
    };
}

void showJoinFormula(UniverseDocument& document) {
    std::optional<ElementReference> element = elementToEdit(document.Universe());
    const reporting::Join* join = element && element->kind == ElementKind::join
                                      ? document.Universe().Joins().Find(element->id)
                                      : nullptr;
    if (!join) return document.formula.Clear();
    FormulaText::Subject subject{.stored = (*join)->text};
    // A join that isn't the universe's own, or a document that is read only, shows its text
    // without either function.
    if (join->IsOwn() && !document.isReadOnly) {
        // Keeps the id, so that the join is looked up when a text is stored. The document must
        // live as long as this function.
        subject.store = [&document, id = join->Id()](const std::string& text) {
            changeJoinText(document, id, text);
        };
        subject.checkOf = [values = **join](const std::string& text) { return checkOf(values, text); };
    }
    document.formula.Show(std::move(subject));
}
