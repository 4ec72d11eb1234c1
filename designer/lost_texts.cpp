/*
 * Finds the texts that a former state of a universe had and a later one lacks, and judges whether
 * a kept state makes up for them. textsLost compares the states element by element, adds the
 * member lists of deleted contexts and hierarchies, and then drops what still stands anywhere in
 * the later state. leaveOutKept shortens such a list by what a kept state holds. Elements are
 * matched by id, but texts by their content, so a text that only moved isn't lost.
 */
#include "designer/lost_texts.h"

#include <algorithm>
#include <memory>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "reporting/universe/element_fields.h"

using namespace reporting;

namespace {

// Calls visit(name of the field, text), for the same fields in the same order each time.
template <class Values, class Visit>
void visitTexts(const Values& values, Visit visit) {
    auto visitField = [&](const auto& field) {
        const auto& value = values.*field.member;
        using Value = std::remove_cvref_t<decltype(value)>;
        if constexpr (std::is_same_v<Value, std::string>) {
            visit(field.name, value);
        } else if constexpr (std::is_same_v<Value, ListOfValues>) {
            visit("name of the list of values", value.name);
            visit("list of values", value.sql);
        } else if constexpr (std::is_same_v<Value, ObjectFormat>) {
            // A missing format is visited as an empty text, since skipping it would shift the
            // texts that follow in addChangedTexts.
            visit("display format", value.numberFormat.value_or(""));
        }
    };
    // The fold over the comma runs from left to right, which keeps the order of the fields.
    std::apply([&](const auto&... fields) { (visitField(fields), ...); }, fieldsOf<Values>);
}

// The others are chosen, or made by the program.
template <class Visit>
void visitTexts(const UniverseDefinition& definition, Visit visit) {
    visit("name", definition.name);
    visit("description", definition.description);
    visit("comments", definition.comments);
    visit("connection", definition.connectionText);
    // All parameters form one text, such as "a=1" and "b=2" on two lines, so several changes to
    // them count once.
    std::string parameters;
    for (const auto& [name, value] : definition.connectionParameters) parameters += name + '=' + value + '\n';
    visit("parameters of the connection", parameters);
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

template <class Values>
std::string nameFor(const char* kind, const Values& values) {
    // Elements without a name are called by their kind alone, so several of them can share one
    // label.
    if constexpr (requires { values.name; })
        return std::string(kind) + ' ' + values.name;
    else
        return kind;
}

template <class Owner, class Member, class Visit>
void visitMembers(const char* kind, const ElementState<Owner>& owners, std::vector<ElementId> Owner::*ids,
                  const ElementState<Member>& members, std::string Member::*text, Visit visit) {
    std::unordered_map<ElementId, std::string_view> texts;
    members.ForEach([&](const auto& entry) { texts.emplace(entry.first, (*entry.second).*text); });
    owners.ForEach([&](const auto& entry) {
        // Objects named Year and Month give "Year; Month;". Ids without a member in this state are
        // passed over.
        std::string list;
        for (ElementId id : (*entry.second).*ids)
            if (auto found = texts.find(id); found != texts.end())
                ((list += list.empty() ? "" : " ") += found->second) += ';';  // one alone is no join's text
        visit(nameFor(kind, *entry.second), list);
    });
}

// What was chosen one by one for contexts and hierarchies is as much work as a text.
template <class Visit>
void visitMembers(const UniverseSnapshot& state, Visit visit) {
    visitMembers("Context", *state.contexts, &ContextValues::joins, *state.joins, &JoinValues::text, visit);
    visitMembers("Hierarchy", *state.hierarchies, &HierarchyValues::objects, *state.objects,
                 &ObjectValues::name, visit);
}

bool isWrittenOn(std::string_view former, std::string_view later) {
    // Without this, "aa" would count as written on by "a", because the common start and the rest
    // would overlap.
    if (former.size() > later.size()) return false;
    // What remains of former after the common start must end later, so one insertion anywhere
    // loses nothing: "sum(x)" and "sum(x + y)" share "sum(x", and ")" ends both.
    const auto start = std::size_t(std::ranges::mismatch(former, later).in1 - former.begin());
    return later.ends_with(former.substr(start));
}

// Null: the element is gone.
template <class Values>
void addChangedTexts(const std::string& element, const Values& former, const Values* later,
                     std::vector<LostText>& changed) {
    // Copies, since visitTexts also passes temporaries. The n-th text here belongs to the n-th
    // visit of former.
    std::vector<std::string> laterTexts;
    if (later) visitTexts(*later, [&](const char*, const std::string& text) { laterTexts.push_back(text); });
    std::size_t place = 0;
    visitTexts(former, [&](const char* field, const std::string& text) {
        // For a deleted element the later text is empty, so each text of it that isn't empty is
        // added.
        const std::string_view laterText = later ? laterTexts[place++] : std::string_view();
        if (!text.empty() && !isWrittenOn(text, laterText)) changed.push_back({text, element, field, !later});
    });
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
        // A changed element goes by its present name, a deleted one by its last.
        if (now != entry.second.get())
            addChangedTexts(nameFor(kind, now ? *now : *entry.second), *entry.second, now, changed);
    });
}

