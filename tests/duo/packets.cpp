#include "Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/guild.h"
#include "save/save.pb.h"
#include "server/guild.h"
#include "vz/ranges.h"

namespace duo {

static auto& packetsOf(Friend& member)
{
    auto& role = member.role();
    return *role.server.state.change<save::GuildShares>(server::guildIdOf(role)).mutable_packets();
}

static void looksForPackets(Friend& member)
{
    if (member.view() != GUILD_ROB_PACKET_VIEW.name)
        member.goesHome().opens(FUNCTION_GUILD_RED_PACKET).taps("搶紅包").waits(1);
}

/// One sends a red packet while the other looks at the list. Then both reach for its last share.
static const Scene packets{
    "packets", [](Evening& evening) {
        auto& [sender, other] = evening.friends;
        packetsOf(sender).Clear(); // those of the last time
        looksForPackets(other);
        sender.opens(FUNCTION_GUILD_RED_PACKET).taps("發紅包").taps("發出去").taps("確定").waits(1);
        evening.expect(other.sees(sender.name), "the new packet isn't in the open list");
        packetsOf(sender)[0].mutable_shares()->Truncate(1);
        looksForPackets(sender);
        for (auto& each : evening.friends)
            each.tapsAtOnce("搶");
        evening.trouble();
        evening.waits(3);
        auto& takers = packetsOf(sender)[0].takers();
        evening.expectEqual("the number of players who got the last share", takers.size(), 1);
        for (auto& each : evening.friends) {
            looksForPackets(each);
            bool hasIt = vz::contains(takers, each.role().info().id());
            // A whole line, since the server's refusal has these words, too
            evening.expect(each.sees(hasIt ? "\n已領取\n" : "\n搶光了\n"),
                           fmt::format("{} doesn't see who got it", each.name));
        }
        evening.takesPictures("packets");
    }};

}
