#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/gained.h"
#include "app/manager/screens/pagoda.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/protocol.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/pagoda/BoxDetailPanel.h"
#include "app/views/pagoda/BuySpellPanel.h"
#include "app/views/pagoda/ChapterPanel.h"
#include "app/views/pagoda/FightInfoShowPanel.h"
#include "app/views/pagoda/FloorBoxDetailPanel.h"
#include "app/views/pagoda/ParadiseReliveDialog.h"
#include "app/views/pagoda/ThreeSweepPanel.h"
#include "app/views/pagoda/TowerPanel.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"

namespace pagoda {

namespace {

enum Text : int64_t {
    TEXT_NO_BUFF = 1507,
    TEXT_TOP = 1553,
    TEXT_REALLY_LEAVE = 1636,
    TEXT_NEW_LAMP = 1637,
    TEXT_NEW_CHAPTER = 1638,
};

constexpr int GUIDE_ENTER = 20510;

}

/// The tower of a thousand lamps: outside with its chapters, or inside on a floor.
class ParadiseView2 : public BaseView
{
public:
    void build() override;
    void left() override;
    void onFocus() override;

private:
    void listenToClimb();
    void listenToPrizes();
    void onMainInfo();
    void show();
    void showHeader(const std::string& title);
    void showOutside();
    void showInside();
    /// Shows the dialog for the climb's present state.
    void showStatus();
    void announceChapter();
    void chooseEnemy(const ParadiseModel::Enemies& enemies);
    void showEnemies(const ParadiseModel::Enemies& enemies);
    void chooseBuff();
    void showBuffs();
    void leaveBuffs(bool hasBought);
    void showBox(const Prizes& prizes);
    void openBox();
    void showOffers();
    void sweep();
    void goUp();
    void askToRevive();
    void askToLeave();
    void endRevival();
    void leaveTower();
    void back();

