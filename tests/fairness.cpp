#include "advance_time.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/spirit.h"
#include "app/rules/Codec.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "message/championship.pb.h"
#include "message/escort.pb.h"
#include "message/friends.pb.h"
#include "message/mine.pb.h"
#include "message/options.pb.h"
#include "message/player.pb.h"
#include "message/recruit.pb.h"
#include "message/relic.pb.h"
#include "other_player.h"
#include "save/championship.pb.h"
#include "save/escort.pb.h"
#include "server/Feature.h"
#include "server/fights.h"
#include "table/functions.pb.h"
#include "vz/ranges.h"
#include <gtest/gtest.h>

/// A manipulated client must not gain anything, and players can interact with each other.

namespace {

/// All requests that change something.
std::vector<std::unique_ptr<google::protobuf::Message>> requests()
{
    std::vector<std::unique_ptr<google::protobuf::Message>> all;
    auto file = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
    for (int i = 0; i < file->dependency_count(); i++)
        for (int k = 0; k < file->dependency(i)->message_type_count(); k++) {
            auto request = newMessage(file->dependency(i)->message_type(k)->name());
            if (server::handlerOf(*request) && !isReadOnly(*request))
                all.push_back(std::move(request));
        }
    return all;
}

std::string savedState(server::Player& role)
{
    google::protobuf::RepeatedPtrField<save::Kept> all;
    role.state.write(&all);
    std::string text;
    for (auto& one : all)
        text += one.type() + "\n" + one.value() + "\n";
    return text;
}

template<class Reply>
int statusOf(Client& client, const google::protobuf::Message& request)
{
    int status = 0;
    client.ask<Reply>(request, &status);
    return status;
}

}

TEST(Fairness, RefusesRequestsOfLockedFunctions)
{
    Player player;
    Client newcomer(*player.server);
    ASSERT_EQ(newcomer.create("somebody new"), 0);
    auto& role = *player.server->player(newcomer.role().player().id());
    ASSERT_EQ(role.level(), 1);
    role.add(ITEM_DIAMOND_ENTRY, 100000); // items must not unlock anything
    int closed = 0;
    for (auto& request : requests()) {
        auto handler = server::handlerOf(*request);
        bool isLocked = std::ranges::none_of(handler->functions, [](int64_t function) {
            auto row = app.configUtils->getFunctionByEntry(function);
            EXPECT_TRUE(row || function == server::ALWAYS_OPEN) << function;
            return !row || row->player_level() <= 1;
        });
        if (!isLocked)
            continue;
        closed++;
        auto before = savedState(role);
        newcomer.received.clear();
        newcomer.send(*request);
        newcomer.step();
        auto& answer = handler->reply ? *handler->reply : *request;
        auto reply = std::ranges::find(newcomer.received, answer.GetDescriptor(),
                                       [](auto& packet) { return packet.body->GetDescriptor(); });
        ASSERT_NE(reply, newcomer.received.end()) << request->GetTypeName();
        EXPECT_TRUE(reply->head.status() == proto::LEVEL_TOO_LOW || reply->head.status() == proto::NOT_YET)
            << request->GetTypeName() << " " << reply->head.status();
        EXPECT_EQ(savedState(role), before) << request->GetTypeName();
    }
    EXPECT_GT(closed, 180);
}

/// The reply was lost with the connection, so the client sends the request again on the next one.
TEST(Fairness, HandlesARepeatedRequestOnce)
{
    Player player;
    msg::MessageHead head;
    head.set_number(4711);
    std::vector<msg::GachaRes> replies;
    int64_t left = 0;
    for (int connection = 0; connection < 2; connection++) {
        Client client(*player.server);
        if (connection == 0)
            ASSERT_EQ(client.create("somebody"), 0);
        else
            ASSERT_EQ(client.signIn("somebody", "somebody's token"), 0);
        auto role = player.server->player(client.role().player().id());
        msg::GachaReq draw;
        draw.set_gacha_entry(1000);
        client.link.send(encode(draw, head));
        int status = -1;
        replies.push_back(client.take<msg::GachaRes>(&status).value_or(msg::GachaRes()));
        EXPECT_EQ(status, 0);
        int64_t drawn = role->state.get<save::Draws>().times().begin()->second;
        EXPECT_EQ(drawn, 1);
        left = role->amount(ITEM_TAVERN_NORMAL_TICKET);
    }
    EXPECT_GT(replies[0].ByteSizeLong(), 0u);
    EXPECT_EQ(replies[0].SerializeAsString(), replies[1].SerializeAsString());
    EXPECT_EQ(left, 3); // the only draw was free
}

