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

constexpr int64_t POINTS_PER_SPIN = 10;
constexpr int64_t FREE_A_DAY = 1, MAX_PER_DAY = 100; // spins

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

/// A field of the wheel. The wheel stops there with this chance, in percent.
struct Field
{
    int64_t category, thing, amount;
    double chance;
};

/// From the top clockwise.
std::vector<Field> wheelFields()
{
    std::vector<Field> fields;
    for (auto& numbers : tables().getVariable("TURNTABLE_FIELDS").pairs())
        if (numbers.size() == 4)
            fields.push_back({.category = static_cast<int64_t>(numbers[0]),
                              .thing = static_cast<int64_t>(numbers[1]),
                              .amount = static_cast<int64_t>(numbers[2]),
                              .chance = numbers[3]});
    return fields;
}

int64_t priceOfOne()
{
    return setting("TURNTABLE_COST");
}

int64_t priceOfTen()
{
    return setting("TURNTABLE_COST_TEN");
}

/// The prizes on the wheel, the boxes for its points, and what the player has left today.
int query(Player& player, const msg::LuckyTurntableQueryReq&, msg::LuckyTurntableQueryRes& reply)
{
    auto& mine = ownState(player);
    reply.set_points(mine.spins() * POINTS_PER_SPIN);
    reply.set_free_times(std::max<int64_t>(0, FREE_A_DAY - mine.free_used()));
    reply.set_day_times_limit(MAX_PER_DAY);
    reply.set_day_times(mine.today());
    reply.set_per_score_num(POINTS_PER_SPIN);
    auto& data = *reply.mutable_lt_data();
    data.set_start_time(season(player).from);
    data.set_end_time(season(player).to);
    int64_t position = 0;
    for (auto& field : wheelFields()) {
        auto& slot = *data.add_check_awards();
        slot.set_position(++position);
        *slot.add_awards() = makePrize(field.thing, field.amount, field.category);
    }
    *data.add_cost_goods() = makePrize(ITEM_DIAMOND_ENTRY, priceOfOne());
    *data.add_cost_goods_ten() = makePrize(ITEM_DIAMOND_ENTRY, priceOfTen());
    int64_t index = 0;
    for (auto& box : tables().getVariable("TURNTABLE_BOXES").pairs()) {
        constexpr size_t POINTS = 0, DROP = 1;
        auto& shown = *data.add_process_awards();
        shown.set_index(++index);
        shown.set_points(static_cast<int64_t>(box.at(POINTS)));
        // These drops always give the same prizes.
        *shown.mutable_awards() = roll(player.server, static_cast<int64_t>(box.at(DROP)), player.level());
        auto& status = *reply.add_process_box_status();
        status.set_index(index);
        status.set_staus(vz::hasBit(mine.boxes(), index));
    }
    return 0;
}

/// Draws the field at which the wheel stops, and returns its place among them, from 0.
size_t spinOnce(Player& player, const std::vector<Field>& fields)
{
    auto field = player.server.random.draw(fields, &Field::chance);
    return static_cast<size_t>(field - fields.begin());
}

/// Spins the wheel once or ten times. The first single spin of a day is free.
int spin(Player& player, const msg::LuckyTurntableReq& request, msg::LuckyTurntableRes& reply)
{
    constexpr double MAX_ANNOUNCED_CHANCE = 5; // everybody hears of prizes that are as rare
    auto fields = wheelFields();
    auto& mine = ownState(player);
    int64_t count = request.ten() ? 10 : 1, price = request.ten() ? priceOfTen() : priceOfOne();
    if (!season(player).isOpen(player.server.now()) || fields.empty() || price <= 0)
        return proto::NOT_HERE;
    if (mine.today() + count > MAX_PER_DAY)
        return mine.today() < MAX_PER_DAY ? int{LESS_THAN_TEN_LEFT} : int{proto::LIMIT_REACHED};
    if (FREE_A_DAY - mine.free_used() >= count)
        mine.set_free_used(mine.free_used() + count);
    else if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    for (int64_t i = 0; i < count; i++) {
        size_t place = spinOnce(player, fields);
        auto& field = fields.at(place); // without any chances in the table, none was drawn
        player.give(field.category, field.thing, field.amount);
        reply.add_turn_path(static_cast<int64_t>(place) + 1);
        if (field.chance <= MAX_ANNOUNCED_CHANCE)
            announce(player.server, NOTICE_TURNTABLE,
                     {player.info().nickname(), fmt::format("{}|{}", field.thing, field.amount)});
    }
    player.give(prizesOf(tables().getVariable("LUCKEY_TURNTABLE_GIVEBACK_ITEM"), count)); // with every spin
    mine.set_spins(mine.spins() + count);
    mine.set_today(mine.today() + count);
    reply.set_day_times(mine.today());
    return 0;
}

int openBox(Player& player, const msg::LuckyTurntableProcessBoxReq& request, msg::LuckyTurntableProcessBoxRes&)
{
    auto& mine = ownState(player);
    int64_t opened = mine.boxes();
    int error =
        openPrizeBox(player, prizeBoxesOf("TURNTABLE_BOXES"), mine.spins() * POINTS_PER_SPIN, request.grade(), opened);
    mine.set_boxes(opened);
    return error;
}

/// When the wheel is over, sends what is left in the boxes by mail.
void mailUnopenedBoxes(Player& player)
{
    // Not `ownState`, which clears the points and boxes of a former season.
    auto& mine = player.state.change<save::Turntable>();
    bool isStillOpen = mine.round() == season(player).from && player.server.now() <= season(player).to;
    if (isStillOpen)
        return;
    int64_t opened = mine.boxes(); // gets a mark for each box that is opened now
    auto left = takeUnopenedBoxes(player, prizeBoxesOf("TURNTABLE_BOXES"), mine.spins() * POINTS_PER_SPIN, opened);
    mine.set_boxes(opened);
    mailUnclaimed(player, FUNCTION_TUENTABLE, std::move(left));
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
    setRedDot(player.state, proto::ACTIVITY_LUCKY_TURNTABLE_FREE_TIMES, waits);
}

Feature feature(FUNCTION_TUENTABLE, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::LuckyTurntableQueryReq>(query);
    on<msg::LuckyTurntableReq>(spin);
    on<msg::LuckyTurntableProcessBoxReq>(openBox);
});

}

}
