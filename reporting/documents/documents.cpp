/*
 * Keeps the list of open documents and which of them is active. New and opened documents both pass
 * through Add, which appends and activates them, while FindFile keeps one file from being open
 * twice, both on opening and on saving.
 */
#include "reporting/documents/documents.h"

#include <algorithm>
#include <filesystem>

#include "reporting/files/file_error.h"

namespace reporting {

std::shared_ptr<Document> Documents::Find(std::string_view name) const {
    auto found = std::ranges::find_if(documents, [&](auto& document) { return document->Name() == name; });
    return found == documents.end() ? nullptr : *found;
}

bool Documents::IsOpen(const std::shared_ptr<Document>& document) const {
    return std::ranges::find(documents, document) != documents.end();
}

std::shared_ptr<Document> Documents::FindFile(const std::string& path) const {
    std::error_code failure;
    // Compares the files themselves, not the spelling of their paths, so a relative path or a link
    // is recognized too. With an error code, a file that doesn't exist counts as different instead
    // of throwing.
    for (const std::shared_ptr<Document>& document : documents) {
        if (!document->Path().empty() && std::filesystem::equivalent(document->Path(), path, failure))
            return document;
    }
    return nullptr;
}

std::shared_ptr<Document> Documents::Create() {
    std::string name;
    do {
        // The counter doesn't go back when documents are closed. If "Document1" was opened from a
        // file, the first new one becomes "Document2".
        name = "Document" + std::to_string(++created);
    } while (Find(name));
    return Add(Document::Create(name));
}

std::shared_ptr<Document> Documents::Open(const std::string& path) {
    if (std::shared_ptr<Document> open = FindFile(path)) return active = open;
    return Add(Document::Open(path));
}

std::shared_ptr<Document> Documents::Add(std::shared_ptr<Document> document) {
    // The list takes its copy first, since the move below empties the parameter.
    documents.push_back(document);
    return active = std::move(document);
}

void Documents::Save(Document& document, const std::string& path) {
    std::shared_ptr<Document> other = FindFile(path);
    if (other && other.get() != &document) {
        throw FileError(FileFault::other, path + " is open. Close it, or save under another name.");
    }
    document.Save(path);
}

void Documents::Close(const std::shared_ptr<Document>& document) {
    std::erase(documents, document);
    if (active == document) active = documents.empty() ? nullptr : documents.back();
}

}  // namespace reporting
