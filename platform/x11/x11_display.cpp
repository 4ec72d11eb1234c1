#include "platform/x11/x11_display.h"

#include <sys/socket.h>
#include <xcb/xcb.h>
#include <xcb/xtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <thread>

namespace platform {

namespace {

constexpr std::uint32_t leftShift = 0xffe1;

template <typename T>
using Reply = std::unique_ptr<T, decltype([](T* reply) { std::free(reply); })>;

}  // namespace

// A server that resets itself, after its last client has gone, refuses connections for a moment.
std::unique_ptr<X11Display> X11Display::Open() {
    if (!std::getenv("DISPLAY")) return nullptr;
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    while (true) {
        xcb_connection_t* connection = xcb_connect(nullptr, nullptr);
        if (!xcb_connection_has_error(connection))
            return std::unique_ptr<X11Display>(new X11Display(connection));
        xcb_disconnect(connection);
        if (std::chrono::steady_clock::now() > end) return nullptr;
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
    }
}

X11Display::X11Display(xcb_connection_t* connection)
    : connection(connection), root(xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root) {}

X11Display::~X11Display() {
    xcb_disconnect(connection);
}

KeyboardLocks X11Display::Locks() const {
    const auto request = xcb_get_keyboard_control(connection);
    const Reply<xcb_get_keyboard_control_reply_t> reply(
        xcb_get_keyboard_control_reply(connection, request, nullptr));
    // The lights of a keyboard have these numbers everywhere.
    const std::uint32_t lights = reply ? reply->led_mask : 0;
    return {.caps = (lights & 1) != 0, .num = (lights & 2) != 0, .scroll = (lights & 4) != 0};
}

std::uint32_t X11Display::Atom(const char* name) const {
    const auto request = xcb_intern_atom(connection, 0, static_cast<std::uint16_t>(std::strlen(name)), name);
    const Reply<xcb_intern_atom_reply_t> reply(xcb_intern_atom_reply(connection, request, nullptr));
    return reply ? reply->atom : 0;
}

std::vector<std::uint32_t> X11Display::Numbers(std::uint32_t window, const char* property) const {
    const auto request =
        xcb_get_property(connection, 0, window, Atom(property), XCB_GET_PROPERTY_TYPE_ANY, 0, 0xffff);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection, request, nullptr));
    if (!reply || reply->format != 32) return {};
    const auto* numbers = static_cast<const std::uint32_t*>(xcb_get_property_value(reply.get()));
    return {numbers, numbers + reply->value_len};
}

std::string X11Display::Text(std::uint32_t window, std::uint32_t property) const {
    const auto request =
        xcb_get_property(connection, 0, window, property, XCB_GET_PROPERTY_TYPE_ANY, 0, 0xffff);
    const Reply<xcb_get_property_reply_t> reply(xcb_get_property_reply(connection, request, nullptr));
    if (!reply || reply->format != 8) return "";
    return {static_cast<const char*>(xcb_get_property_value(reply.get())), reply->value_len};
}

std::string X11Display::TitleOf(std::uint32_t window) const {
    const std::string title = Text(window, Atom("_NET_WM_NAME"));
    return title.empty() ? Text(window, XCB_ATOM_WM_NAME) : title;
}

std::vector<X11Window> X11Display::Windows() const {
    std::vector<std::uint32_t> ids = Numbers(root, "_NET_CLIENT_LIST");
    if (ids.empty()) {  // there is no window manager
        const auto request = xcb_query_tree(connection, root);
        const Reply<xcb_query_tree_reply_t> tree(xcb_query_tree_reply(connection, request, nullptr));
        if (!tree) return {};
        const xcb_window_t* children = xcb_query_tree_children(tree.get());
        ids.assign(children, children + xcb_query_tree_children_length(tree.get()));
    }
    std::vector<X11Window> windows;
    for (std::uint32_t id : ids) {
        if (std::string title = TitleOf(id); !title.empty()) windows.push_back({id, std::move(title)});
    }
    return windows;
}

bool X11Display::WindowManagerActivates() const {
    const std::vector<std::uint32_t> supported = Numbers(root, "_NET_SUPPORTED");
    return std::find(supported.begin(), supported.end(), Atom("_NET_ACTIVE_WINDOW")) != supported.end();
}

