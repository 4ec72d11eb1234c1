#pragma once

#include <functional>
#include <string>

#include "platform/text.h"

// Scripts get "?" for characters that code page 1252 lacks. So a name with "?" also finds the element that
// has such characters in these places, if there is only one.
template <class Elements, class NameOf>
std::string nameMeant(const std::string& written, const Elements& elements, NameOf nameOf) {
    std::string meant = written;
    if (written.find('?') == written.npos) return written;
    for (const auto& element : elements) {
        const std::string name = std::invoke(nameOf, element);
        const bool isSo = name != meant && platform::toUtf8(platform::fromUtf8(name)) == written;
        if (name == written || (isSo && meant != written)) return written;
        if (isSo) meant = name;
    }
    return meant;
}
