#include "app/rules/astrology.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/stores.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/recruit.pb.h"
#include "save/astrology.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"

namespace server {

namespace {

Setting settingOf(std::string_view key)
{
    return tables().getVariable(key);
}

/// The value for one of the masters, who are counted from 1.
double valueFor(const Setting::Numbers& numbers, int master)
{
    return master <= static_cast<int>(numbers.size()) ? numbers[static_cast<size_t>(master - 1)] : 0;
}

auto& ownState(Player& player)
{
    auto& own = player.state.change<save::Astrology>();
    own.mutable_awake()->Resize(MASTERS, false);
    own.set_awake(0, true); // the first master always is
    return own;
}

/// The prizes of a reading. An element spirit is announced to everybody.
Prizes givePrizes(Player& player, int master)
{
    auto prizes = roll(player.server, static_cast<int64_t>(valueFor(settingOf("ASTROLOGY_DROP").numbers(), master)),
                       player.level());
    player.give(prizes);
    for (auto& prize : prizes)
        if (prize.category() == TYPE_SPRITE)
            announce(player.server, NOTICE_ENTRY_ASTROLOGY,
                     {player.info().nickname(), std::to_string(prize.category()), std::to_string(prize.refer())});
    return prizes;
}

int query(Player& player, const msg::AstrologyQueryReq&, msg::AstrologyQueryRes& reply)
{
    auto& own = ownState(player);
    *reply.mutable_master_is_active() = own.awake();
    reply.set_astrology_summon_times(own.looks());
    reply.set_master_actived_times(own.bought());
    return 0;
}

/// Reads the stars with an active master. Then one chance decides whether the next master becomes active, and another
/// one whether this one stays so.
int summon(Player& player, const msg::AstrologySummonReq& request, msg::AstrologySummonRes& reply)
{
    if (request.master_index() < 1 || request.master_index() > MASTERS)
        return proto::NOT_FOUND;
    int master = static_cast<int>(request.master_index());
    auto& own = ownState(player);
    if (!own.awake(master - 1))
        return proto::NOT_YET;
    if (own.looks() >= player.privilege(VIP_ASTROLOGY_LOOKS))
        return proto::LIMIT_REACHED;
    auto costs = settingOf("ASTROLOGY_COST").pairs();
    if (master > std::ssize(costs) || costs[static_cast<size_t>(master - 1)].size() < 2)
        return proto::NOT_HERE;
    auto& cost = costs[static_cast<size_t>(master - 1)]; // item and amount
    if (!player.pay({{static_cast<int64_t>(cost[0]), static_cast<int64_t>(cost[1])}}))
        return proto::NOT_ENOUGH;
    own.set_looks(own.looks() + 1);
    auto& random = player.server.random;
    bool isNext = random.real() < valueFor(settingOf("ASTROLOGY_NEXT").numbers(), master);
    bool isAgain = random.real() < valueFor(settingOf("ASTROLOGY_AGAIN").numbers(), master);
    own.set_awake(master - 1, master == 1 || isAgain); // the first master always stays active
    if (isNext && master < MASTERS)
        own.set_awake(master, true);
    reply.set_master_index(master);
    reply.set_is_success(isNext);
    reply.set_is_again(isAgain);
    *reply.mutable_prizes() = givePrizes(player, master);
    return 0;
}

/// Activates the fourth master for diamonds, and gives the prizes of a reading with the first.
int activateMaster(Player& player, const msg::AstrologyMasterActiveReq&, msg::AstrologyMasterActiveRes& reply)
{
    auto& own = ownState(player);
    if (own.awake(MASTER_FOR_SALE - 1))
        return proto::ALREADY_DONE;
    if (own.bought() >= player.privilege(VIP_ASTROLOGY_PURCHASES))
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, setting("ASTROLOGY_DIAMOND_PRICE")}}))
        return proto::NOT_ENOUGH;
    own.set_bought(own.bought() + 1);
    own.set_awake(MASTER_FOR_SALE - 1, true);
    constexpr int FIRST_MASTER = 1;
    *reply.mutable_prizes() = givePrizes(player, FIRST_MASTER);
    return 0;
}

/// Active masters stay active.
void beginDay(Player& player)
{
    auto& own = ownState(player);
    own.set_looks(0);
    own.set_bought(0);
}

/// The red dot is on when a reading is left today, and the player can pay for it.
void updateRedDots(Player& player)
{
    auto costs = settingOf("ASTROLOGY_COST").pairs(); // item and amount, the first master's before the others'
    bool canPay =
        !costs.empty() && player.amount(static_cast<int64_t>(costs[0].at(0))) >= static_cast<int64_t>(costs[0].at(1));
    setRedDot(player.state, proto::RED_ASTROLOGY,
              canPay && player.state.get<save::Astrology>().looks() < player.privilege(VIP_ASTROLOGY_LOOKS));
}

Feature feature(FUNCTION_ASTROLOGY, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::AstrologyQueryReq>(query);
    on<msg::AstrologySummonReq>(summon);
    on<msg::AstrologyMasterActiveReq>(activateMaster);
});

}

}
