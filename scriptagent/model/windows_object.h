/*
 * Declares the script objects for a document's windows. WindowsObject hands out a WindowObject for
 * a numbered window, and a WindowObject can also be made without arguments to stand for the main
 * window. Both keep weak pointers and look the target up again on each call, so a script may hold
 * them longer than the window lives.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class WindowObject;

// The windows that show a document.
class WindowsObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuWindows";
    static std::vector<OrxRow> Members();

    explicit WindowsObject(const std::shared_ptr<reporting::Document>& owner) : document(owner) {}

    int32_t Count(orxContext* context);
    WindowObject* Item(int32_t number, orxContext* context);

private:
    std::weak_ptr<reporting::Document> document;
};

// A window of a document, or the main window of the application.
class WindowObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuWindow";
    static std::vector<OrxRow> Members();

    // Leaves both pointers below empty; the flag tells the methods to use the application's window
    // instead.
    WindowObject() : isMain(true) {}
    WindowObject(const std::shared_ptr<reporting::Document>& owner,
                 const std::shared_ptr<reporting::ProgramWindow>& wrapped)
        : document(owner), window(wrapped) {}

    // These templates are defined in the source file, where the table of members instantiates
    // them, so other source files cannot use them with new fields.
    template <int reporting::WindowPlace::*side>
    int32_t Place(orxContext* context);
    template <int reporting::WindowPlace::*side>
    void SetPlace(int32_t value, orxContext* context);
    template <int reporting::ScreenSize::*side>
    void SetScreen(int32_t value, orxContext* context);
    int32_t State(orxContext* context);
    void SetState(int32_t state, orxContext* context);
    OrxText Caption(orxContext* context);
    void SetCaption(const char* caption, orxContext* context);
    void Close(orxContext* context);
    void Activate(orxContext* context);

private:
    std::shared_ptr<reporting::ProgramWindow> Wrapped(orxContext* context) const;

    std::weak_ptr<reporting::Document> document;
    std::weak_ptr<reporting::ProgramWindow> window;
    bool isMain = false;
};

ORX_ERROR registerWindowConstants(orxInstance* engine);
