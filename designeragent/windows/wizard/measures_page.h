#pragma once

#include "designeragent/windows/wizard/draft_page.h"

class QLabel;

// Makes counts, sums and extremes of columns.
class MeasuresPage : public DraftPage {
    Q_OBJECT

public:
    explicit MeasuresPage(CreationWizard& ofWizard);
    void initializePage() override;

protected:
    void Add() override { AddMeasures(Measure::count); }
    void ShowButtons() override;

private:
    void AddMeasures(Measure measure);

    std::vector<QPushButton*> measures;  // by Measure
    QLabel* whySumIsGrey;
};
