#include "core/values/descriptor.h"
#include "services/sql/sql_call.h"
#include "services/sql/variant_array.h"

// SQLOpen, SQLClose, SQLExecQuery and SQLError.

ORX_VARIANT SQLOpen(ORX_DESCR* connectionText, ORX_DESCR* completedText, int16_t prompt,
                    orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        constexpr int16_t alwaysPrompt = 1;  // in a window, which drivers don't get here
        if (prompt == alwaysPrompt)
            return connections.Refuse("S1C00", "No window can ask for the database: leave out the 1");
        std::string completed;
        int32_t number = connections.Open(std::string(textOf(*connectionText)), completed);
        if (number > SQL_NO_DATA && completedText) setStringDescrCtx(*context, *completedText, completed);
        return number;
    });
}

ORX_VARIANT SQLClose(int32_t connection, orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) { return connections.Close(connection); });
}

ORX_VARIANT SQLExecQuery(int32_t connection, ORX_DESCR* query, orxContext* context) {
    return sqlCall(*context, [&](SqlConnectionTable& connections) -> int32_t {
        SqlUse chosen(connections.Choose(connection));
        return chosen ? chosen->Execute(std::string(textOf(*query))) : SQL_ERROR;
    });
}

// Shows the records that the array has room for; the next call shows the others.
static void showErrors(VariantArray& fields, SqlConnection& connection) {
    if (connection.errors.empty()) fields.StoreLong({0, 0}, 0);
    for (int row = 0; row < fields.Size().first && !connection.errors.empty(); ++row) {
        const SqlErrorRecord& record = connection.errors.front();
        fields.StoreText({row, 0}, record.state);
        fields.StoreLong({row, 1}, record.nativeError);
        fields.StoreText({row, 2}, record.message);
        connection.errors.pop_front();
    }
}

void SQLErrors(ORX_DESCR* destination, orxContext* context) {
    sqlCall(*context, [&](SqlConnectionTable& connections) {
        VariantArray fields(*context, *destination);
        if (fields.Dimensions() == 1 || (fields.Dimensions() == 2 && fields.Size().second < 3)) {
            fields.StoreText({0, 0}, context->Instance()->Text(Message::ColumnArrayTooSmall));
        } else if (fields.Dimensions() == 2) {
            if (SqlUse connection(connections.Current(), false); connection) {
                showErrors(fields, *connection);
            } else {
                fields.StoreText({0, 0}, "08003");
                fields.StoreLong({0, 1}, 0);
                fields.StoreText({0, 2}, context->Instance()->Text(Message::InvalidDataSourceConnection));
            }
        }
        return 0;
    });
}
