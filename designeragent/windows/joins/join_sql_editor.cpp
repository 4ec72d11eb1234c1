/*
 * Prepares an SQL editor for the text of one join: it hides the objects first and then widens what
 * is left to at least 480.
 */
#include "designeragent/windows/joins/join_sql_editor.h"

#include <utility>

JoinSqlEditor::JoinSqlEditor(QWidget* parent, const reporting::Universe& ofUniverse, std::string joinText,
                             std::function<void(const std::string&)> checkText)
    : SqlEditor(parent, "Dsgn Join Sql", ofUniverse, "SQL of the Join"),
      text(std::move(joinText)),
      check(std::move(checkText)) {
    HideObjects();
    resize(sizeHint().expandedTo({480, 0}));  // without the objects, but wide enough for long texts
}
