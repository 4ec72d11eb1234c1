#pragma once

#include <QDialog>

// A dialog of the designer. It keeps its place under its name, under which the help may have a page as well.
class DesignerDialog : public QDialog {
    Q_OBJECT

public:
    DesignerDialog(QWidget* parent, const QString& placeName);
};
