#include "editor/dialog_editor/properties_panel.h"

#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QSignalBlocker>
#include <QSpinBox>

#include "windows/engine_text.h"

static constexpr const char* measureNames[] = {"&X:", "&Y:", "&Width:", "&Height:"};

PropertiesPanel::PropertiesPanel(const DialogBlock& shownBlock)
    : block(shownBlock),
      controls(new QComboBox),
      kinds(new QComboBox),
      name(new QLineEdit),
      text(new QLineEdit) {
    auto* form = new QFormLayout(this);
    form->addRow("&Control:", controls);
    form->addRow("&Kind:", kinds);
    form->addRow("&Name:", name);
    form->addRow("&Text:", text);
    controls->setObjectName("controls");
    kinds->setObjectName("kinds");
    name->setObjectName("name");
    text->setObjectName("text");
    connect(controls, &QComboBox::activated, this,
            [this](int index) { Q_EMIT chosen(controls->itemData(index).toULongLong()); });
    connect(kinds, &QComboBox::activated, this, [this](int index) {
        const ControlKind& kind = controlKinds()[kinds->itemData(index).toULongLong()];
        Q_EMIT changed([&kind](DialogLine& line) { return line.SetKind(kind); });
    });
    connect(name, &QLineEdit::editingFinished, this, [this] {
        Q_EMIT changed(
            [entered = toEngineText(name->text())](DialogLine& line) { return line.SetName(entered); });
    });
    connect(text, &QLineEdit::editingFinished, this, [this] {
        if (!text->isEnabled()) return;
        Q_EMIT changed([entered = text->text()](DialogLine& line) {
            std::string known = toEngineText(entered);
            return fromEngineText(known) == entered && line.SetText(known);
        });
    });
    for (int i = 0; i < 4; i++) {
        QSpinBox* box = measures[i] = new QSpinBox;
        box->setRange(-9999, 9999);
        box->setKeyboardTracking(false);
        box->setObjectName(QString(measureNames[i]).remove('&').remove(':').toLower());
        form->addRow(measureNames[i], box);
        connect(box, &QSpinBox::valueChanged, this, [this, i](int value) {
            Q_EMIT changed([i, value](DialogLine& line) { return line.SetNumber(Measure(i), value); });
        });
    }
}

void PropertiesPanel::Show(std::size_t selectedLine) {
    const DialogLine& line = block.Lines()[selectedLine];
    const ControlKind* kind = line.Kind();
    QSignalBlocker nameBlocker(name), textBlocker(text);
    ShowControls(selectedLine);
    ShowKinds(line);
    name->setText(fromEngineText(line.Name()));
    name->setEnabled(kind && kind->form != ControlKind::caption);
    std::optional<std::string> shownText = line.Text();
    text->setText(fromEngineText(shownText.value_or("")));
    text->setEnabled(shownText.has_value());
    text->setPlaceholderText(kind && kind->HasText() && !shownText ? "(an expression)" : "");
    for (int i = 0; i < 4; i++) {
        QSignalBlocker blocker(measures[i]);
        std::optional<int> number = line.Number(Measure(i));
        measures[i]->setValue(number.value_or(0));
        measures[i]->setEnabled(number.has_value());
    }
}

static QString titleOf(const DialogLine& line) {
    QString title =
        fromEngineText(line.Kind()->form == ControlKind::dialog ? "Dialog" : line.Kind()->keyword);
    std::string label = line.Name().empty() ? line.Text().value_or("") : line.Name();
    return label.empty() ? title : title + " - " + fromEngineText(label);
}

void PropertiesPanel::ShowControls(std::size_t selectedLine) {
    controls->clear();
    for (std::size_t i = 0; i < block.Lines().size(); i++) {
        if (!block.Lines()[i].Kind()) continue;
        controls->addItem(titleOf(block.Lines()[i]), qulonglong(i));
        if (i == selectedLine) controls->setCurrentIndex(controls->count() - 1);
    }
}

void PropertiesPanel::ShowKinds(const DialogLine& line) {
    kinds->clear();
    kinds->setEnabled(line.Kind() && line.Kind()->IsOnCanvas());
    if (!kinds->isEnabled()) return;
    for (std::size_t i = 0; i < controlKinds().size(); i++) {
        const ControlKind& kind = controlKinds()[i];
        if (!kind.IsOnCanvas()) continue;
        kinds->addItem(fromEngineText(kind.keyword), qulonglong(i));
        if (kind.control == line.Kind()->control && kind.flags == line.Kind()->flags &&
            kinds->currentIndex() <= 0)
            kinds->setCurrentIndex(kinds->count() - 1);
    }
}