void X11Display::Activate(std::uint32_t window) {
    if (WindowManagerActivates()) {
        xcb_client_message_event_t message{};
        message.response_type = XCB_CLIENT_MESSAGE;
        message.format = 32;
        message.window = window;
        message.type = Atom("_NET_ACTIVE_WINDOW");
        message.data.data32[0] = 2;  // asked for by the user, not by the window itself
        xcb_send_event(connection, 0, root,
                       XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                       reinterpret_cast<const char*>(&message));
    } else {
        const std::uint32_t above = XCB_STACK_MODE_ABOVE;
        xcb_configure_window(connection, window, XCB_CONFIG_WINDOW_STACK_MODE, &above);
        xcb_set_input_focus(connection, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
    }
    Finish();
}

// A request with a reply waits for all earlier ones.
void X11Display::Finish() const {
    HasFocus();
}

bool X11Display::HasFocus() const {
    const Reply<xcb_get_input_focus_reply_t> reply(
        xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    return reply && reply->focus != XCB_INPUT_FOCUS_NONE && reply->focus != XCB_INPUT_FOCUS_POINTER_ROOT;
}

std::optional<X11Place> X11Display::PlaceOfWindow(std::uint32_t window) const {
    const auto size = xcb_get_geometry(connection, window);
    const auto corner = xcb_translate_coordinates(connection, window, root, 0, 0);
    const auto state = xcb_get_window_attributes(connection, window);
    const Reply<xcb_get_geometry_reply_t> sizeReply(xcb_get_geometry_reply(connection, size, nullptr));
    const Reply<xcb_translate_coordinates_reply_t> cornerReply(
        xcb_translate_coordinates_reply(connection, corner, nullptr));
    const Reply<xcb_get_window_attributes_reply_t> stateReply(
        xcb_get_window_attributes_reply(connection, state, nullptr));
    if (!sizeReply || !cornerReply || !stateReply) return std::nullopt;
    return X11Place{cornerReply->dst_x, cornerReply->dst_y, sizeReply->width, sizeReply->height,
                    stateReply->map_state == XCB_MAP_STATE_VIEWABLE};
}

// By a window of the class InputOnly that covers the other one.
void X11Display::KeepInputFrom(std::uint32_t window) {
    constexpr std::uint16_t large = 0x7fff;
    const std::uint32_t cover = xcb_generate_id(connection);
    const std::uint32_t input = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE;
    xcb_create_window(connection, XCB_COPY_FROM_PARENT, cover, window, 0, 0, large, large, 0,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &input);
    xcb_map_window(connection, cover);
    Finish();
}

void X11Display::ReadKeyboard() {
    const xcb_setup_t& setup = *xcb_get_setup(connection);
    firstCode = setup.min_keycode;
    const auto request = xcb_get_keyboard_mapping(
        connection, firstCode, static_cast<std::uint8_t>(setup.max_keycode - firstCode + 1));
    const Reply<xcb_get_keyboard_mapping_reply_t> reply(
        xcb_get_keyboard_mapping_reply(connection, request, nullptr));
    if (!reply) return;
    keysPerCode = reply->keysyms_per_keycode;
    const xcb_keysym_t* first = xcb_get_keyboard_mapping_keysyms(reply.get());
    keys.assign(first, first + xcb_get_keyboard_mapping_keysyms_length(reply.get()));
}

// A key that the layout lacks is assigned to a free code, and stays there: programs look the code up some
// time after the key was pressed.
X11Display::Place X11Display::PlaceOf(std::uint32_t key) {
    while (const Reply<xcb_generic_event_t> event{xcb_poll_for_event(connection)}) {
        if ((event->response_type & 0x7f) == XCB_MAPPING_NOTIFY) keys.clear();  // the user changed the layout
    }
    if (keys.empty()) ReadKeyboard();
    std::uint8_t free = 0;
    for (std::size_t i = 0; i + 1 < keys.size(); i += keysPerCode) {
        const auto code = static_cast<std::uint8_t>(firstCode + i / keysPerCode);
        if (keys[i] == key) return {code, false};
        if (keysPerCode > 1 && keys[i + 1] == key) return {code, true};
        const auto start = keys.begin() + static_cast<std::ptrdiff_t>(i);
        const auto end = start + static_cast<std::ptrdiff_t>(keysPerCode);
        if (std::all_of(start, end, [](std::uint32_t any) { return any == 0; })) free = code;
    }
    if (!free) return {};
    xcb_change_keyboard_mapping(connection, 1, free, 1, &key);
    ReadKeyboard();
    // The server puts the small letter before a capital one.
    const std::size_t first = (free - firstCode) * keysPerCode;
    return {free, first < keys.size() && keys[first] != key};
}

void X11Display::PlayCode(std::uint8_t code, bool isDown) {
    if (!code) return;
    xcb_test_fake_input(connection, isDown ? XCB_KEY_PRESS : XCB_KEY_RELEASE, code, XCB_CURRENT_TIME, root, 0,
                        0, 0);
    Finish();
}

void X11Display::SetKey(std::uint32_t key, bool isDown) {
    if (key == leftShift) isShiftDown = isDown;
    PlayCode(PlaceOf(key).code, isDown);
}

void X11Display::TypeCharacter(std::uint32_t key) {
    const Place place = PlaceOf(key);
    const bool wasShiftDown = isShiftDown;
    if (place.isShifted != wasShiftDown) SetKey(leftShift, place.isShifted);
    PlayCode(place.code, true);
    PlayCode(place.code, false);
    if (place.isShifted != wasShiftDown) SetKey(leftShift, wasShiftDown);
}

}  // namespace platform
