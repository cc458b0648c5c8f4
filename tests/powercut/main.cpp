/*
 * Reads the options, runs the chosen checks one after the other with the same seed, and ends with
 * 0 without faults, 1 with some and 2 if the arguments aren't understood.
 */
#include "copies.h"
#include "cuts.h"
#include "vz/Log.h"
#include <cstdlib>
#include <iostream>
#include <map>
#include <string_view>

constexpr const char* HELP = R"(powercut [--cuts N] [--copies N] [--seed 1]

Checks that a world loses nothing that its server has confirmed, and never mixes two states:
    --cuts      kills the server N times or cuts its power, each time somewhere else in its work
    --copies    makes N copies as operators do, while it runs or not, and goes back to some of them
A fault names the seed with which that world can be repeated.
)";

int main(int count, char** arguments)
{
    std::map<std::string_view, int64_t> options{{"--cuts", 0}, {"--copies", 0}, {"--seed", 1}};
    // count includes the program's name, so complete pairs make it odd.
    bool isUnderstood = count > 1 && count % 2 == 1;
    for (int i = 1; i + 1 < count; i += 2) {
        isUnderstood &= options.contains(arguments[i]);
        options[arguments[i]] = std::atoll(arguments[i + 1]);
    }
    if (!isUnderstood) {
        std::cerr << HELP;
        return 2;
    }
    for (auto tag : {"error", "info"})
        vz::showLogTag(tag, false);
    int64_t faults = 0;
    auto seed = static_cast<uint64_t>(options["--seed"]);
    if (options["--cuts"] > 0)
        faults += powercut::cutServers(options["--cuts"], seed);
    if (options["--copies"] > 0)
        faults += powercut::copyWorlds(options["--copies"], seed);
    // Not the number itself: an exit status keeps only eight bits, so 256 faults would look like
    // none.
    return faults > 0;
}
