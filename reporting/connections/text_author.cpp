/*
 * Compares a connection text with the user's own stored connections; the machine's data sources
 * don't count.
 */
#include "reporting/connections/text_author.h"

#include <algorithm>

#include "reporting/connections/connection_list.h"

namespace reporting {

TextAuthor authorOf(const std::string& connectionText, const std::string& folder) {
    ConnectionText text(connectionText);
    text.TakePassword();
    // The path is completed before the comparison, as a relative one wouldn't equal the full path
    // in a stored connection.
    text.CompletePath(folder);
    const ConnectionList connections;
    bool isOwn = std::ranges::any_of(connections.All(), [&](const NamedConnection& connection) {
        return connection.kind == ConnectionKind::own && wholeConnection(connection.text).SaysTheSameAs(text);
    });
    return isOwn ? TextAuthor::user : TextAuthor::anybody;
}

}  // namespace reporting
