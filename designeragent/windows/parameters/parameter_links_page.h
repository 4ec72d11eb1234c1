#pragma once

#include <QWidget>
#include <functional>

#include "designeragent/parameters/link_changes.h"

class QLabel;
class QPushButton;
class QTreeWidget;
class UniverseWindows;

// The universes that this one uses. Nothing of it happens before the parameters are stored.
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
    std::size_t Current() const;  // among the links; as many as there are: none

    UniverseWindows& universe;
    LinkChanges& changes;
    QTreeWidget* list;
    QLabel* about;
    QPushButton *add, *replace, *remove, *adopt;
};
