#pragma once

#include <QAbstractItemModel>
#include <functional>

// Groups with their parts, such as tables with their columns. Names are read on demand, so that long lists
// open at once.
struct Parts {
    int groupCount = 0;
    std::function<QString(int group)> groupName;
    std::function<int(int group)> partCount;
    std::function<QString(int group, int part)> partName;
};

class PartsModel : public QAbstractItemModel {
    Q_OBJECT

public:
    explicit PartsModel(Parts shownParts, QObject* parent)
        : QAbstractItemModel(parent), parts(std::move(shownParts)) {}

    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex&) const override { return 1; }
    QVariant data(const QModelIndex& index, int role) const override;

private:
    Parts parts;
};
