#pragma once

#include <QObject>
#include <QPointer>
#include <memory>
#include <vector>

#include "designeragent/commands/command_target.h"
#include "designeragent/document/universe_document.h"
#include "designeragent/windows/catalogue/structure_updates.h"
#include "designeragent/windows/check/integrity_windows.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/edited_universe.h"
#include "designeragent/windows/print/universe_printing.h"
#include "designeragent/windows/structure/structure_dialogs.h"
#include "designeragent/windows/window_place.h"

class PropertySheet;
class QMdiSubWindow;
class StructurePane;
class ClassTreePane;

// An open universe: its document, its windows, and the commands that concern it as a whole. It closes with
// its universe window.
class UniverseWindows : public QObject, public EditedUniverse {
    Q_OBJECT

public:
    UniverseWindows(DesignerFrame& programFrame, std::unique_ptr<UniverseDocument> openDocument);
    ~UniverseWindows() override;

    DesignerFrame& Frame() const override { return frame; }
    UniverseDocument& Document() const override { return *document; }
    QWidget* DialogParent() override;
    ClassTreePane& Classes() const { return *classes; }
    StructurePane* Structure() const;  // null: its window isn't open
    // Selects the elements, and scrolls to them if the structure window is open.
    void SelectInStructure(reporting::Selection elements);
    StructureDialogs& Dialogs() { return dialogs; }
    IntegrityWindows& Integrity() { return integrity; }
    const UniversePrinting& Printing() const { return printing; }

    // Adds a window that closes with the universe. Its title begins with the universe's name.
    QMdiSubWindow& AddWindow(QWidget& content, const QString& title);

    // Adds a sheet that closes with the universe. Undo, redo, saving and closing first store a name that is
    // being typed, and ask about changes that aren't applied.
    void AddSheet(PropertySheet& sheet) override;
    void Execute(DesignerCommand command) override { frame.Execute(command); }
    bool MaybeApplySheets();  // asks the user about changes

    void Show();             // brings the universe window to the front
    void StoreLayout();      // in the document
    void ReopenStructure();  // if it was open when the universe was saved, or without a file
    bool Save();             // false: not saved
    bool MayClose();         // asks what to do with changes
    void Close();            // without a question

    QString FolderOfFile() const;         // where file dialogs start
    QString Name() const;                 // as titles show it
    void ShowFileInTitles(bool isShown);  // if another universe has the same name

    // The open windows, the universe window first.
    std::vector<QMdiSubWindow*> Windows() const;

    CommandTarget commands;

Q_SIGNALS:
    void closed();
    void optionsChanged();  // in the settings

protected:
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    QString File() const;  // its path, or the name of a new universe
    QString FileInTitle() const;
    bool IsFileGone() const;
    bool ApplyAll();  // the changes in sheets and in the formula bar
    void ShowStructure();
    bool IsStructureInSight() const;
    QMdiSubWindow& StructureWindow();  // creates it if needed, but doesn't show it
    bool SaveAs();
    bool SaveIn(const std::string& path);
    void AddCommands();
    void ShowTitles();
    WindowPlacement StoredPlace(UniverseView view) const;
    void PlaceUniverseWindow();
    void StoreStructureLayout();

    DesignerFrame& frame;
    std::unique_ptr<UniverseDocument> document;
    Subscription subscription;
    struct Window {
        QPointer<QMdiSubWindow> window;
        QString title;
    };
    std::vector<Window> windows;  // the universe window first
    std::vector<QPointer<PropertySheet>> sheets;
    ClassTreePane* classes;
    WindowPlace* place;
    QPointer<WindowPlace> structurePlace;
    QPointer<StructurePane> structure;
    StructureDialogs dialogs{*this};
    StructureUpdates updates{*this};
    IntegrityWindows integrity{*this};
    UniversePrinting printing{*this};
    bool isFileInTitles = false;
    bool isClosing = false;
};
