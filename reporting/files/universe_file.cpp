/*
 * Reads and writes a universe as rows of the SQLite database in its StoredFile. Opening fills the
 * universe from the tables, elements first, then checks it as a whole. Saving refills those tables
 * in the private copy and lets StoredFile replace the file. Path, revision and saved mark follow
 * only after that, so an exception on the way leaves them as they were.
 */
#include "reporting/files/universe_file.h"

#include <filesystem>

#include "platform/files.h"
#include "platform/user.h"
#include "reporting/databases/connection_text.h"
#include "reporting/databases/date_time.h"
#include "reporting/files/file_error.h"
#include "reporting/universe/consistency.h"
#include "reporting/universe/universe_text.h"

namespace reporting {

static constexpr FileFormat universeFormat{0x6d6b756e, 1, "universe"};

// Files never contain passwords.
static UniverseDefinition withoutPassword(UniverseDefinition definition) {
    ConnectionText connection(definition.connectionText);
    // The text is rewritten only if a password was taken out, so that another connection keeps its
    // exact wording.
    if (!connection.TakePassword().empty()) definition.connectionText = connection.Text();
    return definition;
}

std::string folderOfUniverse(const std::string& path) {
    // With the error code, a path that doesn't exist counts as no link instead of throwing.
    std::error_code ignored;
    const std::string file = std::filesystem::is_symlink(path, ignored) ? platform::realPath(path) : path;
    // The slash stays: "/data/sales" gives "/data/". Without a slash, npos + 1 wraps to 0 and the
    // folder is empty, as it is for a universe that was never saved.
    return file.substr(0, file.rfind('/') + 1);
}

UniverseFile::UniverseFile() : stored(universeFormat) {
    // SQLite numbers `place` itself when an insert leaves it out. Write relies on that to keep the
    // order of the elements, and ReadElements sorts by it.
    stored.Database().Execute(R"(
        CREATE TABLE universe(name TEXT PRIMARY KEY, content TEXT) WITHOUT ROWID;
        CREATE TABLE last_number(kind TEXT PRIMARY KEY, number INTEGER) WITHOUT ROWID;
        CREATE TABLE element(place INTEGER PRIMARY KEY, kind TEXT, id INTEGER, content TEXT);
        CREATE TABLE view(number INTEGER PRIMARY KEY, content BLOB))");
    universe.revision.created = toText(presentTime());
    universe.revision.createdBy = platform::userName();
}

UniverseFile::UniverseFile(const std::string& universePath)
    : stored(universeFormat, universePath), path(platform::absolutePath(universePath)) {
    // Three kinds of failure end in one FileError: values that can't be read, a failing query, and
    // elements that don't fit together. Errors of StoredFile were thrown before this body and pass
    // unchanged.
    std::string reason;
    try {
        ReadElements();
        ReadProperties();
        if (!isConsistent(universe)) reason = "Its elements don't fit together.";
    } catch (const UniverseError& error) {
        reason = error.what();
    } catch (const platform::SqliteError& error) {
        reason = error.what() + std::string(".");
    }
    if (!reason.empty()) throw FileError(FileFault::damaged, universePath + " is damaged. " + reason);
    universe.MarkSaved();
}

UniverseDefinition UniverseFile::DefinitionWithPath() const {
    UniverseDefinition definition = universe.Definition();
    // Only a connection with a database file is replaced. The universe itself keeps its own,
    // possibly relative, path.
    const ConnectionText whole = wholeConnection(definition.connectionText, Folder());
    if (!whole.DatabaseFile().empty()) definition.connectionText = whole.Text();
    return definition;
}

bool UniverseFile::CanBeWritten() const {
    // A new universe has no file yet that could refuse the writing.
    return path.empty() || platform::isWritable(path);
}

void UniverseFile::ReadElements() {
    platform::SqliteStatement elements =
        stored.Database().Prepare("SELECT kind, id, content FROM element ORDER BY place");
    for (elements.Start(); elements.Next();) {
        ElementKind kind = elementKindOf(elements.Text(0));
        // The type of the values is known only inside the visitor, so the content is read there,
        // for the one list whose kind matches the row.
        universe.VisitLists([&]<class Values>(ElementKind listKind, ElementList<Values>& list) {
            if (kind == listKind)
                list.Add(readValues<Values>(elements.Text(2)), static_cast<ElementId>(elements.Integer(1)));
        });
    }
}

// Rows with other names are passed over.
void UniverseFile::ReadProperties() {
    platform::SqliteStatement properties = stored.Database().Prepare("SELECT name, content FROM universe");
    for (properties.Start(); properties.Next();) {
        if (properties.Text(0) == "revision") {
            universe.revision = readValues<UniverseRevision>(properties.Text(1));
        } else if (properties.Text(0) == "definition") {
            universe.ModifyDefinition([&](UniverseDefinition& values) {
                values = readValues<UniverseDefinition>(properties.Text(1));
            });
        }
    }
    // The last number is stored apart from the elements, because they no longer show it once the
    // one with the highest number is deleted.
    platform::SqliteStatement numbers = stored.Database().Prepare("SELECT kind, number FROM last_number");
    for (numbers.Start(); numbers.Next();) {
        universe.VisitLists([&](ElementKind kind, auto& list) {
            if (nameOf(kind) == numbers.Text(0))
                list.ContinueNumbersBehind(static_cast<std::uint32_t>(numbers.Integer(1)));
        });
    }
    platform::SqliteStatement view = stored.Database().Prepare("SELECT number, content FROM view");
    for (view.Start(); view.Next();)
        universe.view[static_cast<std::int32_t>(view.Integer(0))] = view.Bytes(1);
}

void UniverseFile::Save(const std::string& newPath) {
    // The new revision is made in a copy. If writing or replacing the file throws, the universe
    // keeps its former number and dates.
    UniverseRevision revision = universe.revision;
    revision.modified = toText(presentTime());
    revision.modifiedBy = platform::userName();
    revision.number++;
    Write(revision);
    std::string target = platform::absolutePath(newPath);
    stored.Save(target);
    path = target;
    universe.revision = revision;
    universe.MarkSaved();
}

void UniverseFile::Write(const UniverseRevision& revision) {
    platform::SqliteDatabase& database = stored.Database();
    // Deleting and inserting form one transaction, committed after the last insert. Only these
    // four tables are emptied; others in the file stay.
    platform::SqliteTransaction transaction(database);
    database.Execute("DELETE FROM universe; DELETE FROM last_number; DELETE FROM element; DELETE FROM view");
    platform::SqliteStatement property = database.Prepare("INSERT INTO universe VALUES(?, ?)");
    property.Run("definition", writeValues(withoutPassword(universe.Definition())));
    property.Run("revision", writeValues(revision));
    platform::SqliteStatement number = database.Prepare("INSERT INTO last_number VALUES(?, ?)");
    platform::SqliteStatement element =
        database.Prepare("INSERT INTO element(kind, id, content) VALUES(?, ?, ?)");
    universe.VisitLists([&](ElementKind kind, const auto& list) {
        number.Run(nameOf(kind), list.LastNumber());
        // The insertion order becomes `place`, so the lists come back in the same order.
        for (const auto* one : list) element.Run(nameOf(kind), one->Id(), writeValues(**one));
    });
    platform::SqliteStatement view = database.Prepare("INSERT INTO view VALUES(?, ?)");
    for (const auto& [viewNumber, content] : universe.view)
        view.Run(viewNumber, platform::SqliteBytes{content});
    transaction.Commit();
}

}  // namespace reporting
