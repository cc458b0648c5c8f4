#include "app/config/TrialPlan.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/trials.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/models/trials/TrialModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/advisedPower.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/GridView.h"
#include "vz/Text.h"
#include "vz/at.h"
#include "vz/ranges.h"

namespace trials {

namespace {

enum Text : int64_t {
    TEXT_TITLE = 1093,
    TEXT_CHALLENGE = 2393,
    TEXT_CLOSED = 99000020,
    TEXT_NEVER_WON = 990601,
    TEXT_WIN_ONE_BEFORE = 990602,
};

struct Trial
{
    int64_t kind;
    int64_t name, description;
    int64_t function;
    int64_t stage;         // the fight has this stage's background
    std::string_view home; // background of the card
};
constexpr Trial TRIALS[]{
    {1, 2372, 2373, FUNCTION_GOLD_TRAIN, 12, "hub/trial_desert"},
    {2, 2374, 2375, FUNCTION_MEDICAMENT_TRAIN, 13, "hub/trial_kitchen"},
    {3, 2378, 2379, FUNCTION_FEMAL_TRAIN, 14, "hub/trial_castle"},
    {4, 2376, 2377, FUNCTION_MAN_TRAIN, 15, "hub/trial_volcano"},
};

bool isOpenToday(int64_t kind)
{
    return vz::contains(trialPlan(*app.configUtils, kind).days, int64_t{app.timeUtils.getTodayWeekNum()});
}

/// The figure of a trial's keeper.
int64_t keeperOf(int64_t kind)
{
    auto first = app.configUtils->getTrialsInfo(kind).first();
    auto keeper = first ? app.configUtils->getMaxClassNpcByGroupId(first->npc_group()).first : nullptr;
    return keeper ? imageOfHero(keeper->hero_entry()) : 0;
}

/// Chooses one of the six difficulties, then fights, or skips the fight.
class TrialDifficultyDialog : public BaseConfirmDialog
{
public:
    TrialDifficultyDialog(const Trial& trial, std::shared_ptr<TrialModel> model)
        : BaseConfirmDialog(
              {.titleTxt = text(trial.name), .okTxt = text(TEXT_CHALLENGE), .size = {520, 470}, .guide = ""}),
          trial_(trial), model_(std::move(model)), highest_(model_->highest(trial.kind)),
          chosen_(model_->difficultyToOffer(trial.kind))
    {}

    void build() override
    {
        BaseConfirmDialog::build();
        // The button for cancelling skips the fight here.
        cancelBtn->setTitle(text(WORD_CLEAR_AT_ONCE));
        cancelBtn->onClick = [this] { finishAtOnce(); };
        if (app.role().getVip() < TrialModel::minVipToPlayAll())
            showOkOnly(); // without the skip button
        vz::Size row{infoWarpBg->size.w - 28, 66};
        list_ = infoWarpBg->add<vz::GridView<const table::TrialsInfo*>>(
            {.at = {14, 12}, .anchor = {0, 0}},
            vz::GridOptions{.view = {row.w, infoWarpBg->size.h - 24}, .cell = row, .gap = {0, 6}},
            [this, row](const table::TrialsInfo* info, int) { return difficultyRow(*info, row); });
        std::vector<const table::TrialsInfo*> rows;
        for (auto& info : app.configUtils->getTrialsInfo(trial_.kind))
            rows.push_back(&info);
        std::ranges::sort(rows, {}, [](auto info) { return info->difficulty(); });
        list_->fill(rows);
        updateSkipButton();
        // The highest open difficulty is in sight.
        list_->scrollTo(100 * static_cast<float>(std::max<int64_t>(highest_ - 2, 0)) / static_cast<float>(rows.size()));
    }

private:
    vz::Ptr<vz::Node> difficultyRow(const table::TrialsInfo& info, vz::Size size)
    {
        auto cell = vz::make<vz::Button>(vz::Button::Options{.size = size, .zooms = false});
        bool hasPlayerLevel = app.role().getRoleLevel() >= info.unlock_level();
        bool isOpen = info.difficulty() <= highest_ && hasPlayerLevel;
        kit::row(*cell, {.at = cell->center(), .z = -1}, size,
                 !isOpen                        ? kit::Row::Done
                 : info.difficulty() == chosen_ ? kit::Row::Gold
                                                : kit::Row::Plain);
        auto prize = static_cast<int64_t>(vz::toNumber(info.award_icon()).value_or(0));
        cell->add<Item>({.at = {44, size.h / 2}}, Item::Data{prize}, 54.f);
        kit::label(*cell, {.at = {86, size.h / 2 + 12}, .anchor = {0, .5f}}, text(info.name()), style::PAPER.sized(21));
        auto powers = trialPlan(*app.configUtils, trial_.kind).powers;
        showAdvisedPower(*cell, {.at = {86, size.h / 2 - 14}}, vz::at(powers, info.difficulty() - 1),
                         Ground::Parchment);
        auto lock = hasPlayerLevel ? text(TEXT_WIN_ONE_BEFORE) : text(WORD_OPENS_AT_LEVEL, {info.unlock_level()});
        if (!isOpen)
            kit::label(*cell, {.at = {size.w - 18, size.h / 2}, .anchor = {1, .5f}}, lock,
                       style::PAPER.sized(17).colored(style::NOT_ENOUGH));
        else if (model_->isWon(trial_.kind, info.difficulty()))
            cell->add<vz::Sprite>({.at = {size.w - 40, size.h / 2}}, "ui/row_check_done")->size = {36, 36};
        cell->onClick = [this, difficulty = info.difficulty(), isOpen, lock] {
            if (!isOpen)
                return toast(lock);
            chosen_ = difficulty;
            for (int i = 0; i < list_->count(); i++)
                list_->refresh(i, list_->record(i));
            updateSkipButton();
        };
        return cell;
    }

