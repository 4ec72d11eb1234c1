#include "platform/clipboard.h"

#include <algorithm>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/orx_class.h"
#include "core/values/descriptor.h"
#include "platform/text.h"

namespace {

constexpr std::size_t longestMacroString = 32767;

// The object `Clipboard` of every macro. It fails silently: without a window there is nothing to do.
class ClipboardObject : public OrxObject {
public:
    static constexpr const char* className = "_Clipboard";

    explicit ClipboardObject(orxInstance& owner) : instance(owner) {}

    static void* operator new(std::size_t size, orxHeap& heap) {
        return orxHeapObject::operator new(size, heap);
    }
    static void operator delete(void* block, orxHeap&) { orxHeap::Free(block); }
    static void operator delete(void* block) { orxHeap::Free(block); }

    int16_t Clear(orxContext*) { return HasWindow() && platform::clipboard().clear(); }
    int16_t GetFormat(orxContext*, int16_t format) {
        return HasWindow() && platform::clipboard().has(format);
    }
    ORX_DESCR GetText(orxContext* context) { return GetTextAs(context, platform::Clipboard::text); }
    ORX_DESCR GetTextAs(orxContext* context, int16_t format) {
        if (!HasWindow() || !IsText(format)) return {};
        std::string text = platform::fromUtf8(platform::clipboard().getText().value_or(""));
        return NewStringDescr(*context, std::string_view(text).substr(0, longestMacroString));
    }
    void SetText(orxContext* context, ORX_DESCR* text) {
        SetTextAs(context, text, platform::Clipboard::text);
    }
    void SetTextAs(orxContext*, ORX_DESCR* text, int16_t format) {
        if (HasWindow() && IsText(format)) platform::clipboard().setText(platform::toUtf8(orxTextOf(*text)));
    }

private:
    bool HasWindow() const { return instance.ownerWindow != 0; }
    static bool IsText(int16_t format) {
        return format == platform::Clipboard::text || format == platform::Clipboard::oemText;
    }

    orxInstance& instance;
};

// Made with the calls that any host would use.
ORX_ERROR StartClipboard(orxInstance& instance) {
    constexpr int32_t switchedOff = 258;
    if (!instance.Text(switchedOff).empty()) return 0;
    using Object = ClipboardObject;
    if (ORX_ERROR error = OrxTypeError(OrxRegisterObjects<Object>(&instance))) return error;
    ORX_ERROR error = OrxRegisterMembers<Object>(
        &instance,
        {OrxMethod<&Object::Clear>("Clear"), OrxMethod<&Object::GetFormat>("GetFormat", {"Format"}),
         OrxMethod<&Object::GetTextAs>("GetText", {"Format"}), OrxMethod<&Object::GetText>("GetText"),
         OrxMethod<&Object::SetTextAs>("SetText", {"Text", "Format"}),
         OrxMethod<&Object::SetText>("SetText", {"Text"})});
    if (error) return error;
    auto* object = new (instance.Heap()) Object(instance);
    error = OrxShareObject(&instance, "Clipboard", object);
    if (error) object->DropReference();
    return error;
}

orxInstanceStep startClipboard(orxInstanceMoment::StartClipboard, StartClipboard);

}  // namespace
