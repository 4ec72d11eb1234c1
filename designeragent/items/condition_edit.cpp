#include "designeragent/items/condition_edit.h"

#include "outside/mavik/data/sql_check.h"

ItemEdit::Check ConditionEdit::SqlCheck() const {
    return [condition = values](const mavik::Universe& universe, mavik::Connection& connection) {
        return mavik::faultOf(universe, connection, condition);
    };
}
