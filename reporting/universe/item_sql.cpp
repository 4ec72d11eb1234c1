/*
 * Replaces @Select and @Where references in the SQL texts of objects and conditions by the SQL
 * they stand for, and tracks which tables and restrictions belong to which stretch of the result.
 * findReferences locates the references, findItem resolves their paths, and Expansion replaces
 * them recursively. An Expansion gathers tables over all its Expand calls, while its parts hold
 * positions in a single text, so sqlOf takes them away before it expands a second one. ItemSql
 * then tells for one total which chosen tables and WHERE texts apply to it.
 */
#include "reporting/universe/item_sql.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "platform/letter_case.h"
#include "reporting/universe/sql_tables.h"

namespace reporting {

namespace {

// The beginning of a reference's path. Blanks may stand behind the "@" and before the "(". npos: it is no
// reference with this word.
std::size_t findPath(std::string_view text, std::size_t sign, std::string_view word) {
    constexpr std::string_view blanks = " \t\r\n";
    std::size_t start = std::min(text.find_first_not_of(blanks, sign + 1), text.size());
    if (!platform::equalNoCase(text.substr(start, word.size()), word)) return text.npos;
    std::size_t next = text.find_first_not_of(blanks, start + word.size());
    return next != text.npos && text[next] == '(' ? next + 1 : text.npos;
}

// Names may hold parentheses themselves, so the first ")" behind which an item is found ends the reference.
ItemReference readReference(const Universe& universe, std::string_view text, std::size_t start,
                            std::size_t path, bool isWhere) {
    std::size_t firstEnd = std::min(text.find(')', path), text.size() - 1);
    // For @Select(Sales\Amount (net)) the first round looks up "Sales\Amount (net" and, if there
    // is no such item, the second one "Sales\Amount (net)". The loop ends at npos, which is
    // greater than the size.
    for (std::size_t end = firstEnd; end < text.size(); end = text.find(')', end + 1)) {
        ElementReference item = findItem(universe, text.substr(path, end - path), isWhere);
        if (item.id != 0) return {start, end + 1 - start, isWhere, item};
    }
    return {start, firstEnd + 1 - start, isWhere, {}};
}

// Expand and TextBehind call each other: TextBehind appends parts with positions in its own
// result, and the Expand that called it moves them to their place in the larger text. After a
// UniverseError the path still holds the steps that led there, so the object isn't to be used
// again.
class Expansion {
public:
    explicit Expansion(const Universe& expandedUniverse) : universe(expandedUniverse) {}

    std::string Expand(std::string_view wholeText) {
        constexpr int mostTexts = 10'000;
        constexpr std::size_t longest = 1'000'000;
        std::string_view text = withoutLastComment(wholeText);
        std::string expanded;
        // The path stops circles, but not growth: a chain of 14 texts in which each refers twice
        // to the next would mean 16,383 expansions. The counters run on over all calls, so both
        // texts of an object share the limits.
        length += text.size();
        if (++texts > mostTexts || length > longest)
            throw UniverseError(
                "Its text gets too long, as it refers to others which refer to others again.");
        std::size_t copied = 0;
        for (const ItemReference& reference : findReferences(universe, text)) {
            expanded += text.substr(copied, reference.start - copied);
            std::size_t known = parts.size();
            std::string behind = TextBehind(reference, text.substr(reference.start, reference.length));
            // TextBehind counted from the beginning of its own result. With "1+" in front, a part
            // at 0 moves to 2. This has to happen before that result is appended, while
            // expanded.size() is still its offset.
            for (std::size_t i = known; i < parts.size(); ++i) parts[i].start += expanded.size();
            expanded += behind;
            copied = reference.start + reference.length;
        }
        return expanded += text.substr(copied);
    }

    // Adds the tables in a text and those that the user chose.
    void AddTables(std::string_view sql, const std::vector<ElementId>& chosen) {
        addMissing(tables, tablesIn(universe, sql));
        addMissing(tables, chosen);
    }

