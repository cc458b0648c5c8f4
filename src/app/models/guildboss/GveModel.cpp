/*
 * Holds the state of the guild boss that is fought stage by stage: the boss's health, the boxes,
 * and the member who is fighting. gveEnterReq asks for everything, and its reply fills data_ and
 * either refreshes the open screen or pushes a new one. Later replies and notifications patch
 * data_ and usually dispatch GVE_NOTIFY_VIEW for a redraw. Boxes are numbered from 1 here but from
 * 0 in the progress box messages, so boxOf and the request methods convert between the two.
 */
#include "app/models/guildboss/GveModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/guildboss.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/guildboss.h"
#include "app/rules/protocol.h"
#include "message/login.pb.h"
#include "table/guild_instance.pb.h"
#include "vz/Clock.h"
#include "vz/Json.h"
#include "vz/bits.h"
#include "vz/ranges.h"

static std::string damage(const msg::GveFightCompletedRes& reply, const FightParam&)
{
    return vz::Json{{"damage_per", reply.damage_per()}}.dump();
}

/// Returns to the stage of the fight.
static void goBack(const FightExit& fight)
{
    // The pointer form of any_cast gives nullptr instead of throwing when the type differs. It
    // doesn't convert either, so the param that onGveFightRes sets has to stay an int64_t.
    auto stage = std::any_cast<int64_t>(&fight.param->param);
    app.GuildModel->gveModel().gveEnterReq(stage ? *stage : 0);
}

template<class Request>
static GveModel::Box boxOf(const Request& request)
{
    // Requests for the last-hit box have no progress field and keep this number. For the others
    // the field decides: progress 2 means box 3.
    int number = guildboss::LAST_HIT_BOX;
    if constexpr (requires { request.progress(); })
        number = static_cast<int>(request.progress()) + 1; // messages count from 0
    return {.stage = request.stage(), .number = number};
}

constexpr int64_t TEXT_MAY_SKIP = 48253;

static const Fights<msg::GveFightCompletedReq, msg::GveFightCompletedRes> fights{FIGHT_TYPE_GVE,
                                                                                 {.back = goBack,
                                                                                  .canSkip = true,
                                                                                  .isBoss = true,
                                                                                  .isEndless = true,
                                                                                  .ground = 100023,
                                                                                  .maySkipText = TEXT_MAY_SKIP},
                                                                                 damage};

GveModel::GveModel()
{
    onReply(&GveModel::onGveEnterRes);
    onReply(&GveModel::onGveFightRes);
    onReply(&GveModel::onGveGetStageBoxRes);
    onReply(&GveModel::onGveSetResetRuleRes);
    onReply(&GveModel::onGveBuyFightTimesRes);
    onMessage(&GveModel::onGveFightingNotify);
    onReply(&GveModel::onGveQueryProgressBoxRes);
    onReply(&GveModel::onGveQueryKillBoxRes);
    // One handler serves both kinds of box; boxOf tells from the request type which one it was.
    onReply(&GveModel::onBoxOpened<msg::GveGetProgressBoxRes, msg::GveGetProgressBoxReq>);
    onReply(&GveModel::onBoxOpened<msg::GveGetKillBoxRes, msg::GveGetKillBoxReq>);
    onMessage<msg::MyselfZeroNotify>([this](auto&) { // the boss changes each day
        // Reloads only while the screen exists. There may be no scene at all, so that is tested
        // first.
        if (!app.scene || !app.scene->getView(GVE_VIEW.name))
            return;
        gveEnterReq();
        // Must follow gveEnterReq, which resets the flag. It keeps the reply from pushing the
        // screen again if the player has closed it in the meantime.
        reloadsSilently_ = true;
    });
    onRefusal<msg::GveGetProgressBoxRes>(&GveModel::onBoxRefused<msg::GveGetProgressBoxReq>);
    onRefusal<msg::GveGetKillBoxRes>(&GveModel::onBoxRefused<msg::GveGetKillBoxReq>);
    listen(app.events, GVE_NOTIFY, &GveModel::update);
}

