#include "compiler/source/source_reader.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "compiler/parser.h"
#include "core/files/fs_file.h"
#include "core/files/paths.h"
#include "core/orx_file_search.h"
#include "platform/files.h"
#include "platform/letter_case.h"
#include "platform/text.h"
#include "platform/text_parts.h"

static constexpr const char* extension = "ORX";

SourceReader::~SourceReader() {
    for (File& file : files) OrxFSCloseFile(file.handle);
}

const char* SourceReader::CurrentName() const {
    return files.empty() ? "" : files.back().name.c_str();
}

const char* SourceReader::IncludedFile() const {
    return IsInInclude() ? files.back().path : nullptr;
}

std::string SourceReader::PlaceOf(uint32_t read) const {
    const Stretch& stretch = *std::prev(std::ranges::upper_bound(stretches, read, {}, &Stretch::read));
    const std::string line = "line " + std::to_string(stretch.line + read - stretch.read);
    return stretch.file == CurrentName() ? line
                                         : line + " of " + stretch.file.substr(folderOf(stretch.file).size());
}

// The next line is one of another file than the last one.
void SourceReader::BeginStretch(uint32_t line) {
    compiler.scanner.Restart(line);
    stretches.push_back({files.back().name, line, compiler.scanner.LinesRead()});
}

int16_t SourceReader::OpenMainSource(const char* name) {
    files.emplace_back();
    if (!name) return compiler.errors.Raise(Message::BadFileName);
    files.back().name = name;
    BeginStretch(1);
    std::string path;
    if (int16_t error = FileSearch{extension, {}, {}}.Find(&compiler.instance, name, path)) {
        compiler.errors.RaiseError(error, name);
        return error;
    }
    folder = folderOf(path);
    files.back().handle = OrxFSOpenFile(&compiler.instance, path.c_str(), ORX_READ_TEXT);
    if (files.back().handle) {
        ReadText(files.back());
        return 0;
    }
    compiler.errors.RaiseError(Message::FileNotFound, name);
    return Message::BadFileName;
}

void SourceReader::OpenInclude(const std::string& name) {
    if (files.size() > deepestInclude) {
        compiler.errors.RaiseError(Message::IncludesTooDeep, deepestInclude);
        compiler.errors.Stop(Message::IncludesTooDeep);
    }
    std::string path;
    const FileSearch search{extension, {&folder, 1}, compiler.instance.sourcePath};
    if (int16_t error = search.Find(&compiler.instance, name.c_str(), path)) {
        compiler.errors.RaiseError(error, name);
        compiler.errors.Stop(error);
    }
    orxFsFile* handle = OrxFSOpenFile(&compiler.instance, path.c_str(), ORX_READ_TEXT);
    if (!handle) {
        compiler.errors.RaiseError(Message::CannotOpenInclude, path);
        compiler.errors.Stop(Message::FileSystemError);
    }
    uint32_t line = compiler.scanner.Line();
    if (!IsInInclude()) includeLine = line;
    files.emplace_back();
    files.back().name = name;
    files.back().path = compiler.instance.included.files.emplace_back(path).c_str();
    files.back().handle = handle;
    files.back().resumeLine = line;
    BeginStretch(1);
    ReadText(files.back());
}

bool SourceReader::WrapInput() {
    if (!IsInInclude()) return true;
    uint32_t line = files.back().resumeLine;
    OrxFSCloseFile(files.back().handle);
    files.pop_back();
    if (!IsInInclude()) includeLine = 0;
    BeginStretch(line);
    return false;
}

void SourceReader::ReadText(File& file) {
    std::array<char, 16 * 1024> block;
    while (uint16_t count = OrxFSReadFile(file.handle, block.data(), uint16_t(block.size()))) {
        file.text.append(block.data(), count);
        if (file.text.size() <= platform::largestWholeFile) continue;
        compiler.errors.With("the file is too large for a macro").RaiseError(Message::OutOfMemory);
        compiler.errors.Stop(Message::OutOfMemory);
    }
    if (file.handle->Failed()) compiler.errors.Stop(compiler.errors.Raise(Message::FileSystemError));
    if (platform::isMarkedUtf16(file.text)) file.text = platform::utf8FileOf(file.text);
    platform::TextEncoding encoding = platform::encodingOf(file.text);
    file.isUtf8 = encoding != platform::TextEncoding::codePage1252;
    if (encoding == platform::TextEncoding::markedUtf8) file.position = platform::utf8Mark.size();
    file.text += endOfFile;
}

bool SourceReader::ReadLine(std::string& text) {
    File& file = files.back();
    if (char lineEnd = std::exchange(file.pushedBack, '\0')) {
        text += lineEnd;
        return true;
    }
    if (file.hasEnded) return false;
    auto begin = file.text.cbegin() + ptrdiff_t(file.position);
    auto end = std::find_if(begin, file.text.cend(), [](char character) {
        return character == '\n' || character == '\r' || character == endOfFile;
    });
    std::string_view line(begin, end);
    if (file.isUtf8) {
        CheckCharacters(line);
        text += platform::fromUtf8(line);
    } else {
        text += line;
    }
    file.hasEnded = *end == endOfFile;
    text += file.hasEnded ? endOfFile : '\n';
    bool hasBoth = *end == '\r' && end[1] == '\n';
    file.position = size_t(end - file.text.cbegin()) + (hasBoth ? 2 : 1);
    return true;
}

std::string_view codeOf(std::string_view line) {
    bool isInText = false;
    for (size_t i = 0; i < line.size(); i++) {
        if (line[i] == '"') isInText = !isInText;
        if (line[i] == '\'' && !isInText) return line.substr(0, i);
    }
    return line;
}

// Comments may have any characters.
void SourceReader::CheckCharacters(std::string_view line) {
    auto character = uint32_t(platform::firstForeignCharacter(codeOf(line)));
    if (character == 0) return;
    char text[128];
    std::snprintf(text, sizeof text,
                  "Unknown character 'U+%04X': macros have the characters of code page 1252 alone",
                  character);
    compiler.errors.RaiseArgs(Message::UnknownCharacter, text);
}

std::string SourceReader::LaterProcedure(std::string_view name) const {
    auto takeWord = [](std::string_view& line) {
        line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
        std::string_view word = line.substr(0, line.find_first_of(" \t(%&!#@$\r"));
        line.remove_prefix(word.size());
        return word;
    };
    std::string_view rest = files.back().text;
    for (uint32_t number = 1; !rest.empty(); number++) {
        std::string_view line = platform::takeUntil(rest, "\n"), word = takeWord(line);
        if (number <= compiler.scanner.Line()) continue;
        while (platform::equalNoCase(word, "private") || platform::equalNoCase(word, "static"))
            word = takeWord(line);
        const bool isProcedure =
            platform::equalNoCase(word, "sub") || platform::equalNoCase(word, "function");
        if (isProcedure && platform::equalNoCase(takeWord(line), name))
            return "it stands in line " + std::to_string(number) + ": move it up, or Declare it above";
    }
    return "";
}
