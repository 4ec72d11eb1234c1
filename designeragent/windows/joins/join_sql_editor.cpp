#include "designeragent/windows/joins/join_sql_editor.h"

#include <utility>

#include "designeragent/windows/dialog_habits.h"

JoinSqlEditor::JoinSqlEditor(QWidget* parent, const reporting::Universe& ofUniverse, std::string joinText,
                             std::function<void(const std::string&)> checkText)
    : SqlEditor(parent, ofUniverse, "SQL of the Join"),
      text(std::move(joinText)),
      check(std::move(checkText)) {
    new DialogHabits(*this, "Dsgn Join Sql");
    HideObjects();
    resize(sizeHint().expandedTo({480, 0}));  // the texts are long all the same
}
