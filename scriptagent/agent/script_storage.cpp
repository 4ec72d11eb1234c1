/*
 * Keeps scripts as named entries in a storage inside a document's file. Writing goes to the first
 * name in the list, while loading and listing read the first storage that the document has, so
 * documents of older programs can still be read. Clearing goes through all the names. Changes mark
 * the document as modified.
 */
#include "scriptagent/agent/script_storage.h"

#include <algorithm>
#include <iterator>
#include <optional>

namespace {

// Older programs used the last two. New scripts are stored in the first.
constexpr const char* storages[] = {"Script\u00b7|", "Script|", "Script\uff77|"};

// Null if the document has none of them. The search follows the order of the array, so the current
// name is taken before an older one.
const char* storageOf(reporting::Document& document) {
    auto found =
        std::ranges::find_if(storages, [&](const char* name) { return document.File().HasStorage(name); });
    return found == std::end(storages) ? nullptr : *found;
}

}  // namespace

bool scriptStorage::store(reporting::Document* document, const std::string& name, const std::string& text) {
    if (!document) return false;
    if (!document->File().HasStorage(storages[0])) document->File().CreateStorage(storages[0]);
    document->File().WriteEntry(storages[0], name, text);
    document->SetModified();
    return true;
}

bool scriptStorage::load(reporting::Document* document, const std::string& name, std::string& text) {
    const char* storage = document ? storageOf(*document) : nullptr;
    std::optional<std::string> content = storage ? document->File().ReadEntry(storage, name) : std::nullopt;
    // On failure the caller's text stays as it was.
    if (content) text = *content;
    return content.has_value();
}

bool scriptStorage::clear(reporting::Document* document) {
    if (!document) return false;
    for (const char* storage : storages) {
        if (document->File().HasStorage(storage)) document->File().DeleteStorage(storage);
    }
    document->SetModified();
    return true;
}

bool scriptStorage::list(reporting::Document* document, std::vector<std::string>& names) {
    const char* storage = document ? storageOf(*document) : nullptr;
    // A storage without entries still counts as success and adds no names.
    if (!storage) return false;
    std::ranges::move(document->File().EntryNames(storage), std::back_inserter(names));
    return true;
}
