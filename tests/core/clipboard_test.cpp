/*
 * Drives the global clipboard object through its method descriptors, with a clipboard in memory in
 * place of the desktop's. Script starts an instance, looks the object up, lays out the call's
 * cells by hand and jumps to the adapter of the chosen overload. Text has one byte per character
 * on the object's side and is UTF-8 on the clipboard's, so tests compare both forms.
 */
#include "platform/clipboard.h"

#include <gtest/gtest.h>

#include "core/errors/messages.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/memory/layout.h"
#include "core/orx_class.h"
#include "core/symbols/class.h"
#include "core/symbols/lookup.h"
#include "core/values/descriptor.h"

namespace {

// Stands in for the platform's clipboard as long as it lives. The tests declare it before the
// Script, so it is still there when the instance ends. Format 2 is the one format it claims to
// have.
class MemoryClipboard : public platform::Clipboard {
public:
    MemoryClipboard() { platform::replaceClipboard(this); }
    ~MemoryClipboard() override { platform::replaceClipboard(nullptr); }
    bool clear() override { return content.clear(), true; }
    bool has(int format) override { return format == 2; }
    std::optional<std::string> getText() override { return content; }
    void setText(const std::string& text) override { content = text; }

    std::string content;
};

// Calls the methods of the global object as a macro would.
class Script {
public:
    // The window decides whether the object works: the tests pass 1 for a window and 0 for none.
    explicit Script(ORX_WINDOW window) { EXPECT_EQ(OrxInitiate(&instance, window), 0); }
    ~Script() { EXPECT_EQ(OrxTerminate(instance), 0); }

    // The arguments come last first, as the compiler passes them.
    template <typename... Arguments>
    ORX_CALL Call(const char* method, std::size_t parameters, Arguments... arguments) {
        ORX_VAR_INFO variable{};
        EXPECT_EQ(OrxGetGlobal(instance, "clipboard", &variable, sizeof variable), 0);
        // Room for 16 cells of four bytes, two of which go to the context and the object.
        uint8_t cells[64];
        uint8_t* top = cells;
        auto push = [&](uint32_t cell) { orxWrite<uint32_t>(top, cell), top += 4; };
        (push(uint32_t(arguments)), ...);
        // These two follow the arguments, the object last, and top then points just past it, which
        // is what the adapter gets as its stack.
        push(orxCellOf(static_cast<orxContext*>(instance)));
        push(orxCellOf(orxRead<orxObjectCell>(variable.value).object));
        const orxProcDescriptor* form =
            ClassFromType(*instance, variable.type)->FindMember(method)->overloads.get();
        while (form->parameters.size() != parameters + 2) form = form->next.get();
        ORX_CALL call{};
        call.stack = top;
        reinterpret_cast<ORX_ADAPTER>(form->entry)(&call);
        return call;
    }
    // Takes over the string that a call returned: it is copied first, then its descriptor is
    // freed, so use it once for each call.
    std::string Text(ORX_CALL call) {
        std::string text(orxTextOf(call.asString));
        orxFreeStringDescr(call.asString);
        return text;
    }

    orxInstance* instance = nullptr;
};

}  // namespace

TEST(ClipboardObject, MovesTextThroughTheDesktop) {
    MemoryClipboard desktop;
    Script script(1);
    // Arguments travel as 32-bit cells, so the text is passed as the cell of a descriptor on the
    // instance's own heap.
    auto* text = new (script.instance->Heap().Alloc(sizeof(ORX_DESCR)))
        ORX_DESCR(NewStringDescr(*script.instance, "h\xe9llo"));
    script.Call("SetText", 1, orxCellOf(text));
    EXPECT_EQ(desktop.content, "h\xc3\xa9llo");
    EXPECT_EQ(script.Text(script.Call("GetText", 0)), "h\xe9llo");
    EXPECT_EQ(script.Text(script.Call("GetText", 1, 2)), "");
    EXPECT_EQ(script.Call("GetFormat", 1, 2).asInteger, 1);
    // A string of the object holds at most 32767 characters, so longer text is cut and not
    // refused.
    desktop.content.assign(40000, 'x');
    EXPECT_EQ(script.Text(script.Call("GetText", 0)).size(), 32767u);
    EXPECT_EQ(script.Call("Clear", 0).asInteger, 1);
    EXPECT_EQ(desktop.content, "");
}

// Without a window the methods return 0 or an empty text, raise nothing and leave the clipboard's
// content alone.
TEST(ClipboardObject, IsSilentWithoutAWindow) {
    MemoryClipboard desktop;
    desktop.content = "hidden";
    Script script(0);
    EXPECT_EQ(script.Call("Clear", 0).asInteger, 0);
    EXPECT_EQ(script.Call("GetFormat", 1, 2).asInteger, 0);
    EXPECT_EQ(script.Text(script.Call("GetText", 0)), "");
    EXPECT_EQ(desktop.content, "hidden");
}

TEST(ClipboardObject, CanBeSwitchedOff) {
    // Replaced before the instance starts; with this text for message 258 the symbol isn't found
    // at all.
    orxReplacedMessage off(258, "off");
    Script script(1);
    EXPECT_EQ(LookupSymbol("Clipboard", *script.instance), nullptr);
}
