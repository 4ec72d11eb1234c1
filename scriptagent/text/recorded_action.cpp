/*
 * Writes the macro statement for an action that the user carried out. statementOf finds the
 * pattern for the kind of action in a table, and fillPattern asks it for the value of each name in
 * braces. Names become quoted literals, while modes and states become the words that macros use.
 * No value means that the action's state is out of range; an empty text means that its kind has no
 * pattern.
 */
#include "scriptagent/text/recorded_action.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <string_view>

#include "scriptagent/text/statement_text.h"

namespace {

// Each name in braces must be one that statementOf knows, since any other is filled with the
// second value. Lines after the first start with a line break and a tab.
constexpr struct {
    ActionKind kind;
    const char* pattern;
} statements[] = {
    {ActionKind::openDocument, "Application.Documents.Open({name})"},
    {ActionKind::closeDocument, "Application.Documents.Item({name}).Close"},
    {ActionKind::saveDocumentAs, "Application.Documents.Item({name}).SaveAs({new name})"},
    {ActionKind::saveDocument, "Application.Documents.Item({name}).Save"},
    {ActionKind::refreshDocument, "Application.Documents.Item({name}).Refresh"},
    {ActionKind::printDocument, "Application.Documents.Item({name}).Print"},
    {ActionKind::receiveDocuments, "Application.ExchangeMode = {mode}\r\n\tApplication.Documents.Receive"},
    {ActionKind::sendDocuments,
     "Application.ExchangeRepository = {name}\r\n\tApplication.ExchangeMode = {mode}{sent documents}"},
    {ActionKind::deleteReport, "Application.Documents.Item({active document}).Reports.Item({name}).Delete"},
    {ActionKind::refreshDataProvider,
     "Application.Documents.Item({active document}).DataProviders.Item({name}).Refresh"},
    {ActionKind::editDataProvider,
     "Application.Documents.Item({active document}).DataProviders.Item({name}).Edit"},
    {ActionKind::convertDataProvider,
     "Application.Documents.Item({active document}).DataProviders.Item({name}).ConvertTo {value}, 0, {name}"},
    {ActionKind::receiveScripts, "Application.ExchangeMode = {mode}\r\n\tApplication.Scripts.Receive"},
    {ActionKind::sendScripts,
     "Application.ExchangeRepository = {name}\r\n\tApplication.ExchangeMode = {mode}{sent scripts}"},
    {ActionKind::runScript, "Application.Scripts.Open({name}).Execute"},
    {ActionKind::resizeWindow, "{window}.Width = {value}\r\n\t{window}.Height = {second value}"},
    {ActionKind::moveWindow, "{window}.PosX = {value}\r\n\t{window}.PosY = {second value}"},
    {ActionKind::changeWindowState, "{window}.State = {state}"},
    {ActionKind::showToolbar, "Application.Toolbars.Item({name}).State = {state}"},
    {ActionKind::exit, "Application.Exit"}};

// The order matters in both lists: the number of a state is its place, so 1 is Minimized for a
// window and Visible for a toolbar.
constexpr const char* windowStates[] = {"Normal", "Minimized", "Maximized"};
constexpr const char* toolbarStates[] = {"Hidden", "Visible"};

// The words for the action's value, if it is about a state.
std::span<const char* const> statesOf(ActionKind kind) {
    if (kind == ActionKind::changeWindowState) return windowStates;
    if (kind == ActionKind::showToolbar) return toolbarStates;
    // An empty span tells statementOf that the value isn't a state and needs no range check.
    return {};
}

std::string windowOf(const RecordedAction& action) {
    // The second window of Sales becomes Application.Documents.Item("Sales").Windows.Item(2).
    if (action.name.empty()) return "Application.Window";
    return "Application.Documents.Item(" + quotedText(action.name) + ").Windows.Item(" +
           std::to_string(action.window) + ')';
}

std::string sendEach(const std::vector<std::string>& names, const std::string& opened) {
    std::string text;
    // Each statement brings its own line break, which is why the patterns have none before {sent
    // documents} and {sent scripts}. An empty list adds nothing.
    for (const std::string& name : names) text += "\r\n\t" + opened + '(' + quotedText(name) + ").Send";
    return text;
}

}  // namespace

std::optional<std::string> statementOf(const RecordedAction& action, const std::string& activeDocument) {
    std::span<const char* const> states = statesOf(action.kind);
    std::string state;
    if (!states.empty()) {
        // Checked before the value is used as an index. A window state of 3 gives no statement at
        // all, rather than one with a wrong word.
        if (action.value < 0 || action.value >= std::ssize(states)) return std::nullopt;
        state = states[static_cast<std::size_t>(action.value)];
    }
    const auto* statement = std::ranges::find(statements, action.kind, [](auto& row) { return row.kind; });
    // Each named kind has a row, so this is for numbers without a name, such as 9.
    if (statement == std::end(statements)) return "";
    return fillPattern(statement->pattern, [&](std::string_view value) -> std::string {
        if (value == "name") return quotedText(action.name);
        if (value == "new name") return quotedText(action.newName);
        if (value == "active document") return quotedText(activeDocument);
        if (value == "mode") return action.isRepositoryUsed ? "RepositoryMode" : "UserMode";
        if (value == "sent documents") return sendEach(action.sent, "Application.Documents.Item");
        if (value == "sent scripts") return sendEach(action.sent, "Application.Scripts.Open");
        if (value == "window") return windowOf(action);
        if (value == "state") return state;
        // What remains is {value} and {second value}, both plain numbers. Resizing the
        // application's window to 800 by 600 fills Width with 800 and Height with 600.
        return std::to_string(value == "value" ? action.value : action.secondValue);
    });
}
