#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "designeragent/document/formula_text.h"
#include "reporting/application/modules.h"
#include "reporting/databases/capabilities.h"
#include "reporting/files/universe_file.h"
#include "reporting/files/universe_links.h"
#include "reporting/universe/command_history.h"

enum class DocumentChange {
    contents,   // something in the universe, also by undo and redo
    selection,  // what is selected in it
    file        // its file, its name or whether it counts as modified
};

class StructureDrawing;

// Listening ends when this is destroyed.
using Subscription = std::shared_ptr<void>;

// An open universe. It is changed by commands, which are undone and redone one by one:
//
//     document.Run("New Class", [](reporting::Universe& universe) { universe.AddClass({...}); });
class UniverseDocument : public reporting::ModuleObject {
public:
    UniverseDocument();                                  // a new universe
    explicit UniverseDocument(const std::string& path);  // throws a FileError
    explicit UniverseDocument(
        const reporting::UniverseSnapshot& contents);  // a new one that has these already

    const reporting::Universe& Universe() const { return file.Universe(); }

    // If the action throws, nothing has changed. The menu shows the name behind Undo and Redo. A text that is
    // being typed into the formula bar is stored before.
    void Run(const std::string& name, const std::function<void(reporting::Universe&)>& action);
    // Extends the last command if it has this name, as for text that is typed in a row.
    void RunMerged(const std::string& name, const std::function<void(reporting::Universe&)>& action);
    const std::string& UndoName() const { return history.UndoName(); }  // empty: nothing to undo
    const std::string& RedoName() const { return history.RedoName(); }
    void Undo();
    void Redo();
    // Removes an element that was just added. If adding it was the last command, that is dropped instead of
    // undone by a new one.
    void RemoveAdded(reporting::ElementReference element);

    // Links another universe, whose tables and classes can then be used here. Throws a UniverseError or
    // FileError.
    void Link(const std::string& path);
    const reporting::UniverseFile& File() const { return file; }
    // Errors of linked universes when the file was opened.
    const std::vector<std::string>& LinkProblems() const { return linkProblems; }

    // These don't count as changes: they can't be undone and needn't be saved. Select stores a text in the
    // formula bar first.
    void Select(reporting::Selection selection);
    void SetView(int number, const std::string& value);  // Universe::view
    void KeepPlaces(const StructureDrawing& drawing);    // stores the places that the drawing has chosen

    // Throws a FileError, after which nothing has changed.
    void Save(const std::string& path);
    bool IsModified() const { return Universe().IsModified(); }
    const std::string& Path() const { return file.Path(); }  // empty: never saved
    std::string Name() const;                                // as titles show it
    std::string ProposedFileName() const;
    bool CanBeWritten() const { return file.CanBeWritten(); }
    bool HasChangedOnDisk() const { return file.HasChangedOnDisk(); }
    const platform::FileVersion& VersionOfFile() const { return file.Version(); }
    // Loads what another program has saved, as a command. False: the universe has unsaved changes.
    bool Reload();
    // Restores unsaved changes as a command. They were made to the given version of the file: a newer one
    // counts as changed on disk.
    void Recover(const reporting::UniverseSnapshot& changed, const platform::FileVersion& former);
    // For an export, which may give the universe another file.
    reporting::UniverseFile& FileToExport();
    void Exported() { Notify(DocumentChange::file); }
    std::string Folder() const { return file.Folder(); }
    // Connects to the universe's database. May ask the user for a password, once for each connection.
    std::unique_ptr<reporting::Connection> Connect() const;
    void AccountWasRefused() const;  // the next Connect asks for the password again

    reporting::DatabaseCapabilities databaseCan;  // known after the first connection

    // Asks the universe's database. Where it gives no answer, nothing comes of it. Windows set it, since a
    // user may stop the question.
    std::function<void(const std::function<void(const reporting::Universe&, reporting::Connection&)>&)>
        askDatabase;

    bool isReadOnly = false;  // commands are refused with a UniverseError

    [[nodiscard]] Subscription Listen(std::function<void(DocumentChange)> listener);

    FormulaText formula;

private:
    void RunBy(const std::function<void()>& run);
    void Notify(DocumentChange change);
    const std::string& UnnamedFile() const;

    reporting::UniverseFile file;
    reporting::CommandHistory history{file.Universe()};
    std::vector<std::weak_ptr<std::function<void(DocumentChange)>>> listeners;
    std::string storedConnection;  // as the file has it
    mutable std::string newName;   // chosen on first use, so that numbers are consecutive
    std::vector<std::string> linkProblems;
};