    /// The fight can only be skipped on difficulties that the player has won before.
    void updateSkipButton() { cancelBtn->gray = !model_->isWon(trial_.kind, chosen_); }

    void onOk() override { model_->requestChallenge(trial_.kind, chosen_, trial_.stage); }

    void finishAtOnce()
    {
        if (!model_->isWon(trial_.kind, chosen_))
            return toast(TEXT_NEVER_WON);
        model_->TrialsOnekeyReq(trial_.kind, chosen_);
        close();
    }

    const Trial& trial_;
    std::shared_ptr<TrialModel> model_;
    int64_t highest_;
    int64_t chosen_;
    vz::GridView<const table::TrialsInfo*>* list_ = nullptr;
};

/// A trial's card: its keeper walks in and says what can be won.
class TrialItem : public vz::Button
{
public:
    TrialItem(const Trial& trial, std::shared_ptr<TrialModel> model)
        : Button({.size = SIZE, .zooms = false}), trial_(trial), model_(std::move(model))
    {}
    static constexpr vz::Size SIZE{500, 224};

    void build() override
    {
        Button::build();
        kit::row(*this, {.at = center(), .z = -2}, SIZE, kit::Row::Blue);
        auto image = keeperOf(trial_.kind);
        auto window = add<vz::Node>({.at = {8, 8}, .anchor = {0, 0}, .z = -1}, vz::Size{196, SIZE.h - 16});
        window->clips = true;
        home_ = window->add<vz::Sprite>({.at = window->center(), .z = -1}, trial_.home);
        keeper_ = window->add<Role>({.at = {-120, 32}}, image, .7f);
        kit::label(*this, {.at = {214, 180}, .anchor = {0, .5f}}, text(trial_.name), style::TITLE.sized(28));
        kit::label(*this, {.at = {214, 126}, .anchor = {0, .5f}}, text(trial_.description),
                   style::LABEL.sized(16).wrapped(274).aligned(vz::Align::Left));
        state_ = kit::label(*this, {.at = {214, 82}, .anchor = {0, .5f}}, "", style::LABEL.sized(18));
        go_ = kit::button(*this, {.at = {SIZE.w - 90, 44}}, text(TEXT_CHALLENGE), kit::ButtonKind::Small,
                          [this] { clickCall(); });
        onClick = [this] { clickCall(); };
        listen(app.events, TRIAL_INFO_CHANGE, &TrialItem::update);
        update();
    }

    void peopleMoveIn() { keeper_->moveTo({98, 32}, 260); }

