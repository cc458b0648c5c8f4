#include "app/views/dungeon/DungeonView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/gained.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/dungeon.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/dungeon/DungeonLeftItem.h"
#include "app/views/dungeon/DungeonMapDialog.h"
#include "app/views/dungeon/DungeonRightPanel.h"
#include "vz/Effect.h"
#include "vz/Text.h"
#include <numeric>

static const vz::RegisterScreen<dungeon::DungeonView> registration{DUNGEON_VIEW};
static const Door door{FUNCTION_DUNGEON, DUNGEON_VIEW};

namespace dungeon {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float FOOTER = 80;
constexpr int ABOVE = 200; // the header
constexpr int64_t GUIDE_FIRST = 30120;

enum Text : int64_t {
    TEXT_TITLE = 49014,
    TEXT_RULES = 530101,
    TEXT_PROGRESS = 48463,
    TEXT_ASK_RESET = 530102,
    TEXT_USE_MAP_FIRST = 48465,
};

}

void DungeonView::build()
{
    model_ = std::make_shared<DungeonModel>();
    listenToRun();
    showBg("view/kitchen")->tint = vz::Color(0x6a66a0);
    showList();
    showFooter();
    attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY}}));
    showProgress();
}

void DungeonView::onFocus()
{
    nextFrame([] { app.guideModel->check(GUIDE_FIRST); });
}

void DungeonView::listenToRun()
{
    listen(app.events, DungeonModel::INIT_WHOLE_DUNGEON_PANEL, &DungeonView::showRun);
    listen(app.events, DungeonModel::UPDATE_WHOLE_DUNGEON_PANEL, &DungeonView::updateUI);
    listen(app.events, DungeonModel::UPDATE_DUNGEON_RIGHT_PANEL, [this] {
        if (step_)
            step_->refreshUI();
    });
    listen(app.events, DungeonModel::SHOW_BUY_DUNGEON_SOTRE_REWARDS, &DungeonView::showRewards);
    listen(app.events, DungeonModel::SHOW_DUNGEON_GET_BOX_REWARD, &DungeonView::openBox);
}

// --- list of steps

void DungeonView::showList()
{
    constexpr float TOP = 82;
    list_ = add<vz::GridView<int64_t>>(
        {.at = {10, FOOTER + 4}, .anchor = {0, 0}, .z = 2},
        vz::GridOptions{.view = {DungeonLeftItem::SIZE.w, size.h - FOOTER - TOP - 4}, .cell = DungeonLeftItem::SIZE},
        [this](int64_t step, int) { return vz::make<DungeonLeftItem>(step, model_->statusOf(step)); });
    list_->onFilled = [this] { gotoNowIndex(); };
}

void DungeonView::gotoNowIndex()
{
    if (auto cell = list_->cell(static_cast<int>(model_->curProgress()) - 1))
        list_->scrollToChild(*cell, .3f);
}

void DungeonView::showRun()
{
    std::vector<int64_t> steps(static_cast<size_t>(model_->maxProgress()));
    std::iota(steps.begin(), steps.end(), 1);
    list_->fill(steps);
    showProgress();
    showStep();
}

/// Shows the next step of the run.
void DungeonView::updateUI()
{
    for (int i = 0; i < list_->count(); i++)
        if (auto cell = list_->cell<DungeonLeftItem>(i))
            cell->updateUI(model_->statusOf(i + 1));
    gotoNowIndex();
    showProgress();
    showStep();
}

void DungeonView::showStep()
{
    if (step_)
        step_->remove();
    constexpr Size PANEL = DungeonRightPanel::SIZE;
    float fitting = std::min(1.f, (size.w - DungeonLeftItem::SIZE.w - 26) / PANEL.w);
    step_ = add({.at = {(size.w + DungeonLeftItem::SIZE.w + 10) / 2, FOOTER + 10 + PANEL.h / 2},
                 .anchor = {.5f, .5f},
                 .z = 1,
                 .scale = fitting},
                DungeonRightPanel::make(*model_));
}

// --- bar at the bottom

void DungeonView::showFooter()
{
    auto footer =
        add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 3}, "ui/bottom", Size{size.w, FOOTER});
    smallFooterButton(*footer, 56, "ui/func_hero", text(WORD_HERO), [] { app.scene->pushView(HERO_VIEW, {}); });
    auto help = smallFooterButton(*footer, 142, "ui/func_rules", text(WORD_HELP), [this] {
        vz::make<RulePanel>(text(WORD_HELP), text(TEXT_RULES), Size{550, 370})->open(this);
    });
    smallFooterButton(*footer, 228, "ui/item_scroll", text(WORD_DUNGEON_MAP), [this] { showMap(); });
    app.guideModel->setCheckPoint(GUIDE_FIRST, help, FUNCTION_DUNGEON);

    progress_ = kit::label(*footer, {.at = {size.w - 250, 38}, .anchor = {1, .5f}}, "", style::LABEL.sized(19));
    resets_ = kit::label(*footer, {.at = {size.w - 214, 38}}, "", style::LABEL.sized(19));
    reset_ = kit::button(*footer, {.at = {size.w - 96, 38}}, text(WORD_RESET), kit::ButtonKind::Small,
                         [this] { askReset(); });
}

