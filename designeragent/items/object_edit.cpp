/*
 * Keeps the edits of one object, with the objects for its year, quarter and month, until they are
 * stored in a universe. Read takes both from the document, Prepare completes the values and
 * refuses wrong ones, and Store writes the object before its periods. What was last read stays in
 * storedPeriods, and the SELECT text last handled in knownSelect, so that changes show by
 * comparison.
 */
#include "designeragent/items/object_edit.h"

#include <algorithm>
#include <string_view>
#include <tuple>
#include <utility>

#include "designeragent/items/date_periods.h"
#include "designeragent/items/select_text.h"
#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "reporting/databases/date_pattern.h"
#include "reporting/databases/sql_check.h"
#include "reporting/databases/types/object_type.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/names.h"
#include "reporting/universe/totals.h"

using namespace reporting;

// Both sets of periods start equal, so IsChanged finds no difference in them until the user makes
// one.
void ObjectEdit::Read() {
    ItemEditOf::Read();
    knownSelect = values.select;
    periods = storedPeriods = ReadPeriods();
}

// The typed text is already in values.select. The known one is put back first, because
// takeSelectText compares the totals of the old text with those of the new one.
void ObjectEdit::SelectChanged() {
    const std::string typed = std::exchange(values.select, knownSelect);
    if (typed != knownSelect) takeSelectText(document.Universe(), values, typed);
    knownSelect = typed;
}

// With isTypeChosen set, a new SELECT text no longer changes the type. Qualify still makes a
// number of a measure.
void ObjectEdit::ChooseType(ColumnType type) {
    values.type = type;
    values.isTypeChosen = true;
}

// ---- Details

std::vector<ElementId> ObjectEdit::PossibleOwners() const {
    // The order matters, since UsualOwner falls back to the first of these.
    const Universe& universe = document.Universe();
    std::vector<ElementId> owners;
    for (ElementId classId : universe.ClassesInOrder()) {
        for (ElementId id : (*universe.Classes().Find(classId))->objects) {
            bool isDimension = (*universe.Objects().Find(id))->qualification == Qualification::dimension;
            if (isDimension && id != Item().id) owners.push_back(id);
        }
    }
    return owners;
}

// An object that has details can't be a detail itself.
bool ObjectEdit::CanBeDetail() const {
    const auto& objects = document.Universe().Objects();
    const Object* stored = objects.Find(Item().id);
    // A stored detail may stay one, even when no dimension is left to own it.
    if (stored && (*stored)->qualification == Qualification::detail) return true;
    bool hasOwner = false;
    for (const Object* object : objects) {
        if ((*object)->detailOf == Item().id) return false;
        hasOwner |= object->Id() != Item().id && (*object)->qualification == Qualification::dimension;
    }
    return hasOwner;
}

// The next dimension above it in its class, else the first one anywhere.
ElementId ObjectEdit::UsualOwner() const {
    const Universe& universe = document.Universe();
    const Class* holder = universe.Classes().Find(values.classId);
    ElementId above = 0;
    if (holder) {
        for (ElementId id : (*holder)->objects) {
            // Stopping at the object itself leaves the nearest dimension before it: after Country,
            // City and a measure Revenue, that is City. A class that doesn't list the object gives
            // its last dimension.
            if (id == Item().id) break;
            if ((*universe.Objects().Find(id))->qualification == Qualification::dimension) above = id;
        }
    }
    if (above != 0) return above;
    std::vector<ElementId> owners = PossibleOwners();
    return owners.empty() ? 0 : owners.front();
}

// A measure is a number that adds up.
void ObjectEdit::Qualify(Qualification qualification) {
    // Choosing the same qualification again must not reset an aggregate or a type that was set
    // since.
    if (qualification == values.qualification) return;
    values.qualification = qualification;
    if (qualification == Qualification::measure) {
        values.aggregate = Aggregate::sum;
        values.type = ColumnType::number;
    } else if (!values.isTypeChosen) {
        // A former measure has the type number, which may not suit its text. The type comes from
        // the text again where that tells it.
        const ColumnType known = typeWithoutDatabase(document.Universe(), values.select);
        if (known != ColumnType::other) values.type = known;
    }
    if (qualification == Qualification::detail && values.detailOf == 0) values.detailOf = UsualOwner();
}