    std::shared_ptr<ParadiseModel> model_;
    PublicPanel* header_ = nullptr;
    ChapterPanel* chapters_ = nullptr;
    TowerPanel* tower_ = nullptr;
    vz::Ref<FightInfoShowPanel> enemies_;
    vz::Ref<BuySpellPanel> buffs_;
    vz::Ref<FloorBoxDetailPanel> box_;
    Prizes found_; // in the floor's box
    vz::Ref<BoxDetailPanel> offers_;
    vz::Ref<ThreeSweepPanel> sweep_;
    vz::Ref<ParadiseReliveDialog> revive_;
};

static const vz::RegisterScreen<ParadiseView2> registration{PARADISE_VIEW};
static const Door door{FUNCTION_PAGODA, &ParadiseModel::enter};

void ParadiseView2::build()
{
    // After a change of the window's size the screen is built anew, and `left` of the old one has ended the model.
    if (!app.paradiseModel)
        app.paradiseModel = std::make_shared<ParadiseModel>();
    model_ = app.paradiseModel;
    showBg("ui/bg_paradise");
    listenToClimb();
    listenToPrizes();
    listen(model_->events, ParadiseModel::UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME, [this] {
        vz::Audio::get().play(UI_EFFECT_MUSIC::DIAMOND);
        if (chapters_)
            chapters_->refresh();
    });
    listen(app.events, PLAYER_INFO_CHANGED, [this](const FieldValues& before) {
        if (chapters_ && before.contains(proto::PLAYER_VIP)) // it changes how many climbs are for sale
            chapters_->refresh();
    });
    bool isLoaded = !model_->getMainData().chapters().empty();
    isLoaded ? show() : model_->requestMainInfo(); // its reply calls onMainInfo
}

void ParadiseView2::listenToClimb()
{
    auto& events = model_->events;
    listen(events, ParadiseModel::GET_PAGODA_VIEW_MAIN_INFO_EVENT, [this] {
        onMainInfo();
        return vz::Pass::Stop; // else the model would open another such screen
    });
    listen(events, ParadiseModel::PARADISE_ENTRY_TOWER_EVENT, &ParadiseView2::show);
    listen(events, ParadiseModel::SHOW_PARADISE_ENERMY_INFO, &ParadiseView2::chooseEnemy);
    listen(events, ParadiseModel::OPEN_FLOOR_BUFF_DETAIL_INFO_EVENT, &ParadiseView2::chooseBuff);
    listen(events, ParadiseModel::OPEN_FLOOR_BOX_DETAIL_INFO_EVENT, &ParadiseView2::showBox);
    listen(events, ParadiseModel::PARADISE_TOWER_TO_NEXT_EVENT, &ParadiseView2::goUp);
    listen(events, ParadiseModel::OPEN_PARADISE_RELIVE_TIP_CALL, &ParadiseView2::askToRevive);
    listen(events, ParadiseModel::PARADISE_ROLE_COST_RELIVE_EVENT, [this] {
        endRevival();
        if (tower_)
            tower_->reliveCall();
    });
    listen(events, ParadiseModel::PARADISE_GIVE_UP_RELIVE_EVENT, [this] {
        endRevival();
        if (tower_)
            tower_->refresh();
    });
    listen(events, ParadiseModel::GIVE_UP_FROM_TOWER_EVENT, &ParadiseView2::leaveTower);
    listen(events, ParadiseModel::OPEN_PARADISE_BOX_DETAIL_PANEL, &ParadiseView2::showOffers);
}

void ParadiseView2::listenToPrizes()
{
    auto& events = model_->events;
    listen(events, ParadiseModel::GET_SWEEP_VIEW_INFO_EVENT, [this](const Prizes& prizes) {
        bool isShownInPanel = sweep_ && model_->status() == paradise::BOXES; // beside the opened boxes
        if (!prizes.empty() && !isShownInPanel)
            RewardsPanel::show(prizes);
    });
    listen(events, ParadiseModel::UPDATE_AFTER_BUY_SUPER_BOX_EVENT, [](const Prizes& prizes) {
        showGained(prizes); // only in passing: the player may want to buy more of the offers
    });
    listen(events, ParadiseModel::GET_PARADISE_CHAPTER_BOX_SUCCESS_EVENT,
           [](const Prizes& prizes) { RewardsPanel::show(prizes); });
}

/// The tower's state has come from the server: at the beginning, or after a reconnection.
void ParadiseView2::onMainInfo()
{
    endRevival();
    show();
    // In the dialog of a floor's box the player can pay to open the box again, for more each time. If the connection
    // broke during that, the dialog has the old price, and what the box has given is unknown.
    if (box_)
        box_->updataData(Prizes());
}

void ParadiseView2::left()
{
    endRevival();
    app.guideModel->unsetCheckPoint(FUNCTION_PAGODA); // the tutorial can't point at this screen any more
    app.paradiseModel = nullptr;
    BaseView::left();
}

void ParadiseView2::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
    if (enemies_)
        enemies_->showTeam();
}

// --- outside and inside

void ParadiseView2::show()
{
    for (vz::Node* panel : {static_cast<vz::Node*>(chapters_), static_cast<vz::Node*>(tower_)})
        if (panel)
            panel->remove();
    chapters_ = nullptr;
    tower_ = nullptr;
    model_->floor() ? showInside() : showOutside();
}

void ParadiseView2::showHeader(const std::string& title)
{
    if (header_)
        header_->remove();
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = title,
                             .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_PAGODA_COIN_ENTRY},
                             .backCall = [this] { back(); },
                             .hideBg = true}));
    // The back button may only end the climb. Then the screen stays, so the header mustn't slide out.
    header_->setBackAction(false);
    header_->visible = !enemies_; // the opponents' panel has its own header
    // The tower's coins aren't for sale.
    constexpr size_t COINS = 2; // their place among the resources
    header_->getResWidgetByIndex(COINS)->setBtnVisible(false);
}

