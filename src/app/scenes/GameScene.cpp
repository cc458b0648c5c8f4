#include "app/scenes/GameScene.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/developer.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/home.h"
#include "app/manager/events/ladder.h"
#include "app/manager/events/notices.h"
#include "app/manager/push.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/login.h"
#include "app/manager/screens/mine.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/activity/ActivityModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/models/home/FunctionModel.h"
#include "app/models/spirit/SpiritModel.h"
#include "app/rules/protocol.h"
#include "app/views/chat/listenForPanels.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/LevelUpPanel.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/PowerRise.h"
#include "app/views/common/Rewards.h"
#include "app/views/common/ShowNews.h"
#include "app/views/common/kit.h"
#include "app/views/common/quit.h"
#include "app/views/growth/AttrStyleType1.h"
#include "app/views/home/FunctionOpen.h"
#include "message/tournament.pb.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include "vz/Window.h"
#include "vz/ranges.h"

namespace {

constexpr int64_t TEXT_TAKE_A_BREAK = 91100001;

/// Steps of starting the game, as the operators' statistics number them.
enum Step { STEP_FIRST_FIGHT = 19, STEP_READY = 21 };

constexpr int64_t BACK_KEY_MIN_LEVEL = 8; // player level; below it the tutorial is running
constexpr float MARQUEE_MARGINS = 370;    // free space at both sides of the marquee
constexpr const char* MINUTES_PLAYED = "countingMinite";

/// The screen to return to: that of the fight itself, or else of its type. Replays from the chat return to the town.
const ReturnTarget& returnTarget(const FightExit& fight)
{
    static const ReturnTarget toTown;
    if (fight.param->isShare)
        return toTown;
    return fight.param->back ? fight.param->back : FightKind::of(fight.fightType).traits.back;
}

/// Whether a dialog or a celebration is open that the player has to close first.
bool isDialogOpen()
{
    auto isOpen = [](vz::Node& node) {
        return (dynamic_cast<LayerDialog*>(&node) || dynamic_cast<Celebration*>(&node)) && node.isSeen();
    };
    return app.dialogs->getDialogOpened() || app.scene->find(isOpen);
}

/// Whether a dialog, the chat or the friends are open above the screen.
bool isCovered()
{
    auto isMask = [](vz::Node& node) { return dynamic_cast<MaskLayer*>(&node) && node.isSeen(); };
    return app.dialogs->getDialogOpened() || app.scene->find(isMask);
}

/// Warns that client and server have different tables, so that fights end differently on the server.
void warnOfTableMismatch(vz::Node& scene)
{
    constexpr int64_t TEXT_OTHER_TABLES = 500001036;
    constexpr int ABOVE_ALL_ELSE = 999999;
    auto& theirs = app.userModel->revision();
    auto own = std::to_string(app.configs->revision());
    bool isPublished = !app.vantorsdk->signsInByName(); // those players can update neither client nor server
    if (isPublished || theirs.empty() || theirs == own)
        return;
    auto words = vz::make<vz::Label>(vz::format(text(TEXT_OTHER_TABLES), theirs, own),
                                     style::LABEL.sized(20).colored(colors::RED).aligned(vz::Align::Left));
    vz::Size plate{words->size.w + 16, words->size.h + 8};
    auto warning = scene.add<vz::ColorRect>({.at = {0, scene.size.h}, .anchor = {0, 1}, .z = ABOVE_ALL_ELSE}, plate,
                                            vz::Color(0x0c0a28, 225));
    warning->add({.at = warning->center(), .anchor = {.5f, .5f}}, words);
    warning->run(vz::seq(vz::wait(10), vz::fadeOut(1), vz::removeSelf()));
}

}

