#include "platform/save_failure.h"

std::string platform::whyNotSaved(const std::error_code& failure) {
    if (failure == std::errc::no_space_on_device || failure == std::errc::file_too_large)
        return "the disk is full. Make room or take another one";
    if (failure == std::errc::permission_denied || failure == std::errc::operation_not_permitted)
        return "its folder doesn't let you replace it. Save it in another one";
    // Sticks for all systems take no name with ":" or "?", and some say so as if there were no folder.
    if (failure == std::errc::no_such_file_or_directory || failure == std::errc::not_a_directory ||
        failure == std::errc::invalid_argument)
        return "its folder is gone, or takes no file of this name. Choose another one";
    return failure.message();
}
