/*
 * Keeps a copy of a user's connection as a universe file in the recovery folder. keepFormer
 * compares the former connection with the later one and makes no file when nothing was lost.
 * Otherwise the connection goes into the definition of a new universe, and fieldsOf lists its
 * fields in a note. A file error is swallowed, so the caller can't tell whether a copy was made.
 */
#include "designeragent/windows/connections/former_connections.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

#include "designeragent/document/window_placement.h"
#include "reporting/connections/connection_edit.h"
#include "reporting/files/file_error.h"
#include "reporting/files/universe_file.h"
#include "windows/recovery_files.h"

namespace reporting {

// As the dialog shows it, but for the password.
static std::string fieldsOf(const NamedConnection& connection) {
    const ConnectionEdit edit(connection);
    std::string text;
    // Empty fields are left out. Each line brings its own line break in front, so after the title
    // and '\n' in keepFormer a blank line separates the two.
    for (const auto& [name, value] :
         std::initializer_list<std::pair<const char*, std::string>>{{"Driver: ", edit.driver},
                                                                    {"Data source: ", edit.dataSource},
                                                                    {"File: ", edit.file},
                                                                    {"Server: ", edit.server},
                                                                    {"Port: ", edit.port},
                                                                    {"Database: ", edit.database},
                                                                    {"User: ", edit.user},
                                                                    {"Attributes: ", edit.attributes},
                                                                    {"Parameters:\n", edit.parameters}})
        if (!value.empty()) text += '\n' + (name + value);
    return text;
}

void keepFormer(const std::optional<NamedConnection>& former, const NamedConnection& later) {
    if (!former) return;
    const ConnectionText formerText = wholeConnection(former->text), laterText(later.text);
    // An attribute that the later text has with another value counts as lost too.
    auto isLeft = [&](const auto& attribute) { return laterText.Get(attribute.first) == attribute.second; };
    // Only losses count: what the later connection has in addition makes no copy.
    // std::ranges::includes needs both sets of parameters in sorted order.
    if (std::ranges::all_of(formerText.Attributes(), isLeft) &&
        std::ranges::includes(later.parameters, former->parameters))
        return;
    const std::string title = "Connection " + former->name;
    UniverseFile file;
    file.Universe().ModifyDefinition([&](UniverseDefinition& definition) {
        definition.name = title;
        definition.connectionName = former->name;
        definition.connectionText = formerText.Text();
        definition.connectionParameters = former->parameters;
    });
    file.Universe().Notes().Add({.text = title + '\n' + fieldsOf(*former), .place = {2, 2}});
    file.Universe().view[int(UniverseView::isStructureOpen)] = std::string("1");
    // A slash would be taken for a folder: the connection "a/b" gives "Connection a-b.universe",
    // while the title inside keeps its slash.
    const QString name = QString::fromStdString(title).replace('/', '-') + ".universe";
    try {
        file.Save(RecoveryFolder("plinth", "universe").PlaceOfDiscarded(name).toStdString());
    } catch (const FileError&) {
        // There is no room for it.
    }
}

}  // namespace reporting
