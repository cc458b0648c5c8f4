#include "app/models/explore/ExploreModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/explore.h"
#include "app/models/RoleBase.h"
#include "message/login.pb.h"
#include "table/towers.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

ExploreModel::ExploreModel(bool isOlder) : isOlder_(isOlder)
{
    onReply(&ExploreModel::onEnterExploreBossRes);
    onReply(&ExploreModel::onExploreBossRes);
    onReply(&ExploreModel::onExploreBossFightRes);
    onReply(&ExploreModel::onExploreQueryPointGradeRes);
    onReply(&ExploreModel::onExploreGetPointAwardRes);
    onReply(&ExploreModel::onExploreBossLadderRes);
    onMessage(&ExploreModel::onExploreBossHpChangeNotify);
    onMessage(&ExploreModel::onExploreBossIsSharedNotify);
    auto reloadAll = [this](auto&) {
        sendEnterExploreReq();
        queryPoints();
        rankReq();
    };
    onMessage<msg::MyselfZeroNotify>(reloadAll); // another day
    onMessage<msg::LoginRes>(reloadAll);         // after a lost connection
    onRefusal<msg::ExploreBossRes>(&ExploreModel::onExploreBossRefused);
}

// --- bosses

bool ExploreModel::isMine(const Boss& boss) const
{
    return boss.boss_owner() == app.role().getRoleId();
}

const ExploreModel::Boss* ExploreModel::getBossDataById(int64_t id, int64_t level) const
{
    auto found =
        std::ranges::find_if(bosses_, [=](auto& boss) { return boss.boss_id() == id && boss.boss_level() == level; });
    return found == bosses_.end() ? nullptr : &*found;
}

ExploreModel::Health ExploreModel::getBossHp(const Boss& boss)
{
    Health health;
    for (auto& unit : boss.boss_npc_hp().deltas()) {
        health.now += unit.hp();
        health.whole += unit.max_hp();
    }
    return health;
}

int64_t ExploreModel::getBossLeftTime(const Boss& boss)
{
    return std::max<int64_t>(0, boss.boss_boss_dateline() - vz::Clock::get().serverTime());
}

std::vector<ExploreModel::Boss> ExploreModel::aliveFirst() const
{
    auto bosses = bosses_;
    std::ranges::stable_partition(bosses, isAlive);
    return bosses;
}

size_t ExploreModel::getBossListCount() const
{
    return static_cast<size_t>(std::ranges::count_if(bosses_, isAlive));
}

size_t ExploreModel::getMyFightBossList() const
{
    return static_cast<size_t>(
        std::ranges::count_if(bosses_, [this](auto& boss) { return isMine(boss) && isAlive(boss); }));
}

void ExploreModel::orderBossList()
{
    std::ranges::stable_sort(bosses_, {},
                             [this](auto& boss) { return std::pair(!isMine(boss), boss.boss_create_time()); });
}

void ExploreModel::onEnterExploreBossRes(const msg::EnterExploreBossRes& reply)
{
    bosses_.assign(reply.boss_list().begin(), reply.boss_list().end());
    orderBossList();
    goals_ = exploreGoals(reply.player_level());
    stats_ = reply.stats();
    events.dispatch(ENTER_EXPLORE_SUCCESS);
}

void ExploreModel::onExploreBossRes(const msg::ExploreBossRes& reply)
{
    if (reply.boss().boss_id() > 0) { // the player has found one
        // The server may give the number of a boss that is gone to a new one.
        std::erase_if(bosses_, [&](auto& boss) {
            return boss.boss_id() == reply.boss().boss_id() && getBossLeftTime(boss) <= 0;
        });
        bosses_.push_back(reply.boss());
    }
    orderBossList();
    events.dispatch(EXPLORE_RESULT, reply);
}

void ExploreModel::onExploreBossHpChangeNotify(const msg::ExploreBossHpChangeNotify& notice)
{
    if (!notice.has_boss_info())
        return;
    auto& changed = notice.boss_info();
    for (auto& boss : bosses_)
        if (boss.boss_id() == changed.boss_id() && boss.boss_level() == changed.boss_level()) {
            boss.set_is_share_friends(changed.is_share_friends());
            if (!changed.boss_npc_hp().deltas().empty()) {
                *boss.mutable_boss_npc_hp() = changed.boss_npc_hp();
            } else { // the boss was beaten: no health is left
                auto row = app.configUtils->getExploreEventInfo(boss.boss_entry());
                boss.mutable_boss_npc_hp()->clear_deltas();
                boss.mutable_boss_npc_hp()->add_deltas()->set_max_hp(row ? exploreHealth(*row, boss.boss_level()) : 0);
            }
            break;
        }
    events.dispatch(EXPLORE_BOSS_INFO_CHANGE);
}

/// By the game's rules, a boss that a friend shares comes last, until the next exploration sorts the list.
void ExploreModel::onExploreBossIsSharedNotify(const msg::ExploreBossIsSharedNotify& notice)
{
    if (!notice.has_boss_info())
        return;
    bosses_.push_back(notice.boss_info());
    events.dispatch(EXPLORE_SHARE_NTF);
}

