/*
 * Holds an editable copy of a universe's definition together with its link changes, and writes
 * both back in a single document command once the name has passed its check. The links refer to
 * the copy's connection text, so the definition has to be constructed before them.
 */
#include "designeragent/parameters/universe_parameters.h"

#include "reporting/universe/names.h"
#include "reporting/universe/universe_error.h"

using namespace reporting;

UniverseParameters::UniverseParameters(UniverseDocument& ofDocument)
    : definition(ofDocument.Universe().Definition()),
      links(ofDocument, definition.connectionText),
      document(ofDocument) {}

void UniverseParameters::Store() {
    definition.name = withoutOuterBlanks(definition.name);
    if (definition.name.empty()) throw UniverseError("Give the universe a name.");
    document.Run("Universe Parameters", [&](Universe& universe) {
        // Has to come first: it restores a whole snapshot, which would overwrite the values set
        // below.
        links.PutInto(universe);
        universe.ModifyDefinition([&](UniverseDefinition& changed) {
            changed.name = definition.name;
            changed.description = definition.description;
            changed.connectionName = definition.connectionName;
            changed.connectionText = definition.connectionText;
            changed.connectionParameters = definition.connectionParameters;
            changed.controls = definition.controls;
            changed.sqlOptions = definition.sqlOptions;
            changed.comments = definition.comments;
            // Runs last, so it sees the new values and can still alter them.
            if (changeMore) changeMore(changed);
        });
    });
}
