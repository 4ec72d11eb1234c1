#pragma once

#include <memory>
#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"

// Changes of the links of a universe that are noted down until they are wanted.
class LinkChanges {
public:
    struct Link {
        std::uint32_t number = 0;  // 0: it will be new
        std::string name{}, file{}, description{};
    };

    struct Loss {
        // The universe's own joins and aliases, then objects and conditions that came through the link.
        std::vector<std::string> elements;
        std::vector<std::string> users;  // its own objects and conditions, whose texts need what is gone

        bool IsEmpty() const { return elements.empty() && users.empty(); }
    };

    // The universe will have the connection that its text names by then.
    LinkChanges(const UniverseDocument& ofDocument, const std::string& chosenConnectionText);
    LinkChanges(const LinkChanges&) = delete;

    const std::vector<Link>& Links() const { return links; }  // as they will be

    std::size_t CountChanges() const { return changes.size(); }

    // What can't be linked throws an error that says why.
    void Add(const std::string& path);  // one that is listed already stays as it is
    void Remove(std::size_t place);
    void Adopt(std::size_t place);  // ends the link and keeps what came through it
    // Another file in place of the present one.
    bool IsOtherUniverse(std::size_t place, const std::string& path) const;
    Loss LostBy(std::size_t place, const std::string& path) const;
    Loss LostWith(std::size_t place) const;  // when the link ends
    void Replace(std::size_t place, const std::string& path);

    void Apply(reporting::Universe& universe) const;  // in the order in which they were made

private:
    enum class Kind { add, remove, adopt, replace };
    struct Change {
        Kind kind;
        Link link;
        std::shared_ptr<const reporting::UniverseFile> linked{};  // that is added or put in its place
        bool isAdopted = false;                                   // an added one that ends at once
    };

    std::shared_ptr<const reporting::UniverseFile> Open(const std::string& path) const;
    Loss LostAfter(const std::function<void(reporting::Universe&)>& change) const;
    Change* PendingFileOf(const Link& link);

    const UniverseDocument& document;
    const std::string& connectionText;
    std::vector<Link> links;
    std::vector<Change> changes;
};
