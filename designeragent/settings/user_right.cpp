/*
 * Looks up a right in the current application; without an application, the right counts as usable.
 */
#include "designeragent/settings/user_right.h"

#include "reporting/application/application.h"

reporting::RightLevel userRight(int number) {
    const reporting::Application* application = reporting::Application::Current();
    return application ? application->rights.Level(number) : reporting::RightLevel::usable;
}
