/*
 * Takes two members of the same guild to a day on which both can fight, lets them attack together,
 * and checks the server's count of fights and the points on both screens. The days before are used
 * to sign them up. The attack itself is judged by how much the counters have grown, the screens by
 * the points in the server's record of the guild.
 */
#include "app/manager/screens/guildwar.h"
#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/battle.h"
#include "save/guildwar.pb.h"
#include "server/guild.h"
#include "vz/Text.h"

namespace duo {

// Does nothing when the war is already on the screen, so it can be called again after a fight or a
// restart.
static void entersWar(Friend& member)
{
    if (member.view() != GUILD_GVG_VIEW.name)
        member.goesHome().opens(FUNCTION_GUILD_GVG).waits(1);
}

/// Lets days pass until both can fight, and signs them up on the way.
static void waitsForTheScoreMatch(Evening& evening)
{
    constexpr int WEEK = 7;
    constexpr double EVENING = 20.1; // when all other modes are open, too
    auto canFight = [](Friend& member) { return member.sees("剩餘挑戰"); };
    // Looks today and after each of the next seven evenings, so that every day of the week has had
    // its turn.
    for (int days = 0; days <= WEEK; days++) {
        for (auto& each : evening.friends) {
            entersWar(each);
            if (each.sees("點燈報名"))
                each.taps("點燈報名").waits(2);
        }
        // Both must be able to fight on the same evening.
        if (canFight(evening.friends[0]) && canFight(evening.friends[1]))
            return;
        evening.advancesTo(EVENING);
    }
    evening.expect(false, "a week has passed without a score match");
}

static int64_t fightsOf(Friend& member)
{
    return member.role().state.get<save::Warrior>().fought();
}

/// Two members of a guild attack the same lamp. Then both see what it has brought.
static const Scene guildWar{
    "guildwar", [](Evening& evening) {
        constexpr double LONGEST_FIGHT = 600;
        waitsForTheScoreMatch(evening);
        // Fights of earlier days count in the same record, so only the difference can be checked.
        int64_t before[] = {fightsOf(evening.friends[0]), fightsOf(evening.friends[1])};
        for (auto& each : evening.friends)
            each.tapsPicture("ui/btn_small_yellow");
        evening.trouble();
        evening.waits(5);
        // A lost attack would leave the number as it was, and one counted twice would add 2.
        for (size_t i : {0, 1})
            evening.expectEqual("the number of fights", fightsOf(evening.friends[i]), before[i] + 1);
        for (auto& each : evening.friends) {
            // A game that was closed is no longer in the fight, and has nothing to finish.
            if (each.view() == BATTLE_VIEW.name)
                each.waitsToSee("繼續", LONGEST_FIGHT).waits(2).taps("繼續").waits(2);
            entersWar(each);
        }
        evening.takesPictures("guildwar");
        auto& role = evening.friends[0].role();
        auto& guilds = role.server.state.get<save::GuildWar>().guilds();
        // Both are in one guild, so the guild of the first friend gives the points that both must
        // see.
        auto own =
            std::ranges::find(guilds, server::guildIdOf(role), [](const auto& guild) { return guild.guild().id(); });
        for (auto& each : evening.friends)
            evening.expect(each.sees(vz::formatThousands(own->guild().point())),
                           fmt::format("{} doesn't see the {} points", each.name, own->guild().point()));
    }};

}
