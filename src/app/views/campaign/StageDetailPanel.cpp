#include "app/views/campaign/StageDetailPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/rules/stars.h"
#include "app/views/campaign/SweepReviewPanel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/advisedPower.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"
#include "table/items.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include <fmt/ranges.h>

namespace campaign {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size PANEL{296, 476};
constexpr float LEFT = 28, ICON = 52, GAP = 7;
constexpr float COSTS = 136; // height of their line
constexpr vz::Color QUIET{0xb9c8ff}, GOLD{0xffe98a};

enum Text : int64_t {
    TEXT_ASK_RESET = 48986,
    TEXT_FOES = 990011,
    TEXT_DROPS = 990012,
    TEXT_REST = 990014,
    TEXT_RESET = 990015,
    TEXT_SWEEP_VIP = 990211,
    TEXT_CLOSED_TODAY = 990203,
    TEXT_OPEN_DAYS = 990204,
    TEXT_NEEDS_STAGE = 990216,
};

/// The enemies of a stage: each kind once, the boss first.
std::vector<const table::NpcInfo*> foesOf(const Stage& stage)
{
    std::vector<const table::NpcInfo*> foes;
    std::set<int64_t> known;
    for (int64_t entry : stage.groups)
        if (auto group = app.configUtils->getNpcGroupInfo(entry))
            for (int64_t unit : group->npc())
                if (auto npc = unit ? app.configUtils->getNpcInfoByNpcEntry(unit) : nullptr)
                    if (known.insert(npc->hero_entry()).second)
                        foes.push_back(npc);
    std::ranges::stable_sort(foes, std::greater(), [](auto npc) { return npc->class_(); });
    return foes;
}

/// A stage's description; for daily stages, the days on which they are open.
std::string wordsOf(const Stage& stage)
{
    auto dailyChapter = stage.isDaily() ? app.configUtils->getDailyChapterInfo(stage.chapter) : nullptr;
    if (!dailyChapter)
        return stage.description ? text(stage.description) : "";
    std::string days;
    for (double day : Setting(dailyChapter->open_days()).numbers())
        days += day == 7 ? "日" : chineseNumber(static_cast<int64_t>(day));
    auto words = text(TEXT_OPEN_DAYS, {days});
    return LevelModel::isChapterOpen(stage.chapter) ? words : fmt::format("{}　{}", text(TEXT_CLOSED_TODAY), words);
}

}

StageDetailPanel::StageDetailPanel(LevelViewParam& open) : Node(PANEL), openedFor_(open) {}

void StageDetailPanel::show(const Stage& stage)
{
    removeChildren();
    auto window = kit::panel(*this, {.at = center(), .z = -1}, PANEL);
    window->touchable = true;
    window->onTouch = [](const vz::Touch&) { return true; };
    float middle = PANEL.w / 2;
    kit::label(*this, {.at = {middle, PANEL.h - 46}}, stage.title(), style::TITLE.sized(24))
        ->shrinkTo(PANEL.w - 50, 14);
    if (!stage.isDaily()) {
        auto& model = *app.levelModel;
        kit::stars(*this, {.at = {middle, PANEL.h - 78}}, static_cast<int>(model.starsOf(stage.entry)), MAX_STARS, 30);
        if (model.getStageStatus(stage.entry, stage.kind) != LevelModel::Locked)
            kit::iconButton(*this, {.at = {PANEL.w - 38, PANEL.h - 75}}, "ui/func_replay", 38,
                            [entry = stage.entry] { app.levelModel->requestRecentPassInfo(entry); });
    }
    kit::label(*this, {.at = {middle, PANEL.h - 113}}, wordsOf(stage),
               style::LABEL.sized(15).colored(QUIET).wrapped(PANEL.w - 50));
    showFoes(stage);
    showDrops(stage);
    showCosts(stage);
    if (auto lock = app.levelModel->lockOf(stage))
        showLock(lock);
    else
        showActions(stage);
}

/// Shows items in a row. When there are more than fit, half of the next one is visible.
template<class Records>
void StageDetailPanel::showRow(float y, const Records& records, auto makeCell)
{
    constexpr float ROOM = 5; // margin for marks and numbers at the edges
    using Record = std::ranges::range_value_t<Records>;
    add<vz::GridView<Record>>({.at = {LEFT - ROOM, y}, .anchor = {0, .5f}},
                              vz::GridOptions{.view = {PANEL.w - LEFT - 18 + ROOM, ICON + 2 * ROOM},
                                              .cell = {ICON, ICON},
                                              .gap = {GAP, GAP},
                                              .margin = {.left = ROOM, .top = ROOM},
                                              .way = vz::ScrollView::Way::Sideways},
                              makeCell)
        ->fill(records);
}

void StageDetailPanel::showFoes(const Stage& stage)
{
    kit::label(*this, {.at = {LEFT, PANEL.h - 142}, .anchor = {0, .5f}}, text(TEXT_FOES), style::LABEL.colored(GOLD));
    showRow(PANEL.h - 190, foesOf(stage), [](auto foe, int) -> vz::Ptr<Node> {
        auto head = vz::make<HeroIcon>(
            HeroIcon::Data{.entry = foe->hero_entry(), .quality = foe->quality(), .level = foe->level()}, ICON);
        head->showHeroInfoTip();
        return head;
    });
}

