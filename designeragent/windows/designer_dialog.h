#pragma once

#include <QHash>
#include <QList>
#include <QVariant>
#include <memory>

#include "designeragent/document/effort.h"
#include "designeragent/document/unapplied_changes.h"
#include "designeragent/windows/dialog_habits.h"
#include "designeragent/windows/typed_texts.h"

class UniverseDocument;

// A dialog of the designer. It keeps its place under its name, under which the help may have a page as well.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, QString placeName);

    void reject() override;  // asks first when work would be lost

protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    // Enter does something with the current item of these, and must not press a button as well.
    void KeepEnterIn(const QList<const QWidget*>& lists) { listsWithEnter += lists; }
    // What Esc would throw away. A dialog adds what can't be seen in its fields, boxes and buttons.
    virtual Effort EffortOfUser() const;
    bool HasWork() const { return isWork(EffortOfUser()); }
    void BeginAnew(const QWidget& part);  // nothing is lost of it so far, as it was stored
    // Should the program end by force while the dialog is open, what was done there is recovered: as a change
    // of the universe, or else the texts alone.
    void KeepUnapplied(UniverseDocument& document, UnappliedChanges::Apply store);
    void KeepNoTexts() { typedTexts.reset(); }  // they are recovered in another way

private:
    QList<const QWidget*> listsWithEnter;
    QHash<const QWidget*, QVariant> former;  // what the controls held as the dialog opened
    std::shared_ptr<void> unapplied;
    std::unique_ptr<TypedTexts> typedTexts = std::make_unique<TypedTexts>(*this);
};
