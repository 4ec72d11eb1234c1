#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "editor/text/text_search.h"

namespace Ui {
class FindDialog;
}

class TextEdit;

// The last search, which is kept when the dialogs close.
struct SearchState {
    QString text;
    bool matchesCase = false;
    QString replacement = {};
};

// Finds and replaces text in the active pane.
class MacroFindDialog : public QDialog {
    Q_OBJECT

public:
    MacroFindDialog(QWidget* parent, SearchState& searchState, bool replaces,
                    std::function<TextEdit*()> activePane);
    ~MacroFindDialog() override;

    void BeginNext();  // selects the text, so that typing replaces it

Q_SIGNALS:
    void notFound(const QString& text);
    void replacedAll(std::size_t count);

private:
    TextSearch TakeSearch();  // from the fields, and stores it
    void FindNext();
    void Replace(bool all);

    std::unique_ptr<Ui::FindDialog> ui;
    SearchState& search;
    std::string wanted;  // in the engine's code page
    std::function<TextEdit*()> pane;
};