    std::vector<ElementId> tables;
    std::vector<TextPart> parts;  // of the text that was expanded last

private:
    std::string TextBehind(const ItemReference& reference, std::string_view written) {
        if (reference.item.id == 0)
            throw UniverseError(std::string(written) + " names nothing that the universe has.");
        auto isSame = [&](const Step& step) {
            return step.item == reference.item && step.isWhere == reference.isWhere;
        };
        auto again = std::ranges::find_if(path, isSame);
        if (again != path.end()) {
            std::string circle;
            for (; again != path.end(); ++again) circle += again->written + " -> ";
            throw UniverseError("These refer to each other: " + circle + std::string(written));
        }
        path.push_back({reference.item, reference.isWhere, std::string(written)});
        const std::vector<ElementId>& itsTables = TablesOf(reference.item);
        addMissing(tables, itsTables);
        std::size_t known = parts.size();
        std::string sql = Expand(TextOf(reference));
        // Only a @Select whose SQL has a total brings the object's WHERE text along. The step is
        // still on the path here, so a WHERE text that leads back to this @Select is reported as a
        // circle.
        std::string where =
            reference.isWhere || findTotals(sql).empty() ? "" : WhereOfMeasure(reference.item);
        path.pop_back();
        // Keeps operators around the reference from splitting its SQL: 2*@Select(A\X) with a.x+a.y
        // becomes 2*(a.x+a.y). The parts inside move by one for the parenthesis.
        if (!isOperand(sql)) {
            sql = '(' + sql + ')';
            for (std::size_t i = known; i < parts.size(); ++i) ++parts[i].start;
        }
        if (!itsTables.empty() || !where.empty()) parts.push_back({0, sql.size(), itsTables, where});
        return sql;
    }

    std::string WhereOfMeasure(ElementReference item) {
        // The WHERE text isn't inserted into the SELECT text, so positions in it mean nothing
        // there. The list is set aside and put back unchanged, which also keeps the indexes valid
        // that Expand and TextBehind remember.
        std::vector<TextPart> ofSelect = std::exchange(parts, {});
        std::string where = Expand((*universe.Objects().Find(item.id))->where);
        for (const TextPart& part : parts) addMissing(tables, part.tables);
        addMissing(tables, tablesIn(universe, where));
        parts = std::move(ofSelect);
        return where;
    }

    const std::vector<ElementId>& TablesOf(ElementReference item) const {
        return item.kind == ElementKind::condition ? (*universe.Conditions().Find(item.id))->tables
                                                   : (*universe.Objects().Find(item.id))->tables;
    }

    const std::string& TextOf(const ItemReference& reference) const {
        if (reference.item.kind == ElementKind::condition)
            return (*universe.Conditions().Find(reference.item.id))->where;
        const ObjectValues& object = **universe.Objects().Find(reference.item.id);
        return reference.isWhere ? object.where : object.select;
    }

    struct Step {
        ElementReference item;
        bool isWhere;
        std::string written;
    };

