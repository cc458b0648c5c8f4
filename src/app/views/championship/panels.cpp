/*
 * Implements the championship's secondary windows: claimable prizes, fight reports, the review of
 * a season and the rankings. The prize and report windows subscribe to the shared model and redraw
 * when its events arrive, while their buttons only send requests through it. The review is drawn
 * once from its own copy of a message. The rankings are a general dialog that is merely configured
 * here, with the same prize settings that decide which places can claim something.
 */
#include "app/views/championship/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/championship.h"
#include "app/models/RoleBase.h"
#include "app/models/arena/ArenaModel.h"
#include "app/rules/prizeboxes.h"
#include "app/views/common/Item.h"
#include "app/views/rankings/RankingDialog.h"
#include "table/contests.pb.h"
#include "vz/Clock.h"

namespace championship {

using vz::Size;

namespace {

// Numbered on from 990701, so TEXT_REVIEW is 990711 and TEXT_NEXT_TIME 990722. New entries belong
// behind the last of the run, or the ids after them shift.
enum Text : int64_t {
    TEXT_RANKING = 48922,
    TEXT_FIGHTS = 990701,
    TEXT_LOCAL_PLACE,
    TEXT_GROUP_PLACE,
    TEXT_NO_LOCAL_PLACE,
    TEXT_NO_GROUP_PLACE,
    TEXT_LOCAL,
    TEXT_GROUP,
    TEXT_LOCAL_PRIZES,
    TEXT_GROUP_PRIZES,
    TEXT_SEASON_ENDS,
    TEXT_REVIEW,
    TEXT_RECORD,
    TEXT_PLACE,
    TEXT_FETCH_PRIZES,
    TEXT_GO_ON,
    TEXT_WON,
    TEXT_LOST,
    TEXT_DEFENDED,
    TEXT_BEATEN,
    TEXT_NOBODY_CAME,
    TEXT_WELL_DONE,
    TEXT_NEXT_TIME,
    TEXT_SERVER = 990725,
};

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

}

// --- prizes

TopFightAwardView::TopFightAwardView(Model model) : LayerDialog(text(WORD_PRIZES), {760, 560}), model_(std::move(model))
{}

void TopFightAwardView::build()
{
    LayerDialog::build();
    // The rows get a node of their own, so that `show` can clear them without touching the
    // dialog's frame and title.
    list_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    for (auto& event : {TopFightModel::PRIZES_LOADED, TopFightModel::RANK_PRIZE_CLAIMED})
        listen(model_->events, event, &TopFightAwardView::show);
    // This event carries the prizes, which `show` doesn't take, hence the wrapper.
    listen(model_->events, TopFightModel::FIGHT_PRIZE_CLAIMED, [this](const Prizes&) { show(); });
    // Draws at once with what the model already knows; later events only redraw.
    show();
}

// Describes the prize for a place. Rank 0 gives the text `none`, no items and a goal not reached.
// A place without a prize in the setting keeps its name but can't be claimed either. `progress`
// stays empty, so such rows show nothing where the button would be.
TopFightAwardView::Goal TopFightAwardView::rankGoal(int64_t rank, int64_t name, int64_t none, const char* setting,
                                                    bool isClaimed, std::function<void()> claim) const
{
    int64_t drop = rank ? dropOfRank(app.configUtils->getVariable(setting).pairs(), rank) : 0;
    return {.name = rank ? text(name, {rank}) : text(none),
            .prizes = drop ? app.role().getItemsByDropId(drop) : Prizes(),
            .isReached = drop != 0,
            .isClaimed = isClaimed,
            .claim = std::move(claim)};
}

void TopFightAwardView::show()
{
    auto& state = model_->prizes();
    std::vector<Goal> goals;
    // One goal for each box of the setting. The claim keeps its own copy of the points, since
    // `box` is gone when the button is pressed.
    for (auto& box : prizeBoxesOf("CHAMPIONSHIP_FIGHT_REWARD"))
        goals.push_back({.name = text(TEXT_FIGHTS, {box.points}),
                         .prizes = app.role().getItemsByDropId(box.drop),
                         .isReached = state.fight_times() >= box.points,
                         .isClaimed = model_->getTimesStatusByIndex(box.points),
                         .claim = [this, times = box.points] { model_->getActivityReward(times); },
                         .progress = fmt::format("{}/{}", state.fight_times(), box.points)});
    goals.push_back(rankGoal(state.local_rank(), TEXT_LOCAL_PLACE, TEXT_NO_LOCAL_PLACE, LOCAL_PRIZES,
                             state.local_reward_stat(), [this] { model_->getLocalRankReward(); }));
    goals.push_back(rankGoal(state.group_rank(), TEXT_GROUP_PLACE, TEXT_NO_GROUP_PLACE, GROUP_PRIZES,
                             state.group_reward_stat(), [this] { model_->getGlobalRankReward(); }));
    // Every redraw starts from an empty list; otherwise new rows would lie over the old ones.
    list_->removeChildren();
    // Rows are 90 high with a gap of 8, so their middles are at 458, 360, 262, 164 and 66. Five
    // fit: the two for places leave room for three boxes, and a sixth would stand at -32, below
    // the dialog.
    float y = 458;
    for (auto& goal : goals) {
        showRow(goal, y);
        y -= 98;
    }
}

void TopFightAwardView::showRow(const Goal& goal, float y)
{
    constexpr Size ROW{700, 90};
    constexpr float MIDDLE = ROW.h / 2, ITEM = 68;
    // A claimed goal is still a reached one, so both flags are needed to offer the button.
    bool isReady = goal.isReached && !goal.isClaimed;
    auto row = kit::row(*list_, {.at = {bg->size.w / 2, y}}, ROW,
                        goal.isClaimed ? kit::Row::Done
                        : isReady      ? kit::Row::Mine
                                       : kit::Row::Plain);
    kit::label(*row, {.at = {28, MIDDLE}, .anchor = {0, .5f}}, goal.name, style::PAPER.sized(21))->shrinkTo(260, 13);
    // Items start at 340 and advance by 78: 340, 418, 496. A fourth at 574 would come close to the
    // button at 608.
    float x = 340;
    for (auto& prize : goal.prizes) {
        row->add({.at = {x, MIDDLE}}, itemOf(prize, ITEM));
        x += ITEM + 10;
    }
    // The cool-down holds back repeated taps while the claim is under way; the reply then redraws
    // the row as claimed.
    if (isReady)
        kit::button(*row, {.at = {608, MIDDLE}}, text(WORD_CLAIM), kit::ButtonKind::SmallYellow, goal.claim)
            ->setCoolDown(2);
    else
        kit::label(*row, {.at = {608, MIDDLE}}, goal.isClaimed ? text(WORD_CLAIMED) : goal.progress,
                   style::PAPER.sized(20).colored(style::INK_LABEL));
}

// --- reports

TopFightReportView::TopFightReportView(Model model)
    : ReportPanel(text(WORD_FIGHTS), 3131, 1.75f), model_(std::move(model))
{}

void TopFightReportView::build()
{
    ReportPanel::build();
    // Subscribes before the request goes out, so that the reply can't be missed.
    listen(model_->events, TopFightModel::REPORTS_LOADED, &TopFightReportView::showReports);
    model_->reportViewRqst();
}

void TopFightReportView::showReports(const std::vector<msg::ChampionshipReport>& reports)
{
    std::vector<ReportRow> rows;
    auto now = static_cast<int64_t>(vz::Clock::get().serverTime());
    for (auto& report : reports) {
        // Four texts for two questions: a defence is held or beaten, an attack won or lost.
        auto words = report.is_defence() ? (report.is_win() ? TEXT_DEFENDED : TEXT_BEATEN)
                     : report.is_win()   ? TEXT_WON
                                         : TEXT_LOST;
        // The score change is passed without its sign, because the chosen words already tell the
        // direction: -12 appears as 12 in the text for a loss.
        ReportRow row{.outcome = report.is_win() ? ReportRow::WON : ReportRow::LOST,
                      .avatar = report.avatar(),
                      .frame = report.frame(),
                      .level = report.level(),
                      .name = report.name(),
                      .when = ArenaModel::getReportTimeTxt(now - report.time()),
                      .words = text(words, {std::abs(report.score_change())}),
                      .isGood = report.is_win()};
        // Only fights with a recording can be replayed. The report is captured by value, since the
        // list that it comes from needn't live until the tap.
        if (!report.fight_report().empty())
            row.play = [this, report] { model_->checkReportRqst(report); };
        rows.push_back(std::move(row));
    }
    ReportPanel::show(rows);
    // The host comments on the first report in the list. The check for an empty list must come
    // first, as `front` has no meaning there.
    setHostText(text(reports.empty() ? TEXT_NOBODY_CAME : reports.front().is_win() ? TEXT_WELL_DONE : TEXT_NEXT_TIME));
}

// --- the last season

TopFightSjReview::TopFightSjReview(Model model, msg::ChampionshipReview review)
    : LayerDialog(text(TEXT_REVIEW, {review.season_round()}), {480, 470}), model_(std::move(model)),
      review_(std::move(review))
{}

// The base builds `bg` first; all parts are then placed on it from top to bottom at fixed heights.
void TopFightSjReview::build()
{
    LayerDialog::build();
    float middle = bg->size.w / 2;
    auto light = bg->add<vz::Sprite>({.at = {middle, 320}}, "ui/glow_soft_gold");
    light->size = {330, 300};
    light->opacity = .7f;
    bg->add<vz::Sprite>({.at = {middle, 326}}, model_->getLevelIcon(review_.score_level()))->size = {170, 170};
    kit::label(*bg, {.at = {middle, 222}}, model_->getLevelName(review_.score_level()),
               style::TITLE.sized(32).colored(GOLD));
    kit::price(*bg, {.at = {middle, 186}}, "ui/res_honour", std::to_string(review_.score()), style::LABEL.sized(24));
    kit::label(*bg, {.at = {middle, 152}}, text(TEXT_RECORD, {review_.fights(), review_.wins()}),
               style::LABEL.sized(19).colored(PALE));
    int64_t rank = review_.local_rank(); // 0 for the last ones of many players
    kit::label(*bg, {.at = {middle, 124}}, rank ? text(TEXT_PLACE, {rank}) : text(TEXT_NO_LOCAL_PLACE),
               style::LABEL.sized(19));
    // Points to the prizes only if this place has one, by the same lookup that `rankGoal` uses.
    if (rank && dropOfRank(app.configUtils->getVariable(LOCAL_PRIZES).pairs(), rank))
        kit::label(*bg, {.at = {middle, 98}}, text(TEXT_FETCH_PRIZES), style::LABEL.sized(16).colored(PALE));
    kit::button(*bg, {.at = {middle, 52}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); });
}

