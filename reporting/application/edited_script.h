#pragma once

#include <optional>
#include <string>

namespace reporting {

// A script of a document, in a file of the user's that quillon edits. When `reporter` is killed or the power
// goes, the file stays, and the next one for the same script finds what was saved there. What can't be done
// throws a runtime_error with the reason.
class EditedScript {
public:
    EditedScript(std::string documentPath, std::string scriptName);
    ~EditedScript();  // removes the file, unless the document lacks what it has
    EditedScript(const EditedScript&) = delete;
    EditedScript& operator=(const EditedScript&) = delete;

    const std::string& Document() const { return document; }
    const std::string& Name() const { return name; }
    const std::string& Path() const { return path; }

    void Write(const std::string& text);  // as the document has it
    // What quillon has saved since, as it stands in the file.
    std::optional<std::string> NewContent() const;
    // Before it goes into the document, which then may have it when the power goes between both calls.
    void BeginTaking(const std::string& content);
    void MarkTaken(const std::string& content);
    bool WasMadeFrom(const std::string& text) const;  // the content that was written or taken last
    void LeaveForRecovery() { isLeft = true; }        // for a quillon that was ended by force

private:
    void NoteDocument() const;

    std::string document, name, folder, path, pathOfKnown, pathOfTaken, pathOfDocument;
    std::string known;  // what the file held when the document had the same
    std::string taken;  // what the document may have got since
    bool isLeft = false;
    int lock = -1;  // nobody else edits the script meanwhile
};

// For a document that has another name or place since a script was left: it gets the script's file. A
// runtime_error while that is still edited.
void followDocument(const std::string& document, const std::string& script);

// Whether its file has more than the document, as after a power cut. False while it is edited.
bool wasLeft(const std::string& document, const std::string& script);

// For whoever replaces or takes out a script: a runtime_error while it is edited.
void refuseWhileEdited(const std::string& document, const std::string& script);

std::string fileNameOfScript(const std::string& name);

// For macros that save the document: they can't when it gets a script after they have opened it. Returns at
// once when nothing was saved just now, and for all other folders. False: the document still lacks it.
bool awaitEditedScriptIn(const std::string& folder);

}  // namespace reporting
