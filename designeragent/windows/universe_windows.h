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

// An open universe on the screen: its document, its windows, and the commands that concern it as a whole. It
// ends with its universe window.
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
    // Brings the elements into sight there, if its window is open.
    void SelectInStructure(reporting::Selection elements);
    StructureDialogs& Dialogs() { return dialogs; }
    IntegrityWindows& Integrity() { return integrity; }
    const UniversePrinting& Printing() const { return printing; }

    // A further window, which is closed with the universe. The title names the universe behind it.
    QMdiSubWindow& AddWindow(QWidget& content, const QString& title);

    // A sheet that ends with the universe. Undo, redo, saving and closing wait until none has changes left to
    // apply, and until a name that is being typed is stored.
    void AddSheet(PropertySheet& sheet) override;
    void Execute(DesignerCommand command) override { frame.Execute(command); }
    bool AreSheetsSettled();  // asks the user

    void Show();             // brings the universe window to the front
    void StoreLayout();      // in the document
    void ReopenStructure();  // if its window was open when that was stored, or it has no file
    bool Save();             // false: not saved, and the user knows why
    bool MayClose();         // asks what to do with changes
    void Close();            // without a question

    QString FolderOfFile() const;         // that file dialogs begin in
    QString Name() const;                 // as titles show it
    void ShowFileInTitles(bool isShown);  // beside a namesake

    // As far as they exist: the universe window first.
    std::vector<QMdiSubWindow*> Windows() const;

    CommandTarget commands;

Q_SIGNALS:
    void closed();
    void optionsChanged();  // in the settings

protected:
    bool eventFilter(QObject* window, QEvent* event) override;

private:
    QString File() const;  // its whole path, or the name that it will have
    QString FileInTitle() const;
    bool IsFileGone() const;
    // What is typed in sheets and in the formula bar. Else the user is told the consequence for "%1".
    bool IsAllStored(const QString& consequence);
    void ShowStructure();
    bool IsStructureInSight() const;
    QMdiSubWindow& StructureWindow();  // which may be new, and isn't shown yet then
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
