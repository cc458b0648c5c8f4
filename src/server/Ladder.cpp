#include "server/Ladder.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/protocol.h"
#include "app/models/logic/constants.h"
#include "message/dev.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/lineups.h"
#include "server/robots.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"

namespace server {

namespace {

constexpr double PATIENCE = 3; // seconds until a robot steps in

double now()
{
    return vz::Clock::get().now();
}

save::Ladder& standing(Player& player)
{
    return player.state.get<save::Ladder>();
}

msg::FightArg fightBetween(Player& player, Player& opponent, const msg::Option& option)
{
    msg::FightArg fight;
    fight.set_fight_type(FIGHT_TYPE_RT);
    for (auto [team, of] : {std::pair(fight.add_attackers(), &player), std::pair(fight.add_defenders(), &opponent)}) {
        *team->mutable_team_info() = teamOf(*of, LINEUP_TYPE_MAIN);
        team->mutable_team_info()->set_source(logic::TEAM_SOURCE_SPECIFY);
    }
    *fight.add_options() = option;
    return fight;
}

}

int64_t ladderGrade(int64_t points)
{
    int64_t grade = 1;
    for (auto& row : app.configUtils->getTable<table::RealtimeInfo>())
        if (points >= row.score() && row.need_rank() == 0)
            grade = std::max(grade, row.entry());
    return grade;
}

Ladder::Ladder(Server& server) : server_(server), fights_(server.random) {}

void Ladder::seek(Player& player, int64_t test)
{
    giveUp(player);
    seekers_.push_back({player.info().id(), now(), test});
}

bool Ladder::giveUp(Player& player)
{
    return std::erase_if(seekers_, [&](auto& seeker) { return seeker.id == player.info().id(); }) > 0;
}

void Ladder::repeatResult(Player& player)
{
    auto found = results_.find(player.info().id());
    if (found != results_.end())
        player.tell(found->second);
}

void Ladder::step()
{
    fights_.step();
    if (seekers_.empty())
        return;
    // Who has waited longest comes first.
    auto seeker = seekers_.front();
    auto other = std::ranges::find(seekers_.begin() + 1, seekers_.end(), seeker.test, &Seeker::test);
    bool isRobot = other == seekers_.end();
    if (isRobot && now() < seeker.since + PATIENCE)
        return;
    auto player = server_.player(seeker.id);
    auto opponent = isRobot ? player ? robotLike(*player, static_cast<uint64_t>(server_.random.between(0, INT64_MAX))) : nullptr : server_.player(other->id);
    if (!isRobot)
        seekers_.erase(other);
    seekers_.erase(seekers_.begin());
    if (player && opponent)
        match(*player, *opponent, isRobot, seeker.test);
}

void Ladder::match(Player& player, Player& opponent, bool isRobot, int64_t test)
{
    constexpr int MOST_SECONDS = 120;
    auto option = fightAgainst(player, FIGHT_TYPE_RT, LINEUP_TYPE_MAIN, {}).options(0);
    option.set_fight_env(logic::FIGHT_ENV_RT);
    option.set_max_tick(MOST_SECONDS * logic::LOGIC_FPS);

    std::vector<FightServer::Fighter> fighters;
    auto join = [&](Player& who, Player& against) {
        int64_t id = who.info().id(), other = isRobot ? 0 : against.info().id();
        fighters.push_back({.id = id,
                            .district = who.info().district(),
                            .fight = fightBetween(who, against, option),
                            .end = [this, id, other](auto& result) { end(id, other, result); }});
    };
    join(player, opponent);
    if (!isRobot)
        join(opponent, player);

    if (test) {
        for (auto& fighter : fighters) {
            msg::RtfMatchNotify notice;
            *notice.mutable_arg() = fighter.fight;
            if (auto who = server_.player(fighter.id))
                who->tell(notice);
        }
        return;
    }
    auto ticket = fights_.open(fighters);
    for (auto& fighter : fighters) {
        msg::RealtimeMatchingNotify notice;
        notice.set_success(ticket.has_value());
        if (ticket) {
            results_.erase(fighter.id);
            *notice.mutable_arg() = fighter.fight;
            notice.set_id(ticket->id);
            notice.set_addr(fights_.address());
            notice.set_passwd(ticket->password);
        }
        if (auto who = server_.player(fighter.id))
            who->tell(notice);
    }
}

/// Points for a win, more for several in a row; a defeat costs less than a win brings.
void Ladder::end(int64_t id, int64_t opponent, const msg::FightResult& result)
{
    constexpr int64_t WON = 25, LOST = 15, FOR_ROW = 5, ROW_FROM = 3;
    auto player = server_.player(id);
    if (!player)
        return;
    auto other = opponent ? server_.player(opponent) : nullptr;
    bool isWin = result.result() == FIGHT_WIN;
    msg::RealtimeFinishNotify notice;
    *notice.mutable_result() = result;
    server_.change(*player, [&] {
        auto& own = standing(*player);
        int64_t before = own.points();
        own.set_fights(own.fights() + 1);
        own.set_wins_in_row(isWin ? own.wins_in_row() + 1 : 0);
        if (isWin) {
            own.set_wins(own.wins() + 1);
            own.set_wins_today(own.wins_today() + 1);
        }
        int64_t bonus = own.wins_in_row() >= ROW_FROM ? FOR_ROW : 0;
        own.set_points(std::max<int64_t>(0, before + (isWin ? WON + bonus : -LOST)));
        auto& point = *notice.add_points();
        point.set_point(own.points());
        point.set_point_change(own.points() - before - bonus);
        point.set_win_streak_point(bonus);
        point.set_grade(ladderGrade(own.points()));
        return 0;
    });
    auto& point = *notice.add_points();
    int64_t points = other ? standing(*other).points() : notice.points(0).point();
    point.set_point(points);
    point.set_point_change(isWin ? -LOST : WON);
    point.set_grade(ladderGrade(points));
    results_[id] = notice;
    player->tell(notice);
}

namespace {

int beginMatching(Player& player, const msg::RealtimeMatchingReq&, msg::RealtimeMatchingRes&)
{
    player.server.ladder.seek(player);
    return 0;
}

int beginTest(Player& player, const msg::RtfCreateReq& request, msg::RtfCreateRes&)
{
    if (!player.server.options().isDevelopment || request.id() <= 0)
        return proto::NOT_FOUND;
    player.server.ladder.seek(player, request.id());
    return 0;
}

int cancelMatching(Player& player, const msg::RealtimeMatchingCancelReq&, msg::RealtimeMatchingCancelRes& reply)
{
    reply.set_fail(!player.server.ladder.giveUp(player));
    return 0;
}

void repeatResult(Player& player, const msg::RealtimeFinishQueryReq&)
{
    player.server.ladder.repeatResult(player);
}

Feature feature([] {
    on<msg::RealtimeMatchingReq>(beginMatching);
    on<msg::RealtimeMatchingCancelReq>(cancelMatching);
    on<msg::RtfCreateReq>(beginTest);
    on<msg::RealtimeFinishQueryReq>(repeatResult);
    at(Moment::NewDay, [](Player& player) { standing(player).set_wins_today(0); });
});

}

}
