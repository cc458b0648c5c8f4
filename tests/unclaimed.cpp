#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/rules/Codec.h"
#include "message/guild.pb.h"
#include "message/store.pb.h"
#include "message_types.h"
#include "player.h"
#include "server/Feature.h"
#include "server/access.h"
#include "server/days.h"
#include "server/tasks.h"
#include "table/stores.pb.h"
#include "table/tasks.pb.h"
#include "year/RequestFiller.h"
#include <gtest/gtest.h>
#include <set>

namespace {

using google::protobuf::Message;
using Amounts = std::map<int64_t, int64_t>; // by item

/// Requests whose gains end on purpose.
const std::set<std::string_view> USE_IT_OR_LOSE_IT = {
    // free draws
    "GachaReq", "TimedHeroGachaReq", "GlobalTimedHeroGachaReq", "AwakenBoxReq", "DipperGachaReq", "LuckyTurntableReq",
    "ShakeDiamondReq",
    // the day's fights
    "PagodaFastPassReq", "TrialsOnekeyReq", "TransportRobReq",
    // for coming on that day
    "CheckinSignReq", "GuildGetDailyAwardReq", "GveGetDailyAwardReq", "ArenaWorshipReq", "MatchWorshipReq",
    "TimedHeroLuckyPraiseReq",
    // gifts of others, and what others have earned
    "GuildRedPacketsSysGetReq", "GuildRobRedPacketsReq", "GveGetProgressBoxReq", "GveGetKillBoxReq",
    "GveGetStageBoxReq",
    // coins up to a limit, and the growth of a month's tree
    "ChampionshipGetPointReq", "DipperTaskAwardReq"};

/// Raises all points for which there are prizes.
void raisePoints(Message& message)
{
    constexpr int64_t PLENTY = 3000;
    static const std::set<std::string_view> POINTS{"points", "score",  "ss_num",        "spins",
                                                   "draws",  "fights", "buy_gold_times"};
    auto& all = *message.GetReflection();
    auto type = message.GetDescriptor();
    for (int i = 0; i < type->field_count(); i++) {
        auto field = type->field(i);
        if (POINTS.contains(field->name()) && field->cpp_type() == field->CPPTYPE_INT64 && !field->is_repeated())
            all.SetInt64(&message, field, PLENTY);
        if (!field->message_type())
            continue;
        if (!field->is_repeated() && all.HasField(message, field))
            raisePoints(*all.MutableMessage(&message, field));
        for (int at = 0; field->is_repeated() && at < all.FieldSize(message, field); at++)
            raisePoints(*all.MutableRepeatedMessage(&message, field, at));
    }
}

/// What the request brings the player. Empty if it is refused.
Amounts send(server::Player& role, const Message& request)
{
    auto owned = [&role] {
        Amounts all;
        for (auto& item : role.state.get<msg::QueryMyselfRes>().inventory())
            all[item.entry()] = item.amount();
        return all;
    };
    auto before = owned();
    auto handler = server::handlerOf(request);
    std::unique_ptr<Message> reply(handler->reply ? handler->reply->New() : nullptr);
    if (server::accessError(role, request, *handler) || handler->call(role, request, reply.get()))
        return {};
    auto gain = owned();
    for (auto [item, amount] : before)
        gain[item] -= amount;
    std::erase_if(gain, [](auto& each) { return each.second == 0; });
    return gain;
}

/// What the player gets some days later, by the request or by mail.
Amounts sendLater(server::Player& role, const Message& request, int64_t days)
{
    constexpr uint64_t ANY_SEED = 1;
    Amounts gain;
    role.server.runAsOf(server::dayAfter(role.server.now(), days), ANY_SEED, [&] {
        role.isBeginningDay = true; // otherwise the server would begin it, too, and that can't be undone
        server::notifyFeatures(server::Moment::NewDay, role);
        gain = send(role, request);
        role.isBeginningDay = false;
    });
    for (auto& mail : role.state.get<save::Letters>().unread())
        for (auto& prize : mail.prizes())
            gain[prize.refer()] += prize.amount();
    return gain;
}

Amounts undone(const std::function<Amounts()>& work)
{
    server::Transaction transaction;
    auto result = work();
    transaction.rollBack();
    return result;
}

/// Lets the player do plenty until the evening, and claim nothing.
void prepareEvening(Player& player, year::RequestFiller& filler)
{
    player.server->setTime(server::dayAfter(player.server->now(), 7) - vz::HOUR);
    player.waits(2).changes([](server::Player& role) {
        msg::GuildDonateReq donation;
        donation.set_class_(1);
        send(role, msg::AutoJoinGuildReq());
        send(role, donation);
        msg::DevRechargeReq payment;
        for (auto& product : app.configUtils->getTable<table::RechargeInfo>()) {
            payment.set_product_id(product.product_id());
            send(role, payment);
        }
        for (auto& task : app.configUtils->getTable<table::TaskInfo>())
            server::count(role, task.require_type(), task.progress(), task.arg().empty() ? 0 : task.arg(0));
        role.add(ITEM_WISH_ENTRY, 2500); // the tree grows beyond some of its boxes
    });
    server::State::Messages state;
    player.role().state.write(&state);
    for (auto& saved : state) {
        auto message = parse(saved);
        raisePoints(*message);
        filler.learn(*message);
        saved.set_value(message->SerializePartialAsString());
    }
    player.role().state.read(state);
}

}

/// Sends all requests in the evening. What one of them brings for nothing must still be there after one day and after a
/// hundred, or have come by mail.
TEST(Unclaimed, PrizesStayOrComeByMail)
{
    constexpr int64_t APRIL_9 = 1775728800; // 2026. A week later limited draws, the wheel, the carnival and eggs are on
    constexpr int TRIES = 60;
    Player player({.has = {{ITEM_GOLD_ENTRY, 1000000}},
                   .level = 60,
                   .world = {.isDevelopment = true, .seed = 7},
                   .time = APRIL_9});
    auto& role = player.role();
    year::RequestFiller filler(7);
    prepareEvening(player, filler);
    int claims = 0;
    for (auto type : allMessages(/*areRequests=*/true)) {
        std::string name(type->GetDescriptor()->name());
        if (isReadOnly(*type) || !server::handlerOf(*type) || name.starts_with("Dev") ||
            USE_IT_OR_LOSE_IT.contains(name))
            continue;
        std::set<Amounts> known;
        for (int i = 0; i < TRIES; i++) {
            std::unique_ptr<Message> request(type->New());
            filler.fill(*request);
            auto gain = undone([&] { return send(role, *request); });
            bool isFree = std::ranges::all_of(gain, [](auto& each) { return each.second > 0; });
            if (gain.empty() || !isFree || !known.insert(gain).second)
                continue;
            claims++;
            for (int64_t days : {1, 100}) {
                auto unclaimed = undone([&] { return sendLater(role, *request, days); });
                auto claimed = undone([&] { return send(role, *request), sendLater(role, *request, days); });
                for (auto [item, amount] : gain)
                    EXPECT_GE(unclaimed[item] - claimed[item], amount) << fmt::format(
                        "item {} is lost after {} days: {} {}", item, days, name, request->ShortDebugString());
            }
        }
    }
    EXPECT_GT(claims, 50) << "too few to tell";
}