/// The reply is slow, so the player taps again.
TEST(Fairness, ChargesASecondTapOnASlowConnectionOnce)
{
    constexpr int64_t SPIRIT = 2371001, FOOD = 200131;
    auto prepare = [](server::Player& role) {
        role.give(TYPE_SPRITE, SPIRIT, 1);
        auto& all = role.state.change<msg::QueryMyselfHeroRes>();
        all.mutable_element_sprite(0)->set_hero_entry(all.heroes(0).entry());
    };
    int64_t left[2];
    for (int second = 0; second < 2; second++) {
        Player player({.has = {{FOOD, 10000}, {ITEM_GOLD_ENTRY, 100000}}, .level = 60, .prepare = prepare});
        player.opens(SPIRIT_VIEW, {}).waits(1).taps("升級").waits(1);
        player.server->delay(2);
        player.taps("餵他").waits(.6);
        if (second)
            player.taps("餵他");
        player.waits(5);
        EXPECT_EQ(player.role().state.get<msg::QueryMyselfHeroRes>().element_sprite(0).level(), 2);
        left[second] = player.owns(FOOD);
    }
    EXPECT_LT(left[0], 10000);
    EXPECT_EQ(left[1], left[0]);
}

TEST(Fairness, AllowsOneAccountForEachConnection)
{
    Player player;
    Client client(*player.server);
    EXPECT_EQ(client.create(std::string(200, 'a')), proto::SIGN_IN_REFUSED);
    EXPECT_EQ(client.create("one"), 0);
    EXPECT_EQ(client.create("another"), proto::SIGN_IN_REFUSED);
    EXPECT_EQ(player.server->players().size(), 2u);
}

TEST(Fairness, RefusesOverlongSearchWords)
{
    Player player;
    Client client(*player.server);
    ASSERT_EQ(client.create("one"), 0);
    msg::FindFriendReq search;
    for (size_t length : {10, 50000}) {
        search.set_keyword(std::string(length, ' '));
        EXPECT_EQ(statusOf<msg::FindFriendRes>(client, search), length == 10 ? 0 : int{proto::NOT_FOUND});
    }
}

/// Other real players are offered as targets for robberies, not only bots.
TEST(Fairness, OffersOtherPlayersAsTargets)
{
    static constexpr int64_t PIECE = 23001; // of a relic
    Player player({.level = 40, .prepare = copyBotHeroes});
    advanceToNoon(player);
    auto& own = player.role();
    OtherPlayer other(*player.server, "小華", 40);
    player.changes([](server::Player& role) { role.add(PIECE, 3); });
    auto& road = own.state.change<msg::TransportEnterRes>();
    road.set_my_quality(3);
    road.set_my_number(10);
    road.set_arrive_time(player.server->now() + 1000);

    std::string carrier;
    bool isHolder = false; // the player is offered as a holder of the piece
    for (int tries = 0; tries < 60 && (carrier.empty() || !isHolder); tries++) {
        auto& escort = other.self->state.change<msg::TransportEnterRes>();
        if (carrier.empty())
            escort.clear_rob_goods();
        auto others = other.ask<msg::TransportEnterRes>(msg::TransportEnterReq());
        for (auto& each : others.rob_goods())
            if (each.name() == own.info().nickname()) {
                carrier = each.guid();
                EXPECT_EQ(each.num(), 10);
            }
        msg::RelicRefreshReq refresh;
        refresh.set_piece_entry(PIECE);
        isHolder |=
            vz::contains(other.ask<msg::RelicRefreshRes>(refresh).enemies(), own.info().id(), &msg::RelicEnemy::owner);
    }
    EXPECT_TRUE(isHolder);
    ASSERT_FALSE(carrier.empty());

    msg::TransportRobReq rob;
    rob.set_guid(carrier);
    EXPECT_EQ(statusOf<msg::TransportRobRes>(other, rob), 0);
    EXPECT_EQ(own.state.get<save::Escort>().log().log_def_size(), 1);
}

