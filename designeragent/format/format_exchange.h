#pragma once

#include <string>
#include <vector>

#include "reporting/databases/value.h"
#include "reporting/universe/object_format.h"

namespace wexlan {

// Whose format the dialog shows and changes; that may be many at once.
class ZuFormatDialogExchange {
public:
    virtual ~ZuFormatDialogExchange() = default;

    virtual mavik::ObjectFormat Common() const = 0;               // what they have alike; all else isn't set
    virtual void Change(const mavik::ObjectFormat& changes) = 0;  // gives them what is set there

    virtual std::vector<std::string> NumberFormats() const = 0;  // to choose from
    virtual mavik::Value Sample() const = 0;                     // a value such as they have
};

}  // namespace wexlan
