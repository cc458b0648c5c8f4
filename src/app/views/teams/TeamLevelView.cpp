#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Resumable.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/campaign.h"
#include "app/manager/screens/teams.h"
#include "app/manager/toast.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/teams.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/stage.h"
#include "app/views/teams/InviteDialog.h"
#include "app/views/teams/OwnRoomPanel.h"
#include "app/views/teams/RoomList.h"
#include "app/views/teams/StageStrip.h"
#include "app/views/teams/TeamBottomPanel.h"
#include "app/views/teams/TeamLog.h"
#include "app/views/teams/texts.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"

namespace teams {

using vz::Size;

/// Team stages for three players: choose a stage, then a room, and wait there for the others.
class TeamLevelView : public BaseView, public Resumable
{
public:
    explicit TeamLevelView(TeamLevelParam param = {}) : param_(std::move(param)) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override
    {
        return TEAM_LEVEL_VIEW.with({.stageEntry = list_ && model_->stageInfo ? model_->stageInfo->entry() : 0});
    }

private:
    void listenToRooms();
    void showHeader(const std::string& title);
    void clear();
    void showStages();
    void followRooms();
    void showRoomList(const table::TeamstageInfo& stage);
    void showRoom();
    void back();
    void onMemberChanged(const msg::TeamRoomPlayerChangeNotify& notice);
    void onFight(const msg::TeamFightResult& result);
    static void watch(TeamFieldData fight);
    void showLog(const msg::TeamLogRes& log);
    void showBuyNumPanel();

    TeamLevelParam param_;
    std::shared_ptr<TeamLevelModel> model_ = std::make_shared<TeamLevelModel>();
    vz::Ref<PublicPanel> header_;
    StageStrip* strip_ = nullptr;
    TeamBottomPanel* bottom_ = nullptr;
    vz::Ref<RoomList> list_;
    vz::Ref<OwnRoomPanel> ownRoomPanel_;
    vz::Ref<TeamLog> log_;
    vz::Timer roomTimer_;
    const table::TeamstageInfo* watched_ = nullptr; // stage of the fight that was opened from the log
};

static const vz::RegisterScreen<TeamLevelView> registration{TEAM_LEVEL_VIEW};
static const Door door{FUNCTION_TEAM, TEAM_LEVEL_VIEW};

void TeamLevelView::build()
{
    constexpr Size PICTURE{1280, 720};
    auto ground = add<vz::Sprite>({.at = center(), .z = -2}, "ui/bg_team");
    ground->size = PICTURE * std::max(1.f, size.w / PICTURE.w);
    constexpr float FOOTER = 74, HEAD = 64;
    strip_ = add<StageStrip>({.at = {0, FOOTER}, .anchor = {0, 0}, .z = 11}, Size{size.w, size.h - FOOTER - HEAD});
    strip_->onEnter = [this](auto& stage) { showRoomList(stage); };
    bottom_ = add<TeamBottomPanel>({.at = {size.w / 2, 0}, .z = 10}, model_, size.w);
    bottom_->onLog = [this] { model_->requestLog(); };
    bottom_->onBuy = [this] { showBuyNumPanel(); };
    listenToRooms();
    showStages();
    if (param_.isFromRecord)
        return; // `onFocus` opens the log again
    if (auto stage = app.configUtils->getTeamStageInfo(param_.stageEntry))
        showRoomList(*stage);
}

void TeamLevelView::listenToRooms()
{
    auto& events = model_->events;
    listen(events, TeamLevelModel::TEAM_PVE_ENTER_ROOM, &TeamLevelView::showRoom);
    listen(events, TeamLevelModel::TEAM_PVE_ROOM_CHANGE, &TeamLevelView::showRoom);
    listen(events, TeamLevelModel::TEAM_PVE_ROOM_MEMBER_CHANGE, &TeamLevelView::onMemberChanged);
    listen(events, TeamLevelModel::TEAM_PVE_ROOM_RESULT, &TeamLevelView::onFight);
    listen(events, TeamLevelModel::TEAM_TIMES_CHANGED, [this] { bottom_->updateShow(); });
    listen(events, TeamLevelModel::LEVEL_TEAM_ROOM_NUM_UPDATE,
           [this](const msg::TeamRoomCntRes& counts) { strip_->updateTeamRoomInfo(counts); });
    listen(events, TeamLevelModel::TEAM_PVE_LEAVE_ROOM, [this] {
        if (auto stage = model_->stageInfo)
            showRoomList(*stage);
    });
    listen(events, TeamLevelModel::TEAM_PVE_ROOM_LIST, [this] {
        if (list_)
            list_->update();
    });
    listen(events, TeamLevelModel::TEAM_LOG_LOADED, &TeamLevelView::showLog);
    listen(events, TeamLevelModel::TEAM_PVE_ROOM_LOG_DETAIL, [this](const msg::TeamFightResult& result) {
        watch({.stageInfo = watched_, .result = result, .isFromRecord = true});
    });
    listen(app.events, LEVEL_TEAM_STAGE_STATE_UPDATE, [this] { strip_->update(); });
}

/// Asks for changes that happened meanwhile. A new day brings new attempts.
void TeamLevelView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
    app.levelModel->requestTeamInfo();
    if (param_.isFromRecord) // he is watching his earlier fights, and comes back to their list after each
        model_->requestLog();
    if (list_)
        return followRooms();  // also asks for the player's own room
    model_->teamRoomInfoReq(); // the player may be in a room, or not any more
    bool areStagesShown = !ownRoomPanel_;
    if (areStagesShown)
        followRooms(); // their numbers of rooms
}

