#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/rankings.h"
#include "app/manager/screens/store.h"
#include "app/manager/screens/tower.h"
#include "app/manager/toast.h"
#include "app/models/home/Door.h"
#include "app/models/tower/InfiniteModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/purchases.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/stage.h"
#include "app/views/tower/LevelDetail.h"
#include "app/views/tower/LevelPanel.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"

namespace tower {

namespace {

enum Text : int64_t {
    TEXT_STORE = 2049,
    TEXT_BUY_TITLE = 48623,
    TEXT_HOW_MANY = 48624,
    TEXT_LOCKED = 48645,
    TEXT_DONE = 48647,
    TEXT_WAS_RESET = 48648,
    TEXT_WAS_BOUGHT = 48649,
    TEXT_FLOORS = 48651,
    TEXT_RESETS = 48652,
    TEXT_BUSY = 48653,
    TEXT_RESET = 48654,
    TEXT_RULES_TITLE = 48655,
    TEXT_RESET_TITLE = 48656,
    TEXT_NO_RESETS = 48657,
    TEXT_NO_SWEEP = 48658,
    TEXT_RESET_NOW = 941001,
    TEXT_RESET_TO = 941002,
    TEXT_RESET_INFO = 941003,
    TEXT_RULES_TEXT = 9400029,
    TEXT_CLEARED = 500000034,
    TEXT_SWEEPABLE = 500000163,
    TEXT_RESETS_LEFT = 500000523,
};

constexpr vz::Color PALE{0xb9c8ff};

}

/// The endless tower: floors to fight on one after the other. After a reset, their prizes can be won again.
class InfiniteView : public BaseView
{
public:
    void build() override;
    void left() override;
    void onFocus() override;

private:
    static constexpr float FOOTER = 104, GROUND = 66; // the scene continues behind the bar's upper edge

    /// Wraps an action so that it only runs while no fight is being started.
    std::function<void()> unlessBusy(std::function<void()> action);
    void showFooter();
    vz::Label* addLine(vz::Vec2 at, const vz::TextStyle& look);
    void addProgress();
    void addResets();
    void addShortcuts();
    void showSweep();
    static void sweep();
    void openFloor(const table::TowerProgress& floor);
    void update(const TowerUpdate& update);
    void updateUI();
    void askForReset();
    void createRule();

    LastFight last_ = LastFight::None; // set by the fight that the player comes back from
    LevelPanel* floors_ = nullptr;
    PublicPanel* header_ = nullptr;
    vz::Label* cleared_ = nullptr;
    vz::Label* resets_ = nullptr;
    vz::Label* resetInfo_ = nullptr;
    vz::Button *more_ = nullptr, *reset_ = nullptr;
    vz::Label* sweepable_ = nullptr;
    vz::Node* bar_ = nullptr; // at the bottom
    vz::Button* sweep_ = nullptr;
};

static const vz::RegisterScreen<InfiniteView> registration{INFINITE_VIEW};
static const Door door{FUNCTION_TOWER, INFINITE_VIEW};

void InfiniteView::build()
{
    if (!app.infiniteModel) // the last tower screen has ended its model, see `left`
        app.infiniteModel = std::make_shared<InfiniteModel>();
    floors_ = add<LevelPanel>({.at = {0, GROUND}, .anchor = {0, 0}}, vz::Size{size.w, size.h - GROUND});
    floors_->onGuard = [this](auto& floor) { openFloor(floor); };
    floors_->onFight = [] { app.infiniteModel->fightCall(); };
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(WORD_TOWER),
                             .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_TOWER_TICKET_ENTRY},
                             .hideBg = true}));
    header_->getResWidgetByIndex(2)->setBtnVisible(false); // not for sale
    showFooter();

    listen(app.events, UPDATE_INFINITE_VIEW, &InfiniteView::update);
    auto ended = [this](const FightExit& fight) {
        if (fight.fightType == FIGHT_TYPE_TOWER)
            last_ = fight.isWon() ? LastFight::Won : LastFight::Lost;
    };
    listen(app.events, FIGHT_EXIT, ended);
    listen(app.events, FIGHT_CANCEL, ended);
}

