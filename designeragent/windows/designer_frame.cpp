/*
 * Runs an action and shows the text of a std::exception as a message; callers learn only whether
 * it succeeded.
 */
#include "designeragent/windows/designer_frame.h"

#include <exception>

#include "designeragent/windows/designer_questions.h"

bool DesignerFrame::Attempt(const std::function<void()>& action) {
    try {
        action();
        return true;
    } catch (const std::exception& refusal) {
        Ask().ShowMessage(QString::fromUtf8(refusal.what()));
        return false;
    }
}