double TeamLevelView::onLoseFocus()
{
    roomTimer_.stop();
    // The tutorial can't point at this screen any more.
    app.guideModel->unsetCheckPoint(FUNCTION_TEAM);
    return BaseView::onLoseFocus();
}

// --- stages, rooms, own room

/// In a room there is no back button, only "leave". From the list of rooms the button leads to the stages.
void TeamLevelView::showHeader(const std::string& title)
{
    if (header_)
        header_->remove();
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = title, .resType = {ITEM_DIAMOND_ENTRY}, .backCall = [this] { back(); }, .hideBg = true}));
    bool closesScreen = !list_ && !ownRoomPanel_;
    header_->setBackAction(closesScreen); // else the header mustn't slide out
    header_->backBtn()->visible = !ownRoomPanel_;
    if (!header_->backBtn()->visible)
        header_->getResWidgetByIndex(0)->position.x += 54; // takes the place of the back button
}

void TeamLevelView::clear()
{
    if (auto old = std::exchange(list_, {}))
        old->remove();
    if (auto old = std::exchange(ownRoomPanel_, {}))
        old->remove();
}

void TeamLevelView::showStages()
{
    clear();
    strip_->visible = true;
    strip_->update();
    showHeader(text(TEXT_TITLE));
    bottom_->changeShowType(TeamBottomPanel::Stages);
}

/// Others open and close rooms: updates their number at each stage or, once a stage is chosen, their list.
void TeamLevelView::followRooms()
{
    constexpr double OFTEN = 10;
    roomTimer_.stop();
    if (app.scene->getTopView() != this)
        return; // until it has the focus again
    auto ask = [this] {
        if (list_)
            model_->teamRoomInfoReq(); // the player's room, or else the list
        else
            model_->requestRoomCounts();
    };
    ask();
    roomTimer_ = every(OFTEN, ask);
}

/// The chosen stage, and beside it the rooms of other players. On tablets both are smaller, so that they fit side by
/// side.
void TeamLevelView::showRoomList(const table::TeamstageInfo& stage)
{
    clear();
    strip_->visible = false;
    model_->initData(stage);
    constexpr float LOWER_EDGE = 80; // of the list's window, above the buttons
    float zoom = designScale(size.w);
    float up = (1 - zoom) * LOWER_EDGE; // so that a smaller window keeps its lower edge
    list_ = add<RoomList>({.at = {0, up}, .anchor = {0, 0}, .z = 3, .scale = zoom}, model_, size * (1 / zoom));
    showHeader(text(TEXT_TITLE));
    bottom_->changeShowType(TeamBottomPanel::Rooms, /*slides=*/true);
    followRooms();
}