    void clickCall()
    {
        if (!app.role().conditionsTest(trial_.function))
            return;
        if (!isOpenToday(trial_.kind))
            return toast(TEXT_CLOSED);
        vz::make<TrialDifficultyDialog>(trial_, model_)->open();
    }

private:
    void update()
    {
        int64_t plays = trialPlan(*app.configUtils, trial_.kind).plays;
        int64_t left = std::max<int64_t>(0, plays - model_->getTrialInfoByClass(trial_.kind).fight_times());
        bool isOpen = app.role().isOpen(trial_.function), isToday = isOpenToday(trial_.kind);
        auto function = app.configUtils->getFunctionByEntry(trial_.function);
        state_->setText(!isOpen    ? app.role().getFunctionLockText(function)
                        : !isToday ? text(TEXT_CLOSED)
                                   : fmt::format("{}{}/{}", text(WORD_TIMES_LEFT), left, plays));
        state_->setColor(isOpen && isToday && left ? vz::Color(0x8be07a) : style::NOT_ENOUGH_DARK);
        keeper_->gray = home_->gray = !isOpen;
        go_->setEnabled(isOpen && isToday && left > 0);
    }

    const Trial& trial_;
    std::shared_ptr<TrialModel> model_;
    vz::Sprite* home_ = nullptr;
    Role* keeper_ = nullptr;
    vz::Label* state_ = nullptr;
    vz::Button* go_ = nullptr;
};

}

static std::vector<const Trial*> trialsInOrderOfUnlocking()
{
    std::vector<const Trial*> order;
    for (auto& trial : TRIALS)
        order.push_back(&trial);
    std::ranges::sort(order, {}, [](auto trial) {
        auto function = app.configUtils->getFunctionByEntry(trial->function);
        return std::pair(function ? function->player_level() : 0, trial->function);
    });
    return order;
}

/// Some cards are pointed at by a step of the tutorial, which is shown if it is due.
static void showGuide(TrialItem* card, int64_t function)
{
    static constexpr std::pair<int64_t, int> GUIDES[]{{FUNCTION_GOLD_TRAIN, 20620}, {FUNCTION_MAN_TRAIN, 20680}};
    for (auto [own, step] : GUIDES)
        if (own == function) {
            app.guideModel->setCheckPoint(step, card, FUNCTION_DAILY_TRAIN, [card] { card->clickCall(); });
            app.guideModel->check(step);
        }
}

/// The daily trials.
class TrainViewNew : public BaseView
{
public:
    void build() override;
    double onLoseFocus() override;

private:
    void showTrials();

    std::shared_ptr<TrialModel> model_ = std::make_shared<TrialModel>();
    bool isShown_ = false;
};

static const vz::RegisterScreen<TrainViewNew> registration{TRAIN_VIEW};
static const Door door{FUNCTION_DAILY_TRAIN, TRAIN_VIEW};
static const Door gold{FUNCTION_GOLD_TRAIN, TRAIN_VIEW};
static const Door potions{FUNCTION_MEDICAMENT_TRAIN, TRAIN_VIEW};
static const Door stones{FUNCTION_FEMAL_TRAIN, TRAIN_VIEW};
static const Door treasure{FUNCTION_MAN_TRAIN, TRAIN_VIEW};

void TrainViewNew::build()
{
    showBg("ui/bg_trials");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 60));
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}))->showEnterAction();
    listen(app.events, TRIAL_INFO_CHANGE, &TrainViewNew::showTrials);
    listen(app.events, TRIALS_ONE_KEY_RES, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    model_->query(); // the reply brings TRIAL_INFO_CHANGE, and with it the cards
}

/// Once the trials' state is known, their cards appear one after the other. Later each card updates itself.
void TrainViewNew::showTrials()
{
    if (std::exchange(isShown_, true))
        return;
    auto order = trialsInOrderOfUnlocking();
    float zoom = std::min(1.f, size.w / 1040); // two beside each other
    for (size_t i = 0; i < order.size(); i++) {
        vz::Vec2 at{i % 2 ? 262.f : -262.f, i / 2 ? -144.f : 104.f};
        auto card =
            add<TrialItem>({.at = center() + at * zoom, .anchor = {.5f, .5f}, .scale = zoom}, *order[i], model_);
        card->visible = false;
        card->after(.1 * static_cast<double>(i), [card, function = order[i]->function] {
            card->visible = true;
            card->peopleMoveIn();
            showGuide(card, function);
        });
    }
}

double TrainViewNew::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_DAILY_TRAIN); // the tutorial can't point at the cards any more
    return BaseView::onLoseFocus();
}

}
