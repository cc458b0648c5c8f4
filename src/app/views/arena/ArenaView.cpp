#include "app/views/arena/ArenaView.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/lineup.h"
#include "app/manager/screens/battle.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/protocol.h"
#include "app/views/arena/ArenaAwardPanel.h"
#include "app/views/arena/ArenaRulePanel.h"
#include "app/views/arena/ArenaTopPanel.h"
#include "app/views/arena/BattleReportPanel.h"
#include "app/views/arena/ChallengeInfosPanel.h"
#include "app/views/arena/OtherPlayersPanel.h"
#include "app/views/arena/ScorePanel.h"
#include "app/views/arena/SweepAwardsPanel.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "vz/ranges.h"

static const vz::RegisterScreen<arena::ArenaView> registration{ARENA_VIEW};
static const Door door{FUNCTION_ARENA, [] { ArenaModel::enter(); }};

namespace arena {

namespace {

constexpr int64_t STEP_RANK_PRIZES = 20250, STEP_SCORE = 20270, STEP_STORE = 20290;

/// Tells the tutorial which button a step points to, and shows the step if it is due.
void setGuidePoint(int64_t step, vz::Node* button)
{
    app.guideModel->setCheckPoint(step, button, FUNCTION_ARENA);
    app.guideModel->check(step);
}

}

/// Opens a dialog and keeps it in `open`. If one is still open there, returns null instead.
template<class Dialog, class... Arguments>
Dialog* ArenaView::openOnce(vz::Ref<Dialog>& open, Arguments&&... arguments)
{
    if (open)
        return nullptr;
    auto dialog = vz::make<Dialog>(std::forward<Arguments>(arguments)...);
    dialog->open(this);
    open = dialog.get();
    return dialog.get();
}

ArenaView::ArenaView(ArenaData data) : data_(data ? std::move(data) : std::make_shared<msg::ArenaEnterRes>()) {}

void ArenaView::build()
{
    app.guideModel->unsetCheckPoint(FUNCTION_ARENA); // the tutorial forgets the buttons of an earlier arena screen
    if (!app.arenaModel)                             // the last arena screen has ended its model, see `left`
        app.arenaModel = std::make_shared<ArenaModel>();
    model_ = app.arenaModel;
    model_->initPlayerInfo(data_);
    showBg("image/common/bg/arenaBg");
    top_ = add<ArenaTopPanel>({.at = {size.w / 2, size.h - 72}, .anchor = {.5f, 1}}, *data_);
    setPrizeGuidePoints();
    opponents_ = add<OtherPlayersPanel>({.at = {0, 74}, .anchor = {0, 0}}, *model_);
    opponents_->update(data_->top_players(), data_->fight_players());
    bottom_ = add<ChallengeInfosPanel>({.anchor = {0, 0}, .z = 2}, *model_);
    bottom_->updateUI(data_->player_stats());
    bottom_->onHelp = [this] { openOnce(rules_, *model_); };
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(WORD_ARENA), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_JJC_TOKEN_ENTRY}}));
    updateRedPoints();
    addListeners();
    addDialogs();
}

/// Lets the tutorial point to the buttons for prizes, if there is something to claim, and to the store.
void ArenaView::setPrizeGuidePoints()
{
    bool canClaimForRank = model_->isHaveAwardCanGet(), canClaimForPoints = model_->scoreAwardStats();
    if (canClaimForRank)
        setGuidePoint(STEP_RANK_PRIZES, top_->button(ArenaTopPanel::RankPrizes));
    if (canClaimForPoints)
        setGuidePoint(STEP_SCORE, top_->button(ArenaTopPanel::ScorePrizes));
    setGuidePoint(STEP_STORE, top_->button(ArenaTopPanel::Store));
}

void ArenaView::onFocus()
{
    header_->showEnterAction();
    model_->requestAbility(); // the line-up's power, which may have changed while another screen was open
}

