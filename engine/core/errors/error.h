#pragma once

#include <cstdint>
#include <exception>
#include <new>
#include <string>
#include <utility>

#include "core/errors/message_names.h"
#include "platform/text.h"

// The one exception of the engine: an error number with its text, empty for the number's own text.
class __attribute__((visibility("default"))) orxError : public std::exception {
public:
    explicit orxError(std::int16_t errorCode, std::string errorText = {})
        : code(errorCode), text(std::move(errorText)) {}

    const char* what() const noexcept override { return text.c_str(); }

    std::int16_t code;
    std::string text;
    std::string reason;     // told behind the number's own text, unless the macro traps the error
    bool trappable = true;  // by the macro's On Error
};

inline orxError errorBecause(std::int16_t code, std::string reason) {
    orxError error(code);
    error.reason = std::move(reason);
    return error;
}
inline orxError illegalCall(std::string reason) {
    return errorBecause(Message::IllegalFunctionCall, std::move(reason));
}

// Converts the exception that was just caught. Texts of exceptions that a host throws are in UTF-8.
inline orxError caughtError() {
    try {
        throw;
    } catch (const orxError& error) {
        return error;
    } catch (const std::bad_alloc&) {
        return orxError(Message::OutOfMemory);
    } catch (const std::exception& thrown) {
        return orxError(Message::InternalError, platform::engineTextOf(thrown.what()));
    } catch (...) {
        return orxError(Message::InternalError, "The host threw an exception");
    }
}

// Runs what an exported function does, and answers with the number of an error that it throws.
template <typename Work>
std::int16_t resultOf(Work&& work) {
    try {
        return work();
    } catch (const orxError& error) {
        return error.code;
    } catch (...) {
        return caughtError().code;
    }
}
