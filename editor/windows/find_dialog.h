#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "editor/text/text_search.h"

namespace Ui {
class FindDialog;
}

class TextEdit;

// What is looked for, and what replaces it. Both outlive the dialogs.
struct SearchState {
    QString text;
    bool matchesCase = false;
    QString replacement = {};
};

// Finds, and replaces when it is made for that, in the text pane that is active.
class MacroFindDialog : public QDialog {
    Q_OBJECT

public:
    MacroFindDialog(QWidget* parent, SearchState& searchState, bool replaces,
                    std::function<TextEdit*()> activePane);
    ~MacroFindDialog() override;

    void BeginNext();  // what is typed replaces the last search

Q_SIGNALS:
    void notFound(const QString& text);
    void replacedAll(std::size_t count);

private:
    TextSearch TakeSearch();  // what the dialog says, which is remembered
    void FindNext();
    void Replace(bool all);

    std::unique_ptr<Ui::FindDialog> ui;
    SearchState& search;
    std::string wanted;  // as the engine writes it
    std::function<TextEdit*()> pane;
};
