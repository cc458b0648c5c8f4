/*
 * Runs the registered scenes, either one by one with each kind of trouble or as random evenings,
 * and returns whether there were faults. The same program also serves as the phones' processes,
 * which main() decides before anything else. A scene's faults collect in its Evening. Both ways of
 * playing stop at the first faulty scene of an evening, since what follows would start from a
 * state that is already wrong.
 */
#include "Scene.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include <algorithm>
#include <fmt/ranges.h>
#include <iostream>

constexpr const char* HELP = R"(duo [--evenings N] [--seed 1] [--pictures FOLDER] [SCENE...]

Two friends play at the same time, each with a client in a process of its own, against one server in simulated time.
In the end both screens and the server must agree.
    SCENE         plays these scenes, with each kind of trouble: a cut line, a sleeping phone, a closed game
    --evenings    plays N evenings of these scenes, or of all, in random order, with random trouble and slow lines
    --pictures    writes pictures of both screens
)";

namespace duo {

// The names are found by the value of Trouble and must stand in its order. The check below notices
// a missing name, but not a swapped one.
static const std::string TROUBLES[] = {"no trouble", "a cut line", "a sleeping phone", "a closed game"};
static_assert(std::size(TROUBLES) == static_cast<size_t>(Trouble::COUNT));

// Plans the trouble first, because the scene itself sets it off. An exception becomes a fault like
// any other, and the comparison with the server is then skipped.
static void play(Evening& evening, const std::string& scene, Trouble trouble, size_t who)
{
    evening.plan(trouble, who);
    // Written out at once, so that the scene's name is on the screen while it is being played.
    std::cout << fmt::format("{}, {}", scene, TROUBLES[static_cast<size_t>(trouble)]) << std::flush;
    try {
        Scene::all().at(scene)(evening);
        for (auto& each : evening.friends)
            each.goesHome();
        evening.compareWithServer();
    } catch (const std::exception& error) {
        evening.faults.emplace_back(error.what());
    }
    std::cout << (evening.faults.empty() ? "" : ": FAULT") << std::endl;
}

static size_t report(const Evening& evening)
{
    for (auto& fault : evening.faults)
        std::cout << "    " << fault << "\n";
    return evening.faults.size();
}

// The delay, the order and the troubles are drawn from one generator that starts with the
// evening's seed. Another draw in between would change what the later ones give.
static size_t playEvening(const std::vector<std::string>& scenes, Evening::Options options)
{
    vz::Random random(options.seed);
    options.delay = random.real() * .6;
    std::cout << fmt::format("Evening {}, lines slow by {:.2f} s\n", options.seed, options.delay);
    Evening evening(options);
    auto order = scenes;
    // Shuffles from the end: with 4 scenes left, the last place gets one of places 0 to 3, and is
    // then settled.
    for (size_t left = order.size(); left > 1; left--)
        std::swap(order[left - 1], order[static_cast<size_t>(random.between(0, static_cast<int64_t>(left) - 1))]);
    for (auto& scene : order) {
        if (!evening.faults.empty())
            break;
        play(evening, scene, static_cast<Trouble>(random.between(0, static_cast<int64_t>(Trouble::COUNT) - 1)),
             static_cast<size_t>(random.between(0, 1)));
    }
    return report(evening);
}

// Plays the scene up to four times in the same evening, so it must cope with what it has left
// behind. Friend 0 is chosen for no trouble and the sleeping phone, friend 1 for the cut line and
// the closed game.
static size_t playWithEachTrouble(const std::string& scene, Evening::Options options)
{
    options.delay = .4; // so that something is on its way when a line is cut
    Evening evening(options);
    for (size_t trouble = 0; trouble < std::size(TROUBLES) && evening.faults.empty(); trouble++)
        play(evening, scene, static_cast<Trouble>(trouble), trouble % 2);
    return report(evening);
}

}

int main(int count, char** arguments)
{
    // Comes first, because a phone's arguments are neither options nor scenes.
    if (count > 1 && arguments[1] == duo::Phone::ARGUMENT)
        return duo::Phone::serve(arguments + 2);
    for (auto tag : {"error", "info"})
        vz::showLogTag(tag, false);
    duo::Evening::Options options;
    uint64_t evenings = 0;
    std::vector<std::string> scenes;
    for (int i = 1; i < count; i++) {
        std::string argument = arguments[i];
        // An option without its value is taken for a scene. No scene has such a name, so the help
        // is shown.
        bool hasValue = i + 1 < count;
        if (argument == "--evenings" && hasValue)
            evenings = std::stoull(arguments[++i]);
        else if (argument == "--seed" && hasValue)
            options.seed = std::stoull(arguments[++i]);
        else if (argument == "--pictures" && hasValue)
            options.pictures = arguments[++i], options.width = 1136;
        else
            scenes.push_back(argument);
    }
    std::vector<std::string> all;
    for (auto& [name, play] : duo::Scene::all())
        all.push_back(name);
    if (count == 1 || std::ranges::any_of(scenes, [](auto& name) { return !duo::Scene::all().contains(name); })) {
        std::cerr << HELP << fmt::format("Scenes: {}\n", fmt::join(all, " "));
        return 2;
    }
    size_t faults = 0;
    // Each evening has the next seed: --evenings 3 --seed 5 plays 5, 6 and 7. The evening with
    // seed 6 can be repeated alone with --evenings 1 --seed 6 and the same scenes.
    for (uint64_t evening = 0; evening < evenings; evening++, options.seed++)
        faults += duo::playEvening(scenes.empty() ? all : scenes, options);
    if (!evenings)
        for (auto& scene : scenes)
            faults += duo::playWithEachTrouble(scene, options);
    // The exit code is 1 for any number of faults, and 2 above for wrong arguments.
    return faults > 0;
}
