#include "app/models/RoleModel.h"
#include "app/rules/Codec.h"
#include "fuzz.h"
#include "lastWords.h"
#include "message/login.pb.h"
#include "tour/Stop.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include <chrono>
#include <fmt/format.h>
#include <iostream>

/// Tells a player on one screen after the other anything at all, as a wrong or hostile server would, and taps here and
/// there. Run it under the sanitizers:
///     fuzz_client [seconds] [seed] [screen of the tour]
/// Each screen has a seed of its own. What ends badly says which, and runs again alone with that one.

namespace {

constexpr unsigned PATIENCE = 20; // seconds for one message: more is a hang
constexpr unsigned WAY = 200;     // to a screen: some begin with a tournament that is played out

}

int main(int count, char** arguments)
{
    using Time = std::chrono::steady_clock;
    int seconds = count > 1 ? std::atoi(arguments[1]) : 60;
    int seed = count > 2 ? std::atoi(arguments[2]) : 1;
    std::string only = count > 3 ? arguments[3] : "";
    haveLastWords();
    vz::showLogTag("error", false);
    auto types = allMessages(false);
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
        constexpr int EACH = 300;
        Filler filler(static_cast<uint64_t>(seed));
        std::string name = filler.random.oneOf(names);
        if (!only.empty())
            name = only;
        auto stop = Stop::all().at(name);
        std::snprintf(lastWords, sizeof lastWords, "seed %d: on the way to %s\n", seed, name.c_str());
        alarm(WAY);
        bool isThere = false;
        try {
            Player player(stop->options);
            stop->way(player);
            if (!app.roleModel || !app.roleModel->isInitSuccess())
                continue; // still before the game
            isThere = true;
            // His client may soon take him for somebody else.
            auto& role = player.role();
            filler.learn(role.state.change<msg::QueryMyselfRes>());
            filler.learn(role.state.change<msg::QueryMyselfHeroRes>());
            for (int i = 0; i < EACH && Time::now() < end; i++, messages++) {
                auto type = filler.random.oneOf(types);
                std::snprintf(lastWords, sizeof lastWords, "seed %d: at %s, message %d, %s\n", seed, name.c_str(), i,
                              type->GetDescriptor()->name().c_str());
                alarm(PATIENCE);
                std::unique_ptr<google::protobuf::Message> message(type->New());
                filler.fill(*message);
                role.send(*message);
                player.step(.05);
                player.step(.05);
                if (filler.maybe(10))
                    vz::Stage::get().tap({static_cast<float>(filler.random.between(0, 1136)),
                                          static_cast<float>(filler.random.between(0, 640))});
            }
        } catch (const std::runtime_error& error) {
            // Before, he couldn't do what he meant to; then, he may only have been led out of the game.
            if (isThere && error.what() != std::string_view("the game has ended"))
                throw;
        }
        alarm(0);
    }
    std::cout << fmt::format("{} messages on {} screens\n", messages, screens);
}