void InfiniteView::left()
{
    app.infiniteModel = nullptr;
    BaseView::left();
}

void InfiniteView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
}

std::function<void()> InfiniteView::unlessBusy(std::function<void()> action)
{
    return [action = std::move(action)] { app.infiniteModel->isChallenging ? toast(TEXT_BUSY) : action(); };
}

// --- the bar below

void InfiniteView::showFooter()
{
    auto footer = add<vz::Node>({.anchor = {0, 0}, .z = 2}, vz::Size{size.w, FOOTER});
    footer->add<vz::NinePatch>({.at = {0, FOOTER - 20}, .anchor = {0, 1}}, "ui/bottom", vz::Size{size.w, 120});
    bar_ = addFooterRow(*footer);
    addProgress();
    addResets();
    addShortcuts();
    updateUI();
}

/// Adds a line of text to the bar. `updateUI` writes its words.
vz::Label* InfiniteView::addLine(vz::Vec2 at, const vz::TextStyle& look)
{
    return kit::label(*bar_, {.at = at, .anchor = {0, .5f}}, "", look);
}

void InfiniteView::addProgress()
{
    constexpr vz::Color GOLD{0xffe98a};
    cleared_ = addLine({20, 50}, style::LABEL.sized(22).colored(GOLD));
    sweepable_ = addLine({20, 20}, style::LABEL.sized(17).colored(PALE));
}

void InfiniteView::addResets()
{
    resets_ = addLine({326, 50}, style::LABEL.sized(18));
    resetInfo_ = addLine({326, 21}, style::LABEL.sized(15).colored(PALE));
    auto buy = [] {
        if (!app.infiniteModel->isLoaded())
            return; // the number of purchases isn't known yet, so neither is the price
        vz::make<BuyTimesDialog>(
            BuyTimesDialog::Options{.what = TOWER_RESETS,
                                    .bought = [] { return app.infiniteModel->bought(); },
                                    .buy = [](int64_t times) { app.infiniteModel->addTimesCall(times); },
                                    .title = TEXT_BUY_TITLE,
                                    .question = TEXT_HOW_MANY})
            ->open();
    };
    more_ = kit::plus(*bar_, {.at = {500, 38}}, 40, unlessBusy(buy));
    constexpr float WIDTH = 104;
    reset_ = kit::button(*bar_, {.at = {264, 38}}, text(TEXT_RESET), kit::ButtonKind::Small,
                         unlessBusy([this] { askForReset(); }), WIDTH);
}

void InfiniteView::addShortcuts()
{
    struct Shortcut
    {
        const char* icon;
        int64_t title;
        std::function<void()> open;
    };
    const Shortcut SHORTCUTS[]{
        {"ui/func_hero", WORD_HEROES, [] { app.scene->pushView(NEW_HERO_LIST_VIEW); }},
        {"ui/func_lineup", WORD_LINE_UP, [] { app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_TOWER}); }},
        {"ui/func_rules", WORD_RULES, [this] { createRule(); }},
        {"ui/func_rank", WORD_RANKING, [] { app.scene->pushView(RANKING_VIEW, RANKING_TOWER); }},
        {"ui/func_shop", TEXT_STORE, [] { app.scene->pushView(STORE_VIEW, STORE_TOWER_ENTRY); }},
    };
    float x = bar_->size.w - 562;
    for (auto& shortcut : SHORTCUTS) {
        smallFooterButton(*bar_, x, shortcut.icon, text(shortcut.title), unlessBusy(shortcut.open));
        x += 74;
    }
}

void InfiniteView::showSweep()
{
    bool canSweep = app.infiniteModel->canSweep();
    float width = canSweep ? 202 : 156;
    if (sweep_)
        sweep_->remove();
    sweep_ =
        kit::button(*bar_, {.at = {bar_->size.w - (canSweep ? 111.f : 98.f), 38}}, text(WORD_CLEAR_AT_ONCE),
                    canSweep ? kit::ButtonKind::Yellow : kit::ButtonKind::Small, unlessBusy([] { sweep(); }), width);
    sweep_->setEnabled(canSweep);
}

