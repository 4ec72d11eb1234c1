#pragma once

#include "designeragent/document/universe_document.h"
#include "designeragent/format/format_exchange.h"

// The format of several objects of a universe at once. Those of linked universes stay as they are.
class FormatSelectionExchange : public FormatDialogExchange {
public:
    FormatSelectionExchange(UniverseDocument& changedDocument,
                            std::vector<reporting::ElementId> selectedObjects);

    reporting::ObjectFormat Common() const override;
    void Change(const reporting::ObjectFormat& changes) override;  // one command
    void Change(reporting::Universe& universe, const reporting::ObjectFormat& changes) const;
    std::vector<std::string> NamesWithFormat() const;
    void Clear();                                                  // takes the formats away, likewise

    std::vector<std::string> NumberFormats() const override;
    reporting::Value Sample() const override;

private:
    template <class Edit>
    void EditFormats(reporting::Universe& universe, Edit edit) const;
    std::vector<const reporting::Object*> Existing() const;

    UniverseDocument& document;
    const std::vector<reporting::ElementId> objects;
};
