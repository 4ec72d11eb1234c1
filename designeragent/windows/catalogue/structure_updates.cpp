/*
 * Carries out the commands that compare the structure with its database, detect the cardinalities
 * of its joins, and link other universes. The first two go the same way: they take the selected
 * elements or else all, ask the database in a lambda that only gathers results, and change the
 * document in named commands after that. Broken, missing or undecided elements are selected before
 * the user is asked or told about them, as some of the texts refer to the selection.
 */
#include "designeragent/windows/catalogue/structure_updates.h"

#include <algorithm>

#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"
#include "platform/lists_in_words.h"
#include "reporting/databases/cardinality_detector.h"
#include "reporting/files/universe_links.h"
#include "reporting/universe/item_sql.h"
#include "reporting/universe/key_joins.h"
#include "reporting/universe/linked_universes.h"
#include "reporting/universe/sql_tables.h"

using namespace reporting;

// The commands call back into this object, so it must outlive them and stay in its place.
StructureUpdates::StructureUpdates(UniverseWindows& ofUniverse) : universe(ofUniverse) {
    using enum DesignerCommand;
    const UniverseDocument& document = universe.Document();
    universe.commands.AddWhen(
        refreshStructure, [&] { return document.Universe().Tables().Count() > 0; }, [this] { Refresh(); });
    universe.commands.AddWhen(
        detectCardinalities,
        [this, &document] {
            return document.Universe().Joins().Count() > 0 && !universe.Dialogs().AreLoopsShown();
        },
        [this] { DetectCardinalities(); });
    universe.commands.Add(linkUniverse, [this] { LinkUniverse(); });
}

static Selection selectionOf(ElementKind kind, const std::vector<ElementId>& ids) {
    Selection selection;
    for (ElementId id : ids) selection.insert({kind, id});
    return selection;
}

// ---- With the database

std::vector<ElementId> StructureUpdates::TablesToCompare() const {
    std::vector<ElementId> selected, all;
    for (const Table* table : universe.Document().Universe().Tables()) {
        // Tables that aren't the universe's own are never compared. If just such tables are
        // selected, the selection counts as empty and all own tables are taken.
        if (!table->IsOwn()) continue;
        all.push_back(table->Id());
        if (universe.Document().Universe().Selected().contains({ElementKind::table, table->Id()}))
            selected.push_back(table->Id());
    }
    return selected.empty() ? all : selected;
}

static QString firstOf(const std::vector<std::string>& names) {
    constexpr std::size_t mostNamed = 10;
    return QString::fromStdString(platform::namesText(names, mostNamed));
}

static QString namesOf(const Universe& present, const std::vector<ElementId>& tables) {
    std::vector<std::string> names;
    for (ElementId table : tables) names.push_back((*present.Tables().Find(table))->name);
    return firstOf(names);
}

void StructureUpdates::Refresh() {
    StructureDifferences differences;
    const std::vector<ElementId> tables = TablesToCompare();
    auto compare = [&](const Universe& present, Connection& connection) {
        differences = compareStructure(present, connection, tables);
    };
    if (!askDatabase(universe, "Comparing the tables with the database...", compare)) return;
    // Comes before the offer to update, so the database's quotes are used even if the user refuses
    // the new columns or none differ.
    UseQuotesOfDatabase();
    const bool isUpdated = !differences.changed.empty() && OfferUpdate(differences);
    DesignerQuestions& ask = universe.Frame().Ask();
    // Missing tables take precedence over a result text. If the user refuses the new columns, or
    // if taking them over breaks items, no result is shown, as the earlier question or message has
    // covered it.
    if (!differences.missing.empty())
        ShowMissing(differences.missing);
    else if (differences.changed.empty())
        ask.ShowResult("The database has the same columns for " +
                       namesOf(universe.Document().Universe(), tables) + '.');
    else if (isUpdated)
        ask.ShowResult("The structure has the columns of the database now.");
}

// Quotes names as this database does. Others read some quotes as those of a string literal.
void StructureUpdates::UseQuotesOfDatabase() {
    UniverseDocument& document = universe.Document();
    if (document.databaseCan.names.quote == document.Universe().Definition().sqlNames.quote) return;
    document.Run("Refresh Structure",
                 [&](Universe& changed) { useNamesOf(changed, document.databaseCan.names); });
}

bool StructureUpdates::OfferUpdate(const StructureDifferences& differences) {
    UniverseDocument& document = universe.Document();
    std::vector<ElementId> tables;
    for (const auto& [table, columns] : differences.changed) tables.push_back(table);
    universe.SelectInStructure(selectionOf(ElementKind::table, tables));
    QString question = "The database has other columns for %1. Take them over?";
    if (!universe.Frame().Ask().Confirm(question.arg(namesOf(document.Universe(), tables)), "Take Over"))
        return false;
    Selection brokenJoins, brokenItems;
    // Names and columns change in one command. The joins and items that lose a column by it are
    // collected apart, as only joins are offered for deletion.
    document.Run("Refresh Structure", [&](Universe& changed) {
        useNamesOf(changed, document.databaseCan.names);
        for (ElementReference broken : takeColumnsOver(changed, differences))
            (broken.kind == ElementKind::join ? brokenJoins : brokenItems).insert(broken);
    });
    if (!brokenJoins.empty()) OfferToDelete(brokenJoins);
    if (!brokenItems.empty()) ShowBroken(brokenItems);
    return brokenItems.empty();
}

