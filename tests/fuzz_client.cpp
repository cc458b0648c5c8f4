#include "HostileFiller.h"
#include "app/models/RoleModel.h"
#include "app/rules/Codec.h"
#include "message/login.pb.h"
#include "message_types.h"
#include "reportCrashes.h"
#include "tour/Stop.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include <chrono>
#include <fmt/format.h>
#include <iostream>

/// Sends the client random messages on one screen after another, as a faulty or hostile server would, and taps at
/// random. Run it under the sanitizers:
///     fuzz_client [seconds] [seed] [stop of the tour]
/// Each screen has its own seed, which is printed on a failure and repeats it.

namespace {

constexpr unsigned TIMEOUT = 20;       // seconds for a message; longer is a hang
constexpr unsigned OPEN_TIMEOUT = 200; // seconds to reach a screen; some play a whole tournament first

}

int main(int count, char** arguments)
{
    using Time = std::chrono::steady_clock;
    int seconds = count > 1 ? std::atoi(arguments[1]) : 60;
    int seed = count > 2 ? std::atoi(arguments[2]) : 1;
    std::string only = count > 3 ? arguments[3] : "";
    reportCrashes();
    vz::showLogTag("error", false);
    auto types = allMessages(/*areRequests=*/false);
    std::erase_if(types, [](auto type) {
        constexpr std::string_view ENDS[] = {"DisconnectNotify", "MyselfZeroNotify", "LoginRes", "GameplayRes"};
        return std::ranges::find(ENDS, type->GetDescriptor()->name()) != std::end(ENDS);
    });
    std::vector<std::string> names;
    for (auto& [name, stop] : Stop::all())
        names.push_back(name);
    int messages = 0, screens = 0;
    auto end = Time::now() + std::chrono::seconds(seconds);
    for (; Time::now() < end; seed++, screens++) {
        constexpr int MESSAGES = 300;
        HostileFiller filler(static_cast<uint64_t>(seed));
        std::string name = filler.random.oneOf(names);
        if (!only.empty())
            name = only;
        auto stop = Stop::all().at(name);
        std::snprintf(currentAction, sizeof currentAction, "seed %d: opening %s\n", seed, name.c_str());
        alarm(OPEN_TIMEOUT);
        bool isOpen = false;
        try {
            Player player(stop->options);
            stop->open(player);
            if (!app.roleModel || !app.roleModel->isInitSuccess())
                continue; // not signed in yet
            isOpen = true;
            // Fetched now, because a random message may change the client's player id.
            auto& role = player.role();
            filler.learn(role.state.change<msg::QueryMyselfRes>());
            filler.learn(role.state.change<msg::QueryMyselfHeroRes>());
            for (int i = 0; i < MESSAGES && Time::now() < end; i++, messages++) {
                auto type = filler.random.oneOf(types);
                std::snprintf(currentAction, sizeof currentAction, "seed %d: at %s, message %d, %s\n", seed,
                              name.c_str(), i, type->GetDescriptor()->name().c_str());
                alarm(TIMEOUT);
                std::unique_ptr<google::protobuf::Message> message(type->New());
                filler.fill(*message);
                role.send(*message);
                player.step(.05);
                player.step(.05);
                if (filler.chance(10))
                    vz::Stage::get().tap({static_cast<float>(filler.random.between(0, 1136)),
                                          static_cast<float>(filler.random.between(0, 640))});
            }
        } catch (const std::runtime_error& error) {
            // A stop may be unreachable. On the screen only the end of the game is allowed, because a tap may quit it.
            if (isOpen && error.what() != std::string_view("the game has ended"))
                throw;
        }
        alarm(0);
    }
    std::cout << fmt::format("{} messages on {} screens\n", messages, screens);
    return messages ? EXIT_SUCCESS : EXIT_FAILURE; // without its data the game opens no screen
}