TEST(Fairness, ReportsAChallengeToTheDefender)
{
    Player player({.level = 40, .prepare = copyBotHeroes});
    advanceToNoon(player);
    OtherPlayer other(*player.server, "小華", 40);
    for (auto who : {&player.role(), other.self.get()})
        *server::lineupOf(*who, LINEUP_TYPE_TOPFIGHT).mutable_units() = server::lineupOf(*who, 0).units();
    ASSERT_EQ(statusOf<msg::ChampionshipQueryRes>(other, msg::ChampionshipQueryReq()), 0);
    player.changes([](server::Player& role) { role.state.change<save::Championship>().set_score(1000); });
    bool isOpponent = false;
    for (int tries = 0; tries < 80 && !isOpponent; tries++) {
        player.server->setTime(player.server->now() + 60);
        other.self->state.change<save::Championship>().set_rest_fights(5);
        auto reply = other.ask<msg::ChampionshipFightBeginRes>(msg::ChampionshipFightBeginReq());
        if (reply.fight_arg().defenders().empty())
            continue;
        msg::ChampionshipFightReq end;
        for (auto& result : server::computeWithReport(*player.server, reply.fight_arg()))
            *end.add_results() = result;
        ASSERT_EQ(statusOf<msg::ChampionshipFightRes>(other, end), 0);
        isOpponent = reply.fight_arg().defenders(0).team_info().name() == player.role().info().nickname();
    }
    ASSERT_TRUE(isOpponent);
    auto& reports = player.role().state.get<save::Championship>().reports();
    ASSERT_EQ(reports.size(), 1);
    EXPECT_TRUE(reports[0].is_defence());
    EXPECT_EQ(reports[0].name(), "小華");
}

TEST(Fairness, LimitsFriendRequests)
{
    Player player({.level = 40});
    OtherPlayer stranger(*player.server, "小華", 40);
    int accepted = 0;
    for (auto& other : player.server->bots.all()) {
        msg::ApplyFriendReq apply;
        apply.set_friend_owner(other->info().id());
        accepted += statusOf<msg::ApplyFriendRes>(stranger, apply) == 0;
    }
    EXPECT_GE(accepted, 20);
    EXPECT_LE(accepted, 40);
}

TEST(Fairness, AllowsOneGiftADayAfterRenewedFriendship)
{
    Player player({.level = 40});
    OtherPlayer other(*player.server, "小華", 40);
    auto& own = player.role();
    int64_t before = own.amount(ITEM_ENERGY_ENTRY);
    for (int friendship = 0; friendship < 3; friendship++) {
        msg::ApplyFriendReq apply;
        apply.set_friend_owner(own.info().id());
        EXPECT_EQ(statusOf<msg::ApplyFriendRes>(other, apply), 0);
        msg::TreatFriendApplyReq accept;
        accept.set_friend_owner(other.self->info().id());
        constexpr int64_t ACCEPT = 1;
        accept.set_operator_(ACCEPT);
        player.server->change(own, [&] { return server::handlerOf(accept)->call(own, accept, nullptr); });
        msg::GiveEnergyReq give;
        give.set_friend_owner(own.info().id());
        EXPECT_EQ(statusOf<msg::GiveEnergyRes>(other, give), friendship ? int{proto::ALREADY_DONE} : 0);
        msg::GetEnergyReq take;
        take.set_friend_owner(other.self->info().id());
        msg::GetEnergyRes taken;
        player.server->change(own, [&] { return server::handlerOf(take)->call(own, take, &taken); });
        msg::FriendDeleteReq leave;
        leave.set_friend_owner(own.info().id());
        EXPECT_EQ(statusOf<msg::FriendDeleteRes>(other, leave), 0);
    }
    EXPECT_EQ(own.amount(ITEM_ENERGY_ENTRY) - before, setting("FRIEND_GIVE_ENERGY_NUM"));
}

TEST(Fairness, AllowsOneMiningPointForEachTeam)
{
    Player player({.level = 50, .prepare = copyBotHeroes});
    advanceToNoon(player);
    OtherPlayer other(*player.server, "小華", 50);
    std::vector<int> replies;
    auto mines = other.ask<msg::MiningQueryRes>(msg::MiningQueryReq());
    for (auto& point : mines.room_info().minerals()) {
        msg::MineralAttackReq attack;
        attack.set_mineral_id(point.mineral_id());
        if (replies.size() == 3 || !other.ask<msg::MineralAttackRes>(attack).fight_result())
            continue;
        msg::MineralOccupyReq occupy;
        occupy.set_mineral_id(point.mineral_id());
        occupy.set_lineup(replies.empty() ? LINEUP_MINING_A : LINEUP_MINING_B);
        if (replies.empty()) {
            replies.push_back(statusOf<msg::MineralOccupyRes>(other, occupy)); // no team has been saved yet
            auto team = server::lineupOf(*other.self, LINEUP_TYPE_MAIN).units();
            for (int64_t lineup : {LINEUP_MINING_A, LINEUP_MINING_B})
                *server::lineupOf(*other.self, lineup).mutable_units() = team;
        }
        replies.push_back(statusOf<msg::MineralOccupyRes>(other, occupy));
    }
    EXPECT_EQ(replies, (std::vector<int>{proto::NOT_ENOUGH, 0, proto::ALREADY_DONE}));
}
