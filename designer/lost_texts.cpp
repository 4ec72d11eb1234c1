#include "designer/lost_texts.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>

#include "reporting/universe/element_fields.h"

using namespace reporting;

namespace {

// Calls visit(name of the field, text), for the same fields in the same order each time.
template <class Values, class Visit>
void visitTexts(const Values& values, Visit visit) {
    auto visitField = [&](const auto& field) {
        const auto& value = values.*field.member;
        using Value = std::remove_cvref_t<decltype(value)>;
        if constexpr (std::is_same_v<Value, std::string>)
            visit(field.name, value);
        else if constexpr (std::is_same_v<Value, ListOfValues>)
            visit("list of values", value.sql);
    };
    std::apply([&](const auto&... fields) { (visitField(fields), ...); }, fieldsOf<Values>);
}

// The others are chosen, or made by the program.
template <class Visit>
void visitTexts(const UniverseDefinition& definition, Visit visit) {
    visit("name", definition.name);
    visit("description", definition.description);
    visit("comments", definition.comments);
}

template <class Visit>
void visitLists(Visit visit) {
    visit("Table", &UniverseSnapshot::tables);
    visit("Join", &UniverseSnapshot::joins);
    visit("Context", &UniverseSnapshot::contexts);
    visit("Class", &UniverseSnapshot::classes);
    visit("Object", &UniverseSnapshot::objects);
    visit("Condition", &UniverseSnapshot::conditions);
    visit("Note", &UniverseSnapshot::notes);
    visit("Hierarchy", &UniverseSnapshot::hierarchies);
}

template <class Visit>
void visitAllTexts(const UniverseSnapshot& state, Visit visit) {
    auto visitText = [&](const char*, const std::string& text) { visit(text); };
    visitTexts(*state.definition, visitText);
    visitLists([&](const char*, auto list) {
        (state.*list)->ForEach([&](const auto& entry) { visitTexts(*entry.second, visitText); });
    });
}

bool isWrittenOn(std::string_view former, std::string_view later) {
    if (former.size() > later.size()) return false;
    const auto start = std::size_t(std::ranges::mismatch(former, later).in1 - former.begin());
    return later.ends_with(former.substr(start));
}

// Null: the element is gone.
template <class Values>
void addChangedTexts(const std::string& element, const Values& former, const Values* later,
                     std::vector<LostText>& changed) {
    std::vector<std::string_view> laterTexts;
    if (later) visitTexts(*later, [&](const char*, const std::string& text) { laterTexts.push_back(text); });
    std::size_t place = 0;
    visitTexts(former, [&](const char* field, const std::string& text) {
        const std::string_view laterText = later ? laterTexts[place++] : std::string_view();
        if (!text.empty() && !isWrittenOn(text, laterText)) changed.push_back({text, element, field, !later});
    });
}

template <class Values>
std::string nameFor(const char* kind, const Values& values) {
    if constexpr (requires { values.name; })
        return std::string(kind) + ' ' + values.name;
    else
        return kind;
}

template <class Values>
using State = std::shared_ptr<const ElementState<Values>>;

template <class Values>
void addChangedTexts(const char* kind, const State<Values>& former, const State<Values>& later,
                     std::vector<LostText>& changed) {
    if (former == later) return;
    std::unordered_map<ElementId, const Values*> present;
    later->ForEachApartFrom(*former,
                            [&](const auto& entry) { present.emplace(entry.first, entry.second.get()); });
    former->ForEachApartFrom(*later, [&](const auto& entry) {
        const auto found = present.find(entry.first);
        const Values* now = found == present.end() ? nullptr : found->second;
        if (now != entry.second.get())
            addChangedTexts(nameFor(kind, now ? *now : *entry.second), *entry.second, now, changed);
    });
}

}  // namespace

std::vector<LostText> textsLost(const UniverseSnapshot& former, const UniverseSnapshot& later) {
    std::vector<LostText> lost;
    if (former.definition != later.definition)
        addChangedTexts("Universe", *former.definition, later.definition.get(), lost);
    visitLists([&](const char* kind, auto list) { addChangedTexts(kind, former.*list, later.*list, lost); });
    leaveOutTextsOf(later, lost);
    return lost;
}

void leaveOutTextsOf(const UniverseSnapshot& state, std::vector<LostText>& lost) {
    if (lost.empty()) return;
    std::unordered_set<std::string> texts;
    for (const LostText& text : lost) texts.insert(text.text);
    visitAllTexts(state, [&](const std::string& text) { texts.erase(text); });
    std::erase_if(lost, [&](const LostText& text) { return !texts.contains(text.text); });
}

bool hasTextsOf(const UniverseSnapshot& state, const UniverseSnapshot& one, const UniverseSnapshot& other) {
    std::unordered_set<std::string_view> texts;
    visitAllTexts(state, [&](const std::string& text) {
        if (!text.empty()) texts.insert(text);
    });
    for (const UniverseSnapshot* present : {&one, &other})
        visitAllTexts(*present, [&](const std::string& text) { texts.erase(text); });
    return texts.empty();
}
