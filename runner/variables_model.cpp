/*
 * Rebuilds the shown lines and the items behind them from the engine's call stack at each refresh,
 * rather than patching them in place. Opening or closing something only changes what is remembered
 * as open and then refreshes. The procedure found by the last refresh tells whether the lines
 * belong to a given call, and also names the module and procedure of a variable that is looked up.
 */
#include "runner/variables_model.h"

#include <algorithm>
#include <utility>

#include "runner/engine_host.h"
#include "runner/variable_line_writer.h"

VariablesModel::VariablesModel(EngineHost& engineHost) : host(engineHost) {
    host.SetVariablesWindow(this);
}

VariablesModel::~VariablesModel() {
    host.SetVariablesWindow(nullptr);
}

void VariablesModel::Clear() {
    lines.clear();
    items.clear();
    shownProcedure = {};
    if (changed) changed();
}

bool VariablesModel::AreOf(const ORX_CALLFRAME_INFO& call) const {
    return shownProcedure == Owner{call.moduleHandle, call.procedureIndex};
}

void VariablesModel::Refresh(orxThread* thread, int frame) {
    if (!thread) {
        thread = host.calls.CurrentThread();
        frame = host.calls.CurrentFrame();
    }
    frame = std::max(frame, 1);
    lines.clear();
    items.clear();
    ORX_THREAD_INFO info{};
    ORX_CALLFRAME_INFO call{};
    // Reset before the lookup, so that a missing thread or a failed call leaves no lines and an
    // owner that is no procedure.
    shownProcedure = {};
    if (thread && OrxGetThreadInfo(thread, &info, sizeof info) == 0 &&
        host.calls.GetCallFrame(thread, frame, call) == 0) {
        shownProcedure = {call.moduleHandle, call.procedureIndex};
        // Frames count from the innermost call, the writer's number from the outermost: at a depth
        // of 5, frame 1 becomes 5 and frame 5 becomes 1.
        VariableLineWriter writer(*this, thread, info.callDepth - frame + 1);
        writer.WriteSection(globals, {}, call.moduleHandle, "Globals");
        writer.WriteSection(moduleVariables, {call.moduleHandle}, call.moduleHandle, call.module);
        writer.WriteSection(locals, shownProcedure, call.moduleHandle, call.procedure);
    }
    if (changed) changed();
}

void VariablesModel::ToggleAtLine(std::size_t line) {
    if (line >= lines.size() || !lines[line].expandable) return;
    const Item& item = items[line];
    if (item.path.empty()) {
        openSections[item.section] = !openSections[item.section];
    } else if (std::set<std::string>& open = openItems[item.owner]; open.erase(item.path) == 0) {
        open.insert(item.path);
    }
    // This empties items, so the reference to the item must not be used afterwards.
    Refresh();
}

// The addresses of the last refresh hold no longer when a macro has run since.
std::optional<ORX_VAR_INFO> VariablesModel::FindVariableAtLine(std::size_t line, std::string& qualifiedName) {
    Refresh();
    // Checked after the refresh, which may have left fewer lines than before.
    if (line >= items.size() || !items[line].value) return {};
    const Item& item = items[line];
    ORX_VAR_INFO info{};
    qualifiedName = item.path;
    // Copies one character less than fits, so the zeroed array keeps its closing null. A longer
    // name is cut here, but stays whole in qualifiedName.
    item.path.copy(info.name, sizeof info.name - 1);
    OrxGetModuleName(host.Instance(), shownProcedure.module, info.module);
    OrxGetProcName(host.Instance(), shownProcedure.module, static_cast<uint16_t>(shownProcedure.procedure),
                   info.procedure);
    info.value = item.value;
    info.type = item.type;
    info.moduleHandle = shownProcedure.module;
    info.procedureIndex = static_cast<uint16_t>(shownProcedure.procedure);
    info.scope = item.scope;
    return info;
}

void VariablesModel::ForgetModule(ORX_MODULE module) {
    std::erase_if(openItems, [&](const auto& entry) { return entry.first.module == module; });
    if (shownProcedure.module == module) Refresh();
}