GameScene::GameScene()
{
    app.scene = this;
    app.attrStyleType1 = std::make_shared<AttrStyleType1>(); // shows what an upgrade has brought
    app.levelModel = std::make_shared<LevelModel>();
    bool hasTeamStages = app.levelModel->conditionsTestTeam();
    if (hasTeamStages)
        app.levelModel->requestTeamInfo(); // several screens show which of them are open
    app.chatModel = std::make_shared<ChatModel>();
    app.activityModel = std::make_shared<ActivityModel>();
    app.guideModel->guideModelInit(); // finds the step with which the tutorial goes on
}

void GameScene::build()
{
    ViewStack::build();
    showMarquee();
    listen(app.events, FIGHT_BEFORE_REMOVE, &GameScene::onFightClosing);
    listen(app.events, FIGHT_REMOVE, &GameScene::onFightRemoved);
    listen(app.events, PLAYER_INFO_CHANGED, &GameScene::detectLevelUp);
    listen(app.events, SHOW_ABILITY_TIPS, &GameScene::showPowerRise);
    listen(app.events, PRIZES_GAINED, &Rewards::addData);
    chat::listenForPanels(*this);
    chat::addFloatingButton();
    listenToNews();
    every(1, [this] {
        remindOfBreaks();
        watchFunctions();
        watchWindow();
    });
    listenToBackKey();
    if (app.isDevelopment && isDeveloper())
        showDeveloperButton();
    warnOfTableMismatch(*this);
    openFirstScreen();
    listenToHeroes();
    listenToRedDots();
    initGamePushInfo(); // the device's notifications
    app.vantorsdk->report(STEP_READY);
}

/// Adds the line at the top through which the server's announcements run.
void GameScene::showMarquee()
{
    marquee_ =
        getLayerPop()->add<Marquee>({.at = {size.w / 2, size.h - 125}, .anchor = {.5f, 0}}, size.w - MARQUEE_MARGINS);
    listen(app.events, MARQUEE_LINE, [this](const MarqueeLine& line) {
        line.flips ? marquee_->showFlip(line.text, line.priority) : marquee_->show(line.text, line.priority);
    });
}

void GameScene::listenToBackKey()
{
    vz::Stage::get().onKey(ownerRef(), [this](int key) {
        if (key != vz::KEY_BACK)
            return false; // others may use it
        if (!isBackKeyIgnored())
            backKey();
        return true;
    });
}

void GameScene::showDeveloperButton()
{
    kit::button(
        *getLayerTop(), {.at = {24, size.h / 2}}, "GM", kit::ButtonKind::Small, [this] { openPanel(DEV_TOOLS_DIALOG); },
        48);
}

/// Shows cards with news, and with places gained in rankings. While the ladder looks for an opponent it forbids them,
/// because they would cover its screen.
void GameScene::listenToNews()
{
    auto tell = [this](const NotifyTip& tip) {
        if (!forbid_notify)
            ShowNews::tell(tip);
    };
    listen(app.events, FORBID_NOTIFY, [this](bool forbids) { forbid_notify = forbids; });
    listen(app.events, SHOW_NOTIFY_TIPS, tell);
    listen(app.events, MELEE_GROUP_PUBLIC_TIP_EVENT, [tell](const msg::MatchGroupNotify& news) {
        tell({NOTIFY_MELEE_GROUP, news});
    });
    listen(app.events, MELEE_ELIMINATE_PUBLICK_TIP_EVENT, [tell](const msg::MatchMasterNotify& news) {
        tell({NOTIFY_MELEE_ELIMINATE, news});
    });
    listen(app.events, SHOW_RANK_TIPS, [this](const std::vector<RankGain>& ranks) {
        if (!forbid_notify)
            ShowNews::tell(ranks);
    });
}

/// The tutorial begins with a fight; everybody else begins in the town.
void GameScene::openFirstScreen()
{
    if (!app.guideModel->mustPlayFight())
        return openView(HOME_VIEW);
    app.vantorsdk->report(STEP_FIRST_FIGHT);
    app.isFristFighting = true;
    app.guideModel->playFight();
}

