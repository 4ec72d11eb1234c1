#pragma once

#include <string>
#include <vector>

#include "reporting/databases/value.h"
#include "reporting/universe/object_format.h"

// Whose format the dialog shows and changes; that may be many at once.
class FormatDialogExchange {
public:
    virtual ~FormatDialogExchange() = default;

    virtual reporting::ObjectFormat Common() const = 0;  // what they have alike; all else isn't set
    virtual void Change(const reporting::ObjectFormat& changes) = 0;  // gives them what is set there

    virtual std::vector<std::string> NumberFormats() const = 0;  // to choose from
    virtual reporting::Value Sample() const = 0;                 // a value such as they have
};
