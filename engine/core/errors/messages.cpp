#include "core/errors/messages.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "core/errors/message_names.h"
#include "core/orx.h"

namespace {

struct StoredMessage {
    uint16_t id;
    const char* text;
};

constexpr StoredMessage unsortedMessages[] = {
#define ORX_MESSAGE(number, name, text) {uint16_t(number), text},
#define ORX_MESSAGE_OF_HOST(number, name)
#include "core/errors/messages.inc"
};

constexpr auto messages = [] {
    auto sorted = std::to_array(unsortedMessages);
    std::ranges::sort(sorted, {}, &StoredMessage::id);
    return sorted;
}();

static_assert(std::ranges::adjacent_find(messages, {}, &StoredMessage::id) == messages.end(),
              "a message number stands twice");

// What hosts see of them.
static_assert(ORX_NOT_HANDLED == Message::UnhandledError && ORX_HALTED == Message::Halted &&
              ORX_NO_SUCH_PROCEDURE == Message::ProcedureNotFound &&
              ORX_ENUM_END == Message::EnumerationCompleted && ORX_INTERRUPTED == Message::Interrupted &&
              ORX_ACTIVE_THREAD == Message::ActiveThread && ORX_AT_BREAKPOINT == Message::BreakpointReached);

// Hosts take a text 284 as a sign of double-byte characters.
static_assert(!std::ranges::binary_search(messages, 284, {}, &StoredMessage::id),
              "message 284 must not exist");

constexpr int16_t firstResources[] = {200, 210, 282, 283, 284, 250, 251, 220, 221, 222, 252, 253};

// The numbers of all messages and of run-time errors without a text, which macros can raise.
constexpr auto resources = [] {
    std::array<uint16_t, 545> ids{};
    size_t count = 0;
    std::array<bool, 0x10000> isThere{};
    auto add = [&](int number) {
        if (!std::exchange(isThere[uint16_t(number)], true)) ids[count++] = uint16_t(number);
    };
    for (int number : firstResources) add(number);
    for (const StoredMessage& message : messages) add(message.id);
    add(913);
    add(-9008);
    for (int number = 1; count < ids.size(); number++) add(number);
    std::ranges::sort(ids);
    return ids;
}();

}  // namespace

const char* messageText(int32_t number) {
    uint16_t id = uint16_t(number);
    for (auto* replaced = ReplacedMessage::latest; replaced; replaced = replaced->earlier)
        if (replaced->id == id) return replaced->text;
    auto found = std::ranges::lower_bound(messages, id, {}, &StoredMessage::id);
    return found != messages.end() && found->id == id ? found->text : nullptr;
}

uint16_t resourceIndex(int32_t number) {
    int16_t message = int16_t(number);
    if (!std::ranges::binary_search(resources, uint16_t(message))) return 0;
    auto first = std::ranges::find(firstResources, message);
    if (first != std::end(firstResources)) return uint16_t(first - firstResources + 1);
    return uint16_t(message < 0 ? -message : message + std::size(firstResources));
}

const ORX_RESOURCE_TEXT* OrxResourceTexts() {
    static const std::vector<ORX_RESOURCE_TEXT> texts = [] {
        std::vector<ORX_RESOURCE_TEXT> rows;
        for (uint16_t id : resources) {
            const char* text = messageText(id);
            rows.push_back({resourceIndex(id), int16_t(id), text ? text : ""});
        }
        std::ranges::sort(rows, {}, &ORX_RESOURCE_TEXT::index);
        rows.push_back({0, 0, nullptr});
        return rows;
    }();
    return texts.data();
}

ReplacedMessage::ReplacedMessage(int32_t number, const char* text)
    : id(uint16_t(number)), text(text), earlier(latest) {
    latest = this;
}

ReplacedMessage::~ReplacedMessage() {
    latest = earlier;
}