/// Announces new bonds between the heroes of the main line-up. They can come with a hero's equipment, and with a new
/// hero. `lineHeroFetterJudge` looks for them: "fetter" is the code's older word for a bond.
void GameScene::listenToHeroes()
{
    auto announceBonds = [](const HeroEntries& heroes) {
        if (heroes.empty()) // the event doesn't say whose equipment it was
            return app.roleModel->lineHeroFetterJudge();
        for (int64_t hero : heroes)
            app.roleModel->lineHeroFetterJudge(hero);
    };
    listen(app.events, HERO_EQUIP_CHANGED, announceBonds);
    listen(app.events, ARTIFACT_CHANGED, announceBonds);
    listen(app.events, NEW_HERO, [this] {
        if (getTopViewName() != "RecruitView") // which shows the new hero itself
            app.roleModel->lineHeroFetterJudge();
    });
}

/// Updates the heroes' red dots on the open screen only, since that takes a while.
void GameScene::listenToRedDots()
{
    listen(app.events, HERO_RED_POT_EVENT, [this] {
        auto top = getTopViewName();
        if (top == "HeroView")
            app.events.dispatch(HERO_VIEW_RED_POT_REFRESH);
        else if (top == HOME_VIEW.name)
            app.events.dispatch(HOME_VIEW_RED_POT_REFRESH);
        else if (top == NEW_HERO_LIST_VIEW.name)
            app.events.dispatch(HERO_LIST_VIEW_RED_POT_REFRESH);
    });
}

void GameScene::goToHomeView()
{
    if (getTopViewName() != HOME_VIEW.name)
        openView(HOME_VIEW);
}

// --- once a second

/// Reminds players of a break after they have played for one, three and five hours on this device, where the law
/// requires it. VIP players aren't reminded.
void GameScene::remindOfBreaks()
{
    constexpr int64_t LAST_REMINDER = 300; // minutes
    constexpr int ABOVE_OTHERS = 9999998;
    auto& storage = vz::Storage::get();
    auto minutes = static_cast<int64_t>(storage.getNumber(MINUTES_PLAYED));
    bool isRequired = app.lang == "cn";
    bool isCounting = minutes <= LAST_REMINDER; // ends a minute after the last reminder
    if (!isRequired || !isCounting || app.roleModel->getVip() > 0)
        return;
    if (++secondsPlayed_ < 60)
        return;
    secondsPlayed_ = 0;
    storage.setItem(MINUTES_PLAYED, ++minutes);
    if (vz::contains(std::initializer_list<int64_t>{60, 180, LAST_REMINDER}, minutes)) {
        auto reminder =
            vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_TIP), .alertTxt = text(TEXT_TAKE_A_BREAK)});
        reminder->setPriority(ABOVE_OTHERS);
        reminder->open();
    }
}

/// Updates the icons of functions that the operators open for a limited time.
void GameScene::watchFunctions()
{
    auto& role = *app.roleModel;
    // His state of a second ago is kept here, because a new login also updates the role's.
    bool timedHero = role.updateLimiteGodFlag();
    if (std::exchange(timedHeroWasOpen_, timedHero) != timedHero)
        app.events.dispatch(LIMITED_TIMED_GOD_BACK_CALL_EVENT);
    for (int function : {FUNCTION_LIMIT_RECHARGE, FUNCTION_LIMIT_EXCHANGE, FUNCTION_DOU11_SHOP}) {
        bool before = role.getFlag(function);
        role.updateFlag(function);
        if (role.getFlag(function) != before)
            app.events.dispatch(REFRESH_HOME_LEFT_BTNS);
    }
}