// --- rankings

namespace {

// The two rankings differ in their messages, but share the row's fields. `from` heads the column
// that shows `guid_name`: guilds in one ranking, servers in the other.
template<class Request, class Reply>
RankingModel::Tab rankingTab(int64_t kind, int64_t name, int64_t from)
{
    using Row = RankingModel::Row;
    // `columns` and `ownColumns` list fields in a fixed order, and `values` fills the columns
    // under the last two titles. A change to one of these lists must be matched in the others.
    return {.rank_type = kind,
            .name = name,
            .columns = RankingModel::withPlayerColumns({&Row::guid_name, &Row::arg2, &Row::level}),
            .ownColumns = {&Row::rank, &Row::guid_name, &Row::arg2},
            .title = {WORD_RANK, WORD_PLAYER, from, WORD_POINTS},
            .values = {&Row::guid_name, &Row::arg2},
            .request = RankingModel::rankingRequest<Request, Reply>(),
            .condition = text(TEXT_SEASON_ENDS)};
}

// `kind` must equal the `rank_type` of the ranking that these prizes belong to.
rankings::PrizeTab prizes(int64_t name, int64_t kind, const char* setting)
{
    return {name, kind, rankings::PrizeTab::bandsOf(app.configUtils->getVariable(setting))};
}

}

void openTopFightRanks(vz::Node& on)
{
    // Each number is used twice, for a ranking and for its prizes, which ties the two tabs
    // together.
    enum { SERVER = 1, GROUP };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{
            .tabs = {rankingTab<msg::ChampionshipLocalRankingsReq, msg::ChampionshipLocalRankingsRes>(
                         SERVER, TEXT_LOCAL, WORD_ITS_GUILD),
                     rankingTab<msg::ChampionshipRankingsReq, msg::ChampionshipRankingsRes>(GROUP, TEXT_GROUP,
                                                                                            TEXT_SERVER)},
            .prizes = {prizes(TEXT_LOCAL_PRIZES, SERVER, LOCAL_PRIZES), prizes(TEXT_GROUP_PRIZES, GROUP, GROUP_PRIZES)},
            .back = [](auto&) { return ReturnTarget(TOP_FIGHT_VIEW); },
            .title = TEXT_RANKING})
        ->open(&on);
}

}
