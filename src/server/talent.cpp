#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "table/talents.pb.h"

namespace server {

namespace {

/// Activates the player's next talent. Everybody gets all talents in the same order.
int activate(Player& player, const msg::TalentActiveReq&, msg::TalentActiveRes&)
{
    // In spite of its name, `last_talent_entry` is the number of the next talent.
    auto talent = tables().getTalent(player.stats().last_talent_entry());
    bool areAllActive = !talent || talent->cost_points() <= 0; // the table ends with a row that is no talent
    if (areAllActive)
        return proto::ALREADY_DONE;
    if (!player.pay({{ITEM_TALENT_ENTRY, talent->cost_points()}}))
        return proto::NOT_ENOUGH;
    player.changeStats().set_last_talent_entry(talent->entry() + 1);
    if (talent->drop())
        player.give(roll(player.server, talent->drop(), player.level()));
    return 0;
}

Feature feature(FUNCTION_TAlENT, [] { on<msg::TalentActiveReq>(activate); });

}

}
