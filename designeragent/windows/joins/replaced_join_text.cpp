/*
 * Protects a join text that would be lost: if ReplacedText is empty, the answer is true without a
 * question, otherwise the user sees the old text above the new one and has to confirm.
 */
#include "designeragent/windows/joins/replaced_join_text.h"

#include "designeragent/joins/join_edit.h"
#include "designeragent/windows/designer_frame.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/universe_windows.h"

bool agreesToReplaceText(UniverseWindows& universe, const JoinEdit& edit) {
    const std::string replaced = edit.ReplacedText();
    return replaced.empty() || universe.Frame().Ask().ConfirmLoss(
                                   QString::fromStdString("Replace the join's text\n\n" + replaced +
                                                          "\n\nby this one?\n\n" + edit.Text()),
                                   "Replace");
}
