/*
 * Runs a dialog in the real macro engine, so that the user sees what a macro would show. tryDialog
 * writes a small macro into a private folder and compiles it, and run executes the module if there
 * were no errors. Compiler messages reach tryDialog through a string whose address is stored with
 * the engine's instance.
 */
#include "editor/dialog_editor/dialog_trial.h"

#include <fstream>

#include "editor/dialog_editor/dialog_places.h"
#include "platform/private_folder.h"

std::string macroThatShows(const DialogBlock& block) {
    // A copy is changed, so the design keeps its expressions and its function.
    DialogBlock shown = block;
    for (DialogLine& line : shown.Lines()) {
        if (!line.Kind()) continue;
        const Place place = placeOf(line);
        line.ReplaceExpressions({place.x, place.y, place.width, place.height});
        line.SetFunction("");
    }
    return "Sub Main\r\n" + shown.Text() + "\r\nDim shown As " + shown.Lines()[0].Name() +
           "\r\nanswer = Dialog(shown)\r\nEnd Sub\r\n";
}

static ORX_ERROR keepFirstError(orxContext* context, int16_t, ORX_ERROR, int32_t, const char*,
                                const char* text) {
    orxInstance* instance = nullptr;
    ORX_LONG kept = 0;
    OrxContext(context, ORX_CONTEXT_INSTANCE, &instance);
    OrxGetClientInstanceData(instance, &kept);
    auto& problem = *reinterpret_cast<std::string*>(kept);
    // Later messages are dropped, as they often only follow from the first one.
    if (problem.empty()) problem = text;
    return 0;
}

static std::string run(orxInstance* instance, const std::string& module) {
    orxThread* thread = nullptr;
    ORX_ERROR outcome = OrxCreateThread(instance, &thread);
    if (outcome == 0) outcome = OrxRun(thread, module.c_str(), "");
    std::string problem;
    if (outcome) {
        ORX_ERROR_INFO error{};
        // Without a thread there is no error info to read, and the text is made from `outcome`
        // instead.
        if (thread) OrxGetErrorInfo(thread, &error, sizeof error);
        char text[300] = "";
        OrxGetPlainErrorText(error.error ? error.error : outcome, text, sizeof text);
        problem = text;
    }
    OrxKillThread(thread);
    return problem;
}

std::string tryDialog(const DialogBlock& block, ORX_WINDOW owner) {
    orxInstance* instance = nullptr;
    if (OrxInitiate(&instance, owner)) return "The macro engine doesn't start.";
    platform::PrivateFolder folder;
    const std::string source = folder.Path() + "/dialog.orx", module = folder.Path() + "/dialog.orb";
    // The stream is a temporary that closes at the end of this statement, so the source is
    // complete on disk before the compiler reads it.
    std::ofstream(source, std::ios::binary) << macroThatShows(block);
    std::string problem;
    // The callback writes through this address, so `problem` has to live until the compiler is
    // done.
    OrxSetClientInstanceData(instance, reinterpret_cast<ORX_LONG>(&problem));
    if (block.hasWordUnits) OrxSetInstanceFlags(instance, ORX_INSTANCE_WORD_UNITS);
    OrxAllowWindows(instance);
    constexpr uint16_t callbacksTakeContext = 1;
    int16_t errors = OrxCompileEx(instance, source.c_str(), module.c_str(), keepFirstError, nullptr, nullptr,
                                  nullptr, callbacksTakeContext);
    if (errors && problem.empty()) problem = "The dialog doesn't compile.";
    // Replaces whatever the callback kept: after a compilation without errors only the outcome of
    // the run counts.
    if (!errors) problem = run(instance, module);
    OrxTerminate(instance);
    return problem;
}
