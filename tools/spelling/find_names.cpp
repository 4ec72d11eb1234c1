// Lists where the names of a project stand: reads "folder<TAB>argument<TAB>argument..." lines and prints, for
// each word that declares or uses a name of the project,
//   file, offset, word, kind, qualified name, file that declares it, D (declared here) or U (used),
//   F (named by a class outside the project, or a function of C) or -, function around the place, name with the types of its arguments
// and for each base class the line "B, class, base".
// The few functions of libclang that it needs are declared here, as the machine has the library without headers.
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

extern "C" {
// These structures are passed by value, so their members must match the library's in order and
// size.
struct CXString { const void* data; unsigned flags; };
struct CXCursor { int kind; int xdata; const void* data[3]; };
struct CXSourceLocation { const void* ptr[2]; unsigned value; };
typedef void* CXFile;
const char* clang_getCString(CXString);
void clang_disposeString(CXString);
void* clang_createIndex(int, int);
int clang_parseTranslationUnit2(void*, const char*, const char* const*, int, void*, unsigned, unsigned, void**);
void clang_disposeTranslationUnit(void*);
CXCursor clang_getTranslationUnitCursor(void*);
unsigned clang_visitChildren(CXCursor, int (*)(CXCursor, CXCursor, void*), void*);
CXSourceLocation clang_getCursorLocation(CXCursor);
void clang_getSpellingLocation(CXSourceLocation, CXFile*, unsigned*, unsigned*, unsigned*);
void clang_getExpansionLocation(CXSourceLocation, CXFile*, unsigned*, unsigned*, unsigned*);
CXString clang_getFileName(CXFile);
CXCursor clang_getCursorReferenced(CXCursor);
CXCursor clang_getCursorSemanticParent(CXCursor);
CXCursor clang_getSpecializedCursorTemplate(CXCursor);
CXString clang_getCursorSpelling(CXCursor);
CXString clang_getCursorDisplayName(CXCursor);
CXString clang_getCursorUSR(CXCursor);
int clang_Location_isInSystemHeader(CXSourceLocation);
unsigned clang_getNumOverloadedDecls(CXCursor);
CXCursor clang_getOverloadedDecl(CXCursor, unsigned);
void clang_getOverriddenCursors(CXCursor, CXCursor**, unsigned*);
void clang_disposeOverriddenCursors(CXCursor*);
int clang_Cursor_isNull(CXCursor);
unsigned clang_isDeclaration(int);
unsigned clang_getNumDiagnostics(void*);
void* clang_getDiagnostic(void*, unsigned);
int clang_getDiagnosticSeverity(void*);
CXString clang_formatDiagnostic(void*, unsigned);
}