/// Whether nothing is going on that would be lost when the open screen is built again.
bool GameScene::canRebuildScreen() const
{
    bool isFight = getTopViewName() == BATTLE_VIEW.name;
    // Only the top screen is built again, the others when the player returns to them. But the line-up for a mine needs
    // the data of the mines' screen below it.
    bool needsScreenBelow = getView(MINE_LINE_VIEW.name) != nullptr;
    bool isBusy =
        isCovered() || app.guideModel->activeStep() || app.roleModel->getLevelUpFlag() || vz::Stage::get().textInput();
    return getTopView() && !isFight && !needsScreenBelow && !isBusy;
}

/// Lays out the screens again after the window has changed its shape, once its size is stable.
void GameScene::watchWindow()
{
    float width = vz::Window::fitting().w;
    bool isStable = std::exchange(windowWidth_, width) == width;
    if (!isStable || width == size.w || !canRebuildScreen())
        return;
    vz::Stage::get().size.w = width;
    marquee_->position.x = width / 2;
    marquee_->size.w = width - MARQUEE_MARGINS;
    rebuildForWidth();
}

// --- back from a fight

/// When a function opens the next screen, it may have to ask the server first. The battle screen stays until a screen
/// opens.
vz::Pass GameScene::onFightClosing(const FightExit& fight)
{
    auto& back = returnTarget(fight);
    if (!back.open)
        return vz::Pass::On;
    fightIsOver_ = true;
    back.open(fight);
    return vz::Pass::Stop;
}

/// Opens a screen, and closes what mustn't stay open then.
void GameScene::push(const std::string& name, std::any arguments)
{
    bool battleScreenWaited = std::exchange(fightIsOver_, false) && getTopViewName() == BATTLE_VIEW.name;
    if (battleScreenWaited) // for this screen: see `onFightClosing`
        clearViews();
    if (name == BATTLE_VIEW.name)
        postponeLevelUp();
    if (name == HOME_VIEW.name)
        app.events.dispatch(CLOSE_PANELS);
    ViewStack::push(name, std::move(arguments));
}

/// Closes the panel of a level-up, if it is open, until the fight that begins now is over. The panel is followed by the
/// new functions, which are announced in the town.
void GameScene::postponeLevelUp()
{
    if (!levelUp_.panel)
        return;
    levelBefore_ = levelUp_.before;
    levelUp_.panel->remove();
    scheduleLevelUp();
}

/// Opens the screen to which the fight returns. Now a level-up can be shown that had to wait for its end.
void GameScene::onFightRemoved(const FightExit& fight)
{
    if (auto& back = returnTarget(fight); !back.screen.empty())
        push(back.screen, back.arguments);
    if (openedViewNames().empty())
        pushView(HOME_VIEW);
    app.events.dispatch(fight.isCancel ? FIGHT_CANCEL : FIGHT_EXIT, fight);
    if (levelBefore_)
        playerLevelUp();
}

// --- a new level

void GameScene::detectLevelUp(const FieldValues& before)
{
    auto level = before.find(proto::PLAYER_LEVEL);
    if (level == before.end() || level->second >= app.roleModel->getRoleLevel())
        return;
    // After several level-ups during one fight the first old level counts, so that no new function is skipped.
    levelBefore_ = std::min(levelBefore_.value_or(level->second), level->second);
    app.roleModel->setLevelUpFlag(true);
    scheduleLevelUp();
}

/// Shows the level-up in a moment, or as soon as it disturbs nothing. After a fight `onFightRemoved` does it, unless the
/// player has left the result for another screen.
void GameScene::scheduleLevelUp()
{
    constexpr double MOMENT = .3;
    after(MOMENT, [this] {
        if (!levelBefore_) // it was shown
            return;
        bool isInFight = getView(BATTLE_VIEW.name) || isFighting(); // also when the fight's screen isn't open yet
        if (isDialogOpen() || isInFight)
            scheduleLevelUp(); // tries again
        else
            playerLevelUp();
    });
}

