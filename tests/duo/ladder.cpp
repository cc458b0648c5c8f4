/*
 * Matches the two friends against each other on the ladder and checks that the server counts their
 * fight once for each, with one victory between them. The second friend gives up after the
 * trouble, which shortens the fight. Who wins is left open, because the trouble may decide it.
 */
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/battle.h"
#include "save/save.pb.h"

namespace duo {

static const save::Ladder& ladderOf(Friend& player)
{
    return player.role().state.get<save::Ladder>();
}

static const Scene ladder{
    "ladder", [](Evening& evening) {
        auto& [one, other] = evening.friends;
        // These are copies, since the records themselves change with the fight.
        save::Ladder before[] = {ladderOf(one), ladderOf(other)};
        // Both have the page open before either looks for an opponent, so the two start almost
        // together.
        for (auto& each : evening.friends)
            each.opens(FUNCTION_LADDER_PVP);
        for (auto& each : evening.friends)
            each.taps("開始配對");
        auto fights = [](Friend& player) { return player.view() == BATTLE_VIEW.name; };
        evening.expect(evening.waitsFor([&] { return fights(one) && fights(other); }, 30),
                       "they don't meet in a fight");
        evening.waits(8);
        evening.trouble();
        // Nothing is left to give up if the game was closed or the result is already shown.
        if (fights(other) && !other.sees("確定"))
            other.tapsPicture("fight_btn_text_surrender.png").taps("確定");
        evening.waitsFor([&] { return !fights(one) || one.sees("確定"); }, 180);
        evening.takesPictures("ladder");
        auto hasFought = [&](size_t i) { return ladderOf(evening.friends[i]).fights() == before[i].fights() + 1; };
        evening.expect(evening.waitsFor([&] { return hasFought(0) && hasFought(1); }),
                       "the fight isn't counted once each");
        // With 3 and 5 victories before, the sum must be 9: neither a draw nor two winners would
        // pass.
        evening.expectEqual("the number of both players' victories", ladderOf(one).wins() + ladderOf(other).wins(),
                            before[0].wins() + before[1].wins() + 1);
    }};

}
