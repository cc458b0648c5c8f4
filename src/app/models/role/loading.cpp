#include "app/manager/VantorSdk.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/getOrMake.h"
#include "app/models/notice/NoticeModel.h"
#include "app/models/role/RoleState.h"
#include "app/rules/differences.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "vz/Clock.h"
#include "vz/Storage.h"

namespace {

bool isNow(const msg::ClientActivitySwitch& window)
{
    int64_t now = vz::Clock::get().serverTime();
    return window.start_time() <= now && now <= window.end_time();
}

}

RoleModel::RoleModel() : RoleModel(RoleState{}) {}

RoleModel::~RoleModel() = default;

RoleBase::RoleBase(RoleState state) : ownedState_(std::make_unique<RoleState>(std::move(state))) {}

RoleBase::~RoleBase() = default;

RoleBase& App::role() const
{
    return *roleModel;
}

RoleModel::RoleModel(RoleState state) : RoleBase(std::move(state))
{
    // `setLineInfo` notes which heroes are in the main line-up. It mustn't dispatch an event now: listeners would use
    // `app.roleModel`, which is the old model until this one is complete.
    bool wasInitSuccess = std::exchange(state_.isInitSuccess, false);
    setLineInfo(FIGHT_TYPE_LEVEL, mainLineup());
    state_.isInitSuccess = wasInitSuccess;
    listenToReplies();
    // The player has looked at a store: the red dot outside of it goes out.
    listen(app.events, CLOSE_STORE_OUTSIDE_RED_EVENT, &RoleModel::closeStoreOutSideRedPoint);
}

/// Whether the player is back in the game after losing the connection for a while. Otherwise he has just signed in, or
/// a new day has begun: then `initLoadingData` follows, and applies the snapshots as a whole.
static bool hasOnlyLostConnection(const RoleState& state)
{
    return state.isInitSuccess && !app.isZeroUpdate;
}

/// The items whose amounts differ from the server's, as a notification. There are some when the server has restarted
/// since the connection was lost: then it doesn't know any more which notifications didn't arrive.
static msg::ClientNotification missedItems(const RoleState& state, const msg::QueryMyselfRes& snapshot)
{
    msg::ClientNotification missed;
    msg::NotificationDelta delta;
    delta.set_ident(proto::ITEM_CHANGED);
    for (auto& item : snapshot.inventory()) { // items that are used up are there too, with the amount 0
        auto held = state.inventory.find(item.entry());
        if (item.amount() == (held == state.inventory.end() ? 0 : held->second.amount))
            continue;
        delta.add_data(item.entry());
        delta.add_data(item.amount());
    }
    if (!delta.data().empty())
        *missed.add_notifications() = delta;
    return missed;
}

/// Applies at once what signing in needs, and keeps the snapshot for `initLoadingData`, which applies the rest. After a
/// lost connection, applies what the player may have missed.
void RoleModel::syncPacket(const msg::QueryMyselfRes& snapshot)
{
    state_.roleSnapshot = snapshot;
    state_.earlyNotifications.clear();
    if (snapshot.has_server_open_days()) {
        // Detects a day change that happened while the connection was lost.
        app.isZeroUpdate |= state_.serverOpenDays > 0 && state_.serverOpenDays != snapshot.server_open_days();
        state_.serverOpenDays = snapshot.server_open_days();
    }
    state_.serverOpenTime = snapshot.server_open_time();
    state_.canRecoverMissedPrizes = snapshot.has_recovery();
    int64_t level = getRoleLevel();
    updateRoleInfo(snapshot.player());
    updateRoleStats(snapshot.player_stats());
    state_.daily = snapshot.daily_stats();
    state_.blacklist = std::set<int64_t>(snapshot.function_blacklist().begin(), snapshot.function_blacklist().end());
    state_.dipperTasks.assign(snapshot.dipper_tasks().begin(), snapshot.dipper_tasks().end());
    state_.prevDipperTasks.assign(snapshot.prev_dipper_tasks().begin(), snapshot.prev_dipper_tasks().end());
    state_.dragonSouls.clear();
    for (auto& soul : snapshot.info())
        state_.dragonSouls[soul.entry()] = soul;
    if (!hasOnlyLostConnection(state_))
        return;
    auto missed = missedItems(state_, snapshot);
    missed.mutable_notifications()->MergeFrom(snapshot.notifications()); // red dots
    if (!missed.notifications().empty())
        dealNotification(missed);
    if (getRoleLevel() > level) { // celebrated like one of which a notification tells
        state_.levelBefore = level;
        setOldEnergyAndPower();
        app.events.dispatch(PLAYER_INFO_CHANGED, {{proto::PLAYER_LEVEL, level}});
    }
}

