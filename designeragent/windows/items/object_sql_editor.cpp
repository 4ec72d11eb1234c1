/*
 * Connects the general SQL editor with a text that belongs to the caller: it loads, stores and
 * checks that text by reference, so the text must outlive the editor.
 */
#include "designeragent/windows/items/object_sql_editor.h"

#include <utility>

#include "designeragent/items/shown_references.h"

ObjectSqlEditor::ObjectSqlEditor(QWidget* parent, const reporting::Universe& ofUniverse,
                                 reporting::ElementReference ofItem, std::string& editedText,
                                 const QString& title, std::function<void()> checkText)
    : SqlEditor(parent, "Dsgn Edit Sql", ofUniverse, title),
      universe(ofUniverse),
      item(ofItem),
      text(editedText),
      check(std::move(checkText)) {}

void ObjectSqlEditor::Initialise() {
    SqlEditor::Initialise();
    // Only an object is selected at the start; the base must be initialised before that.
    if (item.kind == reporting::ElementKind::object) SelectObject(item.id);
}

void ObjectSqlEditor::CheckText(const std::string& typed) {
    // Checking isn't storing, so the former text is put back afterwards.
    std::string stored = std::exchange(text, typed);
    check();
    text = stored;
}

std::string ObjectSqlEditor::ExpandText(const std::string& typed) const {
    return withShownReferences(universe, typed);
}
