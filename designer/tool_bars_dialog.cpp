/*
 * Edits a copy of the tool bars' look, one bar at a time. The list shows commands with a check
 * mark for those in the shown bar, and the marks go into the copy when another bar is chosen or
 * the dialog is accepted. Icon size and texts stay in their controls until Look reads them.
 */
#include "designer/tool_bars_dialog.h"

#include <QAction>
#include <algorithm>

#include "designer/frame_actions.h"

ToolBarsDialog::ToolBarsDialog(QWidget* parent, const ToolBarLook& present, const FrameActions& frameActions)
    : DesignerDialog(parent, "Dsgn Toolbars"), actions(frameActions), look(present) {
    controls.setupUi(this);
    for (const std::string& name : toolBarNames()) controls.bar->addItem(QString::fromStdString(name));
    controls.iconSize->setValue(look.iconSize);
    controls.hasTexts->setChecked(look.hasTexts);
    // The first bar is shown by hand, as the signal for a new index is connected only after the
    // names were added.
    ShowBar(0);
    connect(controls.bar, &QComboBox::currentIndexChanged, this, [this](int bar) {
        // shownBar is still the former bar here. In the other order its marks would be lost,
        // because ShowBar clears the list.
        TakeBar();
        ShowBar(bar);
    });
    connect(this, &QDialog::accepted, this, &ToolBarsDialog::TakeBar);
}

ToolBarLook ToolBarsDialog::Look() const {
    ToolBarLook chosen = look;
    chosen.iconSize = controls.iconSize->value();
    chosen.hasTexts = controls.hasTexts->isChecked();
    return chosen;
}

void ToolBarsDialog::ShowBar(int bar) {
    const QSignalBlocker silence(controls.buttons);
    shownBar = bar;
    controls.buttons->clear();
    const std::vector<DesignerCommand>& present = look.buttons[std::size_t(bar)];
    for (const DesignerCommandText& text : designerCommandTexts()) {
        // A command without an icon isn't offered. TakeBar looks at listed rows only, so such a
        // command stays in a bar that has it.
        if (actions[text.command]->icon().isNull()) continue;
        auto* item = new QListWidgetItem(actions[text.command]->icon(), text.prompt, controls.buttons);
        item->setData(Qt::UserRole, int(text.command));
        item->setCheckState(std::ranges::count(present, text.command) ? Qt::Checked : Qt::Unchecked);
    }
}

// Present buttons keep their order, and new ones are added at the end.
void ToolBarsDialog::TakeBar() {
    std::vector<DesignerCommand>& present = look.buttons[std::size_t(shownBar)];
    for (int row = 0; row < controls.buttons->count(); row++) {
        const QListWidgetItem* item = controls.buttons->item(row);
        auto command = DesignerCommand(item->data(Qt::UserRole).toInt());
        bool isThere = std::ranges::count(present, command) > 0;
        // With open, save and cut in the bar, unchecking save and checking copy gives open, cut,
        // copy.
        if (isThere && item->checkState() == Qt::Unchecked) std::erase(present, command);
        if (!isThere && item->checkState() == Qt::Checked) present.push_back(command);
    }
}
