/*
 * Starts the program in one of its modes. A general question about the program, --check and
 * --describe are served before a QApplication exists, and their results end the process. Otherwise
 * main sets up the application, refuses unknown options and hands the named universes to
 * designUniverses, which builds the frame, starts the modules, opens the files and then either
 * saves pictures or runs the event loop. What throws on the way ends in the handler of main, which
 * prints the message and returns 1.
 */
#include <QApplication>
#include <QScopedValueRollback>
#include <csignal>
#include <cstdio>
#include <exception>
#include <functional>
#include <optional>
#include <stdexcept>

#include "designer/check_command.h"
#include "designer/console_universe.h"
#include "designer/describe_command.h"
#include "designer/main_frame.h"
#include "designer/pictures/absent_user.h"
#include "designer/pictures/pictures.h"
#include "platform/private_folder.h"
#include "platform/program_answers.h"
#include "platform/suite_files.h"
#include "platform/terminal.h"
#include "windows/application.h"
#include "windows/pictures.h"
#include "windows/steady_application.h"

static const char* const usage =
    "usage: plinth [FILE.universe...]\n"
    "       plinth --check FILE.universe [--thorough]\n"
    "       plinth --describe FILE.universe [FILE.pdf] [--replace]\n"
    "       plinth --pictures FOLDER [FILE.universe]\n"
    "Designs universes: the tables of a database, joined, under names that users know.\n"
    "  --check FILE        prints what doesn't fit between a universe and its database\n"
    "  --thorough          also compares the types of objects with those of their columns\n"
    "  --describe FILE     prints what a universe consists of, or writes it as a PDF\n"
    "  --pictures FOLDER   draws the designer's windows without a display\n";

// The universe for pictures if the command line names none.
static QString copiedShop(const std::string& folder) {
    // Thrown outside Attempt, so it reaches the handler of main, which prints it and ends the
    // program with 1.
    if (platform::exampleFolder().empty())
        throw std::runtime_error("The examples aren't installed. Name a universe behind the folder.");
    std::string shop = platform::exampleFolder() + "/shop/Shop.universe";
    return QString::fromStdString(platform::copyOfExample(shop, folder));
}

// Draws pictures without a user if there is a folder for the pictured universe.
static int designUniverses(SteadyApplication& application, QStringList universes,
                           const std::optional<platform::PrivateFolder>& pictured) {
    DesignerMainFrame frame;
    // Declared after the frame, so these two restore the former handlers before the frame that
    // their lambdas refer to is destroyed.
    const QScopedValueRollback<std::function<void(const QString&)>> logged(
        application.onFault,
        [&frame](const QString& fault) { frame.Application().log.Write("Fault: " + fault.toStdString()); });
    const QScopedValueRollback<std::function<void()>> kept(
        application.keepWork, [&frame] { frame.Universes().KeepRecoveryCopies(); });
    // Before the modules start, so that a question from them doesn't wait for a user who isn't
    // there.
    if (pictured) frame.AnswerWith(std::make_unique<AbsentUser>(frame));
    if (!frame.Attempt([&] { frame.Application().StartModules(); })) return 1;
    frame.show();
    waitUntilPlaced(frame);
    if (pictured && universes.isEmpty()) universes << copiedShop(pictured->Path());
    // Before the files, so that a recovered universe isn't opened twice.
    if (!pictured) frame.Universes().RecoverUniverses();
    frame.OpenCommandLine(universes);
    if (pictured) return saveDesignerPictures(frame, QApplication::arguments()[2]) ? 0 : 1;
    constexpr int rightToUseWizard = 36;
    // The wizard starts only if nothing was named, opened or recovered: the arguments then hold
    // just the program's name.
    if (frame.Universes().All().empty() && QApplication::arguments().size() == 1 &&
        frame.Settings().startsWizard && frame.Application().rights.IsUsable(rightToUseWizard))
        frame.RunCreationWizard(true);
    return QApplication::exec();
}

int main(int count, char** arguments) try {
    std::signal(SIGXFSZ, SIG_IGN);  // an exceeded file size limit is an error like a full disk
    if (platform::answeredQuestion(count, arguments, usage)) return 0;
    if (count > 1 && std::string_view(arguments[1]) == "--check")
        return checkUniverseFile({arguments + 2, arguments + count});
    if (count > 1 && std::string_view(arguments[1]) == "--describe")
        return describeUniverseFile({arguments + 2, arguments + count});
    // Without a folder, as in "plinth --pictures", count is 2 and this is false. The option then
    // stays among the universes, and the loop below refuses it as unknown.
    bool takesPictures = count > 2 && std::string_view(arguments[1]) == "--pictures";
    std::optional<platform::PrivateFolder> pictured;
    // Comes before the display check and before the QApplication, which chooses its platform while
    // it is constructed.
    if (takesPictures) drawWithoutUser(pictured.emplace().Path());
    if (!hasDisplay("plinth")) return 1;
    platform::outliveTerminal();
    SteadyApplication application(count, arguments);
    QApplication::setApplicationName("plinth");
    QApplication::setDesktopFileName("plinth");
    // "plinth --pictures out Shop.universe" has four arguments, and mid(3) leaves Shop.universe.
    // Without pictures, mid(1) drops only the program's name.
    QStringList universes = QApplication::arguments().mid(takesPictures ? 3 : 1);
    for (const QString& argument : universes) {
        if (!argument.startsWith('-')) continue;
        std::fprintf(stderr, "plinth: unknown option %s\n%s", qUtf8Printable(argument), usage);
        return 2;
    }
    return designUniverses(application, universes, pictured);
} catch (const std::exception& failure) {
    tellOnConsole(failure.what());
    return 1;
}
