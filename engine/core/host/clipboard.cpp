/*
 * Gives macros the object `Clipboard` and carries its calls to the desktop hooks of the instance.
 * The methods do nothing without an owner window, and those for text also refuse other formats. At
 * the start of an instance the class is registered first, then its members, and then one object is
 * created and shared. That object refers to its instance and lies on its heap, so it must not
 * outlive it.
 */
#include <string>

#include "core/errors/error.h"
#include "core/host/engine_object.h"
#include "core/instance/instance.h"
#include "core/instance/instance_step.h"
#include "core/values/descriptor.h"

namespace {

constexpr uint16_t longestMacroString = 32767;

enum Format : int16_t { text = 1, oemText = 7 };  // macros can ask whether other formats are there

// The object `Clipboard` of every macro. It fails silently: without a window there is nothing to do.
class ClipboardObject : public EngineObject {
public:
    static constexpr const char* className = "_Clipboard";

    explicit ClipboardObject(orxInstance& owner) : instance(owner) {}

    // The && turns whatever the hook answers into 0 or 1.
    int16_t Clear(orxContext*) { return HasWindow() && Desktop().clearClipboard(&instance); }
    int16_t GetFormat(orxContext*, int16_t format) {
        return HasWindow() && Desktop().hasClipboardFormat(&instance, format);
    }
    ORX_DESCR GetText(orxContext* context) { return GetTextAs(context, Format::text); }
    ORX_DESCR GetTextAs(orxContext* context, int16_t format) {
        if (!HasWindow() || !IsText(format)) return {};
        // One byte more than the longest string, for the closing zero of the hook.
        std::string content(longestMacroString + 1, 0);
        uint16_t length = Desktop().getClipboardText(&instance, content.data(), longestMacroString + 1);
        // If the hook fills the buffer and reports 32768, the limit cuts that to 32767, the
        // longest string a macro can hold.
        return newStringDescr(*context, {content.data(), std::min(length, longestMacroString)});
    }
    void SetText(orxContext* context, ORX_DESCR* text) { SetTextAs(context, text, Format::text); }
    void SetTextAs(orxContext*, ORX_DESCR* text, int16_t format) {
        if (!HasWindow() || !IsText(format)) return;
        // The copy puts a zero behind the text. It lives only until the call returns, so a hook
        // that needs the text later must copy it.
        Desktop().setClipboardText(&instance, std::string(textOf(*text)).c_str());
    }

private:
    bool HasWindow() const { return instance.ownerWindow != 0; }
    const ORX_DESKTOP& Desktop() const { return instance.callbacks.desktop; }
    static bool IsText(int16_t format) { return format == Format::text || format == Format::oemText; }

    orxInstance& instance;
};

// Uses the registration functions of the public interface.
ORX_ERROR startClipboard(orxInstance& instance) {
    // Any text under this message switches the object off, and the instance starts without it and
    // without an error.
    if (!instance.Text(Message::ClipboardSwitch).empty()) return 0;
    using Object = ClipboardObject;
    if (ORX_ERROR error = OrxTypeError(OrxRegisterObjects<Object>(&instance))) return error;
    // GetText and SetText are registered in two forms, so that macros may leave out the format.
    // The methods behind them have different names because the address of an overloaded method
    // would be ambiguous as a template argument.
    ORX_ERROR error = OrxRegisterMembers<Object>(
        &instance,
        {OrxMethod<&Object::Clear>("Clear"), OrxMethod<&Object::GetFormat>("GetFormat", {"Format"}),
         OrxMethod<&Object::GetTextAs>("GetText", {"Format"}), OrxMethod<&Object::GetText>("GetText"),
         OrxMethod<&Object::SetTextAs>("SetText", {"Text", "Format"}),
         OrxMethod<&Object::SetText>("SetText", {"Text"})});
    if (error) return error;
    auto* object = new (instance.Heap()) Object(instance);
    error = OrxShareObject(&instance, "Clipboard", object, unlisted);
    // When sharing fails, the reference from the creation is given up here, or the object would
    // stay on the heap.
    if (error) object->DropReference();
    return error;
}

// Nothing calls startClipboard by name; this global alone ties it to the start of an instance.
InstanceStep startClipboardStep(InstanceMoment::StartClipboard, startClipboard);

}  // namespace
