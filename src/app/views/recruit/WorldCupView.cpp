#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/recruit.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/recruit/WorldCupModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/worldcup.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "app/views/common/purchases.h"
#include "app/views/recruit/StoreShelf.h"
#include "table/functions.pb.h"
#include "table/rewards.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/TabGroup.h"
#include "vz/bits.h"
#include "vz/calendar.h"

namespace recruit {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_RECORDS = 500000074,
    TEXT_BETS = 500000460,
    TEXT_BACK_HIM = 990070,
    TEXT_STAGE,
    TEXT_FINAL,
    TEXT_CHAMPION,
    TEXT_WAITS,
    TEXT_WON,
    TEXT_LOST,
    TEXT_RULES_BODY,
    TEXT_POINTS,
    TEXT_TEAM,
    TEXT_BETS_LEFT = 990404,
    TEXT_ENDS_IN,
    TEXT_QUESTION,
    TEXT_NEXT_CUP = 996151,
};

std::string teamOf(int64_t hero)
{
    return text(TEXT_TEAM, {displayInfo(hero, TYPE_HERO).name});
}

}

/// A cup between teams of heroes: players bet on the winners of the day's matches.
class WorldCupView : public BaseView
{
public:
    void build() override;
    void left() override;

private:
    enum Tab { BETS, STORE, RECORDS };
    using Slot = WorldCupModel::Slot;

    void createTabs(vz::Vec2 at);
    void showTab(int tab);
    void showBets();
    void showDeadline(vz::Vec2 at);
    int64_t betsLeft() const;
    int64_t price() const;
    void bet(const Slot& side);
    vz::Ptr<vz::Node> matchCell(const Slot& left);
    void showSide(vz::Node& cell, const Slot& side, bool isLeft, bool canBet);
    vz::Ptr<vz::Node> recordCell(const msg::WorldcapStake& stake) const;
    void showNewlyOpened(int64_t boxes);
    void updateScore();
    const table::MatchBetInfo* betTermsToday() const;

    static constexpr Size MATCH{880, 92};

    WorldCupModel model_;
    vz::TabGroup<int>* tabs_ = nullptr;
    vz::Node* panel_ = nullptr;
    vz::Node* content_ = nullptr;
    ScoreBarNode* score_ = nullptr;
};

static const vz::RegisterScreen<WorldCupView> registration{WORLDCUP_VIEW};
static const Door door{FUNCTION_WORLDCUP, WORLDCUP_VIEW};

void WorldCupView::build()
{
    showBg("image/common/bg/worldcup_bg.png");
    attach(vz::make<PublicPanel>(
               PublicPanel::Options{.pageName = functionName(FUNCTION_WORLDCUP), .resType = {ITEM_DIAMOND_ENTRY}}))
        ->showEnterAction();
    Size window{std::min(996.f, size.w - 16), 420};
    float left = (size.w - window.w) / 2;
    createTabs({left + 30, 98 + window.h - 6});
    panel_ = kit::panel(*this, {.at = {left, 98}, .anchor = {0, 0}}, window);
    content_ = panel_->add<Node>({.at = {30, 26}, .anchor = {0, 0}}, Size{window.w - 60, window.h - 52});
    score_ = add<ScoreBarNode>({.at = {left + 60, 12}, .anchor = {0, 0}}, window.w - 120);
    score_->onClaim = [this](int box) { model_.rewardBoxReq(box); };
    rulesButton(*this, {.at = {size.w - 44, size.h - 100}, .z = 2}, WORD_REGULATIONS, TEXT_RULES_BODY);

    // Each query brings first the matches, then the player's own bets. The first matches make the tabs appear; the bets
    // redraw the tab that is open.
    listen(model_.events, WorldCupModel::WorldCupQueryRes, [this] {
        if (!tabs_->count())
            tabs_->fill({BETS, STORE, RECORDS});
    });
    listen(model_.events, WorldCupModel::WorldCupBetSuccess, &WorldCupView::updateScore);
    listen(model_.events, WorldCupModel::WORLD_CUP_HISTORY_RES, [this] {
        if (tabs_->count() && tabs_->value() != STORE)
            showTab(tabs_->value());
    });
    listen(model_.events, WorldCupModel::WorldCupRewardBoxStatusRes, &WorldCupView::showNewlyOpened);
    model_.quaryBetInfoReq();
}

/// The tabs appear once the matches are known.
void WorldCupView::createTabs(vz::Vec2 at)
{
    tabs_ = add<vz::TabGroup<int>>({.at = at}, vz::TabGroup<int>::Options{.gap = 6}, [](int tab, int) {
        constexpr int64_t TITLES[] = {TEXT_BETS, WORD_DRAW_STORE, TEXT_RECORDS};
        return kit::topTab(text(TITLES[tab]), 140);
    });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](int tab) { showTab(tab); };
}

