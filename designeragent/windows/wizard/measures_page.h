#pragma once

#include "designeragent/windows/wizard/draft_page.h"

class QLabel;

// Makes measures of columns: counts, sums, and smallest and largest values.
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

    std::vector<QPushButton*> measures;  // indexed by Measure
    QLabel* whySumIsGrey;
};
