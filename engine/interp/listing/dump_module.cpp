/*
 * Implements the entry point that dumps a module: it derives the names of the source and listing
 * files from the given path, binds the module under a LoadGuard, lets ListingWriter make the whole
 * text in memory, writes that and unloads the module.
 */
#include <array>
#include <memory>

#include "core/errors/error.h"
#include "core/files/file_name.h"
#include "core/instance/instance.h"
#include "core/orx_file_search.h"
#include "interp/listing/listing_writer.h"
#include "interp/modules/module_manager.h"

// The extensions are texts of the engine.

static constexpr ORX_ERROR cannotCreate = -1;

namespace {

struct CloseFile {
    void operator()(orxFsFile* file) const { OrxFSCloseFile(file); }
};
using File = std::unique_ptr<orxFsFile, CloseFile>;

}  // namespace

// Gets its own copy of the parts, so the caller can derive several names from the same ones.
static std::string nameWith(FileName parts, const std::string& extension) {
    parts.extension = extension.substr(1);
    return joinPath(parts);
}

static std::string readAll(orxFsFile* file) {
    std::string text;
    std::array<char, 4096> block;
    while (uint16_t count = file ? OrxFSReadFile(file, block.data(), uint16_t(block.size())) : 0)
        text.append(block.data(), count);
    return text;
}

static ORX_ERROR writeAll(orxFsFile* file, std::string_view text) {
    // Stays below 65536, which would become 0 in the uint16_t length.
    constexpr size_t largestWrite = 0x8000;
    for (; !text.empty(); text.remove_prefix(std::min(largestWrite, text.size())))
        OrxFSWriteFile(file, text.data(), uint16_t(std::min(largestWrite, text.size())));
    return OrxFSCloseFile(file);
}

ORX_ERROR OrxDumpModule(orxInstance* instance, const char* file) {
    return resultOf([&]() -> ORX_ERROR {
        FileName parts;
        if (!file || splitPath(file, parts)) return Message::BadFileName;
        File source(OrxFSOpenFile(instance, nameWith(parts, instance->Text(Message::SourceExtension)).c_str(),
                                  ORX_READ_TEXT));
        // Creating the file comes before loading, so a failure leaves the module untouched.
        File listing(OrxFSCreatFile(
            instance, nameWith(parts, instance->Text(Message::ListingExtension)).c_str(), 0, nullptr));
        if (!listing) return cannotCreate;

        LoadGuard guard(*instance);
        Module& module = findOrBindModule(*instance, file, parts.baseName);
        // Must outlive the writer, which only has a view of it.
        std::string sourceText = readAll(source.get());
        std::string text = ListingWriter(*instance, module, sourceText).Write();
        // From here on, writeAll owns the file and closes it.
        ORX_ERROR written = writeAll(listing.release(), text);
        ORX_ERROR error = unloadModule(*instance, module);
        return error ? error : written;
    });
}
