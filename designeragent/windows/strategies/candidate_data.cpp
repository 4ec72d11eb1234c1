/*
 * Carries chosen candidates as a C++ object within Qt's mime data; In() finds them again by the
 * object's class, which works only inside one process.
 */
#include "designeragent/windows/strategies/candidate_data.h"

#include <QApplication>
#include <QClipboard>

const QString CandidateData::type = "application/x-plinth-candidates";

CandidateData::CandidateData(std::vector<ChosenCandidate> chosen) : candidates(std::move(chosen)) {
    setData(type, {});
}

const CandidateData* CandidateData::In(const QMimeData* data) {
    return qobject_cast<const CandidateData*>(data);
}

const CandidateData* CandidateData::OnClipboard() {
    return In(QApplication::clipboard()->mimeData());
}
