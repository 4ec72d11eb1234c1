/*
 * Builds the SQL check of a condition, which asks faultOf about the edited values in a changed
 * copy of the universe.
 */
#include "designeragent/items/condition_edit.h"

#include "reporting/databases/sql_check.h"

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return CheckBy([](const reporting::Universe& universe, reporting::Connection& connection,
                      const reporting::ConditionValues& condition) {
        return reporting::faultOf(universe, connection, condition);
    });
}
