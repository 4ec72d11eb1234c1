#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuWindow;

// The windows that show a document.
class ZuWindows : public ScriptObject {
public:
    static constexpr const char* className = "ZuWindows";
    static std::vector<OrxRow> Members();

    explicit ZuWindows(const std::shared_ptr<mavik::Document>& owner) : document(owner) {}

    int32_t Count(orxContext* context);
    ZuWindow* Item(int32_t number, orxContext* context);

private:
    std::weak_ptr<mavik::Document> document;
};

// A window of a document, or the main window of the application.
class ZuWindow : public ScriptObject {
public:
    static constexpr const char* className = "ZuWindow";
    static std::vector<OrxRow> Members();

    ZuWindow() : isMain(true) {}
    ZuWindow(const std::shared_ptr<mavik::Document>& owner,
             const std::shared_ptr<mavik::ProgramWindow>& wrapped)
        : document(owner), window(wrapped) {}

    template <int mavik::WindowPlace::*side>
    int32_t Place(orxContext* context);
    template <int mavik::WindowPlace::*side>
    void SetPlace(int32_t value, orxContext* context);
    template <int mavik::ScreenSize::*side>
    void SetScreen(int32_t value, orxContext* context);
    int32_t State(orxContext* context);
    void SetState(int32_t state, orxContext* context);
    OrxText Caption(orxContext* context);
    void SetCaption(const char* caption, orxContext* context);
    void Close(orxContext* context);
    void Activate(orxContext* context);

private:
    std::shared_ptr<mavik::ProgramWindow> Wrapped(orxContext* context) const;

    std::weak_ptr<mavik::Document> document;
    std::weak_ptr<mavik::ProgramWindow> window;
    bool isMain = false;
};

ORX_ERROR registerWindowConstants(orxInstance* engine);