bool ObjectEdit::LacksTotal() const {
    return values.qualification == Qualification::measure && isOfEachRow(document.Universe(), values.select);
}

void ObjectEdit::Prepare() {
    // Periods go off before CheckDates looks at them, so that an object that is no date any more
    // isn't refused for their sake. Store then removes their objects.
    if (!CanHavePeriods()) {
        for (PeriodName& period : periods) period.isOn = false;
    }
    if (values.qualification != Qualification::detail) {
        values.detailOf = 0;
    } else if (values.detailOf == 0) {
        throw UniverseError("A detail belongs to another object. Choose one.");
    }
    const ObjectValues stored = **document.Universe().Objects().Find(Item().id);
    // An unchanged text keeps its type, without a question to the database.
    if (values.select != stored.select) findTypeOfNewText(document, values);
    // Lists that never had a name do without one.
    bool isNameless = values.values.exists && values.values.name.empty();
    // A name is required when the list is new or had a name before. A list that was stored without
    // one passes.
    if (isNameless && (!stored.values.exists || !stored.values.name.empty()))
        throw UniverseError("The list of values needs a name.");
    if (!values.databaseFormat.empty()) CheckDates(values.databaseFormat != stored.databaseFormat);
}

// ---- The periods of a date

static constexpr std::array periodWords = {" year", " quarter", " month"};

// An object with derivedFrom set is itself a period, and a year gets no year of its own.
bool ObjectEdit::CanHavePeriods() const {
    return values.type == ColumnType::date && values.qualification == Qualification::dimension &&
           values.derivedFrom == 0;
}

Selection ObjectEdit::PeriodsToDelete() const {
    const Universe& universe = document.Universe();
    Selection going;
    // The index doubles as the Period value here, so periods, storedPeriods and periodWords have
    // to keep the same order: year, quarter, month.
    for (std::size_t i = 0; i < periods.size(); i++) {
        const Object* period = FindPeriod(universe, Period(i));
        const bool stays = periods[i].isOn && CanHavePeriods();
        if (period && storedPeriods[i].isOn && !stays) going.insert({ElementKind::object, period->Id()});
    }
    return going;
}

// An unreadable format is refused only when it is new, so that objects stored with one can still
// be edited.
void ObjectEdit::CheckDates(bool hasNewFormat) const {
    if (hasNewFormat && !DatePattern::From(values.databaseFormat)) {
        throw UniverseError(
            "The format of dates in the database has to name year, month and day, such as dd.mm.yyyy or "
            "yyyymmdd hh:nn.");
    }
    // Some databases compute wrong periods from texts in other formats.
    if (platform::equalNoCase(values.databaseFormat.substr(0, 10), "yyyy-mm-dd")) return;
    for (std::size_t i = 0; i < periods.size(); i++) {
        // Periods that were on already pass while the format is unchanged. With dd.mm.yyyy,
        // turning on the year throws. With yyyy-mm-dd hh:nn the first ten characters match, and
        // the loop isn't reached.
        if (!periods[i].isOn || (storedPeriods[i].isOn && !hasNewFormat)) continue;
        throw UniverseError("Databases can't compute the" + std::string(periodWords[i]) +
                            " of dates that they keep as " + values.databaseFormat +
                            ". Turn it off, and make an object whose SELECT text takes it out of the date.");
    }
}

// The universe is a parameter because StorePeriod searches the one that it changes, while the
// other callers search that of the document.
const Object* ObjectEdit::FindPeriod(const Universe& universe, Period period) const {
    for (const Object* object : universe.Objects()) {
        if ((*object)->derivedFrom == Item().id && (*object)->period == period) return object;
    }
    return nullptr;
}

ObjectEdit::PeriodNames ObjectEdit::ReadPeriods() const {
    PeriodNames names;
    if (!CanHavePeriods()) return names;
    for (std::size_t i = 0; i < names.size(); i++) {
        const Object* object = FindPeriod(document.Universe(), Period(i));
        std::string word = periodWords[i];
        // The name is cut so that the word still fits into longestName: " quarter" needs 8
        // characters. Order date becomes "Order date quarter".
        std::string usual(firstCharacters(values.name, longestName - word.size()));
        names[i] = {object != nullptr, object ? (*object)->name : usual + word};
    }
    return names;
}

