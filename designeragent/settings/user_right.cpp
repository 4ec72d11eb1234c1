#include "designeragent/settings/user_right.h"

#include "reporting/application/application.h"

mavik::RightLevel userRight(int number) {
    const mavik::Application* application = mavik::Application::Current();
    return application ? application->rights.Level(number) : mavik::RightLevel::usable;
}