// --- state

GveModel::Stage GveModel::getStageStats(int64_t stage) const
{
    // Example with stage 5 as the current one and progress 100: stage 6 is LOCKED, 5 is BEATEN,
    // and 4 is CLEARED if it is in today's list, otherwise PAST.
    if (stage > getStage())
        return LOCKED;
    if (stage == getStage())
        return data_.stats().progress() >= 100 ? BEATEN : OPEN;
    return isTodayStage(stage) ? CLEARED : PAST;
}

bool GveModel::isTodayStage(int64_t stage) const
{
    return stage == getStage() || vz::contains(data_.today_stage_list(), stage);
}

/// The boxes of a stage open one after the other as its boss loses health.
GveModel::BoxState GveModel::getProgressBoxRecord(int64_t stage, int box) const
{
    auto& records = data_.progress_box_records();
    auto own = std::ranges::find(records, stage, &msg::GveProgressBoxStatus::stage);
    // A stage has one record, whose status holds a bit for each opened box. onBoxOpened sets the
    // bit under the same box number.
    if (own != records.end() && vz::hasBit(own->status(), box))
        return CLAIMED;
    if (stage != getStage()) // the boss of an earlier stage was beaten
        return READY;
    auto info = app.configUtils->getGveInfo(stage);
    // Reaching the percentage is enough: a box that opens at 40 is NOT_YET at progress 35 and
    // READY at 40.
    bool isStillClosed = info && data_.stats().progress() < guildboss::boxOpensAtPercent(*info, box);
    return isStillClosed ? NOT_YET : READY;
}

bool GveModel::canGetProgressBox(int64_t stage) const
{
    // This test has to come first, because getProgressBoxRecord calls an unclaimed box of any
    // stage but the current one READY.
    if (!isTodayStage(stage))
        return false;
    // The last-hit box has the highest number, so the loop includes it.
    for (int box = 1; box <= guildboss::LAST_HIT_BOX; box++)
        if (getProgressBoxRecord(stage, box) == READY)
            return true;
    return false;
}

GveModel::BoxState GveModel::getStageBox(int64_t stage) const
{
    if (vz::contains(data_.stage_box_list(), stage)) // also lists the stages whose prizes have come by mail
        return CLAIMED;
    // The current stage counts as beaten from progress 100, even though the stage number hasn't
    // moved on yet.
    bool isBeaten = stage < getStage() || getStageStats(stage) == BEATEN;
    return isBeaten ? READY : NOT_YET;
}

bool GveModel::hasFighter() const
{
    // A name alone isn't enough: it can still be there after the fight's time has run out.
    return !data_.fight_player_name().empty() &&
           static_cast<double>(data_.fight_end_time()) > vz::Clock::get().serverTime();
}

bool GveModel::isLastHitNear() const
{
    return guildboss::isAlmostBeaten(getStage(), data_.stats().rest_hp()) && hasFighter();
}

bool GveModel::isFightTimeEnabed()
{
    return guildboss::isOpen(vz::Clock::get().serverTime());
}

// --- requests

void GveModel::gveEnterReq(int64_t stage, const RankingReturn& rankings)
{
    // Kept until the reply comes, because the screen is pushed only then. Each call overwrites
    // both, so the latest request decides what opens.
    stageToOpen_ = stage;
    rankingsToOpen_ = rankings;
    // A request to open the screen cancels a silent reload that is still waiting for its reply.
    reloadsSilently_ = false;
    send(msg::GveEnterReq());
}

void GveModel::queryBox(int64_t stage, int box)
{
    if (box == guildboss::LAST_HIT_BOX)
        return ask(&msg::GveQueryKillBoxReq::set_stage, stage);
    ask<msg::GveQueryProgressBoxReq>([&](auto& request) {
        request.set_stage(stage);
        // Box 3 goes out as progress 2; boxOf reverses this when the reply arrives.
        request.set_progress(box - 1);
    });
}

