// Runs one macro as orxrun does, with an object of the host's for it to call.

#include <iostream>

#include "macro_host.h"
#include "orx_class.h"

namespace {

class Meter : public OrxObject {
public:
    static constexpr const char* className = "MeterClass";

    int32_t Add(int32_t, int32_t amount) { return total += amount; }

private:
    int32_t total = 0;
};

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "usage: macro_runner MACRO MODULE\n";
        return 3;
    }
    MacroHost host(std::cin, std::cout, std::cerr);
    OrxRegisterObjects<Meter>(host.Instance());
    OrxRegisterMembers<Meter>(host.Instance(), {OrxMethod<&Meter::Add>("Add", {"reading", "amount"})});
    OrxShareObject(host.Instance(), "Meter", new Meter);

    Outcome outcome = host.Compile(arguments[1], arguments[2]);
    if (outcome == Outcome::Ended) outcome = host.RunMain(arguments[2], arguments[1]);
    return static_cast<int>(outcome);
}