void TeamLevelView::showRoom()
{
    auto room = model_->getMyRoom();
    auto stage = room ? app.configUtils->getTeamStageInfo(room->stage_entry()) : nullptr;
    if (!stage)
        return;
    if (ownRoomPanel_ && model_->stageInfo == stage) {
        ownRoomPanel_->update();
        return bottom_->changeShowType(TeamBottomPanel::Own);
    }
    clear();
    roomTimer_.stop();
    strip_->visible = false;
    model_->stageInfo = stage;
    ownRoomPanel_ = add<OwnRoomPanel>({.anchor = {0, 0}, .z = 3}, model_, size);
    ownRoomPanel_->onInvite = [this] {
        if (auto own = model_->getMyRoom())
            vz::make<InviteDialog>(*own)->open(this);
    };
    onBackKey(*ownRoomPanel_, [this] { model_->quit(); });
    if (model_->rest_times == 0) // the player can still fight for the others, but gets no prizes
        toast(TEXT_ONLY_HELPING);
    showHeader(text(stage->name()));
    bottom_->changeShowType(TeamBottomPanel::Own, /*slides=*/true);
}

void TeamLevelView::back()
{
    if (!list_)
        return pop();
    showStages();
    followRooms();
}

// --- changes of the room

void TeamLevelView::onMemberChanged(const msg::TeamRoomPlayerChangeNotify& notice)
{
    if (model_->getMyRoom()) // somebody else has come or left
        return showRoom();
    // The player himself is out, which ends the room's chat. When he leaves by the button, the model ends it.
    app.chatModel->setTeamRoomStatus(false);
    if (static_cast<TeamMember>(notice.catalog()) == TeamMember::Kicked)
        toast(TEXT_WAS_PUT_OUT);
    if (auto stage = model_->stageInfo)
        showRoomList(*stage);
}

/// If the player is on another screen, only a short message announces the fight.
void TeamLevelView::onFight(const msg::TeamFightResult& result)
{
    bottom_->updateShow(); // an attempt is gone, and nobody is ready any more
    bool hasBegun = !result.fight_result().empty();
    if (!hasBegun) // the model has told the player why
        return;
    if (app.scene->getTopViewName() != TEAM_LEVEL_VIEW.name || !ownRoomPanel_)
        return toast(TEXT_MISSED);
    ownRoomPanel_->runOff([this, stage = model_->stageInfo, result] { watch({stage, result}); });
}

void TeamLevelView::watch(TeamFieldData fight)
{
    if (fight.stageInfo)
        app.scene->pushView(TEAM_FIELD_VIEW, std::make_shared<const TeamFieldData>(std::move(fight)),
                            FIGHT_FROM_BEGINNING);
}

void TeamLevelView::showLog(const msg::TeamLogRes& log)
{
    if (log_)
        log_->remove();
    auto dialog = vz::make<TeamLog>(log, [this](const msg::TeamLogRow& fight) {
        watched_ = app.configUtils->getTeamStageInfo(fight.stage_entry());
        model_->requestRecord(fight.record_id());
    });
    dialog->open(this);
    log_ = dialog;
}

void TeamLevelView::showBuyNumPanel()
{
    vz::make<BuyTimesDialog>(BuyTimesDialog::Options{.what = TEAM_STAGE_FIGHTS,
                                                     .bought =
                                                         [] {
                                                             auto& known = app.levelModel->teamInfo;
                                                             return known ? known->buy_cnt() : 0;
                                                         },
                                                     .buy = [this](int64_t times) { model_->buy(times); }})
        ->open(this);
}

}
