#include "designeragent/items/condition_edit.h"

#include "reporting/databases/sql_check.h"

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return CheckBy([](const mavik::Universe& universe, mavik::Connection& connection,
                      const mavik::ConditionValues& condition) {
        return mavik::faultOf(universe, connection, condition);
    });
}