bool ObjectEdit::Refresh() {
    if (!ItemEditOf::Refresh()) return false;
    knownSelect = values.select;
    // The comparison has to come before storedPeriods is read anew. Edits of the periods that
    // aren't stored yet survive a refresh, and otherwise the periods follow the document.
    bool isUnchanged = periods == storedPeriods;
    storedPeriods = ReadPeriods();
    if (isUnchanged) periods = storedPeriods;
    return true;
}

void ObjectEdit::Store(Universe& universe) {
    // The object comes first, because StorePeriod looks for its place in the class to put new
    // periods behind it.
    ItemEditOf::Store(universe);
    if (periods == storedPeriods) return;
    for (std::size_t i = 0; i < periods.size(); i++) StorePeriod(universe, Period(i), periods[i]);
}

void ObjectEdit::StorePeriod(Universe& universe, Period period, const PeriodName& wanted) const {
    const Object* object = FindPeriod(universe, period);
    if (!wanted.isOn) {
        if (object) universe.Remove({{ElementKind::object, object->Id()}});
        return;
    }
    if (!object) {
        ObjectValues added{.type = ColumnType::number, .derivedFrom = Item().id, .period = period};
        added.select = periodText(universe, period, Item().id);
        const auto& siblings = (*universe.Classes().Find(values.classId))->objects;
        // A new period goes behind its date and behind the longer periods that follow it. With the
        // date at 0 and its year at 1, the quarter starts at place 1, passes the year and lands at
        // 2. A year added before an existing quarter stays at 1.
        auto place = std::size_t(std::ranges::find(siblings, Item().id) - siblings.begin()) + 1;
        auto isLongerPeriod = [&](const ObjectValues& other) {
            return other.derivedFrom == Item().id && other.period < period;
        };
        while (place < siblings.size() && isLongerPeriod(**universe.Objects().Find(siblings[place]))) place++;
        object = &universe.AddObject(added, values.classId, place);
    }
    // A new period was added without a name and gets it here, by the same check as a renamed one.
    ElementReference named{ElementKind::object, object->Id()};
    renameElement(universe, named, checkName(universe, named, wanted.name));
}

// ---- Its list of values

std::string ObjectEdit::ProposedListName() const {
    std::string characters;
    for (char c : values.name) {
        if (platform::isLetterOrDigit(c) || c == '-' || c == '_') characters += c;
    }
    auto isTaken = [this](const std::string& name) {
        return std::ranges::any_of(document.Universe().Objects(), [&](const Object* object) {
            return object->Id() != Item().id && (*object)->values.name == name;
        });
    };
    // Order date gives Orderdate, cut to Orderdat. If another object has that, a number replaces
    // the end: Orderda2, and later Orderd10, so that the length stays within longestListName. A
    // name without usable characters starts with 2.
    std::string name = characters.substr(0, longestListName);
    for (int number = 2; name.empty() || isTaken(name); number++) {
        std::string end = std::to_string(number);
        name = characters.substr(0, longestListName - end.size()) + end;
    }
    return name;
}

// Turning the list off keeps its name, so that turning it on again brings the same one back.
void ObjectEdit::OfferList(bool isOffered) {
    values.values.exists = isOffered;
    if (isOffered && values.values.name.empty()) values.values.name = ProposedListName();
}

// ---- The database's opinion

static std::string faultInSql(const Universe& universe, Connection& connection, const ObjectValues& object) {
    // The type is looked at only after the SQL itself has passed. An empty result means that
    // neither has a fault.
    std::string fault = faultOf(universe, connection, object);
    if (!fault.empty()) return fault;
    std::string typeFault = typeFaultOf(universe, connection, object);
    return typeFault.empty() ? "" : "The database understands the SQL, but " + typeFault + '.';
}

ItemEdit::Check ObjectEdit::SqlCheck() const {
    return CheckBy(faultInSql);
}

ItemEdit::Check ObjectEdit::ListCheck(const std::string& sql) const {
    // The SQL is captured by value since the check can run after this call has returned. The
    // object is a copy too, so the edited SELECT text stays as it is.
    return CheckBy([sql](const Universe& universe, Connection& connection, ObjectValues object) {
        object.select = sql;
        return faultInSql(universe, connection, object);
    });
}
