#include "core/values/descriptor.h"

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "core/memory/heap.h"
#include "core/values/text_buffer.h"

ORX_DESCR NewStringDescr(orxContext& context, std::string_view text) {
    if (text.empty()) return {};
    if (text.size() > orxTextBuffer::longestText) throw orxError(14);
    auto* characters = static_cast<char*>(context.Heap().Alloc(text.size() + 1));
    if (!characters) throw orxError(7);
    text.copy(characters, text.size());
    characters[text.size()] = '\0';
    return {0, static_cast<uint16_t>(text.size()), characters};
}
