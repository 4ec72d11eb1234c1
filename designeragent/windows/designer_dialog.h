#pragma once

#include <QLineEdit>
#include <QPointer>
#include <memory>
#include <optional>

#include "designeragent/document/effort.h"
#include "designeragent/document/unapplied_changes.h"
#include "designeragent/windows/dialog_habits.h"
#include "designeragent/windows/dialog_input.h"
#include "designeragent/windows/kept_input.h"

class UniverseDocument;

// A dialog of the designer. It keeps its place under its name, under which the help may have a page as well.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, QString placeName);

    void setVisible(bool isVisible) override;
    void reject() override;  // asks first when work would be lost

    // Should the program end by force while the dialog is open, what was done there is recovered: as a change
    // of the universe, or else as a text.
    void KeepUnapplied(UniverseDocument& ofDocument, UnappliedChanges::Apply store);

protected:
    void showEvent(QShowEvent* event) override;
    // What Esc would throw away. A dialog adds what can't be seen in its fields, boxes and buttons.
    virtual Effort EffortOfUser() const;
    bool HasWork() const { return isWork(EffortOfUser()); }
    // The keyboard begins there, behind the text, so that a letter which is typed ahead doesn't replace it.
    void BeginBehindTextOf(QLineEdit& field);
    void BeginAnew(const QWidget& part) { input.BeginAnew(part); }  // as it was stored
    void KeepNoInput() { keptInput.reset(); }                       // it is recovered in another way

private:
    DialogInput input{*this};
    std::unique_ptr<KeptInput> keptInput = std::make_unique<KeptInput>(*this, input);
    QPointer<QLineEdit> first;                          // nothing: the dialog decides itself
    UniverseDocument* document = nullptr;               // null: it changes no universe
    std::optional<reporting::UniverseSnapshot> opened;  // as it was stored if the user had done nothing
    std::shared_ptr<void> unapplied;
};