void InfiniteView::sweep()
{
    // The model may be newer than the button: buying a drum, which helps in a fight, only updates the model.
    if (!app.infiniteModel->canSweep())
        return toast(TEXT_NO_SWEEP);
    app.infiniteModel->sweepCall();
}

void InfiniteView::updateUI()
{
    auto& model = *app.infiniteModel;
    int64_t done = model.getNextLevel() - 1;
    cleared_->setText(text(TEXT_CLEARED) + vz::format(text(TEXT_FLOORS), done));
    sweepable_->setText(text(TEXT_SWEEPABLE) + vz::format(text(WORD_FLOOR), model.getCleanProgress()));
    resets_->setText(text(TEXT_RESETS_LEFT) + vz::format(text(TEXT_RESETS), model.getRefreshCount()));
    reset_->gray = model.getRefreshCount() <= 0;
    more_->position.x = std::max(resets_->position.x + resets_->size.w + 26, 500.f);
    resetInfo_->setText(text(TEXT_RESET_INFO, {model.floorAfterReset()}));
    showSweep();
    // The plus beside gold and diamonds opens a shop, which a fight that is about to begin would cover.
    constexpr size_t GOLD = 0, DIAMONDS = 1;
    for (size_t money : {GOLD, DIAMONDS})
        header_->getResWidgetByIndex(money)->setBtnVisible(!model.isChallenging);
}

void InfiniteView::update(const TowerUpdate& update)
{
    // If the server refuses a fight, the model asks for the tower's state again: then no fight is about to begin.
    app.infiniteModel->isChallenging = false;
    switch (update.kind) {
    case TowerUpdate::Asked:
        floors_->updateUI(std::exchange(last_, LastFight::None));
        break;
    case TowerUpdate::Reset:
        toast(TEXT_WAS_RESET);
        floors_->scrollUpFromLowestFloor();
        break;
    case TowerUpdate::Bought:
        toast(TEXT_WAS_BOUGHT);
        break;
    case TowerUpdate::Swept:
        RewardsPanel::show(update.prizes);
        floors_->scrollUpFromLowestFloor();
        break;
    }
    updateUI();
}

// --- floors

void InfiniteView::openFloor(const table::TowerProgress& floor)
{
    int64_t next = app.infiniteModel->getNextLevel();
    if (app.infiniteModel->isChallenging)
        return toast(TEXT_BUSY);
    if (next > ::tower::TOP)
        return toast(WORD_TOP_OF_TOWER);
    if (floor.progress() != next)
        return toast(floor.progress() > next ? TEXT_LOCKED : TEXT_DONE);
    auto detail = vz::make<LevelDetail>(floor);
    detail->onChallenge = [this] {
        app.infiniteModel->isChallenging = true;
        updateUI();
        floors_->goToNextLevel(); // the player walks to the guard; there the fight begins
    };
    detail->open(this);
}

void InfiniteView::askForReset()
{
    auto& model = *app.infiniteModel;
    if (!model.isLoaded())
        return;
    if (model.getRefreshCount() <= 0)
        return toast(TEXT_NO_RESETS);
    auto question = text(TEXT_RESET_NOW, {model.getNextLevel() - 1, model.getCleanProgress()}) + "\n" +
                    text(TEXT_RESET_TO, {model.floorAfterReset()});
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(TEXT_RESET_TITLE),
                                                  .alertTxt = question,
                                                  .okTxt = text(WORD_RESET),
                                                  .okFun =
                                                      [] {
                                                          if (app.infiniteModel)
                                                              app.infiniteModel->refreshCall();
                                                      }})
        ->open();
}

void InfiniteView::createRule()
{
    auto clearedFloors = app.configUtils->getVariable("TOWER_FIGHT_CLEAN_PROGRESS").number();
    vz::make<RulePanel>(text(TEXT_RULES_TITLE), text(TEXT_RULES_TEXT, {clearedFloors}), vz::Size{600, 320})->open(this);
}

}