void DungeonView::showProgress()
{
    auto& info = model_->baseInfo();
    auto shown = [&](int64_t value) { return info ? std::to_string(value) : "--"; };
    auto& run = info ? *info : msg::DungeonBaseInfo::default_instance();
    int64_t fightsWon = run.fight_progress(), fightsToSweep = run.refresh_clean_fight_progress();
    progress_->setText(vz::format(text(TEXT_PROGRESS), shown(fightsWon), shown(fightsToSweep)));
    constexpr int IF_MISSING = 1;
    int64_t resetsLeft = run.refresh_cnt(), resetsPerDay = setting("DUNGEON_DAILY_REFRESH_NUM", IF_MISSING);
    resets_->setText(fmt::format("({}/{})", shown(resetsLeft), resetsPerDay));
    reset_->setEnabled(resetsLeft > 0);
}

void DungeonView::showMap()
{
    vz::make<DungeonMapDialog>(model_->getMapNum(), [this] { model_->reqGetTreasureRewards(); })->open(this);
}

/// Asks whether to begin a new run. The player can then sweep the fights of the best run, for a part of their prizes.
void DungeonView::askReset()
{
    bool hasWholeMap = model_->getMapNum() >= MAX_MAP_NUM; // it has to be used before the next run
    if (hasWholeMap)
        return sendToMap();
    int64_t fightsToSweep = model_->baseInfo()->refresh_clean_fight_progress();
    int64_t percentOfPrizes = app.role().getVipTimes(VIP_DUNGEON_SWEEP);
    ConfirmDialogData data{.titleTxt = text(WORD_REMINDER),
                           .alertTxt = text(TEXT_ASK_RESET, {fightsToSweep, percentOfPrizes}),
                           .okTxt = text(WORD_ALL_RIGHT),
                           .cancelTxt = text(WORD_CALL_OFF),
                           .okFun = [model = std::weak_ptr(model_)] {
                               if (auto alive = model.lock())
                                   alive->refreshDungeonData();
                           }};
    vz::make<AlertDialog>(std::move(data))->open();
}

/// Says that a whole map has to be used before a new run can begin, and opens the map.
void DungeonView::sendToMap()
{
    ConfirmDialogData data{.titleTxt = text(WORD_REMINDER),
                           .alertTxt = text(TEXT_USE_MAP_FIRST),
                           .okTxt = text(WORD_ALL_RIGHT),
                           .okFun = [self = vz::Ref<DungeonView>(this)] {
                               if (self)
                                   self->showMap();
                           }};
    vz::make<AlertDialog>(std::move(data))->open();
}

// --- prizes

/// Shows the prizes, and then the next step if this one is over.
void DungeonView::showRewards(const DungeonModel::Gains& gains)
{
    auto gained = withoutEmpty(gains.prizes);
    constexpr double PAUSE = .1; // the finished step is seen again for a moment, so that the change is noticed
    auto then = [self = vz::Ref<DungeonView>(this), movesOn = gains.updatePanel] {
        if (self && movesOn)
            self->after(PAUSE, [self] { self->updateUI(); });
    };
    if (gained.empty())
        then();
    else
        RewardsPanel::show(gained, then);
}

/// The box shakes and opens. Its prizes are shown at the end of this animation, or as soon as the player taps.
void DungeonView::openBox(const Prizes& prizes)
{
    auto mask = createMaskPanel(.6f);
    auto showPrizesOnce = [this, mask = vz::Ref<MaskLayer>(mask), prizes] {
        if (!mask)
            return;
        mask->remove();
        showRewards({.prizes = prizes, .updatePanel = true});
    };
    mask->onClick = [showPrizesOnce](Vec2) { showPrizesOnce(); };
    add({.at = center(), .z = ABOVE}, mask);
    auto box = mask->add<vz::Sprite>({.at = mask->center(), .z = 1, .scale = 1.2f}, "ui/dungeon_box_shut");
    box->run(seq(vz::repeat(4, seq(vz::rotateTo(-5, .12f), vz::rotateTo(5, .12f))), vz::rotateTo(0, .06f),
                 vz::call([box] { box->show("ui/dungeon_box_open"); })));
    mask->add<vz::Effect>({.at = mask->center(), .scale = 1.4f}, "effects/effect_awaken_box/skeleton")
        ->play("effect", vz::ONCE, showPrizesOnce);
}

}
