/*
 * Searches and replaces in whichever pane is active when a button is pressed, as the pane is asked
 * for anew each time. The fields start from the shared SearchState, and TakeSearch writes them
 * back before each search, so the next dialog begins with them. What was not found, or how many
 * matches were replaced, goes out as a signal.
 */
#include "editor/windows/find_dialog.h"

#include <QPushButton>
#include <QShortcut>

#include "editor/windows/text_edit.h"
#include "editor/windows/ui_find_dialog.h"
#include "windows/engine_text.h"
#include "windows/known_characters.h"

MacroFindDialog::MacroFindDialog(QWidget* parent, SearchState& searchState, bool replaces,
                                 std::function<TextEdit*()> activePane)
    : QDialog(parent),
      ui(std::make_unique<Ui::FindDialog>()),
      search(searchState),
      pane(std::move(activePane)) {
    ui->setupUi(this);
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(replaces ? "Replace" : "Find");
    for (QWidget* widget :
         {static_cast<QWidget*>(ui->replacementLabel), static_cast<QWidget*>(ui->replacement),
          static_cast<QWidget*>(ui->replace), static_cast<QWidget*>(ui->replaceAll)})
        widget->setVisible(replaces);
    for (QLineEdit* field : {ui->text, ui->replacement}) field->setValidator(new KnownCharacters(field));
    ui->text->setText(search.text);
    ui->text->selectAll();
    ui->replacement->setText(search.replacement);
    ui->matchCase->setChecked(search.matchesCase);
    connect(ui->findNext, &QPushButton::clicked, this, &MacroFindDialog::FindNext);
    new QShortcut(QKeySequence::FindNext, this, this, &MacroFindDialog::FindNext);
    connect(ui->replace, &QPushButton::clicked, this, [this] { Replace(false); });
    connect(ui->replaceAll, &QPushButton::clicked, this, [this] { Replace(true); });
    adjustSize();
}

// Defined here because the header only declares Ui::FindDialog, and unique_ptr needs the whole
// type to delete it.
MacroFindDialog::~MacroFindDialog() = default;

void MacroFindDialog::BeginNext() {
    ui->text->setFocus();
    ui->text->selectAll();
}

TextSearch MacroFindDialog::TakeSearch() {
    search.text = ui->text->text();
    search.matchesCase = ui->matchCase->isChecked();
    // A dialog that only finds has its replacement field hidden, and must not overwrite the
    // replacement kept from an earlier one.
    if (!ui->replacement->isHidden()) search.replacement = ui->replacement->text();
    wanted = toEngineText(search.text);
    return {wanted, search.matchesCase, ui->up->isChecked()};
}

void MacroFindDialog::FindNext() {
    TextEdit* active = pane();
    // An empty field ends this before TakeSearch, so the last search stays stored.
    if (!active || ui->text->text().isEmpty()) return;
    if (!active->Find(TakeSearch())) Q_EMIT notFound(search.text);
}

void MacroFindDialog::Replace(bool all) {
    TextEdit* active = pane();
    if (!active || ui->text->text().isEmpty()) return;
    if (active->Text().rules.isReadOnly) return active->RefuseEdit();
    // The selection may be the match that was found last.
    TextRange selection = active->Text().Selection();
    // Puts the caret before the selection as seen in the direction of the search. If columns 4 to
    // 7 are selected, a search down starts at 4 and one up at 7, so that the selected match is
    // found again and replaced, not skipped.
    active->Text().MoveCaret(ui->up->isChecked() ? selection.end : selection.start);

    std::string replacement = toEngineText(ui->replacement->text());
    if (all) {
        Q_EMIT replacedAll(active->ReplaceAll(TakeSearch(), replacement));
    } else if (active->Find(TakeSearch())) {
        // Kept now, because replacing changes the selection. Together with the caret afterwards it
        // spans the inserted text.
        TextPosition start = active->Text().Selection().start;
        active->ReplaceSelection(replacement);
        // The next search goes on from here, in either direction.
        active->Select({start, active->Text().Caret()});
    } else {
        Q_EMIT notFound(search.text);
    }
}