/// Keeps the snapshot for `initLoadingData`. After a lost connection, applies what the player may have missed.
void RoleModel::syncActivityPacket(const msg::QueryMyselfActivityRes& snapshot)
{
    state_.activitySnapshot = snapshot;
    state_.homeActivityDots = {snapshot.function_id().begin(), snapshot.function_id().end()};
    if (snapshot.login_accumulate_size() > 0)
        state_.loginAccumulate.assign(snapshot.login_accumulate().begin(), snapshot.login_accumulate().end());
    if (!hasOnlyLostConnection(state_))
        return;
    for (auto& task : snapshot.tasks())
        storeTask(task);
    for (auto& carnival : snapshot.carnival())
        state_.carnivals[carnival.carnival_entry()] = carnival;
    app.events.dispatch(TASK_CHANGED);
    app.events.dispatch(CARNIVAL_CHANGED);
    taskRedPointDeal();
}

static void reportToPublisher(const RoleModel& role)
{
    auto& sdk = *app.vantorsdk;
    auto user = sdk.userId.empty() && app.userModel ? app.userModel->getUsername() : sdk.userId;
    sdk.setRoleInfo(role.getNickName(), role.getRoleLevel(), role.getRoleId(), role.getCreatedTime(), role.getVip(),
                    user);
    sdk.onGameEvent("enterGame");
    if (app.userModel && app.userModel->takeHasCreatedRole())
        sdk.onGameEvent("createRole");
}

/// The device remembers whether the player has got a hero ("1") since he last looked at the collection book ("0"). It
/// begins with "0", so that the heroes whom he already has don't count as new.
static void initNewHeroMark(const RoleModel& role)
{
    auto& storage = vz::Storage::get();
    auto mark = role.getRoleIDAndDistrict() + "new";
    if (storage.getItem(mark).empty())
        storage.setItem(mark, "0");
}

/// Applies the snapshots that came with signing in, then the notifications that have arrived since.
void RoleModel::applySnapshots()
{
    if (auto snapshot = std::exchange(state_.roleSnapshot, {})) {
        if (snapshot->inventory_size() > 0)
            updateInventory(snapshot->inventory());
        msg::ClientNotification first;
        *first.mutable_notifications() = snapshot->notifications();
        dealNotification(first);
    }
    if (auto snapshot = std::exchange(state_.stageSnapshot, {}))
        applyStages(*snapshot);
    if (auto snapshot = std::exchange(state_.heroSnapshot, {}))
        applyHeroes(*snapshot);
    if (auto snapshot = std::exchange(state_.activitySnapshot, {}))
        applyActivities(*snapshot);
    for (auto& notification : std::exchange(state_.earlyNotifications, {}))
        dealNotification(notification);
    for (auto& [entry, hero] : state_.heroes)
        hero->calRedPot();
}

void RoleModel::initLoadingData(const std::function<void()>& done)
{
    applySnapshots();
    reportToPublisher(*this);
    fundInfoReq(); // this request and the two others ask for what the snapshots lack
    payBackReq();
    state_.isInitSuccess = true;
    initNewHeroMark(*this);
    if (done)
        done();
    reqLuckWish(); // comes last, as the first screen doesn't need the reply
}

/// Notes which activities are open, and until when. In the messages `sw`, "switch", is the time in which one is open.
static void applyOpenings(RoleState& state, const msg::QueryMyselfActivityRes& snapshot)
{
    state.eggIsOpen = snapshot.has_sw() && isNow(snapshot.sw());
    state.tarotIsOpen = snapshot.has_tarot_sw() && isNow(snapshot.tarot_sw());
    if (*state.tarotIsOpen)
        state.tarotTime = snapshot.tarot_sw();
    state.loginIsOpen = snapshot.login_accumulate_size() > 0;

    // Whether these are open is checked whenever it matters, as they may begin or end meanwhile.
    state.timedHero.reset(); // without a time there is no such activity
    if (snapshot.has_global_timed_hero_sw())
        state.timedHero = snapshot.global_timed_hero_sw();
    if (snapshot.has_hero_transform_sw()) // otherwise the time that was sent before stays valid
        state.heroTransform = snapshot.hero_transform_sw();
}

