#pragma once

#include <QHash>
#include <QString>
#include <vector>

class QWidget;

// What a user has typed and chosen in the controls of a dialog since it opened.
class DialogInput {
public:
    explicit DialogInput(const QWidget& ofDialog) : dialog(ofDialog) {}

    struct Entry {
        const QWidget* control;
        QString former, present;  // of a choice as somebody would tell it: "on"
        bool isTyped;             // else it was chosen
    };
    std::vector<Entry> Entries() const;
    void BeginAnew(const QWidget& part);  // as what it holds was stored

private:
    const QWidget& dialog;
    QHash<const QWidget*, QString> former;  // what the controls held before
};
