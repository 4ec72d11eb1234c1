#pragma once

#include <functional>

#include "designeragent/windows/sql/sql_editor.h"

// Edits the SELECT or WHERE text of an object or a condition.
class ObjectSqlEditor : public SqlEditor {
    Q_OBJECT

public:
    // `checkText` checks `editedText`, which holds the typed text during that call.
    ObjectSqlEditor(QWidget* parent, const reporting::Universe& ofUniverse,
                    reporting::ElementReference ofItem, std::string& editedText, const QString& title,
                    std::function<void()> checkText);

private:
    void Initialise() override;
    std::string LoadText() const override { return text; }
    void StoreText(const std::string& typed) override { text = typed; }
    void CheckText(const std::string& typed) override;
    std::string ExpandText(const std::string& typed) const override;

    const reporting::Universe& universe;
    reporting::ElementReference item;
    std::string& text;
    std::function<void()> check;
};
