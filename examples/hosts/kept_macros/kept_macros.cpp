// Runs macros that this program keeps in a file of its own, a line "== NAME" before each: kept_macros FILE
// NAME. They come from its customers, so it takes from them what reaches beyond the program.

#include <orx.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <string>

// Macros, and the modules that the engine makes of them, by their names.
static std::map<std::string, std::string> kept;

// What the engine holds as an open file. The reference points into `kept`; a std::map doesn't move
// its entries when others are added, and nothing here erases one, so it stays valid while further
// files are created. The position belongs to this opening, not to the content.
struct OpenedFile {
    std::string& content;
    std::size_t position = 0;
};

// An ORX_FILE is the address of an OpenedFile in disguise, valid until the close function deletes
// it.
static OpenedFile& at(ORX_FILE file) {
    return *reinterpret_cast<OpenedFile*>(file);
}

// The engine holds the new object from here on and gives it back through close.
static ORX_FILE opened(std::string& content) {
    return reinterpret_cast<ORX_FILE>(new OpenedFile{content});
}

// A file system whose files are the entries of `kept`. The engine finds the macro's source here,
// and the module it creates becomes one more entry, so neither touches the disk.
constexpr ORX_FILE_SYSTEM_EX keptFiles = {
    .searchPath = [](orxInstance*, int16_t, const char*, const char* name, uint16_t, const char* const*,
                     char* result, uint16_t size) -> ORX_ERROR {
        constexpr ORX_ERROR notFound = 53;
        if (!kept.contains(name)) return notFound;
        std::snprintf(result, size, "%s", name);
        return 0;
    },
    .open =
        [](orxInstance*, const char* name, uint16_t) {
            // Opening never adds an entry, unlike create, which makes one or empties the one that
            // is there.
            auto found = kept.find(name);
            return found == kept.end() ? ORX_NO_FILE : opened(found->second);
        },
    .create = [](orxInstance*, const char* name, uint16_t, void*) { return opened(kept[name] = ""); },
    .close = [](orxInstance*, ORX_FILE file) -> int32_t {
        delete &at(file);
        return 0;
    },
    .seek = [](orxInstance*, ORX_FILE file, int32_t offset, uint16_t origin) -> int32_t {
        // The origin picks the base: 0 the start, 1 the current position, 2 the end.
        const std::size_t bases[] = {0, at(file).position, at(file).content.size()};
        // A negative offset wraps around as an unsigned number, and the sum wraps back: with 100
        // bytes, origin 2 and offset -10 give position 90.
        at(file).position = bases[origin] + std::size_t(offset);
        return int32_t(at(file).position);
    },
    .read = [](orxInstance*, ORX_FILE file, void* buffer, uint16_t count) -> uint16_t {
        // A position beyond the end is possible after a seek, and string::copy would throw for it.
        // 0 bytes tell the engine that the file has ended.
        if (at(file).position >= at(file).content.size()) return 0;
        const std::size_t got = at(file).content.copy(static_cast<char*>(buffer), count, at(file).position);
        at(file).position += got;
        return uint16_t(got);
    },
    .write = [](orxInstance*, ORX_FILE file, const void* bytes, uint16_t count) -> uint16_t {
        std::string& content = at(file).content;
        // Writing past the end grows the content, and a gap is filled with zero bytes: 10 bytes,
        // position 12 and count 4 make 16, of which bytes 10 and 11 are zero.
        if (content.size() < at(file).position + count) content.resize(at(file).position + count);
        content.replace(at(file).position, count, static_cast<const char*>(bytes), count);
        at(file).position += count;
        return count;
    },
    .dateTime = nullptr};

// Splits the file at its marker lines: after "== Totals", lines are added to the entry Totals
// until the next marker. Lines before the first marker land under the empty name, and a name that
// occurs twice collects both parts.
static void readMacros(const char* path) {
    std::ifstream file(path);
    std::string line, name;
    while (std::getline(file, line)) {
        if (line.starts_with("== "))
            name = line.substr(3);
        else
            kept[name] += line + "\n";
    }
}

static ORX_ERROR showLine(const ORX_DESCR* text, ORX_DESCR*) {
    // Printed by its length, so the text needs no terminating zero.
    std::printf("%.*s\n", text->length, text->data.Get());
    return 0;
}

static ORX_ERROR showError(int16_t, ORX_ERROR, int32_t line, const char* file, const char* text) {
    std::fprintf(stderr, "%s(%d): %s\n", file, line, text);
    return 0;
}

int main(int count, char** arguments) {
    orxInstance* instance = nullptr;
    orxThread* thread = nullptr;
    // The count is checked first, so a wrong command line never starts the engine.
    if (count != 3 || OrxInitiate(&instance, 0)) return 2;
    readMacros(arguments[1]);
    // Has to come before OrxCompile, which looks up the macro's name through these functions.
    OrxSetFileSystemEx(instance, &keptFiles, sizeof keptFiles);
    OrxSetUserIOCallBack(instance, showLine);
    for (const char* word :
         {"Shell",    "Declare",     "CreateObject", "GetObject", "DDEInitiate",  // programs
          "Open",     "Kill",        "Name",         "FileCopy",  "MkDir",
          "RmDir",    "ChDir",       "SetAttr",                                    // files
          "Dir",      "CurDir",      "GetAttr",      "FileLen",   "FileDateTime",  // what there is
          "SQLOpen",  "SQLRequest",                                                // databases
          "SendKeys", "AppActivate", "Clipboard",                                  // the desktop
          "Environ",  "Date_St",     "Time_St"}) {                                 // settings and the clock
        if (OrxForbid(instance, word)) std::fprintf(stderr, "%s can't be forbidden\n", word);
    }
    // The steps from here on run only while `error` is 0, so the first failure decides the exit
    // code.
    ORX_ERROR error = OrxCompile(instance, arguments[2], "module", showError, nullptr, nullptr, nullptr);
    if (!error) error = OrxCreateThread(instance, &thread);
    if (!error) error = OrxRun(thread, "module", "");
    // The macro ended with an error that it didn't handle. The details are asked of the thread, so
    // this must happen before OrxKillThread.
    if (error == ORX_NOT_HANDLED) {
        ORX_ERROR_INFO info;
        OrxGetErrorInfo(thread, &info, sizeof info);
        showError(0, info.error, info.line, arguments[2], info.text);
    }
    // Still null when compiling failed.
    if (thread) OrxKillThread(thread);
    OrxTerminate(instance);
    return error != 0;
}