namespace {
// Takes over the string and frees it, so the caller mustn't use it again. A null string becomes
// "".
std::string text(CXString string) {
    const char* chars = clang_getCString(string);
    std::string copy = chars ? chars : "";
    clang_disposeString(string);
    return copy;
}

// The slash keeps "/src/app/" from matching "/src/apple/a.h". Names are compared after realpath(),
// so the root has to be given without links or "..".
std::string root;                                         // of the project, with a slash
std::unordered_map<std::string, std::string> contents;    // of files
std::unordered_map<CXFile, const std::string*> fileNames;  // of this unit, empty for those outside the project
// Rows already printed. A header read by several units gives the same rows again, and they are
// dropped here.
std::unordered_set<std::string> written;
// Names of files move from the second set to the first when their unit is done without errors, and
// later units skip them.
std::set<std::string> finishedHeaders, headersOfUnit;

// Gives the path below the root, or "" for a file outside it and for no file at all. With the root
// "/p/", "/p/src/a.cpp" becomes "src/a.cpp" and "/usr/include/stdio.h" becomes "". The empty name
// is how the other functions tell what is foreign.
const std::string& nameOf(CXFile file) {
    auto [place, isNew] = fileNames.try_emplace(file, nullptr);
    if (isNew) {
        std::string name = file ? text(clang_getFileName(file)) : "";
        char real[4096];
        if (!name.empty() && realpath(name.c_str(), real)) name = real;
        bool inside = name.compare(0, root.size(), root) == 0;
        place->second = new std::string(inside ? name.substr(root.size()) : "");
    }
    return *place->second;
}

const std::string& contentOf(const std::string& file) {
    auto [place, isNew] = contents.try_emplace(file);
    if (isNew) {
        // Binary, so that positions in the string are the byte offsets that libclang gives. A file
        // that can't be opened counts as empty.
        std::ifstream in(root + file, std::ios::binary);
        std::stringstream all;
        all << in.rdbuf();
        place->second = all.str();
    }
    return place->second;
}

// The numbers are libclang's kinds of cursors. Constructors and destructors count as types because
// they bear the type's name. With nullptr note() writes no row, except for function templates,
// which it settles itself.
const char* kindOf(int kind) {
    switch (kind) {
        case 2: case 3: case 4: case 5: case 31: case 32: return "type";
        case 20: case 36: return "type";  // typedef, using
        case 27: case 28: case 29: return "parameter";
        case 6: return "member";
        case 7: return "enumerator";
        case 8: return "function";
        case 9: return "variable";
        case 10: return "argument";
        case 21: return "method";
        case 24: case 25: return "type";  // constructor, destructor
        case 22: case 33: return "namespace";
        case 501: return "macro";
        default: return nullptr;
    }
}

std::string qualified(CXCursor cursor) {
    std::string name = text(clang_getCursorSpelling(cursor));
    // Goes outwards from the innermost scope, putting each name in front, until it meets something
    // that is no declaration, such as the unit. A variable v in the method Run of n::Check becomes
    // "n::Check::Run()::v".
    for (CXCursor parent = clang_getCursorSemanticParent(cursor);
         !clang_Cursor_isNull(parent) && clang_isDeclaration(parent.kind);
         parent = clang_getCursorSemanticParent(parent)) {
        std::string part = text(clang_getCursorSpelling(parent));
        if (parent.kind == 8 || parent.kind == 21 || parent.kind == 30) part += "()";
        name = part + "::" + name;
    }
    return name;
}

const std::string& fileOf(CXCursor cursor) {
    CXFile file = nullptr;
    // For something that a macro has made, this is the file where the macro is used.
    clang_getExpansionLocation(clang_getCursorLocation(cursor), &file, nullptr, nullptr, nullptr);
    return nameOf(file);
}

// Whether a function is there for C, and so for whoever looks it up in a library.
bool isOfC(CXCursor function) {
    // In C++ the identifier goes on with the types of the arguments after the name, while for a C
    // function it ends with the name, as in "c:@F@puts".
    return text(clang_getCursorUSR(function)).ends_with("@F@" + text(clang_getCursorSpelling(function)));
}

// Whether a member function has its name from a class outside the project.
bool overridesForeign(CXCursor method) {
    CXCursor* overridden = nullptr;
    unsigned count = 0;
    clang_getOverriddenCursors(method, &overridden, &count);
    bool foreign = false;
    // The library gives only the methods directly overridden, so the search climbs on from each
    // until one lies outside the project.
    for (unsigned i = 0; i < count && !foreign; i++)
        foreign = fileOf(overridden[i]).empty() || overridesForeign(overridden[i]);
    if (overridden) clang_disposeOverriddenCursors(overridden);
    return foreign;
}

// Prints the row for one appearance of a name: place is where it stands, entity what it means and
// around the function it stands in. Returns without a row if the kind isn't listed, the place is
// outside the project or the file doesn't have the word there.
void note(CXCursor place, CXCursor entity, bool declared, const std::string& around) {
    // Members and instances of List<int> are listed under the template List, so that all uses
    // share one qualified name.
    CXCursor pattern = clang_getSpecializedCursorTemplate(entity);
    if (!clang_Cursor_isNull(pattern)) entity = pattern;
    int kind = entity.kind;
    // a template of functions: 30; whether of members shows its parent
    std::string kindName;
    if (kind == 30) {
        CXCursor parent = clang_getCursorSemanticParent(entity);
        bool member = parent.kind == 2 || parent.kind == 3 || parent.kind == 4 || parent.kind == 31 || parent.kind == 32;
        kindName = member ? "method" : "function";
    } else if (const char* known = kindOf(kind)) {
        kindName = known;
    } else {
        return;
    }
    const std::string& home = fileOf(entity);
    if (home.empty() && declared) return;
    CXFile file = nullptr;
    unsigned line = 0, column = 0, offset = 0;
    // The spelling location is where the characters stand, which may differ from the place where a
    // macro is expanded.
    clang_getSpellingLocation(clang_getCursorLocation(place), &file, &line, &column, &offset);
    const std::string& name = nameOf(file);
    if (name.empty()) return;
    std::string word = text(clang_getCursorSpelling(entity));
    // A constructor of a template is spelled "List<T>", but the source may just say "List".
    // Operators keep their sign, or "operator<" would lose its own.
    if (size_t angle = word.find('<'); angle != word.npos && word.compare(0, 8, "operator")) word.resize(angle);
    if (word.empty()) return;
    const std::string& content = contentOf(name);
    // The row is to point at the type's name: for "~ List" at offset 40 the word becomes "List"
    // and the offset 42.
    if (word[0] == '~') {
        word.erase(0, 1);
        offset++;
        while (offset < content.size() && content[offset] == ' ') offset++;
    }
    // Drops what the source doesn't spell out at this place, such as implicit calls or names put
    // together by a macro.
    if (content.compare(offset, word.size(), word)) return;
    if (home.empty()) {  // another library's name
        // Only uses get here, as foreign declarations have returned above. The empty fields keep
        // the number of columns the same as in the other rows.
        std::string row = name + '\t' + std::to_string(offset) + '\t' + word + "\tforeign\t\t\tU\t-\t\t";
        if (written.insert(row).second) puts(row.c_str());
        return;
    }
    // Such names are also fixed by someone outside: a base class of another library, or whoever
    // looks up the C function.
    bool stays = kindName == "method" ? overridesForeign(entity) : kindName == "function" && isOfC(entity);
    // The name with its arguments is filled in for declared functions and methods only, where it
    // tells overloads apart. For others the last column stays empty.
    std::string row = name + '\t' + std::to_string(offset) + '\t' + word + '\t' + kindName + '\t' + qualified(entity) +
                      '\t' + home + '\t' + (declared ? 'D' : 'U') + '\t' + (stays ? 'F' : '-') + '\t' + around + '\t' +
                      (declared && (kindName == "function" || kindName == "method") ? text(clang_getCursorDisplayName(entity)) : "");
    if (written.insert(row).second) puts(row.c_str());
}

// Called by libclang for each cursor, with data pointing to the name of the function around it.
// Returning 1 goes on with the next sibling, 2 goes into the children first.
int visit(CXCursor cursor, CXCursor parent, void* data) {
    const std::string& around = *static_cast<std::string*>(data);
    if (parent.kind == 350) {  // the unit: leave out what isn't the project's
        CXFile file = nullptr;
        clang_getExpansionLocation(clang_getCursorLocation(cursor), &file, nullptr, nullptr, nullptr);
        const std::string& name = nameOf(file);
        // Asked only directly below the unit, so a header is skipped with everything in it.
        if (name.empty() || finishedHeaders.count(name)) return 1;
        headersOfUnit.insert(name);
    }
    if (clang_isDeclaration(cursor.kind)) {
        note(cursor, cursor, true, around);
        bool isFunction = cursor.kind == 8 || cursor.kind == 21 || (cursor.kind >= 24 && cursor.kind <= 26) || cursor.kind == 30;
        if (isFunction) {
            // The body is visited here with its own name as the surroundings. It returns 1
            // afterwards, or the children would be visited a second time under the outer name. The
            // string outlives the nested visit that points to it.
            std::string inside = qualified(cursor) + "()";
            clang_visitChildren(cursor, visit, &inside);
            return 1;
        }
    } else if (cursor.kind == 49) {  // overloaded
        // Within a template the call may not be decided yet, so each candidate gets a row as used.
        for (unsigned i = 0; i < clang_getNumOverloadedDecls(cursor); i++)
            note(cursor, clang_getOverloadedDecl(cursor, i), false, around);
    } else if (cursor.kind == 44) {
        // This kind also lies in the range of the last branch, so it has to be asked for before
        // that. The name of the base gets its own row when the children are visited.
        CXCursor base = clang_getCursorReferenced(cursor);
        if (!clang_Cursor_isNull(base)) {
            CXCursor pattern = clang_getSpecializedCursorTemplate(base);
            std::string row = "B\t" + qualified(parent) + '\t' + qualified(clang_Cursor_isNull(pattern) ? base : pattern);
            if (written.insert(row).second) puts(row.c_str());
        }
    } else if (cursor.kind == 101 || cursor.kind == 102 || (cursor.kind >= 43 && cursor.kind <= 50)) {
        // calls refer to what their callee has named
        CXCursor entity = clang_getCursorReferenced(cursor);
        if (!clang_Cursor_isNull(entity)) note(cursor, entity, false, around);
    }
    return 2;
}
}  // namespace

