#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "reporting/documents/document.h"

namespace reporting {

// The open documents, in the order in which they were opened. Others hold weak pointers.
class Documents {
public:
    const std::vector<std::shared_ptr<Document>>& All() const { return documents; }
    std::shared_ptr<Document> Find(std::string_view name) const;  // null: none
    bool IsOpen(const std::shared_ptr<Document>& document) const;
    std::shared_ptr<Document> Active() const { return active; }  // null: none is open
    void Activate(const std::shared_ptr<Document>& document) { active = document; }

    // Both make the document the active one. A file that is open already isn't opened again.
    std::shared_ptr<Document> Create();
    std::shared_ptr<Document> Open(const std::string& path);  // throws a FileError

    // Refuses the file of another open document. Throws a FileError.
    void Save(Document& document, const std::string& path);
    // Discards unsaved changes. The document that was opened last becomes the active one.
    void Close(const std::shared_ptr<Document>& document);

private:
    std::shared_ptr<Document> FindFile(const std::string& path) const;
    std::shared_ptr<Document> Add(std::shared_ptr<Document> document);

    std::vector<std::shared_ptr<Document>> documents;
    std::shared_ptr<Document> active;
    int created = 0;
};

}  // namespace reporting
