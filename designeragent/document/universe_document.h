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
#include "reporting/universe/removal.h"

enum class DocumentChange {
    contents,   // something in the universe, also by undo and redo
    selection,  // what is selected in it
    file        // its file, its name or whether it counts as modified
};

class StructureDrawing;

// Listening ends when this is destroyed.
using Subscription = std::shared_ptr<void>;

// A universe that is open for changes. Everybody reads it here and changes it by commands, which are undone
// and redone one by one:
//
//     document.Run("New Class", [](reporting::Universe& universe) {
//         return universe.AddClass({...}).Id() != 0;
//     });
class UniverseDocument : public reporting::ModuleObject {
public:
    UniverseDocument();                                  // a new universe
    explicit UniverseDocument(const std::string& path);  // throws a FileError
    explicit UniverseDocument(
        const reporting::UniverseSnapshot& contents);  // a new one that has these already

    const reporting::Universe& Universe() const { return file.Universe(); }

    // The action answers whether it succeeded; if not, or when it throws, nothing has changed. The name
    // stands behind Undo and Redo in the menu. A text that is being typed into the formula bar is stored
    // before.
    bool Run(const std::string& name, const std::function<bool(reporting::Universe&)>& action);
    // The same as a part of the last command, if that has this name: for letters that are typed in a row.
    bool RunFurther(const std::string& name, const std::function<bool(reporting::Universe&)>& action);
    const std::string& UndoName() const { return history.UndoName(); }  // empty: nothing to undo
    const std::string& RedoName() const { return history.RedoName(); }
    void Undo();
    void Redo();
    // Takes out again what a user has just added and doesn't want. Nothing of it stays in the Edit menu
    // unless other commands followed.
    void RemoveAdded(reporting::ElementReference element);

    // Uses the tables and classes of another universe here. A UniverseError or FileError tells why it can't.
    void Link(const std::string& path);
    const reporting::UniverseFile& File() const { return file; }
    // What the user has to know of linked universes that couldn't be taken over at opening.
    const std::vector<std::string>& LinkProblems() const { return linkProblems; }

    // None of these is a change that can be undone or has to be saved. A text in the formula bar is stored
    // before the selection changes.
    void Select(reporting::Selection selection);
    void SetView(int number, const std::string& value);  // Universe::view
    void KeepPlaces(const StructureDrawing& drawing);    // that it has found for tables without one

    // What fails throws a FileError and leaves all as it was.
    void Save(const std::string& path);
    bool IsModified() const { return Universe().IsModified(); }
    const std::string& Path() const { return file.Path(); }  // empty: never saved
    std::string Name() const;                                // as titles show it
    std::string ProposedFileName() const;
    bool CanBeWritten() const { return file.CanBeWritten(); }
    bool HasChangedOnDisk() const { return file.HasChangedOnDisk(); }
    const platform::FileVersion& VersionOfFile() const { return file.Version(); }
    // Takes over what another program has saved, as a command. False: the universe has changes of its own.
    bool FollowFile();
    // Puts back changes that were made to this version of the file, as a command. What others have saved
    // since counts as a change on disk.
    void Recover(const reporting::UniverseSnapshot& changed, const platform::FileVersion& former);
    // For whoever keeps universes elsewhere, which may give them another file.
    reporting::UniverseFile& FileToExport();
    void Exported() { Tell(DocumentChange::file); }
    std::string Folder() const { return file.Folder(); }
    // To the universe's database. It may ask the user for a password, once for each connection.
    std::unique_ptr<reporting::Connection> Connect() const;
    void AccountWasRefused() const;  // so the next time it asks again

    reporting::DatabaseCapabilities databaseCan;  // as far as it was asked

    bool isReadOnly = false;  // commands are refused with a UniverseError

    [[nodiscard]] Subscription Listen(std::function<void(DocumentChange)> listener);

    FormulaText formula;

    // What was cut last in the structure window, which may have been closed since.
    struct CutElements {
        std::string block;  // on the clipboard
        reporting::Removal removal;
    };
    CutElements cutFromDrawing;

private:
    bool RunBy(const std::function<bool()>& run);
    void Tell(DocumentChange change);
    const std::string& UnnamedFile() const;

    reporting::UniverseFile file;
    reporting::CommandHistory history{file.Universe()};
    std::vector<std::weak_ptr<std::function<void(DocumentChange)>>> listeners;
    std::string storedConnection;  // as the file has it
    mutable std::string newName;   // once somebody has asked for it, so that numbers are seen in a row
    std::vector<std::string> linkProblems;
};