void ParadiseView2::showOutside()
{
    if (enemies_) // the panel is left over from the climb that has ended
        enemies_->remove();
    enemies_ = nullptr;
    showHeader(text(WORD_PAGODA));
    chapters_ = add<ChapterPanel>({.anchor = {0, 0}}, size, *model_);
    chapters_->onOffers = [this] { showOffers(); };
    // On the next frame, when the button at which the tutorial points is on the screen.
    delay(0, [] { app.guideModel->check(GUIDE_ENTER); });
}

/// Shows the player's floor from inside. If he has just won and moved up, the floor comes into sight from above.
void ParadiseView2::showInside()
{
    auto chapter = app.configUtils->row<table::PagodaChapterInfo>(model_->floor()->chapter());
    showHeader(text(chapter ? chapter->name() : WORD_PAGODA));
    tower_ = add<TowerPanel>({.anchor = {0, 0}}, size, *model_);
    tower_->onSweep = [this] { sweep(); };
    tower_->onGiveUp = [this] { askToLeave(); };
    bool hasWon = model_->takeVictory(), hasFloorBelow = model_->floor()->floor() > 1;
    bool hasFloorAhead = model_->status() == paradise::INSIDE; // false after a win on the top floor
    bool hasMovedUp = hasWon && hasFloorBelow && hasFloorAhead;
    if (hasMovedUp)
        tower_->scrollToNewFloor();
    constexpr double LOOK = .3; // at the floor, before a panel covers it
    delay(LOOK, [this] { showStatus(); });
}

void ParadiseView2::showStatus()
{
    if (!model_->floor() || !tower_)
        return;
    if (model_->isSweeping())
        return sweep();
    switch (model_->status()) {
    case paradise::DEFEATED:
        return askToRevive();
    case paradise::FIRST_TOP:
        return announceChapter();
    case paradise::TOP:
        toast(TEXT_TOP);
        [[fallthrough]];
    case paradise::GIVEN_UP:
        return showOffers();
    default:
        return;
    }
}

/// At the top of a chapter for the first time: announces that the next one is open, then shows the special offers.
void ParadiseView2::announceChapter()
{
    auto here = model_->floor();
    auto next = app.configUtils->row<table::PagodaChapterInfo>(here->chapter() + 1);
    bool isNews = next && model_->markAnnounced(next->entry());
    if (!isNews) // then the player still finds the offers outside of the tower
        return;
    auto finished = app.configUtils->row<table::PagodaChapterInfo>(here->chapter());
    auto finishedName = finished ? text(finished->name()) : "";
    auto showOffersThen = [view = vz::Ref<ParadiseView2>(this)](BaseDialog::Answer) {
        if (view)
            view->showOffers();
    };
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_NEW_LAMP),
                                            .alertTxt = text(TEXT_NEW_CHAPTER, {finishedName, text(next->name())}),
                                            .closeHandle = showOffersThen,
                                            .guide = "wick"})
        ->open();
}

// --- what a floor holds

/// The player's figure walks to the floor's guard, then the player chooses one of three opponents.
void ParadiseView2::chooseEnemy(const ParadiseModel::Enemies& enemies)
{
    if (!tower_ || enemies_)
        return;
    tower_->goCall([this, enemies] { showEnemies(enemies); });
}

void ParadiseView2::showEnemies(const ParadiseModel::Enemies& enemies)
{
    constexpr int ABOVE_HEADER = 200;
    if (enemies_) // a second tap during the walk has opened the panel already
        return;
    enemies_ = add<FightInfoShowPanel>({.at = center(), .anchor = {.5f, .5f}, .z = ABOVE_HEADER}, *model_, enemies);
    header_->visible = false; // the panel has its own
    enemies_->onBack = [this] {
        header_->visible = true;
        tower_->playerRoleBackCall();
    };
}

void ParadiseView2::chooseBuff()
{
    if (!tower_ || buffs_)
        return;
    tower_->goCall([this] { showBuffs(); });
}

