#include "designeragent/items/condition_edit.h"

#include "reporting/databases/sql_check.h"
#include "reporting/universe/sql_tables.h"

void ConditionEdit::Prepare() {
    const reporting::Universe& universe = document.Universe();
    checkNewColumns(universe, (*universe.Conditions().Find(Item().id))->where, values.where);
}

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return CheckBy([](const reporting::Universe& universe, reporting::Connection& connection,
                      const reporting::ConditionValues& condition) {
        return reporting::faultOf(universe, connection, condition);
    });
}
