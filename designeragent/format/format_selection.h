#pragma once

#include <string>
#include <vector>

#include "designeragent/document/universe_document.h"
#include "reporting/databases/value.h"
#include "reporting/universe/object_format.h"

// The format of several objects at once. Objects of linked universes aren't changed.
class FormatSelection {
public:
    FormatSelection(UniverseDocument& changedDocument, std::vector<reporting::ElementId> selectedObjects);

    reporting::ObjectFormat Common() const;  // the properties that all objects share; others aren't set
    void Change(const reporting::ObjectFormat& changes);  // sets the properties that are set there
    std::vector<std::string> NamesWithFormat() const;
    void Clear();

    std::vector<std::string> NumberFormats() const;  // to choose from
    reporting::Value Sample() const;                 // a value of the objects' type

private:
    template <class Edit>
    void EditFormats(reporting::Universe& universe, Edit edit) const;
    std::vector<const reporting::Object*> Existing() const;

    UniverseDocument& document;
    const std::vector<reporting::ElementId> objects;
};
