/*
 * Holds a splitter with three columns, each joining a list view to its model and to the rows it
 * shows. The area keeps its own StructureLists and a subscription beside them. What the user does
 * in a list leaves as signals, which the structure pane answers with dialogs, menus and messages.
 * The kind in use is remembered until Leave() clears it.
 */
#pragma once

#include <QSplitter>
#include <array>

#include "designeragent/document/universe_document.h"
#include "designeragent/structure/structure_lists.h"

class QHBoxLayout;
class QListView;
class QStringListModel;
class QToolButton;

// The lists of tables, joins and contexts above the drawing, which share its selection.
class StructureListArea : public QSplitter {
    Q_OBJECT

public:
    explicit StructureListArea(UniverseDocument& shownDocument, QWidget* parent = nullptr);

    const StructureLists& Lists() const { return lists; }
    void Switch(ListLink link, bool isOn);
    QListView& ViewOf(reporting::ElementKind kind) const;
    // Empty at first and again after Leave(), so callers must test it before taking the kind.
    std::optional<reporting::ElementKind> KindInUse() const { return kindInUse; }  // had the focus last
    void Leave() { kindInUse.reset(); }  // the drawing has the focus now

Q_SIGNALS:
    void entered();
    void elementActivated(reporting::ElementReference element);
    void failed(const QString& reason);
    void elementChosen(reporting::ElementReference element);  // a single one
    void menuRequested(reporting::ElementKind kind, const QPoint& globalPosition);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    QSize sizeHint() const override { return {500, 150}; }

private:
    struct Column {
        reporting::ElementKind kind;
        QHBoxLayout* heading;
        QListView* view;
        QStringListModel* model;
        std::vector<StructureLists::Row> rows;
    };

    Column AddColumn(reporting::ElementKind kind, const QString& title);
    void AddSwitch(Column& column, ListLink link, const QString& text, const QString& tip);
    void Refresh();
    void Choose(const Column& column);

    UniverseDocument& document;
    StructureLists lists;
    std::array<Column, 3> columns;
    // The braces start all three pointers as null.
    std::array<QToolButton*, 3> switches{};
    std::optional<reporting::ElementKind> kindInUse;
    bool isFollowing = false;  // while the lists take over the universe's selection
    // As the last member it is destroyed first, before the lists and columns above it.
    Subscription subscription;
};