void StageDetailPanel::showDrops(const Stage& stage)
{
    kit::label(*this, {.at = {LEFT, PANEL.h - 240}, .anchor = {0, .5f}}, text(TEXT_DROPS), style::LABEL.colored(GOLD));
    auto isWanted = [this, entry = stage.entry](auto& prize) {
        return prize.refer() == openedFor_.item_entry && openedFor_.isWantedFrom(entry);
    };
    auto drops = app.roleModel->getItemsByDropId(stage.drops);
    std::ranges::stable_partition(drops, isWanted); // puts the wanted item first
    showRow(PANEL.h - 288, drops, [isWanted](auto& prize, int) -> vz::Ptr<Node> {
        auto item = vz::make<Item>(Item::Data{.entry = prize.refer(), .category = prize.category()}, ICON);
        item->setSelected(isWanted(prize));
        return item;
    });
}

void StageDetailPanel::showCosts(const Stage& stage)
{
    showAdvisedPower(*this, {.at = {LEFT, COSTS}}, stage.ability);
    if (stage.energy > 0)
        kit::price(*this, {.at = {PANEL.w - 52, COSTS}, .anchor = {.5f, .5f}}, "ui/res_energy",
                   std::to_string(stage.energy), style::LABEL.sized(20),
                   kit::Cost{ITEM_ENERGY_ENTRY, stage.energy}); // red while the player has too little
}

void StageDetailPanel::showLock(const LevelModel::Lock& lock)
{
    std::vector<std::string> needs;
    if (lock.level)
        needs.push_back(text(WORD_NEEDS_LEVEL, {lock.level}));
    if (auto before = app.levelModel->stage(lock.stage))
        needs.push_back(text(TEXT_NEEDS_STAGE, {before->title()}));
    add<vz::Sprite>({.at = {PANEL.w / 2, 82}}, "ui/func_lock")->size = {44, 44};
    kit::label(*this, {.at = {PANEL.w / 2, 46}}, fmt::format("{}", fmt::join(needs, "　")),
               style::LABEL.colored(colors::LABEL_TEXT_RED))
        ->shrinkTo(PANEL.w - 50, 12);
}

/// Shows the buttons to sweep and to fight. When a stage of the road has no fights left today, there is a button that
/// buys more instead.
void StageDetailPanel::showActions(const Stage& stage)
{
    auto rest = app.levelModel->restTimes(stage); // today's remaining fights; empty: no limit
    bool hasFightsLeft = rest != 0;
    if (stage.isDaily()) {
        bool canFight = hasFightsLeft && LevelModel::isChapterOpen(stage.chapter);
        addSweepButton(stage, canFight);
        return addFightButton(stage, canFight);
    }
    if (rest)
        kit::label(*this, {.at = {PANEL.w / 2, 108}}, text(TEXT_REST, {*rest}), style::LABEL.sized(15));
    if (!hasFightsLeft)
        return showReset(stage);
    addSweepButton(stage, hasFightsLeft);
    addFightButton(stage, hasFightsLeft);
}

/// Players need a certain VIP level to sweep daily stages; the level is shown until they have it.
void StageDetailPanel::addSweepButton(const Stage& stage, bool canFight)
{
    auto& model = *app.levelModel;
    constexpr float SWEEP = 72;
    auto sweep = kit::button(
        *this, {.at = {SWEEP, 56}}, text(WORD_SWEEP), kit::ButtonKind::Small,
        [this, stage] {
            constexpr int64_t ONCE = 1;
            if (stage.isDaily()) // only one sweep at a time
                return SweepReviewPanel::sweep(stage, ONCE, openedFor_);
            vz::make<SweepReviewPanel>(stage, openedFor_)->open();
        },
        98);
    sweep->setEnabled(model.canSweep(stage) && canFight);
    if (stage.isDaily() && model.getSweepVip() > app.roleModel->getVip())
        kit::label(*this, {.at = {SWEEP, 96}}, text(TEXT_SWEEP_VIP, {model.getSweepVip()}),
                   style::LABEL.sized(14).colored(QUIET));
}

void StageDetailPanel::addFightButton(const Stage& stage, bool canFight)
{
    auto fight = kit::button(
        *this, {.at = {PANEL.w - 98, 56}}, text(WORD_CHALLENGE), kit::ButtonKind::Yellow,
        [stage] {
            if (app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) < stage.energy)
                return openSourceOf(ITEM_ENERGY_ENTRY);
            app.levelModel->requestChallenges(stage);
        },
        150);
    fight->setEnabled(canFight);
}

/// Shows the button that buys more fights of the stage for today. The price rises each time.
void StageDetailPanel::showReset(const Stage& stage)
{
    auto record = app.roleModel->getStages().find(stage.entry); // is there, as the player has fought here today
    int64_t boughtToday = record->second.reset_cnt();
    int64_t price = app.levelModel->getCostForReset(boughtToday + 1); // 0: no more can be bought today
    kit::button(
        *this, {.at = {PANEL.w / 2, 56}}, text(TEXT_RESET), kit::ButtonKind::Blue,
        [this, stage, price] { askReset(stage, price); }, 200)
        ->setEnabled(price > 0);
}

void StageDetailPanel::askReset(const Stage& stage, int64_t price)
{
    auto buyFights = [entry = stage.entry, price] {
        if (diamondEnoughJudge(price))
            app.levelModel->requestRest(entry);
    };
    vz::make<RefreshConfirm>(RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price)}},
                                                     .question = text(TEXT_ASK_RESET),
                                                     .pay = buyFights})
        ->open();
}

}
