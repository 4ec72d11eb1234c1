#include "compiler/source/source_reader.h"

#include <algorithm>
#include <utility>

#include "compiler/parser.h"
#include "core/files/fs_file.h"

static constexpr uint16_t readSharedMode = 0x20;  // of the file hooks

orxSourceReader::~orxSourceReader() {
    for (File& file : files) OrxFSCloseFile(file.handle);
}

const char* orxSourceReader::CurrentName() const {
    return files.empty() ? "" : files.back().name.c_str();
}

// In the current directory, and then in the others.
int16_t orxSourceReader::Find(const char* name, const std::string& directories, std::string& path) const {
    constexpr const char* extension = "ORX";
    constexpr int16_t here = 1, inDirectories = 2;
    int16_t places = directories.empty() ? here : here | inDirectories;
    char found[4096];
    int16_t error = OrxFSSearchPath(&compiler.instance, places, directories.c_str(), name, 1, &extension,
                                    found, sizeof(found));
    if (!error) path = found;
    return error;
}

int16_t orxSourceReader::OpenMainSource(const char* name) {
    files.emplace_back();
    if (!name) return compiler.errors.Raise(Message::BadFileName);
    files.back().name = name;
    std::string path;
    if (int16_t error = Find(name, {}, path)) {
        compiler.errors.RaiseError(error, name);
        return error;
    }
    files.back().handle = OrxFSOpenFile(&compiler.instance, path.c_str(), readSharedMode);
    if (files.back().handle) return 0;
    compiler.errors.RaiseError(Message::FileNotFound, name);
    return Message::BadFileName;
}

void orxSourceReader::OpenInclude(const std::string& name) {
    if (files.size() > deepestInclude) {
        compiler.errors.RaiseError(Message::IncludesTooDeep, deepestInclude);
        compiler.errors.Stop(Message::IncludesTooDeep);
    }
    std::string path;
    if (int16_t error = Find(name.c_str(), compiler.instance.sourcePath, path)) {
        compiler.errors.RaiseError(error, name);
        compiler.errors.Stop(error);
    }
    orxFsFile* handle = OrxFSOpenFile(&compiler.instance, path.c_str(), readSharedMode);
    if (!handle) {
        compiler.errors.RaiseError(Message::CannotOpenInclude, path);
        compiler.errors.Stop(Message::FileSystemError);
    }
    uint32_t line = compiler.scanner.Line();
    if (!IsInInclude()) includeLine = line;
    files.emplace_back();
    files.back().name = name;
    files.back().handle = handle;
    files.back().resumeLine = line;
    compiler.scanner.Restart(1);
}

bool orxSourceReader::WrapInput() {
    if (!IsInInclude()) return true;
    uint32_t line = files.back().resumeLine;
    OrxFSCloseFile(files.back().handle);
    files.pop_back();
    if (!IsInInclude()) includeLine = 0;
    compiler.scanner.Restart(line);
    return false;
}

// The end of the data reads as a block that holds its mark.
void orxSourceReader::ReadBlock(File& file) {
    file.position = 0;
    file.size = OrxFSReadFile(file.handle, file.block.data(), uint16_t(file.block.size()));
    if (file.handle->Failed()) compiler.errors.Stop(compiler.errors.Raise(Message::FileSystemError));
    if (file.size == 0) file.block[file.size++] = endOfFile;
}

bool orxSourceReader::ReadLine(std::string& text) {
    File& file = files.back();
    if (char lineEnd = std::exchange(file.pushedBack, '\0')) {
        text += lineEnd;
        return true;
    }
    while (!file.hasEnded) {
        if (file.position == file.size) ReadBlock(file);
        const char* block = file.block.data();
        const char* next = block + file.position;
        if (std::exchange(file.skipsLineFeed, false) && *next == '\n') next++;
        const char* end = std::find_if(next, block + file.size, [](char character) {
            return character == '\n' || character == '\r' || character == endOfFile;
        });
        bool isComplete = end != block + file.size;
        text.append(next, end + isComplete);
        file.position = uint16_t(end + isComplete - block);
        if (!isComplete) continue;
        file.hasEnded = *end == endOfFile;
        file.skipsLineFeed = *end == '\r';
        if (file.skipsLineFeed) text.back() = '\n';
        return true;
    }
    return false;
}
