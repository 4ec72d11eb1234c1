/*
 * Keeps the look of the tool bars in the user's settings and fills the bars of the main window
 * from it. A look begins as the usual one, then takes over what the settings hold, and Show puts
 * it on the bars. Names, button lists and QToolBars are matched by index alone, so the three must
 * have the same length and order.
 */
#include "designer/tool_bars.h"

#include <QMainWindow>
#include <QToolBar>
#include <algorithm>
#include <sstream>

#include "designer/frame_actions.h"
#include "reporting/application/settings.h"

using enum DesignerCommand;

static const char* const section = "designer";
static const char* const sizeKey = "ToolBarIconSize";
static const char* const textsKey = "ToolBarTexts";

const std::vector<std::string>& toolBarNames() {
    static const std::vector<std::string> names{"Standard", "Universe"};
    return names;
}

// One list for each name in toolBarNames(), in the same order; a third bar needs a third list
// here.
ToolBarLook ToolBarLook::Usual() {
    return {.buttons = {{newUniverse, open, save, none, cut, copy, paste, clear, none, undo, redo},
                        {newClass, newObject, newCondition}}};
}

// The name is part of the key, for instance "ToolBarButtons Universe" for bar 1, so a renamed bar
// doesn't find its stored buttons again.
static std::string buttonsKey(std::size_t bar) {
    return "ToolBarButtons " + toolBarNames()[bar];
}

static bool exists(DesignerCommand command) {
    return command == none ||
           std::ranges::count(designerCommandTexts(), command, &DesignerCommandText::command) > 0;
}

void ToolBarLook::Load() {
    *this = Usual();
    reporting::Settings settings(section);
    for (std::size_t bar = 0; bar < buttons.size(); bar++) {
        auto stored = settings.Text(buttonsKey(bar));
        if (!stored) continue;
        buttons[bar].clear();
        std::istringstream numbers(*stored);
        // Commands are stored as their numbers, so renumbering DesignerCommand would change saved
        // bars. A number without a command is left out, and reading ends at the first text that
        // isn't a number.
        for (int number; numbers >> number;) {
            if (exists(DesignerCommand(number))) buttons[bar].push_back(DesignerCommand(number));
        }
    }
    // A stored 100 becomes 48 and an 8 becomes 16; without an entry the usual 18 stays.
    iconSize = std::clamp(int(settings.Number(sizeKey).value_or(iconSize)), 16, 48);
    hasTexts = settings.Number(textsKey).value_or(hasTexts) != 0;
}

void ToolBarLook::SaveChanges(const ToolBarLook& former) const {
    reporting::Settings settings(section);
    for (std::size_t bar = 0; bar < buttons.size(); bar++) {
        if (buttons[bar] == former.buttons[bar]) continue;
        std::ostringstream numbers;
        for (DesignerCommand command : buttons[bar]) numbers << int(command) << ' ';
        settings.Set(buttonsKey(bar), numbers.str());
    }
    if (iconSize != former.iconSize) settings.Set(sizeKey, iconSize);
    if (hasTexts != former.hasTexts) settings.Set(textsKey, std::int64_t(hasTexts));
    // If the look can't be saved, it is used until the program ends.
    (void)settings.Save();
}

ToolBars::ToolBars(QMainWindow& window, const FrameActions& frameActions) : actions(frameActions) {
    for (const std::string& name : toolBarNames()) {
        QToolBar* bar = window.addToolBar(QString::fromStdString(name));
        // QMainWindow::saveState and restoreState tell the bars apart by these object names.
        bar->setObjectName(QString::fromStdString(name) + "Bar");
        bars.push_back(bar);
    }
    ToolBarLook stored;
    stored.Load();
    Show(stored);
}

void ToolBars::Show(const ToolBarLook& newLook) {
    look = newLook;
    for (std::size_t i = 0; i < bars.size(); i++) {
        // Show may be called again for a new look, and without this the former buttons would stay
        // in front of the new ones.
        bars[i]->clear();
        bars[i]->setIconSize({look.iconSize, look.iconSize});
        bars[i]->setToolButtonStyle(look.hasTexts ? Qt::ToolButtonTextUnderIcon : Qt::ToolButtonIconOnly);
        actions.AddTo(*bars[i], look.buttons[i]);
    }
}
