// Shows that long runs keep their speed and memory: long_runs SOURCE_FOLDER MODULE_FOLDER

#include <ctime>
#include <fstream>
#include <iostream>
#include <string>
#include <vector>

#include "macro_host.h"
#include "orx_class.h"

namespace {

struct Part {
    double seconds;  // of processor time
    long kilobytes;  // in memory at its end
};
std::vector<Part> parts;
std::clock_t partBegan;

long residentKilobytes() {
    constexpr long kilobytesInPage = 4;
    std::ifstream sizes("/proc/self/statm");
    long all = 0, resident = 0;
    sizes >> all >> resident;
    return resident * kilobytesInPage;
}

void endPart() {
    parts.push_back({double(std::clock() - partBegan) / CLOCKS_PER_SEC, residentKilobytes()});
    partBegan = std::clock();
}

template <typename Work>
void report(const char* title, Work work) {
    parts.clear();
    partBegan = std::clock();
    if (!work()) {
        std::cerr << title << ": failed\n";
        std::exit(1);
    }
    for (const Part& part : {parts.front(), parts.back()})
        std::cout << part.seconds << ' ' << part.kilobytes << ' ';
    std::cout << title << '\n';
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "usage: long_runs SOURCE_FOLDER MODULE_FOLDER\n";
        return 3;
    }
    const std::string sources = arguments[1], modules = arguments[2];
    std::ofstream nowhere("/dev/null");
    MacroHost host(std::cin, nowhere, std::cerr);
    OrxRegisterFunctions(host.Instance(), {OrxMethod<&endPart>("PartEnds")});

    auto compile = [&](const std::string& name) {
        return host.Compile(sources + "/" + name + ".orx", modules + "/" + name + ".orb") == Outcome::Ended;
    };
    auto run = [&](const std::string& name) {
        return host.RunMain(modules + "/" + name + ".orb", sources + "/" + name + ".orx") == Outcome::Ended;
    };
    report("10 million texts made and dropped", [&] { return compile("strings") && run("strings"); });
    report("a million lines printed", [&] { return compile("lines") && run("lines"); });
    report("a module loaded and unloaded 10,000 times", [&] {
        if (!compile("module")) return false;
        for (int i = 1; i <= 10000; i++) {
            if (!run("module")) return false;
            if (i % 1000 == 0) endPart();
        }
        return true;
    });
}