void StructureUpdates::ShowBroken(const Selection& items) {
    UniverseDocument& document = universe.Document();
    document.Select(items);
    std::vector<std::string> names;
    for (ElementReference item : items) names.push_back(pathOfItem(document.Universe(), item));
    QString message = "%1 can't be queried any more, as its column is gone.";
    if (items.size() > 1) message = "These can't be queried any more, as their columns are gone: %1.";
    universe.Frame().Ask().ShowMessage(message.arg(firstOf(names)));
}

void StructureUpdates::OfferToDelete(const Selection& brokenJoins) {
    // Done before the question, which speaks of the selected joins. A refusal leaves them in the
    // universe.
    universe.SelectInStructure(brokenJoins);
    const QString question = "The selected joins compare columns that are gone. Delete them?";
    if (universe.Frame().Ask().ConfirmLoss(question, "Delete"))
        universe.Document().Run("Delete", [&](Universe& changed) { changed.Remove(brokenJoins); });
}

void StructureUpdates::ShowMissing(const std::vector<ElementId>& tables) {
    UniverseDocument& document = universe.Document();
    Selection missing = selectionOf(ElementKind::table, tables);
    for (const Table* table : document.Universe().Tables()) {
        // An alias goes missing with the table it stands for. If table 5 is missing and table 9
        // has aliasOf 5, both are selected, even if only table 5 was reported.
        if (missing.contains({ElementKind::table, (*table)->aliasOf}))
            missing.insert({ElementKind::table, table->Id()});
    }
    universe.SelectInStructure(std::move(missing));
    QString message = "The database has no table %1. What uses it can't be queried.";
    if (tables.size() > 1) message = "The database lacks the tables %1. What uses them can't be queried.";
    universe.Frame().Ask().ShowMessage(message.arg(namesOf(document.Universe(), tables)));
}

void StructureUpdates::DetectCardinalities() {
    UniverseDocument& document = universe.Document();
    const Universe& present = document.Universe();
    std::vector<ElementId> joins, all;
    for (const Join* join : present.Joins()) {
        all.push_back(join->Id());
        if (present.Selected().contains({ElementKind::join, join->Id()})) joins.push_back(join->Id());
    }
    DesignerQuestions& ask = universe.Frame().Ask();
    if (joins.empty()) {
        if (!ask.Confirm("No join is selected. Detect the cardinalities of all joins?", "All Joins")) return;
        joins = std::move(all);
    }
    std::map<ElementId, Cardinality> found;
    auto detect = [&](const Universe& copy, Connection& connection) {
        CardinalityDetector detector(copy, connection);
        for (ElementId join : joins) found[join] = detector.DetectWithJoinsBeside(**copy.Joins().Find(join));
    };
    // A failure doesn't end the method yet: joins done before it are in the map already and get
    // stored below.
    const bool isAnswered = askDatabase(universe, "Detecting cardinalities...", detect);
    Selection withoutCardinality;
    for (auto [id, cardinality] : found) {
        const JoinValues& join = **present.Joins().Find(id);
        // A join counts as open only if neither the database nor the universe knows its
        // cardinality. One with a stored cardinality keeps it and isn't selected.
        if (cardinality == Cardinality::unknown && join.cardinality == cardinality && connectsTables(join))
            withoutCardinality.insert({ElementKind::join, id});
    }
    // Unknown results must go before storing, or they would replace cardinalities that the
    // universe has already.
    std::erase_if(found, [](const auto& join) { return join.second == Cardinality::unknown; });
    const bool hasFound = !found.empty();
    if (hasFound) StoreCardinalities(std::move(found));
    // Of five joins, three may be found and two stay open: then three are stored and the two are
    // selected for the message. A question that broke off ends here, as it tells nothing about the
    // joins it didn't reach.
    if (!isAnswered || (hasFound && withoutCardinality.empty())) return;
    if (!withoutCardinality.empty()) universe.SelectInStructure(std::move(withoutCardinality));
    ask.ShowMessage(
        "The database doesn't tell the cardinality of the selected joins. To choose it, open a join with a "
        "double-click.");
}

void StructureUpdates::StoreCardinalities(std::map<ElementId, Cardinality> found) {
    const Universe& present = universe.Document().Universe();
    // Only a contradiction needs consent. A stored unknown is filled in without asking, and an
    // equal value makes no difference.
    auto isOther = [&](const auto& join) {
        Cardinality stored = (*present.Joins().Find(join.first))->cardinality;
        return stored != Cardinality::unknown && stored != join.second;
    };
    // A refusal drops the contradicting joins alone. With one contradiction and two joins that had
    // no cardinality, the two are stored all the same.
    if (std::ranges::any_of(found, isOther) &&
        !universe.Frame().Ask().ConfirmLoss(
            "Some joins have another cardinality than the database. Replace it?", "Replace"))
        std::erase_if(found, isOther);
    universe.Document().Run("Detect Cardinalities", [&](Universe& changed) {
        for (auto [join, cardinality] : found)
            changed.Joins().Modify(
                join, [cardinality = cardinality](JoinValues& values) { values.cardinality = cardinality; });
    });
}

// ---- With other universes

void StructureUpdates::LinkUniverse() {
    UniverseDocument& document = universe.Document();
    QString folder = QString::fromStdString(document.Folder());
    // Each path is linked by a call of its own, and an empty choice leaves the document as it is.
    for (const QString& path : universe.Frame().Ask().ChooseUniverses("Link Universes", folder))
        document.Link(path.toStdString());
}
