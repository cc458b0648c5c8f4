#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Events.h"
#include "vz/Files.h"
#include <SDL_mixer.h>
#include <gmock/gmock.h>

using namespace vz;
using testing::ElementsAre;

namespace {

inline constexpr Event<int> LEVEL_CHANGED{"LEVEL_CHANGED"};
inline constexpr Event<> CLOSED{"CLOSED"};

struct Listener : Owner
{
    std::vector<std::string>& received;
    std::string name;

    Listener(Events& events, std::vector<std::string>& received, std::string name)
        : received(received), name(std::move(name))
    {
        listen(events, LEVEL_CHANGED, &Listener::show);
        listen(events, CLOSED, [this] { this->received.push_back(this->name + " closed"); });
    }
    void show(int level) { received.push_back(name + " " + std::to_string(level)); }
};

}

TEST(Events, ReachListenersInOrderUntilTheirOwnersAreDeleted)
{
    Events events;
    std::vector<std::string> received;
    auto first = std::make_unique<Listener>(events, received, "first");
    Listener second(events, received, "second");
    Owner silencer;
    silencer.listen(events, LEVEL_CHANGED, [&](int level) { return level > 9 ? Pass::Stop : Pass::On; });
    silencer.listenLast(events, LEVEL_CHANGED, [&] { received.push_back("last"); });
    Listener third(events, received, "third");

    EXPECT_TRUE(events.dispatch(LEVEL_CHANGED, 5));
    EXPECT_THAT(received, ElementsAre("first 5", "second 5", "third 5", "last"));

    received.clear();
    EXPECT_FALSE(events.dispatch(LEVEL_CHANGED, 10));
    EXPECT_THAT(received, ElementsAre("first 10", "second 10"));

    received.clear();
    Owner remover;
    remover.listen(events, CLOSED, [&] { first.reset(); });
    first->listen(events, CLOSED, [&] { received.push_back("removed"); });
    events.dispatch(CLOSED);
    EXPECT_THAT(received, ElementsAre("first closed", "second closed", "third closed"));
}

TEST(Clock, KeepsTheMeanRateAndDropsTimersOfDeletedOwners)
{
    Clock clock;
    Owner owner;
    int calls = 0;
    auto timer = clock.add(0.05, true, owner.ownerRef(), [&] { calls++; });
    for (int frame = 0; frame < 249; frame++)
        clock.step(1 / 30.0);
    EXPECT_NEAR(calls, 166, 1);

    timer = clock.add(60, false, owner.ownerRef(), [] {});
    clock.step(1);
    EXPECT_NEAR(calls, 166, 1) << "a timer ends when another takes its place";

    timer.stop();
    bool late = false;
    {
        Owner brief;
        clock.add(1, false, brief.ownerRef(), [&] { late = true; });
    }
    clock.step(2);
    EXPECT_FALSE(late);
    EXPECT_EQ(clock.timers(), 0u);
}

TEST(Audio, GoesOnWithAPieceUnderItsOtherName)
{
    constexpr double HALF_A_MINUTE = 30;
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Audio audio;
    audio.open(programFolder() + "/sound");
    audio.playMusic("SCENE_TRIAL");
    Mix_SetMusicPosition(HALF_A_MINUTE);
    audio.playMusic("TRIAL");
    EXPECT_GE(Mix_GetMusicPosition(nullptr), HALF_A_MINUTE);
}