/// `boxes` has a bit for each box that was just opened.
void WorldCupView::showNewlyOpened(int64_t boxes)
{
    updateScore();
    int64_t number = 0;
    for (auto& box : prizeBoxesOf("WORLDCAP_BOXES"))
        if (vz::hasBit(boxes, ++number))
            RewardsPanel::show(app.role().getItemsByDropId(box.drop));
}

/// Also closes the purchase dialog, which would outlive the screen.
void WorldCupView::left()
{
    app.events.dispatch(CLOSE_COMMONBUYDIALOG_EVENT);
    BaseView::left();
}

void WorldCupView::showTab(int tab)
{
    content_->removeChildren();
    if (tab == BETS)
        return showBets();
    if (tab == STORE) {
        content_->add<StoreShelf>({.anchor = {0, 0}},
                                  std::vector<int64_t>{STORE_WORLDCUP_NOREFRESH_ENTRY, STORE_WORLDCUP_ENTRY},
                                  content_->size);
        return;
    }
    auto list = listWithPlaceholders<msg::WorldcapStake>(
        *content_, {.at = {content_->size.w / 2, 0}, .anchor = {.5f, 0}},
        vz::GridOptions{.view = {MATCH.w, content_->size.h}, .cell = {MATCH.w, 62}, .gap = {0, 5}},
        [this](const msg::WorldcapStake& stake, int) { return recordCell(stake); });
    list->fill(model_.history());
}

/// Today's matches first, then those that have been played.
void WorldCupView::showBets()
{
    std::vector<Slot> matches;
    for (auto& slot : model_.list())
        // The left side of each match; `matchCell` looks for the other.
        if (slot.index % 2 == 1)
            matches.push_back(slot);
    std::ranges::stable_sort(matches, {}, &Slot::turnIndex); // by number of teams: the latest round has the fewest
    constexpr float HEAD = 34;
    Size view{MATCH.w, content_->size.h - HEAD};
    float y = content_->size.h - 12, side = (content_->size.w - view.w) / 2 + 8;
    kit::label(*content_, {.at = {side, y}, .anchor = {0, .5f}}, text(TEXT_BETS_LEFT, {betsLeft()}),
               style::LABEL.sized(19));
    showDeadline({content_->size.w - side, y});
    auto list = content_->add<vz::GridView<Slot>>({.at = {content_->size.w / 2, 0}, .anchor = {.5f, 0}},
                                                  vz::GridOptions{.view = view, .cell = MATCH, .gap = {0, 6}},
                                                  [this](const Slot& slot, int) { return matchCell(slot); });
    list->fill(matches);
}

/// The time until today's matches are decided or, after the cup, the days until the next one begins.
void WorldCupView::showDeadline(vz::Vec2 at)
{
    auto label = kit::label(*content_, {.at = at, .anchor = {1, .5f}}, "", style::LABEL.sized(19));
    if (model_.stageToday()) {
        auto midnight = vz::dayAfter(vz::Clock::get().serverTime(), 1);
        countDown(*label, midnight, text(TEXT_ENDS_IN), [this] { model_.quaryBetInfoReq(); });
        return;
    }
    constexpr int64_t CUP_EVERY = 7; // days
    int64_t daysSinceStart = (app.role().getServerOpenDays() - 1) % CUP_EVERY;
    label->setText(text(TEXT_NEXT_CUP, {CUP_EVERY - daysSinceStart}));
}

int64_t WorldCupView::betsLeft() const
{
    auto terms = betTermsToday();
    return terms ? std::max<int64_t>(0, terms->times() - model_.stakesToday()) : 0;
}

/// What a bet costs today, in diamonds.
int64_t WorldCupView::price() const
{
    auto terms = betTermsToday();
    if (!terms)
        return 0;
    auto cost = prizesOf(Setting(terms->cost())); // it is written like a list of prizes, with diamonds only
    return cost.empty() ? 0 : cost.front().amount();
}

void WorldCupView::bet(const Slot& side)
{
    constexpr const char* SILENCED = "_worldcup_bet_";
    auto pay = [self = vz::Ref<WorldCupView>(this), id = side.id] {
        if (self && diamondEnoughJudge(self->price()))
            self->model_.betReq(id);
    };
    if (BaseConfirmDialog::isSilencedToday(SILENCED))
        return pay();
    vz::make<RefreshConfirm>(RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price())}},
                                                     .question = text(TEXT_QUESTION, {teamOf(side.icon)}),
                                                     .storageKey = SILENCED,
                                                     .pay = pay})
        ->open();
}