    const Universe& universe;
    std::vector<Step> path;  // the references that led here
    int texts = 0;           // that were expanded so far
    std::size_t length = 0;
};

}  // namespace

std::string pathOfItem(const Universe& universe, ElementReference item) {
    auto path = [&](const auto* element) {
        if (!element) return std::string();
        const Class* owner = universe.Classes().Find((*element)->classId);
        return (owner ? (*owner)->name : "") + '\\' + (*element)->name;
    };
    return item.kind == ElementKind::condition ? path(universe.Conditions().Find(item.id))
                                               : path(universe.Objects().Find(item.id));
}

ElementReference findItem(const Universe& universe, std::string_view path, bool isWhere) {
    // Names may hold a backslash, so the splits are tried from the left: A\B\C is first B\C in
    // class A, then C in class A\B. Within a class an object comes before a condition of the same
    // name.
    for (std::size_t end = path.find('\\'); end != path.npos; end = path.find('\\', end + 1)) {
        const Class* owner = universe.Classes().FindByName(path.substr(0, end));
        if (!owner) continue;
        std::string_view name = path.substr(end + 1);
        if (const Object* object = universe.FindObjectIn(owner->Id(), name))
            return {ElementKind::object, object->Id()};
        if (!isWhere) continue;
        if (const PredefinedCondition* condition = universe.FindConditionIn(owner->Id(), name))
            return {ElementKind::condition, condition->Id()};
    }
    return {};
}

std::vector<ItemReference> findReferences(const Universe& universe, std::string_view text) {
    std::vector<ItemReference> references;
    std::size_t behind = 0;
    while (text.find('@', behind) != text.npos) {
        // Splits only the rest behind the last reference, so that quotes or parentheses in its
        // path can't affect the tokens that follow. Token positions count from `behind`.
        const std::vector<SqlToken> tokens = tokenizeSql(text.substr(behind));
        auto next = std::ranges::find(tokens, SqlToken::Kind::reference, &SqlToken::kind);
        if (next == tokens.end()) break;  // a quoted name or a text may hold the sign too
        std::size_t start = behind + next->start;
        std::size_t wherePath = findPath(text, start, "Where");
        bool isWhere = wherePath != text.npos;
        std::size_t path = isWhere ? wherePath : findPath(text, start, "Select");
        behind = start + next->length;
        if (path == text.npos) continue;  // a comment stands before it
        references.push_back(readReference(universe, text, start, path, isWhere));
        behind = start + references.back().length;
    }
    return references;
}

std::string withPaths(const Universe& universe, std::string text,
                      const std::function<std::string(ElementReference)>& pathOf) {
    const std::vector<ItemReference> references = findReferences(universe, text);
    // From the last to the first, as a replacement of another length shifts the positions behind
    // it. pathOf is also asked about unknown references, with an item that has no id.
    for (const ItemReference& reference : references | std::views::reverse) {
        const std::string path = pathOf(reference.item);
        if (!path.empty() && path != pathOfItem(universe, reference.item))
            text.replace(reference.start, reference.length,
                         (reference.isWhere ? "@Where(" : "@Select(") + path + ')');
    }
    return text;
}

bool isOperand(std::string_view sql) {
    std::vector<SqlToken> tokens = tokenizeSql(sql);
    if (tokens.size() < 2) return true;
    if (tokens[0].kind != SqlToken::Kind::call) return false;
    int depth = 0;
    for (std::size_t i = 1; i < tokens.size(); i++) {
        if (tokens[i].In(sql) == "(") depth++;
        // The parenthesis that closes the call must be the last token: f(a) passes, while in
        // f(a)+g(b) the depth is back at 0 before the plus sign.
        if (tokens[i].In(sql) == ")" && --depth == 0) return i + 1 == tokens.size();
    }
    return false;
}

std::string expandReferences(const Universe& universe, std::string_view text) {
    return Expansion(universe).Expand(text);
}

std::string expandIfWhole(const Universe& universe, std::string_view text) try {
    return expandReferences(universe, text);
} catch (const UniverseError&) {
    return std::string(text);
}

static bool overlap(const TextPart& part, const Total& total) {
    return part.start < total.start + total.length && total.start < part.start + part.length;
}

std::vector<ElementId> ItemSql::ChosenFor(const Total& total) const {
    std::vector<ElementId> found;
    for (const TextPart& part : parts) {
        if (overlap(part, total)) addMissing(found, part.tables);
    }
    return found;
}

std::string ItemSql::WhereFor(const Total& total) const {
    std::vector<std::string> texts;
    auto add = [&](const std::string& text) {
        if (!text.empty() && std::ranges::find(texts, text) == texts.end()) texts.push_back(text);
    };
    // A condition has no SELECT text, and its totals stand in the WHERE text itself, so only the
    // texts of referred measures count for it.
    if (!select.empty()) add(where);
    for (const TextPart& part : parts) {
        if (overlap(part, total)) add(part.where);
    }
    // Equal texts went in once. A single one stays bare; a.x=1 and b.y=2 become (a.x=1) AND
    // (b.y=2), so that an OR inside stays within its own text.
    if (texts.size() < 2) return texts.empty() ? "" : texts.front();
    std::string all;
    for (const std::string& text : texts) all += (all.empty() ? "(" : " AND (") + text + ')';
    return all;
}

ItemSql sqlOf(const Universe& universe, const ObjectValues& object) {
    Expansion expansion(universe);
    ItemSql sql{.select = expansion.Expand(object.select), .where = "", .tables = {}};
    // Must come before the WHERE text is expanded, which would append parts with positions in
    // another text.
    sql.parts = std::exchange(expansion.parts, {});
    // Spans the whole text, so that ChosenFor finds these tables for each total in it.
    if (!object.tables.empty()) sql.parts.push_back({0, sql.select.size(), object.tables});
    sql.where = expansion.Expand(object.where);
    sql.restricting = tablesIn(universe, sql.where);
    for (const TextPart& part : expansion.parts) addMissing(sql.restricting, part.tables);
    expansion.AddTables(sql.select + ' ' + sql.where, object.tables);
    sql.tables = std::move(expansion.tables);
    return sql;
}

ItemSql sqlOf(const Universe& universe, const ConditionValues& condition) {
    Expansion expansion(universe);
    ItemSql sql{.select = "", .where = expansion.Expand(condition.where), .tables = {}};
    sql.parts = std::move(expansion.parts);
    if (!condition.tables.empty()) sql.parts.push_back({0, sql.where.size(), condition.tables});
    expansion.AddTables(sql.where, condition.tables);
    sql.tables = std::move(expansion.tables);
    return sql;
}

}  // namespace reporting