/// Ends the model together with the screen. If a new arena screen has opened meanwhile, `app.arenaModel` is that
/// screen's, and stays.
void ArenaView::left()
{
    if (app.arenaModel == model_)
        app.arenaModel = nullptr;
    BaseView::left();
}

void ArenaView::updateRedPoints()
{
    top_->showDot(ArenaTopPanel::RankPrizes, model_->isHaveAwardCanGet());
    top_->showDot(ArenaTopPanel::ScorePrizes, model_->scoreAwardStats());
    top_->showDot(ArenaTopPanel::Reports, data_->player_stats().rank_down() > 0);
    top_->showDot(ArenaTopPanel::LineUp, app.roleModel->canHeroLineUp(LINEUP_TYPE_ARENA));
}

void ArenaView::showAll()
{
    opponents_->updateAfterBuyNum(); // the button for a sweep says how many challenges it takes
    top_->updateUI(*data_);
    bottom_->updateUI(data_->player_stats());
    updateRedPoints();
}

void ArenaView::onStatsChanged(const FieldValues& changed)
{
    auto& player = *data_->mutable_player();
    auto& stats = *data_->mutable_player_stats();
    for (auto [field, value] : changed) {
        switch (field) {
        case proto::ARENA_PLAYER_RANK:
            player.set_rank(value);
            break;
        case proto::ARENA_PLAYER_SNAPSHOT_RANK:
            player.set_snapshot_rank(value);
            break;
        case proto::ARENA_PLAYER_WIN_TIMES:
            player.set_win_times(value);
            break;
        case proto::ARENA_PLAYER_LOSE_TIMES:
            player.set_lose_times(value);
            break;
        case proto::ARENA_PLAYER_REFRESH_TIMES:
            stats.set_refresh_times(value);
            break;
        case proto::ARENA_PLAYER_FIGHT_TIMES:
            stats.set_fight_times(value);
            break;
        case proto::ARENA_PLAYER_REST_FIGHT_TIMES:
            stats.set_rest_fight_times(value);
            break;
        case proto::ARENA_PLAYER_BUY_FIGHT_TIMES:
            stats.set_buy_fight_times(value);
            break;
        case proto::ARENA_PLAYER_SCORE:
            stats.set_score(value);
            break;
        case proto::ARENA_PLAYER_SCORE_AWARDS:
            stats.set_score_awards(value);
            break;
        case proto::ARENA_PLAYER_RANK_DOWN:
            stats.set_rank_down(value);
            break;
        }
    }
    if (!isLeaving_)
        showAll();
}

void ArenaView::addListeners()
{
    listen(app.events, ARENA_PLAYER_INFO_CHANGED, &ArenaView::onStatsChanged);
    // When a fight begins, this screen keeps showing the state before it. After the fight a new arena screen opens;
    // only if there is no fight, the player stays on this one.
    listen(app.events, ARENA_CAHLLENGE_BTN_CLICK_EVENT, [this] { isLeaving_ = model_->getRestFightTimes() > 0; });
    auto stay = [this] {
        isLeaving_ = false;
        showAll();
        opponents_->update(data_->top_players(), data_->fight_players());
    };
    listen(app.events, ARENA_CHALLENGE_REFUSED, stay);
    listen(app.events, FIGHT_CANCEL, stay);
    listen(app.events, ARENA_CHALLENGE_PLAYERS_CHANGE_EVENT, [this](const msg::ArenaOppoChangeNotify& notice) {
        *data_->mutable_top_players() = notice.top_players();
        *data_->mutable_fight_players() = notice.fight_players();
        if (!isLeaving_)
            opponents_->update(data_->top_players(), data_->fight_players());
    });
    listen(app.events, ARENA_WRODSHIP_SUCCESS_EVENT, &ArenaView::onWorshipped);
    listen(app.events, ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT, &ArenaView::onRankPrizeClaimed);
    listen(app.events, SCORE_AEWARD_GAIN_SUCCES_EVENT, &ArenaView::onScorePrizesClaimed);
    listen(app.events, LINEUP_ABILITY_RES, [this](const LineupAbility& lineup) {
        if (lineup.lineType != LINEUP_TYPE_ARENA)
            return;
        data_->mutable_player()->set_ability(lineup.ability);
        top_->updateUI(*data_);
    });
    listen(app.events, LINEUP_LINRUP_NUM_RES, [this](const LineupRoom& lineup) {
        if (lineup.lineType == LINEUP_TYPE_ARENA)
            top_->showDot(ArenaTopPanel::LineUp, lineup.isCanUp);
    });
}