void GveModel::openBox(int64_t stage, int box, int64_t lid)
{
    if (box == guildboss::LAST_HIT_BOX)
        return ask<msg::GveGetKillBoxReq>([&](auto& request) {
            // Here the lid goes out unchanged: lid 1 is index 1, but pos 0 in the message for the
            // other boxes.
            request.set_stage(stage);
            request.set_index(lid);
        });
    // This message counts boxes and lids from 0.
    ask<msg::GveGetProgressBoxReq>([&](auto& request) {
        request.set_stage(stage);
        request.set_progress(box - 1);
        request.set_pos(lid - 1);
    });
}

// --- replies

void GveModel::onGveEnterRes(const msg::GveEnterRes& reply)
{
    constexpr int64_t FIRST_STAGE = 1;
    data_ = reply;
    // Creates `stats` if the reply left it out, so has_stats() holds from now on. update and
    // onGveFightingNotify rely on that to know that the state is loaded.
    auto& stats = *data_.mutable_stats();
    if (stats.stage() < FIRST_STAGE) // the protocol lets the server leave out `stats` at the first stage
        stats.set_stage(FIRST_STAGE);
    // Needs the stage set above to look up the full health. A beaten boss also has no health left,
    // but its progress isn't 0, so it is not touched.
    if (!stats.progress() && !stats.rest_hp()) // stands for a boss whom nobody has hurt yet
        stats.set_rest_hp(getMonsterHp(stats.stage()));
    // Taking the flag resets it, so silence applies to a single reply.
    bool mayOpenScreen = !std::exchange(reloadsSilently_, false);
    bool isScreenOpen = !events.dispatch(GVE_ENTER_RES); // an open screen shows the new state, and stops the event
    // The exchanges hand the wishes to the new screen and clear them. A silent reload whose screen
    // has closed pushes nothing and goes on to the event below.
    if (mayOpenScreen && !isScreenOpen)
        return app.scene->pushView(GVE_VIEW, std::exchange(stageToOpen_, 0), std::exchange(rankingsToOpen_, {}));
    events.dispatch(GVE_NOTIFY_VIEW); // for panels that are open above the screen
}

void GveModel::onGveFightRes(const msg::GveFightRes& reply)
{
    // The stage is fixed when the fight begins. If a notification changes getStage() during the
    // fight, the result still goes to the stage that was fought, and goBack returns there.
    auto end = std::make_shared<msg::GveFightCompletedReq>();
    end->set_stage(getStage());
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = GVE_STAGE_ENTRY, .param = getStage(), .request = end});
}

void GveModel::onGveGetStageBoxRes(const msg::GveGetStageBoxRes& reply, const msg::GveGetStageBoxReq& request)
{
    // Added before the events, so that getStageBox already answers CLAIMED when views redraw.
    data_.add_stage_box_list(request.stage());
    // Without prizes no reward panel opens, but the views still redraw.
    if (!reply.prizes().empty())
        events.dispatch(SHOW_REWARD_PANEL, prizesOf(reply));
    events.dispatch(GVE_NOTIFY_VIEW);
}

void GveModel::onGveSetResetRuleRes(const msg::GveSetResetRuleRes&, const msg::GveSetResetRuleReq& request)
{
    // The new rule is taken from the request. No event follows, so views aren't told to redraw.
    data_.mutable_stats()->set_reset_rule(request.rule());
}

void GveModel::onGveQueryProgressBoxRes(const msg::GveQueryProgressBoxRes& reply,
                                        const msg::GveQueryProgressBoxReq& request)
{
    showBox(boxOf(request), reply.records(), reply.can_get());
}

void GveModel::onGveQueryKillBoxRes(const msg::GveQueryKillBoxRes& reply, const msg::GveQueryKillBoxReq& request)
{
    showBox(boxOf(request), reply.records().records(), reply.can_get());
}