void ParadiseView2::showBuffs()
{
    if (buffs_)
        return;
    auto panel = vz::make<BuySpellPanel>(*model_);
    buffs_ = panel;
    panel->setClosedCall([this, panel = panel.get()] { leaveBuffs(panel->isBuyBuff()); });
    panel->open(this);
}

/// Leaves a floor with buffs. If the player has bought none, asks for confirmation; he can still choose one then.
void ParadiseView2::leaveBuffs(bool hasBought)
{
    if (hasBought)
        return model_->requestQuit(); // leaves the floor, not the tower
    auto answered = [self = vz::Ref<ParadiseView2>(this)](BaseDialog::Answer answer) {
        if (self)
            answer.value_or(false) ? self->model_->requestQuit() : self->showBuffs();
    };
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_PLEASE_CONFIRM),
                                            .alertTxt = text(TEXT_NO_BUFF),
                                            .cancelTxt = text(WORD_CANCEL),
                                            .closeHandle = answered})
        ->open();
}

/// Shows what the floor's box has brought. Before the dialog opens, the player's figure walks to the box. A second tap
/// on the way finds the box empty: then the prizes of the first one are still shown.
void ParadiseView2::showBox(const Prizes& prizes)
{
    if (!prizes.empty())
        found_ = prizes;
    if (box_)
        box_->updataData(found_);
    else if (tower_)
        tower_->goCall([this] { openBox(); });
}

void ParadiseView2::openBox()
{
    if (box_) // a second tap during the walk has opened the dialog already
        return;
    auto panel = vz::make<FloorBoxDetailPanel>(*model_, found_);
    box_ = panel;
    panel->setClosedCall([this] {
        found_ = {};
        model_->requestQuit(); // then the player leaves the floor
    });
    panel->open(this);
}

void ParadiseView2::showOffers()
{
    if (offers_ || model_->getMainData().boxes().empty())
        return;
    auto panel = vz::make<BoxDetailPanel>(*model_);
    offers_ = panel;
    panel->setClosedCall([this] {
        if (model_->isOver())
            model_->requestGiveUp(); // leaves the tower, now that the climb has ended
        else if (chapters_)
            chapters_->refresh(); // without the button for the offers if the player has bought them all
    });
    panel->open(this);
}

void ParadiseView2::sweep()
{
    if (sweep_)
        return;
    auto panel = vz::make<ThreeSweepPanel>(*model_);
    sweep_ = panel;
    panel->setClosedCall([this] {
        if (model_->isSweeping() && tower_) // closed by the player; the button opens it again
            tower_->refresh();
        else
            show();
    });
    panel->open(this);
}

/// The player has left a floor with a box or buffs.
void ParadiseView2::goUp()
{
    bool hasFloorAhead = model_->status() == paradise::INSIDE;
    if (hasFloorAhead && tower_)
        tower_->toNextFloor();
    else
        show(); // builds the top floor anew, and announces that the player has reached it
}

// --- ends

void ParadiseView2::askToRevive()
{
    if (revive_)
        return;
    auto dialog = vz::make<ParadiseReliveDialog>();
    revive_ = dialog;
    dialog->open();
}

void ParadiseView2::endRevival()
{
    if (revive_)
        revive_->close();
    revive_ = nullptr;
}

void ParadiseView2::askToLeave()
{
    if (model_->isOver())
        return model_->requestGiveUp();
    auto go = [model = std::weak_ptr(model_)] {
        if (auto live = model.lock())
            live->requestGiveUp();
    };
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_PAGODA_LEAVE),
                                            .alertTxt = text(TEXT_REALLY_LEAVE),
                                            .cancelTxt = text(WORD_CANCEL),
                                            .okFun = go})
        ->open();
}

void ParadiseView2::leaveTower()
{
    if (offers_)
        offers_->remove();
    show();
}

void ParadiseView2::back()
{
    if (tower_ && model_->isOver())
        return model_->requestGiveUp();
    pop();
}

}
