#include "designeragent/items/condition_edit.h"

#include "designeragent/items/new_sql.h"
#include "reporting/databases/sql_check.h"

void ConditionEdit::Prepare() {
    const reporting::PredefinedCondition& stored = *document.Universe().Conditions().Find(Item().id);
    checkNewSql(document, stored->where, values.where, SqlCheck());
}

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return CheckBy([](const reporting::Universe& universe, reporting::Connection& connection,
                      const reporting::ConditionValues& condition) {
        return reporting::faultOf(universe, connection, condition);
    });
}