void GveModel::showBox(Box box, const google::protobuf::RepeatedPtrField<msg::GveKillBoxRecord>& records, bool canGet)
{
    // The box arrives with its stage and number from the request; the reply adds the finds and
    // whether it can be opened.
    box.records.assign(records.begin(), records.end());
    box.can_get = canGet;
    events.dispatch(PROGRESS_BOX_RES, box);
}

/// Marks the box as opened, and loads it again to show what the player has found.
template<class Reply, class Request>
void GveModel::onBoxOpened(const Reply&, const Request& request)
{
    auto box = boxOf(request);
    auto& records = *data_.mutable_progress_box_records();
    auto own = std::ranges::find(records, box.stage, &msg::GveProgressBoxStatus::stage);
    // The first box opened in a stage has no record yet, so one is added. withBit keeps the bits
    // of boxes opened earlier.
    auto& record = own == records.end() ? *records.Add() : *own;
    record.set_stage(box.stage);
    record.set_status(vz::withBit(record.status(), box.number));
    // Views redraw with the new mark at once; the contents follow when the query is answered with
    // PROGRESS_BOX_RES.
    events.dispatch(GVE_NOTIFY_VIEW);
    queryBox(box.stage, box.number);
}

/// Loads the box again, for example because another member has taken the prize.
template<class Request>
void GveModel::onBoxRefused(const Reply& reply)
{
    // The cast is unchecked, so the Request type given at registration must be the one sent for
    // that reply. The box isn't marked as opened here.
    auto box = boxOf(static_cast<const Request&>(*reply.request));
    queryBox(box.stage, box.number);
}

void GveModel::onGveBuyFightTimesRes(const msg::GveBuyFightTimesRes&)
{
    auto& stats = *data_.mutable_stats();
    stats.set_buy_fight_times(stats.buy_fight_times() + 1);
    stats.set_rest_fight_times(stats.rest_fight_times() + 1);
    events.dispatch(GVE_NOTIFY_VIEW);
}

// --- notifications

void GveModel::update(const FieldValues& values)
{
    // Without this test, mutable_stats() would create an empty record that later looks like loaded
    // state.
    if (!data_.has_stats()) // nothing has been loaded yet
        return;
    auto& stats = *data_.mutable_stats();
    // All values are applied before the single event at the end. Fields without a case are
    // ignored.
    for (auto [field, value] : values)
        switch (field) {
        case proto::GVE_STAGE:
            stats.set_stage(value);
            break;
        case proto::GVE_PROGRESS:
            stats.set_progress(value);
            break;
        case proto::GVE_HP:
            stats.set_rest_hp(value);
            break;
        // The fights of all members today, and how many they can have. The player's own are in `stats`.
        case proto::GVE_FIGHT_TIMES:
            data_.set_fight_times(value);
            break;
        case proto::GVE_FIGHT_MAX_TIMES:
            data_.set_fight_max_times(value);
            break;
        }
    // Checked after the loop, so the order of stage and progress in the notice doesn't matter.
    // With 10 stages, beating stage 7 raises reached_stage to at least 8, and beating 10 leaves it
    // at 10. The max keeps it from falling.
    if (getStageStats(getStage()) == BEATEN) // from tomorrow the guild can go on with the next stage
        stats.set_reached_stage(std::max(stats.reached_stage(), std::min(stats.stage() + 1, guildboss::stageCount())));
    events.dispatch(GVE_NOTIFY_VIEW);
}

/// Another member has begun to fight the boss, or nobody fights it any more.
void GveModel::onGveFightingNotify(const msg::GveFightingNotify& notice)
{
    if (!data_.has_stats()) // nothing has been loaded yet
        return;
    // An empty name means that nobody is fighting; hasFighter is then false whatever the end time
    // says.
    data_.set_fight_player_name(notice.fight_player_name());
    data_.set_fight_player_avatar(notice.fight_player_avatar());
    data_.set_fight_player_frame(notice.fight_player_frame());
    if (notice.has_fight_end_time()) // older servers don't send it
        data_.set_fight_end_time(notice.fight_end_time());
    events.dispatch(GVE_NOTIFY_VIEW);
}
