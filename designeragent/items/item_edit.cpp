/*
 * Carries out the steps of an edit that classes, objects and conditions share, and leaves reading
 * and storing the values to the derived classes. Open reads an item, Apply writes it in one
 * command and Discard returns to what the universe has. Apply and Discard both read again at the
 * end, so the edited values match the universe afterwards.
 */
#include "designeragent/items/item_edit.h"

#include "designeragent/classes/tree_items.h"
#include "reporting/databases/sql_check.h"
#include "reporting/universe/names.h"
#include "reporting/universe/universe_error.h"

using namespace reporting;

static const char* commandNameFor(ElementKind kind) {
    switch (kind) {
        case ElementKind::classKind: return "Change Class";
        case ElementKind::object: return "Change Object";
        default: return "Change Condition";
    }
}

void ItemEdit::Open(ElementReference opened, bool isAdded) {
    item = opened;
    isNew = isAdded;
    Read();
}

std::string ItemEdit::WhyReadOnly() const {
    if (document.isReadOnly) return document.Name() + " is open for reading only.";
    return isOwnElement(item.id) ? "" : "This comes from a linked universe and can be changed only there.";
}

bool ItemEdit::HasName() {
    return !withoutOuterBlanks(Name()).empty();
}

void ItemEdit::Apply() {
    // Fields that the user left alone take the universe's present values first, so storing doesn't
    // undo changes made elsewhere.
    Refresh();
    Prepare();
    const Universe& universe = document.Universe();
    bool isRenamed = Name() != nameOf(universe, item);
    // Checked before the command starts, so a name that isn't allowed throws while nothing is
    // stored. Store keeps the old name, and renameElement then changes it together with the
    // references.
    std::string name = isRenamed ? checkName(universe, item, Name()) : "";
    document.Run(commandNameFor(item.kind), [&](Universe& changed) {
        Store(changed);
        if (isRenamed) renameElement(changed, item, name);
    });
    isNew = false;
    Read();
}

void ItemEdit::Discard() {
    if (isNew) document.RemoveAdded(item);
    isNew = false;
    Read();
}

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return CheckBy([](const Universe& universe, Connection& connection, const ConditionValues& condition) {
        return faultOf(universe, connection, condition);
    });
}
