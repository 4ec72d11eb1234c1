/*
 * Builds a copy of a text with the SQL of items in place of references to them. It goes through
 * the text once, so references within inserted SQL stay.
 */
#include "designeragent/items/shown_references.h"

#include "reporting/universe/item_sql.h"

using namespace reporting;

static const std::string& textBehind(const Universe& universe, const ItemReference& reference) {
    if (reference.item.kind == ElementKind::condition)
        return (*universe.Conditions().Find(reference.item.id))->where;
    const ObjectValues& object = **universe.Objects().Find(reference.item.id);
    return reference.isWhere ? object.where : object.select;
}

std::string withShownReferences(const Universe& universe, std::string_view text) {
    std::string shown;
    std::size_t copied = 0;
    for (const ItemReference& reference : findReferences(universe, text)) {
        bool isWritten = text.substr(reference.start).starts_with(reference.isWhere ? "@Where" : "@Select");
        // A skipped reference doesn't move copied, so it is taken over unchanged with the next
        // stretch of text. This relies on references that come in the order of the text.
        if (reference.item.id == 0 || !isWritten) continue;
        shown += text.substr(copied, reference.start - copied);
        shown += textBehind(universe, reference);
        copied = reference.start + reference.length;
    }
    return shown += text.substr(copied);
}
