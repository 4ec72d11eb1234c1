#include "reporting/universe/object_format.h"

#include <tuple>

#include "reporting/universe/format_fields.h"

namespace reporting {

// Calls use(member) for each attribute of a format.
template <class Use>
static void forEachAttribute(Use use) {
    std::apply([&](const auto&... fields) { (use(fields.member), ...); }, fieldsOf<ObjectFormat>);
}

void ObjectFormat::Take(const ObjectFormat& changes) {
    forEachAttribute([&](auto member) {
        if (changes.*member) this->*member = changes.*member;
    });
    if (numberFormat == "") numberFormat.reset();
    if (fontName == "") fontName.reset();
    if (fontSize == 0) fontSize.reset();
}

void ObjectFormat::KeepCommon(const ObjectFormat& another) {
    forEachAttribute([&](auto member) {
        if (this->*member != another.*member) (this->*member).reset();
    });
}

}  // namespace reporting
