#pragma once

#include <QMimeData>
#include <vector>

#include "designeragent/strategies/candidate_import.h"

// Candidates on the clipboard or in drag and drop, within this program.
class CandidateData : public QMimeData {
    Q_OBJECT

public:
    explicit CandidateData(std::vector<ChosenCandidate> chosen);

    static const QString type;
    static const CandidateData* In(const QMimeData* data);  // null: there are none
    static const CandidateData* OnClipboard();

    const std::vector<ChosenCandidate> candidates;
};
