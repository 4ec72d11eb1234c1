#pragma once

#include <optional>
#include <string>
#include <vector>

// Actions of the user, by their numbers for applications.
enum class ActionKind : int {
    openDocument = 0,
    closeDocument = 1,
    saveDocumentAs = 2,
    saveDocument = 3,
    refreshDocument = 4,
    printDocument = 5,
    receiveDocuments = 6,
    sendDocuments = 7,
    deleteReport = 8,
    refreshDataProvider = 10,
    editDataProvider = 11,
    convertDataProvider = 12,
    receiveScripts = 13,
    sendScripts = 14,
    runScript = 15,
    resizeWindow = 16,
    moveWindow = 17,
    changeWindowState = 18,
    showToolbar = 21,
    exit = 22
};

struct RecordedAction {
    ActionKind kind;
    // The name of the document, report, data provider, script, toolbar or repository. Empty for the
    // application's own window.
    std::string name = {};
    std::string newName = {};            // of a document that was saved under another one
    std::vector<std::string> sent = {};  // documents or scripts
    bool isRepositoryUsed = false;       // to send or receive; else users are
    int window = 1;                      // of the document, counted from 1
    int value = 0, secondValue = 0;      // width and height, x and y, a state, or the format of an export
};

// The statement for the action, which may have several lines, each with a tab at its start. Nothing: there is
// none for such values.
std::optional<std::string> statementOf(const RecordedAction& action, const std::string& activeDocument);
