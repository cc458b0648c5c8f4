#include "app/models/older/TempleModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/temple.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/temple.h"
#include "message/login.pb.h"
#include "table/stages.pb.h"
#include "table/temple.pb.h"

static const Fights<msg::TempleFightEndReq, msg::TempleFightEndRes> fights{
    temple::FIGHT,
    {.back = &TempleModel::back, .canSkip = true, .showsPower = false, .ground = 100022, .walksIn = false}};

TempleModel::TempleModel()
{
    onReply(&TempleModel::onTempleQueryRes);
    onReply(&TempleModel::onTempleChallengeRes);
    onReply(&TempleModel::onTempleCleanRes);
    onReply(&TempleModel::onTempleBoxRes);
    onReply(&TempleModel::onTempleBuyCleanRes);
    forwardAs<msg::TempleRecordRes>(OPEN_BUDHHATEMPLE_RECORD_PANEL, events);
    onMessage<msg::MyselfZeroNotify>([this](auto&) { query(); }); // a new day has begun, with new sweeps
}

void TempleModel::enter()
{
    if (!app.templeModel)
        app.templeModel = std::make_shared<TempleModel>();
    app.templeModel->query();
}

void TempleModel::back(const FightExit& fight)
{
    enter();
    app.templeModel->hasWonFight_ = fight.isWon();
}

void TempleModel::onTempleQueryRes(const msg::TempleQueryRes& reply)
{
    data_ = reply;
    bool isEntering = !app.scene->getView(BUDDHA_TEMPLE_VIEW.name); // the model ends with the screen
    if (isEntering)
        return app.scene->pushView(BUDDHA_TEMPLE_VIEW);
    events.dispatch(GET_TEMPLE_VIEW_SERDATA_EVENT);
}

/// Begins the fight. Its background is the temple's own, `.ground` above. All else that is shown, such as the music,
/// comes from a stage: the first one of the temple's chapter or, if there is none, that of the tower.
void TempleModel::onTempleChallengeRes(const msg::TempleChallengeRes& reply)
{
    constexpr int CATALOG = 10;
    auto chapter = app.configUtils->getChapterInfoByCatalog(CATALOG).first();
    auto stage = chapter ? app.configUtils->getStageInfoByChapter(chapter->entry()) : nullptr;
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = stage ? stage->entry() : int64_t{TOWER_ENTRY}});
}

/// The player has swept the temple ("clean" in the messages): takes over how many sweeps are left, and shows the prizes
/// of all floors together.
void TempleModel::onTempleCleanRes(const msg::TempleCleanRes& reply)
{
    data_.set_clean_cnt(data_.clean_cnt() + 1);
    data_.set_rest_clean_times(reply.rest_clean_times());
    events.dispatch(GET_TEMPLE_VIEW_SERDATA_EVENT);
    Prizes all;
    for (auto& floor : reply.prize())
        std::ranges::copy(floor.prize(), std::back_inserter(all));
    events.dispatch(UPDATE_AFTER_GET_TEMPLE_BOSS_BOX, RoleBase::merged(all));
}

/// The player has opened the box of a defeated boss. While it waits (`is_in_box`), he can't go on.
void TempleModel::onTempleBoxRes(const msg::TempleBoxRes& reply)
{
    data_.set_is_in_box(false);
    events.dispatch(GET_TEMPLE_VIEW_SERDATA_EVENT);
    events.dispatch(UPDATE_AFTER_GET_TEMPLE_BOSS_BOX, prizesOf(reply.prize()));
}

void TempleModel::onTempleBuyCleanRes(const msg::TempleBuyCleanRes& reply)
{
    data_.set_next_cost(reply.next_cost());
    data_.set_rest_clean_times(reply.rest_clean_times());
    data_.set_buy_clean_times(reply.buy_clean_times());
    events.dispatch(GET_TEMPLE_VIEW_SERDATA_EVENT);
}

int64_t TempleModel::getCostByTime() const
{
    return TEMPLE_SWEEPS.cost(data_.clean_cnt(), 1);
}

Prizes TempleModel::getAllRewards(int64_t floor)
{
    constexpr int64_t FIRST_WIN = 2; // marks prizes for a first win
    auto row = temple::floorRow(std::min(std::max<int64_t>(floor, 1), temple::top()));
    if (!row)
        return {};
    auto prizes = app.role().getItemsByDropId(row->first_drops());
    for (auto& prize : prizes)
        prize.set_extra(FIRST_WIN);
    std::ranges::move(app.role().getItemsByDropId(row->drops()), std::back_inserter(prizes));
    return prizes;
}

std::vector<Prizes> TempleModel::getRewardInfosForRule()
{
    std::vector<Prizes> groups(static_cast<size_t>((temple::top() + FLOORS_PER_GROUP - 1) / FLOORS_PER_GROUP));
    for (int64_t floor = 1; floor <= temple::top(); floor++)
        std::ranges::move(app.role().getItemsByDropId(temple::floorRow(floor)->drops()),
                          std::back_inserter(groups[static_cast<size_t>((floor - 1) / FLOORS_PER_GROUP)]));
    for (auto& group : groups)
        group = RoleBase::merged(group);
    return groups;
}