void ExploreModel::share(const Boss& boss)
{
    for (auto& each : bosses_)
        if (each.boss_id() == boss.boss_id() && isMine(each))
            each.set_is_share_friends(true);
    ask(&msg::ExploreBossFriendsSharedReq::set_boss_id, boss.boss_id());
}

// --- fights

void ExploreModel::sendFightReq(ExploreAttack attack, const Boss& boss, bool isFromList)
{
    fight_ = std::make_shared<ExploreReturn>(ExploreReturn{
        .boss_id = boss.boss_id(), .boss_level = boss.boss_level(), .isFromList = isFromList, .isOlder = isOlder_});
    ask<msg::ExploreBossFightReq>([&](auto& request) {
        request.set_boss_id(boss.boss_id());
        request.set_fight_type(attack);
        request.set_boss_player(boss.boss_owner());
        for (int64_t hero : app.role().getLineInfo())
            request.add_player_lineup(hero);
    });
}

/// The server has computed the fight, so it is shown as a replay.
void ExploreModel::onExploreBossFightRes(const msg::ExploreBossFightRes& reply)
{
    FightParam::Ranks ranks{.points = {reply.last_points_rank(), reply.points_rank()},
                            .damage = {reply.last_damage_rank(), reply.damage_rank()}};
    app.role().reportFight({reply.fight_result().reporter_id()}, EXPLORE_STAGE_ENTRY,
                           {.drops = prizesOf(reply.award()),
                            .param = *fight_, // tells the screen that opens after the fight which boss it was
                            .points = reply.points_ex(),
                            .ranks = ranks});
}

bool ExploreModel::canAutoExplore()
{
    bool hasVipPrivilege = app.role().getVipTimes(EXPLORE_AUTO_VIP_ENTRY) == 1; // a switch, not a number of times
    return hasVipPrivilege || app.role().getRoleLevel() >= setting("EXPLORE_AUTO_LEVEL");
}

// --- points and prizes

void ExploreModel::onExploreQueryPointGradeRes(const msg::ExploreQueryPointGradeRes& reply)
{
    points_ = reply.points_ex();
    claimed_ = {reply.state().begin(), reply.state().end()};
    events.dispatch(EXPLORE_AWARD_LIST_RES);
}

ExploreModel::GoalState ExploreModel::stateOf(const Goal& goal) const
{
    return claimed_.contains(goal.entry()) ? GoalState::Claimed
           : goal.total() <= points_       ? GoalState::Ready
                                           : GoalState::Ahead;
}

size_t ExploreModel::getRewardGettedCount() const
{
    return static_cast<size_t>(
        std::ranges::count_if(goals_, [this](auto goal) { return stateOf(*goal) == GoalState::Claimed; }));
}

bool ExploreModel::canClaim() const
{
    return std::ranges::any_of(goals_, [this](auto goal) { return stateOf(*goal) == GoalState::Ready; });
}

int64_t ExploreModel::nextGoal() const
{
    if (goals_.empty())
        return 0;
    auto next = std::ranges::find_if(goals_, [this](auto goal) { return goal->total() > points_; });
    return next == goals_.end() ? goals_.back()->total() : (*next)->total();
}

void ExploreModel::sendGetAward(int64_t entry)
{
    ask<msg::ExploreGetPointAwardReq>([&](auto& request) {
        request.set_points_entry(entry);
        request.set_is_one_key(entry == 0); // claims all
    });
}

void ExploreModel::onExploreGetPointAwardRes(const msg::ExploreGetPointAwardRes& reply,
                                             const msg::ExploreGetPointAwardReq& request)
{
    for (auto goal : goals_) {
        bool isReached = goal->total() <= points_, isRequested = goal->entry() == request.points_entry();
        if (request.is_one_key() ? isReached : isRequested) // "one key" claims all prizes that have been reached
            claimed_.insert(goal->entry());
    }
    events.dispatch(EXPLORE_AWARD_GET_RES, RoleBase::merged(prizesOf(reply.award())));
}

void ExploreModel::rankReq()
{
    ask(&msg::ExploreBossLadderReq::set_ladder_type, RANKING_EXPLORE_SCORE);
}

void ExploreModel::onExploreBossLadderRes(const msg::ExploreBossLadderRes& reply)
{
    enum Column { NAME = 3, AVATAR, FRAME, LEVEL, SCORE };
    constexpr int SHOWN = 3;
    best_.clear();
    for (auto& record : reply.ladder().records()) {
        if (best_.size() == SHOWN)
            break;
        auto number = [&](int column) {
            return column < record.items_size() ? static_cast<int64_t>(vz::toNumber(record.items(column)).value_or(0))
                                                : 0;
        };
        best_.push_back({.name = record.items_size() > NAME ? record.items(NAME) : "",
                         .avatar = number(AVATAR),
                         .frame = number(FRAME),
                         .score = number(SCORE)});
    }
    events.dispatch(RANK_RES);
}
