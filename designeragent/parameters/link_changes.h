#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"

// The links of a universe while a user changes them. All of it happens to a copy, until the changes are
// wanted.
class LinkChanges {
public:
    // The universe will have the connection that its text names by then.
    LinkChanges(const UniverseDocument& ofDocument, const std::string& chosenConnectionText);
    LinkChanges(const LinkChanges&) = delete;

    std::vector<reporting::LinkedUniverse> Links() const;  // as they will be, without those that links bring
    bool IsNew(std::size_t place) const;
    bool HasChanges() const { return !history.UndoName().empty(); }

    // What can't be linked throws an error that says why. Adding what was just removed takes the removal
    // back, and the other way round.
    void Add(const std::string& path);  // one that is listed already stays as it is
    void Remove(std::size_t place);
    void Adopt(std::size_t place);  // ends the link and keeps what came through it
    // Another file in place of the present one.
    bool IsOtherUniverse(std::size_t place, const std::string& path) const;
    void Replace(std::size_t place, const std::string& path);

    void PutInto(reporting::Universe& universe) const;

private:
    std::unique_ptr<reporting::UniverseFile> Open(const std::string& path) const;
    void Run(const std::string& name, const std::function<void()>& change);

    const UniverseDocument& document;
    const std::string& connectionText;
    reporting::Universe changed;
    reporting::CommandHistory history{changed};
};
