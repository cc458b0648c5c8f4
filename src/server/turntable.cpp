#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "message/recruit.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/mail.h"
#include "server/prizeboxes.h"
#include "server/refusals.h"
#include "server/season.h"
#include "vz/bits.h"
#include <fmt/format.h>

namespace server {

namespace {

constexpr int64_t POINTS = 10, FREE_A_DAY = 1; // of one spin; the rest is paid for
constexpr int64_t MAX_PER_DAY = 100;

Season season(Player& player)
{
    return seasonOf(player.server, activity_type::AC_TURNTABLE);
}

/// Cleared when a new season begins.
save::Turntable& ownState(Player& player)
{
    auto& wheel = player.state.change<save::Turntable>();
    if (wheel.round() != season(player).from) {
        wheel.Clear();
        wheel.set_round(season(player).from);
    }
    return wheel;
}

/// Category, thing, amount and share in percent of each field, from the top clockwise.
std::vector<Setting::Numbers> fields()
{
    auto fields = tables().getVariable("TURNTABLE_FIELDS").pairs();
    std::erase_if(fields, [](auto& field) { return field.size() != 4; });
    return fields;
}

int64_t priceOf(bool ten)
{
    return setting(ten ? "TURNTABLE_COST_TEN" : "TURNTABLE_COST");
}

int query(Player& player, const msg::LuckyTurntableQueryReq&, msg::LuckyTurntableQueryRes& reply)
{
    auto& mine = ownState(player);
    reply.set_points(mine.spins() * POINTS);
    reply.set_free_times(std::max<int64_t>(0, FREE_A_DAY - mine.free_used()));
    reply.set_day_times_limit(MAX_PER_DAY);
    reply.set_day_times(mine.today());
    reply.set_per_score_num(POINTS);
    auto& data = *reply.mutable_lt_data();
    data.set_start_time(season(player).from);
    data.set_end_time(season(player).to);
    int64_t position = 0;
    for (auto& field : fields()) {
        auto& slot = *data.add_check_awards();
        slot.set_position(++position);
        *slot.add_awards() =
            makePrize(static_cast<int64_t>(field[1]), static_cast<int64_t>(field[2]), static_cast<int64_t>(field[0]));
    }
    *data.add_cost_goods() = makePrize(ITEM_DIAMOND_ENTRY, priceOf(false));
    *data.add_cost_goods_ten() = makePrize(ITEM_DIAMOND_ENTRY, priceOf(true));
    int64_t index = 0;
    for (auto& box : tables().getVariable("TURNTABLE_BOXES").pairs()) {
        auto& shown = *data.add_process_awards();
        shown.set_index(++index);
        shown.set_points(static_cast<int64_t>(box.at(0)));
        *shown.mutable_awards() = roll(player.server, static_cast<int64_t>(box.at(1)), player.level());
        auto& status = *reply.add_process_box_status();
        status.set_index(index);
        status.set_staus(vz::hasBit(mine.boxes(), index));
    }
    return 0;
}

/// The field on which it comes to rest, from 1.
int64_t spinOnce(Player& player, const std::vector<Setting::Numbers>& fields)
{
    auto field = player.server.random.draw(fields, [](auto& field) { return field[3]; });
    return field == fields.end() ? 1 : field - fields.begin() + 1;
}

/// Prizes with at most this share, in percent, are announced to everybody.
constexpr double MAX_ANNOUNCED_SHARE = 5;

int spin(Player& player, const msg::LuckyTurntableReq& request, msg::LuckyTurntableRes& reply)
{
    auto all = fields();
    auto& mine = ownState(player);
    int64_t count = request.ten() ? 10 : 1;
    if (!season(player).isOpen(player.server.now()) || all.empty() || priceOf(request.ten()) <= 0)
        return proto::NOT_HERE;
    if (mine.today() + count > MAX_PER_DAY)
        return mine.today() < MAX_PER_DAY ? int{LESS_THAN_TEN_LEFT} : int{proto::LIMIT_REACHED};
    if (FREE_A_DAY - mine.free_used() >= count)
        mine.set_free_used(mine.free_used() + count);
    else if (!player.pay({{ITEM_DIAMOND_ENTRY, priceOf(request.ten())}}))
        return proto::NOT_ENOUGH;
    for (int64_t i = 0; i < count; i++) {
        int64_t position = spinOnce(player, all);
        auto& field = all[static_cast<size_t>(position - 1)];
        player.give(static_cast<int64_t>(field[0]), static_cast<int64_t>(field[1]), static_cast<int64_t>(field[2]));
        reply.add_turn_path(position);
        if (field[3] <= MAX_ANNOUNCED_SHARE)
            announce(player.server, NOTICE_TURNTABLE,
                     {player.info().nickname(), fmt::format("{:.0f}|{:.0f}", field[1], field[2])});
    }
    player.give(prizesOf(tables().getVariable("LUCKEY_TURNTABLE_GIVEBACK_ITEM"), count));
    mine.set_spins(mine.spins() + count);
    mine.set_today(mine.today() + count);
    reply.set_day_times(mine.today());
    return 0;
}

int claim(Player& player, const msg::LuckyTurntableProcessBoxReq& request, msg::LuckyTurntableProcessBoxRes&)
{
    auto& mine = ownState(player);
    int64_t opened = mine.boxes();
    int error = openPrizeBox(player, prizeBoxesOf("TURNTABLE_BOXES"), mine.spins() * POINTS, request.grade(), opened);
    mine.set_boxes(opened);
    return error;
}

/// When the wheel is over, sends what is left in the boxes by mail.
void mailUnopenedBoxes(Player& player)
{
    auto& mine = player.state.change<save::Turntable>();
    if (mine.round() == season(player).from && player.server.now() <= season(player).to)
        return;
    int64_t opened = mine.boxes();
    mailUnclaimed(player, FUNCTION_TUENTABLE,
                  takeUnopenedBoxes(player, prizeBoxesOf("TURNTABLE_BOXES"), mine.spins() * POINTS, opened));
    mine.set_boxes(opened);
}

void beginDay(Player& player)
{
    mailUnopenedBoxes(player);
    ownState(player).set_today(0);
    ownState(player).set_free_used(0);
}

void updateRedDots(Player& player)
{
    auto& wheel = player.state.get<save::Turntable>();
    int64_t used = wheel.round() == season(player).from ? wheel.free_used() : 0;
    bool waits = season(player).isOpen(player.server.now()) && used < FREE_A_DAY;
    setRedDot(player.state, proto::ACTIVITY_CHANGE, proto::ACTIVITY_LUCKY_TURNTABLE_FREE_TIMES, waits);
}

Feature feature(FUNCTION_TUENTABLE, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::LuckyTurntableQueryReq>(query);
    on<msg::LuckyTurntableReq>(spin);
    on<msg::LuckyTurntableProcessBoxReq>(claim);
});

}

}
