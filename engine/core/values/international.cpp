#include "core/values/international.h"

#include <utility>

void International::SetShortDate(std::string format) {
    shortDate = std::move(format);
    std::size_t first = shortDate.find_first_of("mMdD");
    monthBeforeDay = first == std::string::npos || shortDate[first] == 'm' || shortDate[first] == 'M';
    yearFirst = shortDate.find_first_of("yY") < first;
}
