/*
 * Reads and changes the display format of a group of objects that is held as ids. The ids are
 * looked up anew in each call, so objects that have gone meanwhile drop out. Changes run as
 * commands of the document and reach only its own objects, while Common and Sample also look at
 * linked ones. Number formats that the user has typed are kept in the settings and offered again.
 */
#include "designeragent/format/format_selection.h"

#include <algorithm>

#include "reporting/application/settings.h"

using namespace reporting;

static constexpr const char* numberFormatsSection = "number formats";

// Standard formats, then formats that the user has typed before.
static std::vector<std::string> knownNumberFormats() {
    std::vector<std::string> formats = {"0",         "0.00",        "#,##0",      "#,##0.00",
                                        "0%",        "0.00%",       "Currency",   "Scientific",
                                        "Long Date", "d mmmm yyyy", "Short Date", "yyyy-mm-dd",
                                        "mmmm yyyy", "Short Time",  "Long Time",  "General Date"};
    Settings store(numberFormatsSection);
    // Stored formats are numbered from 1 without gaps; the first number without a text ends the
    // list.
    for (std::size_t number = 1;; number++) {
        std::string format = store.Text(std::to_string(number)).value_or("");
        if (format.empty()) return formats;
        formats.push_back(format);
    }
}

// Adds a new format to the user's settings.
static void rememberNumberFormat(const std::string& format) {
    std::vector<std::string> known = knownNumberFormats();
    // An empty format is never stored, since an empty text marks the end of the list.
    if (format.empty() || std::ranges::find(known, format) != known.end()) return;
    Settings store(numberFormatsSection);
    // The first free number continues the row: after 1, 2 and 3 the new format gets 4.
    std::size_t number = 1;
    while (!store.Text(std::to_string(number)).value_or("").empty()) number++;
    store.Set(std::to_string(number), format);
    // Objects keep their format even if the list can't be saved.
    (void)store.Save();
}

FormatSelection::FormatSelection(UniverseDocument& changedDocument, std::vector<ElementId> selectedObjects)
    : document(changedDocument), objects(std::move(selectedObjects)) {}

std::vector<const Object*> FormatSelection::Existing() const {
    std::vector<const Object*> found;
    for (ElementId id : objects) {
        if (const Object* object = document.Universe().Objects().Find(id)) found.push_back(object);
    }
    return found;
}

ObjectFormat FormatSelection::Common() const {
    std::vector<const Object*> existing = Existing();
    if (existing.empty()) return {};
    ObjectFormat common = (*existing.front())->format;
    bool haveFormats = true;
    for (const Object* object : existing) {
        common.KeepCommon((*object)->format);
        haveFormats = haveFormats && !(*object)->format.IsEmpty();
    }
    // Without this property, values aren't wrapped.
    auto wraps = [](const Object* object) { return (*object)->format.wrapsWords.value_or(false); };
    // If one object has false here and another has nothing, the property isn't common, yet neither
    // wraps, so false is reported. This is left out as soon as one object has no format at all.
    if (haveFormats && !common.wrapsWords && std::ranges::none_of(existing, wraps)) common.wrapsWords = false;
    return common;
}

template <class Edit>
void FormatSelection::EditFormats(Universe& universe, Edit edit) const {
    for (ElementId id : objects) {
        // Linked objects and those removed since the selection was made are passed over, so the
        // rest of the group still gets its change.
        if (isOwnElement(id) && universe.Objects().Find(id))
            universe.Objects().Modify(id, [&](ObjectValues& values) { edit(values.format); });
    }
}

void FormatSelection::Change(const ObjectFormat& changes) {
    // Otherwise Undo would offer a command that has changed nothing.
    if (changes.IsEmpty()) return;
    document.Run("Display Format", [&](Universe& universe) {
        EditFormats(universe, [&](ObjectFormat& format) { format.Take(changes); });
    });
    // Reached only if the command didn't throw, so a refused change leaves no format in the
    // settings.
    if (changes.numberFormat) rememberNumberFormat(*changes.numberFormat);
}

std::vector<std::string> FormatSelection::NamesWithFormat() const {
    std::vector<std::string> names;
    // The same objects that Clear would change, less those that have no format to lose.
    for (const Object* object : Existing())
        if (object->IsOwn() && !(*object)->format.IsEmpty()) names.push_back((*object)->name);
    return names;
}

void FormatSelection::Clear() {
    document.Run("Remove Display Format", [this](Universe& universe) {
        EditFormats(universe, [](ObjectFormat& format) { format = {}; });
    });
}

std::vector<std::string> FormatSelection::NumberFormats() const {
    std::vector<std::string> formats = knownNumberFormats();
    for (const Object* object : Existing()) {
        const std::optional<std::string>& own = (*object)->format.numberFormat;
        // An object may have a format that this user never typed; it is offered once, even if
        // several objects share it.
        if (own && std::ranges::find(formats, *own) == formats.end()) formats.push_back(*own);
    }
    return formats;
}

Value FormatSelection::Sample() const {
    std::vector<const Object*> existing = Existing();
    // The first object decides for a mixed group: a number followed by a date gives 1234.5.
    // Without objects, the sample is a text.
    ColumnType type = existing.empty() ? ColumnType::text : (*existing.front())->type;
    if (type == ColumnType::number) return 1234.5;
    if (type == ColumnType::date || type == ColumnType::time) return presentTime();
    return std::string("Text");
}
