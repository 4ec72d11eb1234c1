#pragma once

#include "designeragent/windows/wizard/draft_page.h"

class CandidateTree;
class QStackedWidget;

// Makes classes with objects of tables and columns, or of what a strategy proposes.
class ClassesPage : public DraftPage {
    Q_OBJECT

public:
    explicit ClassesPage(CreationWizard& ofWizard);

protected:
    void Add() override;
    void ShowButtons() override;
    void ShowProposals() override;

private:
    void AddCandidates();

    QPushButton* add;
    QStackedWidget* offers;
    CandidateTree* candidates;
};