int main(int, char** arguments) {
    root = arguments[1];
    void* index = clang_createIndex(0, 0);
    std::string line;
    while (std::getline(std::cin, line)) {
        std::vector<std::string> parts;
        std::stringstream cut(line);
        // Only tabs separate the arguments, so paths may contain spaces.
        for (std::string part; std::getline(cut, part, '\t');) parts.push_back(part);
        std::vector<const char*> options;
        // These pointers lead into parts, which mustn't change until the unit has been parsed.
        for (const std::string& part : parts) options.push_back(part.c_str());
        void* unit = nullptr;
        // The handles of files belong to one unit, and the next may use the same address for
        // another file.
        fileNames.clear();
        headersOfUnit.clear();
        // 0x200: full spelling of arguments isn't needed; keep going after errors
        int result = clang_parseTranslationUnit2(index, nullptr, options.data(), int(options.size()), nullptr, 0, 0x200, &unit);
        // A unit that can't be read is named on stderr, and the next line is taken.
        if (result || !unit) {
            fprintf(stderr, "not read: %s\n", parts.back().c_str());
            continue;
        }
        unsigned errors = 0;
        // Only the first error of a unit is printed, but a single one keeps its headers from
        // counting as finished, so that another unit can still supply their names.
        for (unsigned i = 0; i < clang_getNumDiagnostics(unit); i++)
            if (void* diagnostic = clang_getDiagnostic(unit, i); clang_getDiagnosticSeverity(diagnostic) >= 3)
                if (!errors++) fprintf(stderr, "%s\n", text(clang_formatDiagnostic(diagnostic, 1)).c_str());
        // Outside functions the column for the surroundings is empty.
        std::string nowhere;
        clang_visitChildren(clang_getTranslationUnitCursor(unit), visit, &nowhere);
        // what a unit has read without errors, others needn't read again
        if (!errors)
            for (const std::string& name : headersOfUnit) finishedHeaders.insert(name);
        clang_disposeTranslationUnit(unit);
    }
}
