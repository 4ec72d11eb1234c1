/*
 * Holds a join's text while it is edited. The base class reaches it through the private overrides,
 * nothing here writes to the universe, and the caller fetches the result with Edited.
 */
#pragma once

#include <functional>

#include "designeragent/windows/sql/sql_editor.h"

// Edits the text of a join.
class JoinSqlEditor : public SqlEditor {
    Q_OBJECT

public:
    JoinSqlEditor(QWidget* parent, const reporting::Universe& ofUniverse, std::string joinText,
                  std::function<void(const std::string&)> checkText);

    const std::string& Edited() const { return text; }

private:
    std::string LoadText() const override { return text; }
    void StoreText(const std::string& typed) override { text = typed; }
    void CheckText(const std::string& typed) override { check(typed); }

    std::string text;
    std::function<void(const std::string&)> check;
};