vz::Ptr<vz::Node> WorldCupView::matchCell(const Slot& left)
{
    auto cell = vz::make<Node>(MATCH);
    auto right = model_.getAnotherTeam(left.id);
    bool isToday = left.turnIndex == model_.stageToday(), isChampion = !right;
    kit::row(*cell, {.at = cell->center()}, MATCH, isToday || isChampion ? kit::Row::Gold : kit::Row::Plain);
    auto middle = cell->center();
    if (isChampion) { // has no opponent any more
        cell->add<HeroIcon>({.at = {middle.x - 120, middle.y}}, HeroIcon::Data{.entry = left.icon}, 72.f);
        kit::label(*cell, {.at = {middle.x + 40, middle.y}}, text(TEXT_CHAMPION) + " " + teamOf(left.icon),
                   style::PAPER.sized(24).colored(style::COST));
        return cell;
    }
    constexpr int64_t FINALISTS = 2;
    auto stage = left.turnIndex == FINALISTS ? text(TEXT_FINAL) : text(TEXT_STAGE, {left.turnIndex});
    kit::label(*cell, {.at = middle + vz::Vec2{0, 26}}, stage, style::PAPER.sized(16).colored(style::INK_LABEL));
    kit::label(*cell, {.at = middle - vz::Vec2{0, 8}},
               left.score ? fmt::format("{} : {}", *left.score, right->score.value_or(0)) : "VS",
               style::PAPER.sized(30).colored(style::COST));
    bool canBet = isToday && betsLeft() > 0 && !model_.hasStakedOn(left.id) && !model_.hasStakedOn(right->id);
    showSide(*cell, left, /*isLeft=*/true, canBet);
    showSide(*cell, *right, /*isLeft=*/false, canBet);
    return cell;
}

void WorldCupView::showSide(vz::Node& cell, const Slot& side, bool isLeft, bool canBet)
{
    float way = isLeft ? -1 : 1, middle = MATCH.w / 2, y = MATCH.h / 2;
    cell.add<HeroIcon>({.at = {middle + way * 390, y}}, HeroIcon::Data{.entry = side.icon}, 72.f);
    kit::label(cell, {.at = {middle + way * 262, y}}, teamOf(side.icon), style::PAPER.sized(20))->shrinkTo(160, 12);
    if (model_.hasStakedOn(side.id))
        cell.add<vz::Sprite>({.at = {middle + way * 120, y}}, "ui/row_check_done")->size = {44, 44};
    if (!canBet)
        return;
    float x = middle + way * 120;
    kit::button(
        cell, {.at = {x, y + 14}}, text(TEXT_BACK_HIM), kit::ButtonKind::Small, [this, side] { bet(side); }, 108);
    kit::Cost cost{ITEM_DIAMOND_ENTRY, price()}; // turns red when the player has too little
    kit::price(cell, {.at = {x, y - 28}}, displayInfo(cost.item).picture, std::to_string(cost.amount),
               style::PAPER.sized(17), cost);
}

/// What a bet costs today, and how many the player can make. Null on a day without matches.
const table::MatchBetInfo* WorldCupView::betTermsToday() const
{
    int64_t teamsToday = model_.stageToday();
    if (!teamsToday)
        return nullptr;
    // Row 1 is for the round of 16 teams, row 2 for that of 8, and so on.
    constexpr int64_t FIRST_ROUND = 16;
    int64_t entry = 1;
    for (int64_t teams = FIRST_ROUND; teams > teamsToday; teams /= 2)
        entry++;
    return app.configUtils->row<table::MatchBetInfo>(entry);
}

vz::Ptr<vz::Node> WorldCupView::recordCell(const msg::WorldcapStake& stake) const
{
    auto cell = vz::make<Node>(Size{MATCH.w, 62});
    kit::row(*cell, {.at = cell->center()}, cell->size, stake.state() == BET_WON ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {24, 31}, .anchor = {0, .5f}},
               teamOf(stake.icon()) + localized(" 對 ") + teamOf(stake.foe()), style::PAPER.sized(20));
    auto diamond = displayInfo(ITEM_DIAMOND_ENTRY).picture;
    kit::price(*cell, {.at = {480, 31}, .anchor = {0, .5f}}, diamond, fmt::format("-{}", stake.cost()),
               style::PAPER.sized(20).colored(style::COST));
    constexpr int64_t STATES[] = {TEXT_WAITS, TEXT_WON, TEXT_LOST};
    kit::label(*cell, {.at = {640, 31}}, text(STATES[std::clamp<int64_t>(stake.state(), BET_OPEN, BET_LOST)]),
               style::PAPER.sized(20));
    if (stake.state() != BET_OPEN)
        kit::price(*cell, {.at = {730, 31}, .anchor = {0, .5f}}, diamond, fmt::format("+{}", stake.gain()),
                   style::PAPER.sized(20).colored(style::GAIN));
    return cell;
}

void WorldCupView::updateScore()
{
    int64_t points = model_.getBetScoreNum();
    score_->show(points, prizeBoxesOf("WORLDCAP_BOXES"), model_.opened(), text(TEXT_POINTS, {points}));
}

}
