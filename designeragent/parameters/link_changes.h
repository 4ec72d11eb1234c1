#pragma once

#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"

// The links of a universe, as edited in a dialog. They are changed in a copy, which PutInto writes to the
// universe.
class LinkChanges {
public:
    // The text of the connection is edited in the same dialog, and is read when a universe is linked.
    LinkChanges(const UniverseDocument& ofDocument, const std::string& chosenConnectionText);
    LinkChanges(const LinkChanges&) = delete;

    std::vector<reporting::LinkedUniverse> Links() const;  // without the links of linked universes
    bool IsNew(std::size_t place) const;
    bool HasChanges() const { return !history.UndoName().empty(); }

    // Throws an error for a universe that can't be linked. Adding a link that was just removed undoes the
    // removal, and the other way round.
    void Add(const std::string& path);  // one that is listed already stays as it is
    void Remove(std::size_t place);
    void Adopt(std::size_t place);  // ends the link and keeps what came through it
    // Links another file in place of the present one.
    bool IsOtherUniverse(std::size_t place, const std::string& path) const;
    void Replace(std::size_t place, const std::string& path);

    void PutInto(reporting::Universe& universe) const;

private:
    std::unique_ptr<reporting::UniverseFile> Open(const std::string& path) const;

    const UniverseDocument& document;
    const std::string& connectionText;
    reporting::Universe changed;
    reporting::CommandHistory history{changed};
};