/// The player has bowed to some of the ten best: shows what he gets for it, and that he can't do so again.
void ArenaView::onWorshipped(const std::vector<std::string>& ruids)
{
    opponents_->updateShowAfterWorship(ruids);
    for (auto& opponent : *data_->mutable_top_players()) // the cards may be created again from these records
        opponent.set_can_worship(opponent.can_worship() && !vz::contains(ruids, opponent.ruid()));
    std::vector<GainedPrize> gained;
    for (auto& prize : ArenaModel::getWorshipAward())
        gained.push_back({.entry = prize.refer(),
                          .amount = prize.amount() * static_cast<int64_t>(ruids.size()),
                          .category = prize.category()});
    app.events.dispatch(PRIZES_GAINED, gained);
}

void ArenaView::addDialogs()
{
    listen(app.events, ARENA_ENSURE_BUY_CHALLENGE_NUM_DIALOG_OPEN_EVENT, [this](const std::string& textBefore) {
        openOnce(purchaseDialog_,
                 BuyTimesDialog::Options{.what = ARENA_FIGHTS,
                                         .bought = [this] { return data_->player_stats().buy_fight_times(); },
                                         .buy = [this](int64_t times) { model_->requestBuyNum(times); },
                                         .textBefore = textBefore});
    });
    listen(app.events, OPEN_ARENE_BATTLE_REPORT_PANEL_EVENT, [this](const msg::ArenaReportRes& reply) {
        top_->showDot(ArenaTopPanel::Reports, false);
        openOnce(reports_, *model_, reply);
    });
    listen(app.events, ARENA_SWEEP_COMPLETE_SHOW_AWARDS_EVENT, [this](int64_t count) { openOnce(sweep_, count); });
    listen(app.events, ARENA_AWARD_PANEL_OPEN_EVENT, [this](const ::RankPrizes& prizes) {
        auto panel = openOnce(rankPrizes_, *model_, prizes);
        if (panel)
            panel->setClosedCall([this] {
                updateRedPoints();
                if (model_->scoreAwardStats())
                    setGuidePoint(STEP_SCORE, top_->button(ArenaTopPanel::ScorePrizes));
            });
    });
    listen(app.events, ARENA_OPEN_SCORE_PANEL_EVENT, [this](const std::vector<ScoreAwardCell>& cells) {
        auto panel = openOnce(scorePrizes_, *model_, cells);
        if (panel)
            panel->setClosedCall([this] {
                updateRedPoints();
                setGuidePoint(STEP_STORE, top_->button(ArenaTopPanel::Store));
            });
    });
}

void ArenaView::onRankPrizeClaimed(const RankPrizeClaimed& claimed)
{
    if (rankPrizes_)
        rankPrizes_->updateItemByEntry(claimed.data.index);
    // "Claim all" comes here once for each prize. All are shown together.
    if (claimed_.empty())
        nextFrame([this] { RewardsPanel::show(RoleBase::merged(std::exchange(claimed_, {}))); });
    auto& prizes = claimed.data.awards;
    claimed_.insert(claimed_.end(), prizes.begin(), prizes.end());
}

void ArenaView::onScorePrizesClaimed(const std::vector<int64_t>& places)
{
    if (scorePrizes_)
        scorePrizes_->updateRenderByIndexList(places);
    RewardsPanel::show(model_->getAllAwardsByIndexs(places));
}

}
