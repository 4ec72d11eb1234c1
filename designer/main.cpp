#include <QApplication>
#include <cstdio>
#include <exception>

#include "designer/check_command.h"
#include "designer/describe_command.h"
#include "designer/main_frame.h"
#include "designer/pictures.h"
#include "windows/pictures.h"

// plinth [FILE...]: opens universes. plinth --pictures FOLDER [FILE...]: writes pictures of its windows
// instead. plinth --check FILE [--thorough]: prints what is wrong with a universe, without a display.
// plinth --describe FILE [FILE.pdf]: tells what the universe consists of, likewise.
int main(int count, char** arguments) try {
    if (count > 1 && std::string_view(arguments[1]) == "--check")
        return checkUniverseFile({arguments + 2, arguments + count});
    if (count > 1 && std::string_view(arguments[1]) == "--describe")
        return describeUniverseFile({arguments + 2, arguments + count});
    bool takesPictures = count > 2 && std::string_view(arguments[1]) == "--pictures";
    if (takesPictures) drawWithoutDisplay();
    QApplication application(count, arguments);
    QApplication::setApplicationName("plinth");
    CMDIDesignFrameWnd frame;
    frame.Application().StartModules();
    frame.show();
    frame.OpenCommandLine(QApplication::arguments().mid(takesPictures ? 3 : 1));
    if (takesPictures) return saveDesignerPictures(frame, QApplication::arguments()[2]) ? 0 : 1;
    frame.OfferLostChanges();
    return QApplication::exec();
} catch (const std::exception& failure) {
    std::fprintf(stderr, "plinth: %s\n", failure.what());
    return 1;
}
