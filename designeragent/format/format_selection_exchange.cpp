/*
 * Presents several selected objects as one format and writes changes back to them. The selection
 * is kept as ids and looked up again on each call, so objects deleted in the meantime drop out.
 * Reading covers objects of linked universes too, while edits go through EditFormats, which passes
 * over them. Change without a universe and Clear each run one document command; Change with a
 * universe only edits and leaves the command to its caller.
 */
#include "designeragent/format/format_selection_exchange.h"

#include <algorithm>

#include "designeragent/format/number_formats.h"

using namespace reporting;

FormatSelectionExchange::FormatSelectionExchange(UniverseDocument& changedDocument,
                                                 std::vector<ElementId> selectedObjects)
    : document(changedDocument), objects(std::move(selectedObjects)) {}

std::vector<const Object*> FormatSelectionExchange::Existing() const {
    std::vector<const Object*> found;
    for (ElementId id : objects) {
        if (const Object* object = document.Universe().Objects().Find(id)) found.push_back(object);
    }
    return found;
}

ObjectFormat FormatSelectionExchange::Common() const {
    std::vector<const Object*> existing = Existing();
    if (existing.empty()) return {};
    ObjectFormat common = (*existing.front())->format;
    bool haveFormats = true;
    for (const Object* object : existing) {
        common.KeepCommon((*object)->format);
        haveFormats = haveFormats && !(*object)->format.IsEmpty();
    }
    // Values are on one line as long as nobody says more.
    auto wraps = [](const Object* object) { return (*object)->format.wrapsWords.value_or(false); };
    // Tests whether a value is there, not whether it is true. If one object says false and another
    // has only a number format, neither wraps, so the answer is false. An object without any
    // format, or one that wraps, leaves an unset value unset.
    if (haveFormats && !common.wrapsWords && std::ranges::none_of(existing, wraps)) common.wrapsWords = false;
    return common;
}

template <class Edit>
void FormatSelectionExchange::EditFormats(Universe& universe, Edit edit) const {
    for (ElementId id : objects) {
        if (isOwnElement(id) && universe.Objects().Find(id))
            universe.Objects().Modify(id, [&](ObjectValues& values) { edit(values.format); });
    }
}

void FormatSelectionExchange::Change(Universe& universe, const ObjectFormat& changes) const {
    EditFormats(universe, [&](ObjectFormat& format) { format.Take(changes); });
}

void FormatSelectionExchange::Change(const ObjectFormat& changes) {
    if (changes.IsEmpty()) return;
    document.Run("Display Format", [&](Universe& universe) {
        Change(universe, changes);
        return true;
    });
    // Comes after the command because the list of typed formats belongs to the user's settings,
    // not to the document.
    if (changes.numberFormat) rememberNumberFormat(*changes.numberFormat);
}

std::vector<std::string> FormatSelectionExchange::NamesWithFormat() const {
    std::vector<std::string> names;
    // Names just the objects whose format Clear would take away, so linked ones are left out here
    // too.
    for (const Object* object : Existing())
        if (object->IsOwn() && !(*object)->format.IsEmpty()) names.push_back((*object)->name);
    return names;
}

void FormatSelectionExchange::Clear() {
    document.Run("Remove Display Format", [this](Universe& universe) {
        EditFormats(universe, [](ObjectFormat& format) { format = {}; });
        return true;
    });
}

std::vector<std::string> FormatSelectionExchange::NumberFormats() const {
    std::vector<std::string> formats = knownNumberFormats();
    for (const Object* object : Existing()) {
        const std::optional<std::string>& own = (*object)->format.numberFormat;
        // The search covers formats added by this loop as well, so one shared by two objects is
        // listed once.
        if (own && std::ranges::find(formats, *own) == formats.end()) formats.push_back(*own);
    }
    return formats;
}

Value FormatSelectionExchange::Sample() const {
    std::vector<const Object*> existing = Existing();
    // The first existing object decides for the whole selection; without one the sample is text.
    ColumnType type = existing.empty() ? ColumnType::text : (*existing.front())->type;
    if (type == ColumnType::number) return 1234.5;
    if (type == ColumnType::date || type == ColumnType::time) return presentTime();
    return std::string("Text");
}