const std::string membersField = "members";

// Those of elements that are left change with each join or object that is deleted.
void addMembersOfGone(const UniverseSnapshot& former, std::vector<LostText>& lost) {
    // Found by label through the texts already in lost, so the lists must have been compared
    // before.
    std::unordered_set<std::string> gone;
    for (const LostText& text : lost)
        if (text.isElementGone) gone.insert(text.element);
    if (gone.empty()) return;
    visitMembers(former, [&](const std::string& element, const std::string& members) {
        if (gone.contains(element) && !members.empty())
            lost.push_back({members, element, membersField, true});
    });
}

void leaveOutTextsOf(const UniverseSnapshot& state, std::vector<LostText>& lost) {
    if (lost.empty()) return;
    std::unordered_set<std::string> texts;
    // Starts with the lost texts and strikes out those found in state, in whatever field or
    // element. What stays in the set is missing there.
    for (const LostText& text : lost) texts.insert(text.text);
    visitAllTexts(state, [&](const std::string& text) { texts.erase(text); });
    visitMembers(state, [&](const std::string&, const std::string& members) { texts.erase(members); });
    std::erase_if(lost, [&](const LostText& text) { return !texts.contains(text.text); });
}

// Lists of other elements get shorter as those are deleted, which loses nothing here.
template <class Values>
bool hasAllOf(const Values& kept, const Values& gone) {
    auto hasField = [&](const auto& field) {
        // A kept list may have more ids and another order: {5, 3, 8} has all of {3, 5}, but {3}
        // hasn't.
        const auto &keptValue = kept.*field.member, &goneValue = gone.*field.member;
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(goneValue)>, std::vector<ElementId>>)
            return std::ranges::all_of(goneValue,
                                       [&](ElementId id) { return std::ranges::count(keptValue, id) > 0; });
        else
            return keptValue == goneValue;
    };
    return std::apply([&](const auto&... fields) { return (hasField(fields) && ...); }, fieldsOf<Values>);
}

template <class Values>
std::unordered_map<ElementId, const Values*> goneElements(const State<Values>& former,
                                                          const State<Values>& later) {
    std::unordered_map<ElementId, const Values*> gone;
    if (former == later) return gone;
    // With element 4 changed and 7 deleted, this collects both, and the next step takes out 4, as
    // it is in later too. The pointers are valid as long as former is.
    former->ForEachApartFrom(*later,
                             [&](const auto& entry) { gone.emplace(entry.first, entry.second.get()); });
    later->ForEachApartFrom(*former, [&](const auto& entry) { gone.erase(entry.first); });
    return gone;
}

}  // namespace

std::vector<LostText> textsLost(const UniverseSnapshot& former, const UniverseSnapshot& later) {
    std::vector<LostText> lost;
    if (former.definition != later.definition)
        addChangedTexts("Universe", *former.definition, later.definition.get(), lost);
    visitLists([&](const char* kind, auto list) { addChangedTexts(kind, former.*list, later.*list, lost); });
    // Comes before the last step, so a member list that another element still has is dropped as
    // well.
    addMembersOfGone(former, lost);
    leaveOutTextsOf(later, lost);
    return lost;
}

void leaveOutKept(const UniverseSnapshot& former, const UniverseSnapshot& kept, std::vector<LostText>& lost) {
    leaveOutTextsOf(kept, lost);
    if (lost.empty()) return;
    std::unordered_set<std::string> missing;
    // A text that kept only extends isn't found by leaveOutTextsOf, which wants it whole.
    // textsLost doesn't report it either, so it is absent here and leaves lost.
    for (LostText& text : textsLost(former, kept)) missing.insert(std::move(text.text));
    // Member lists are exempt, since textsLost reports them only for deleted elements, and their
    // absence from missing proves nothing.
    std::erase_if(lost, [&](const LostText& text) {
        return text.field != membersField && !missing.contains(text.text);
    });
}

bool lacksGoneElements(const UniverseSnapshot& kept, const UniverseSnapshot& former,
                       const UniverseSnapshot& later) {
    std::size_t goneCount = 0, keptCount = 0;
    visitLists([&](const char*, auto list) {
        const auto gone = goneElements(former.*list, later.*list);
        goneCount += gone.size();
        if (gone.empty()) return;
        (kept.*list)->ForEach([&](const auto& entry) {
            // An element with the same id but other values doesn't count as kept.
            const auto found = gone.find(entry.first);
            if (found != gone.end() && hasAllOf(*entry.second, *found->second)) keptCount++;
        });
    });
    // Three deleted and two kept give true. A single deleted element gives false, kept or not.
    return goneCount > 1 && keptCount < goneCount;
}

bool hasTextsOf(const UniverseSnapshot& state, const UniverseSnapshot& one, const UniverseSnapshot& other) {
    // Texts may come from either of the two states. Member lists aren't looked at, and a state
    // without texts gives true.
    std::unordered_set<std::string> texts;
    visitAllTexts(state, [&](const std::string& text) {
        if (!text.empty()) texts.insert(text);
    });
    for (const UniverseSnapshot* present : {&one, &other})
        visitAllTexts(*present, [&](const std::string& text) { texts.erase(text); });
    return texts.empty();
}