void GameScene::playerLevelUp()
{
    constexpr int ABOVE_SCREENS = 99999;
    int64_t before = *std::exchange(levelBefore_, {});
    auto panel = getLayerPop()->add<LevelUpPanel>({.z = ABOVE_SCREENS}, [this, before] {
        app.roleModel->setLevelUpFlag(false);
        announceFunctions(before);
    });
    levelUp_ = {panel, before};
    app.events.dispatch(LEVEL_UP_EVENTS);
}

/// Whether a function that a new level can open is really open now, and is announced on the home screen.
static bool mustAnnounce(const table::Function& function)
{
    int64_t entry = function.entry();
    return FunctionModel::isAnnounced(function) && Door::has(entry) && app.roleModel->isOpen(entry);
}

/// Shows a card for each new function on the home screen, the lowest level first. Then the tutorial continues.
void GameScene::announceFunctions(int64_t from)
{
    bool hasLesson = false; // one of the functions so far
    auto continueTutorial = [] { app.guideModel->newGuideCheck(); };
    for (int64_t level = from + 1; level <= app.roleModel->getRoleLevel(); level++)
        for (auto& function : app.configUtils->getFunctionByRoleLevel(level)) {
            if (!mustAnnounce(function))
                continue;
            goToHomeView();
            auto card = home::FunctionOpen::functionOpenJudge(function);
            if (!card) // some are announced without one
                continue;
            hasLesson |= function.guide_id() != 0;
            if (hasLesson) // the lesson begins as soon as one of these cards has closed; further calls do nothing
                card->setCloseCall(continueTutorial);
        }
    if (!hasLesson)
        continueTutorial();
}

// --- other events

/// Shows which attributes of the selected hero an upgrade on the spirit screen has raised.
static void showSpiritGrowth(int kind)
{
    if (!app.spiritModel)
        return;
    AttrNotice notice;
    for (auto& newTalents : std::exchange(app.spiritModel->content, {}))
        notice.content.push_back({newTalents});
    auto hero = app.roleModel->getOneChangedHero(app.spiritModel->hero_entry);
    if (!hero)
        return;
    notice.list = getAttrList(hero->before.getAttrValues(), hero->now.getAttrValues());
    app.attrStyleType1->showUpgrade(kind, notice);
}

/// Shows which attributes an upgrade on the spirit screen has raised. It waits for the next frame: until then the
/// server's notification is still being applied, and the hero's new attributes may be missing.
void GameScene::announceSpiritUpgrade()
{
    int kind = app.spiritModel ? std::exchange(app.spiritModel->attrStyleType, 0) : 0;
    if (kind)
        nextFrame([kind] { showSpiritGrowth(kind); });
}

/// Shows how far the player's power has risen, unless the open screen does that itself.
void GameScene::showPowerRise(const AbilityRise& rise)
{
    constexpr const char* SHOW_IT_THEMSELVES[] = {"RecruitView",    "HeroView",       "FetterView",
                                                  "BattleView",     "LineView",       "RenascenceViewNew",
                                                  "DragonSoulView", "NewHeroListView"};
    auto top = getTopViewName();
    bool isOneHeros = !rise.playerFlag;
    if (isOneHeros || vz::contains(SHOW_IT_THEMSELVES, top))
        return;
    auto at = center() - vz::Vec2{0, 120};
    if (top == "SpiritView") {
        announceSpiritUpgrade();
        at = {210, size.h - 50};
    } else if (top == "TeamSpellView") { // its own messages are in the middle
        at.y = size.h - 34;
    }
    getLayerPop()->add<PowerRise>({.at = at}, rise.old_ability, rise.ability);
}

/// Goes back one screen. During the tutorial, and where there is no way back, it asks whether to quit.
void GameScene::backKey()
{
    if (closeQuitQuestion())
        return;
    bool isLearning = app.roleModel->getRoleLevel() < BACK_KEY_MIN_LEVEL || app.guideModel->isOnGuiding2();
    if (isLearning || !pressBackKey())
        askToQuit();
}