/// Takes over the tasks, the activities, and what else comes in their message.
void RoleModel::applyActivities(const msg::QueryMyselfActivityRes& snapshot)
{
    state_.openFlags.clear(); // `updateFlag` fills them below
    updateTaskInfo(snapshot.tasks());
    state_.activityDrops.assign(snapshot.activities_drop().begin(), snapshot.activities_drop().end());
    state_.simpleData.clear();
    for (auto& kind : snapshot.simple_data())
        for (auto& info : kind.infos())
            state_.simpleData.push_back({kind.ac_type(), info});
    for (int function : {FUNCTION_LIMIT_RECHARGE, FUNCTION_LIMIT_EXCHANGE, FUNCTION_DOU11_SHOP})
        updateFlag(function);
    state_.discounts.clear();
    for (auto& discount : snapshot.discounts())
        state_.discounts[discount.function_id()] = discount;
    applyOpenings(state_, snapshot);
    updateLimiteGodFlag(); // whether the draw for a timed hero is open
    state_.monstersInBook.assign(snapshot.monster_entry().begin(), snapshot.monster_entry().end());
    getOrMake(app.noticeModel).noticeUpdate({snapshot.game_notices().begin(), snapshot.game_notices().end()});
    // Former records of these stay: the server never takes any back.
    for (auto& carnival : snapshot.carnival())
        state_.carnivals[carnival.carnival_entry()] = carnival;
    for (auto& item : snapshot.overdue_item())
        state_.overdueItems[item.entry()] = item;
}

RoleState RoleModel::takeState()
{
    return std::move(state_);
}

/// The artifacts, spirits, jewels and crystals that differ from the server's, as a notification, like missed items.
static msg::ClientNotification missedBelongings(const RoleState& state, const msg::QueryMyselfHeroRes& snapshot)
{
    msg::QueryMyselfHeroRes held;
    for (auto& [id, artifact] : state.artifacts)
        *held.add_artifacts() = artifact.record;
    for (auto& [id, spirit] : state.spirits)
        *held.add_element_sprite() = spirit;
    for (auto& [id, jewel] : state.jewels)
        *held.add_element_jewel() = jewel;
    for (auto& [id, crystal] : state.crystals)
        *held.add_dragon_crystal() = crystal;
    msg::ClientNotification missed;
    differences::compareBelongings(*missed.mutable_notifications(), held, snapshot);
    return missed;
}

/// Keeps the snapshot for `initLoadingData`. After a lost connection, applies what the player may have missed.
void RoleModel::syncHeroPacket(const msg::QueryMyselfHeroRes& snapshot)
{
    state_.heroSnapshot = snapshot;
    if (!hasOnlyLostConnection(state_))
        return;
    msg::HeroGetNotify newHero;
    for (auto& record : snapshot.heroes())
        if (auto hero = getHeroByHeroEntry(record.entry())) {
            *hero = HeroModel(record);
            hero->calRedPot();
        } else {
            *newHero.mutable_hero() = record;
            onHeroGetNotify(newHero);
        }
    if (auto missed = missedBelongings(state_, snapshot); !missed.notifications().empty())
        dealNotification(missed);
}

/// Keeps the snapshot for `initLoadingData`. If the player is already in the game, also applies it at once: no
/// notification tells of boxes and purchases that he has missed. On a new day `initLoadingData` then applies it again,
/// which does no harm.
void RoleModel::syncStagePacket(const msg::QueryMyselfStageRes& snapshot)
{
    state_.stageSnapshot = snapshot;
    if (!state_.isInitSuccess)
        return;
    applyStages(snapshot);
    app.events.dispatch(DAILY_STAGE_INFO_CHANGED);
}

void RoleModel::registerSocketNotify(int64_t kind)
{
    ask(&msg::SubscribeReq::set_msg, kind);
}

void RoleModel::unRegisterSocketNotify(int64_t kind)
{
    ask(&msg::UnSubscribeReq::set_msg, kind);
}
