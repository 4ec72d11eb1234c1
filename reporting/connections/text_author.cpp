#include "reporting/connections/text_author.h"

#include <algorithm>

#include "reporting/connections/connection_list.h"

namespace dac {

mavik::TextAuthor authorOf(const std::string& connectionText, const std::string& folder) {
    mavik::ConnectionText text(connectionText);
    text.TakePassword();
    text.CompletePath(folder);
    const ConnectionList connections;
    bool isOwn = std::ranges::any_of(connections.All(), [&](const NamedConnection& connection) {
        return connection.kind == ConnectionKind::own &&
               mavik::ConnectionText(connection.text).SaysTheSameAs(text);
    });
    return isOwn ? mavik::TextAuthor::user : mavik::TextAuthor::anybody;
}

}  // namespace dac
