#pragma once

#include <QWidget>
#include <functional>

#include "designeragent/parameters/link_changes.h"

class QLabel;
class QPushButton;
class QTreeWidget;
class UniverseWindows;

// The links to other universes. They change only when the parameters are stored.
class ParameterLinksPage : public QWidget {
    Q_OBJECT

public:
    ParameterLinksPage(UniverseWindows& ofUniverse, LinkChanges& linkChanges);

private:
    QPushButton* AddButton(const char* text, const char* tip, const std::function<void()>& action);
    void Add();
    void Replace();
    void Remove();
    void ShowLinks();
    void ShowCurrent();
    std::size_t Current() const;  // the index of the selected link; the number of links: none

    UniverseWindows& universe;
    LinkChanges& changes;
    QTreeWidget* list;
    QLabel* about;
    QPushButton *add, *replace, *remove, *adopt;
};
