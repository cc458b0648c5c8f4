#include "app/views/ladder/LadderPVPView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/ladder.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/ladder/LadderGradePanel.h"
#include "app/views/ladder/LadderLeftScrollPanel.h"
#include "app/views/ladder/LadderPanel.h"
#include "app/views/ladder/LadderRankingDialog.h"
#include "app/views/ladder/LadderResultPanel2.h"
#include "table/contests.pb.h"
#include "table/functions.pb.h"
#include "vz/bits.h"

static const vz::Shows<ladder::LadderPVPView> shows{LADDER_PVP_VIEW};
static const Door door{FUNCTION_LADDER_PVP, LADDER_PVP_VIEW};

namespace ladder {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color PALE{0xb9c8ff}, BRIGHT{0xffe98a};
constexpr float EDGE = 14, TOP = 76;

enum Text : int64_t {
    TEXT_RULE = 1116,
    TEXT_RANKING = 2048,
    TEXT_START = 9071,
    TEXT_FAILED = 9072,
    TEXT_RULES = 9077,
    TEXT_RULE_WORDS = 9078,
    TEXT_CANCEL = 9079,
    TEXT_COUNTDOWN = 9080,
    TEXT_WAITING = 9085,
    TEXT_GRADES = 9091,
    TEXT_POINTS = 9092,
    TEXT_HOURS = 48093,
    TEXT_MINUTES = 48094,
    TEXT_SEASON_ENDS = 48664,
    TEXT_SEASON_BEGINS = 48665,
    TEXT_DAYS = 48666,
    TEXT_NEXT = 48667,
    TEXT_SUNDAY = 48668,
    TEXT_BEST = 1397,
    TEXT_RANK = 1035,
    TEXT_CHEST = 2319,
    TEXT_ALL = 990042
};

}

void LadderPVPView::build()
{
    constexpr int64_t STEP_START = 21030;
    model_ = std::make_unique<LadderModel>();
    showBg("image/common/bg/ladder_pvpBg");
    home_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    search_ = add<LadderPanel>({.anchor = {0, 0}, .z = 1});
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(app.configUtils->getFunctionByEntry(FUNCTION_LADDER_PVP)->name()), .hideBg = true}));
    header_->showEnterAction();

    operate_ = kit::button(
        *this, {.at = {size.w / 2, 64}, .z = 3}, text(TEXT_START), kit::ButtonKind::Yellow, [this] { operate(); }, 230);
    operate_->setCoolDown(1);
    closed_ = kit::label(*this, {.at = {size.w / 2, 64}, .z = 3}, "", style::LABEL.sized(24));
    countdown_ = kit::label(*this, {.at = {size.w / 2, 122}, .z = 3}, "", style::LABEL.sized(22).colored(BRIGHT));
    season_ = kit::label(*home_, {.at = {EDGE + 8, size.h - TOP - 14}, .anchor = {0, .5f}}, "",
                         style::LABEL.sized(18).colored(PALE));
    left_ = kit::label(*home_, {.at = {EDGE + 8, size.h - TOP - 42}, .anchor = {0, .5f}}, "",
                       style::LABEL.sized(21).colored(BRIGHT));
    if (app.guideModel) {
        app.guideModel->setCheckPoint(STEP_START, operate_, FUNCTION_LADDER_PVP);
        app.guideModel->check(STEP_START);
    }
    addListeners();
    addFunctions();
    model_->RealtimeLadderReq();
    setMode(Mode::Normal);
}

double LadderPVPView::onLoseFocus()
{
    if (app.guideModel)
        app.guideModel->unsetCheckPoint(FUNCTION_LADDER_PVP);
    return 0;
}

void LadderPVPView::addListeners()
{
    listen(app.events, LADDER_SCROLL_PANEL_EVNET, &LadderPVPView::showRecord);
    listen(app.events, LADDER_PANEL_BEGIN_EVNET, [this] { setMode(Mode::Matching); });
    listen(app.events, LADDER_PANEL_SUCCESS_EVNET, &LadderPVPView::found);
    listen(app.events, LADDER_PANEL_CANCEL_EVNET, [this] {
        matching_.stop();
        countdown_->setText("");
    });
    listen(app.events, LADDER_PANEL_OPEN_RANKING_EVNET,
           [this] { vz::make<LadderRankingDialog>(*model_, RANKING_LADDER_SEASON)->open(this); });
    listen(app.events, LADDER_CANCAL_MATCH_OK, [this] { setMode(Mode::Normal); });
    listen(app.events, LADDER_CANCAL_MATCH_FAIL, &LadderPVPView::cancelRefused);
    listen(app.events, LADDER_AWARD_SUCCESS_EVENT, [this](const msg::RealtimeDailyAwardRes& reply) {
        if (reply.prizes().empty())
            return;
        RewardsPanel::show(prizesOf(reply));
        model_->RealtimeLadderReq();
    });
}

void LadderPVPView::addFunctions()
{
    auto add = [this](int place, const char* picture, int64_t caption, std::function<void()> click) {
        auto button = home_->add<vz::Button>({.at = {size.w - 62 - 100 * static_cast<float>(place), 60}},
                                             vz::Button::Options{.size = {88, 96}});
        button->face()->add<vz::Sprite>({.at = {44, 58}}, picture)->size = {62, 62};
        kit::label(*button->face(), {.at = {44, 14}}, text(caption), style::LABEL.sized(17));
        button->onClick = std::move(click);
    };
    add(0, "ui/func_rules", TEXT_RULE,
        [this] { vz::make<RulePanel>(text(TEXT_RULES), text(TEXT_RULE_WORDS))->open(this); });
    add(1, "ui/func_rank", TEXT_RANKING, [] { app.events.dispatch(LADDER_PANEL_OPEN_RANKING_EVNET); });
    add(2, "ui/res_league_4", TEXT_GRADES, [this] { vz::make<LadderGradePanel>(record_.grade())->open(this); });
}

// --- the player's record

void LadderPVPView::showRecord(const msg::RealtimeQueryInfoRes& record)
{
    auto battles = record_.progs();
    record_ = record;
    if (record.progs().empty())
        *record_.mutable_progs() = battles;
    for (auto panel : {standing_, boxes_, battles_})
        if (panel)
            panel->remove();
    showStanding();
    showBoxes();
    showBattles();
}

void LadderPVPView::showStanding()
{
    constexpr float BESIDE = 290 + 6; // on both sides
    const Size PANEL{std::min(400.f, size.w - 2 * (EDGE + BESIDE)), 300};
    auto grade = app.configUtils->getRealtimeInfo(record_.grade());
    auto panel = kit::panel(*home_, {.at = {size.w / 2, size.h / 2 + 24}}, PANEL);
    standing_ = panel;
    float middle = PANEL.w / 2;
    panel
        ->add<vz::Sprite>({.at = {middle, 195}},
                          fmt::format("ui/res_league_{}", grade ? std::clamp<int64_t>(grade->icon(), 1, 7) : 1))
        ->size = {140, 140};
    if (grade)
        kit::title(*panel, {.at = {middle, PANEL.h - 10}, .z = 2}, text(grade->name()));
    kit::label(*panel, {.at = {middle, 108}}, fmt::format("{} {}", text(TEXT_POINTS), record_.point()),
               style::LABEL.sized(26).colored(BRIGHT));
    auto rankText = [](int64_t rank) { return rank ? std::to_string(rank) : "--"; };
    kit::label(*panel, {.at = {middle, 76}},
               fmt::format("{} {}　{}{}", text(TEXT_RANK), rankText(record_.rank()), text(TEXT_BEST),
                           rankText(record_.highest_rank())),
               style::LABEL.sized(18).colored(PALE));
    auto next = app.configUtils->getRealtimeInfo(record_.grade() + 1);
    if (!grade || !next || next->score() <= grade->score())
        return;
    auto bar = kit::bar(*panel, {.at = {middle, 46}}, kit::Bar::Experience, {280, 18});
    bar->setPercent(100 * static_cast<float>(record_.point() - grade->score()) /
                    static_cast<float>(next->score() - grade->score()));
}

/// Each asks for one win more today.
void LadderPVPView::showBoxes()
{
    constexpr Size PANEL{290, 400}, ROW{262, 66};
    auto panel = kit::row(*home_, {.at = {size.w - EDGE, size.h / 2 + 24}, .anchor = {1, .5f}}, PANEL, kit::Row::Blue);
    boxes_ = panel;
    constexpr int64_t TEXT_BOXES = 990170, TEXT_CLAIM = 1026, TEXT_CLAIMED = 1027;
    kit::label(*panel, {.at = {PANEL.w / 2, PANEL.h - 26}}, text(TEXT_BOXES, {record_.daily_win_times()}),
               style::LABEL.sized(19));
    float y = PANEL.h - 80;
    for (auto& box : app.configUtils->getTable<table::RealtimeWinAward>()) {
        bool isClaimed = vz::hasBit(record_.daily_win_award(), box.idx());
        bool isReady = !isClaimed && record_.daily_win_times() >= box.idx();
        auto row = kit::row(*panel, {.at = {PANEL.w / 2, y}}, ROW,
                            isClaimed ? kit::Row::Done
                            : isReady ? kit::Row::Mine
                                      : kit::Row::Plain);
        auto chest = row->add<vz::Button>(
            {.at = {40, 33}},
            vz::Button::Options{.picture = fmt::format("ui/item_chest_{}", std::clamp<int64_t>(box.idx(), 1, 5)),
                                .size = {56, 56}});
        chest->onClick = [this, drop = box.drop()] { vz::make<BoxRewardsDialog>(text(TEXT_CHEST), drop)->open(this); };
        if (isReady)
            kit::button(
                *row, {.at = {190, 33}}, text(TEXT_CLAIM), kit::ButtonKind::Small,
                [this, entry = box.entry()] { model_->realtimeDailyAwardReq(entry); }, 116);
        else
            kit::label(*row, {.at = {190, 33}},
                       isClaimed ? text(TEXT_CLAIMED) : fmt::format("{}/{}", record_.daily_win_times(), box.idx()),
                       style::PAPER.sized(20));
        y -= ROW.h + 3;
    }
}

void LadderPVPView::showBattles()
{
    constexpr Size PANEL{290, 330};
    constexpr int MOST = 3;
    auto panel = kit::row(*home_, {.at = {EDGE, size.h / 2 - 12}, .anchor = {0, .5f}}, PANEL, kit::Row::Blue);
    battles_ = panel;
    constexpr int64_t TEXT_BATTLES = 1051, TEXT_NOBODY = 1076;
    kit::label(*panel, {.at = {PANEL.w / 2, PANEL.h - 26}}, text(TEXT_BATTLES), style::LABEL.sized(19));
    if (record_.progs().empty())
        kit::label(*panel, {.at = panel->center()}, text(TEXT_NOBODY), style::LABEL.sized(18).colored(PALE));
    float y = PANEL.h - 82;
    for (int i = record_.progs_size() - 1; i >= std::max(0, record_.progs_size() - MOST); i--) {
        panel->add({.at = {PANEL.w / 2, y}}, battleRow(record_.progs(i), {262, 66}, false));
        y -= 70;
    }
    kit::button(
        *panel, {.at = {PANEL.w / 2, 34}}, text(TEXT_ALL), kit::ButtonKind::Small,
        [this] { vz::make<LadderLeftScrollPanel>(*model_)->open(this); }, 150);
}

// --- looking for somebody

void LadderPVPView::setMode(Mode mode)
{
    mode_ = mode;
    hasTimedOut_ = false;
    matching_.stop();
    countdown_->setText("");
    home_->visible = header_->visible = mode == Mode::Normal;
    search_->visible = mode == Mode::Matching;
    operate_->setTitle(text(mode == Mode::Matching ? TEXT_CANCEL : TEXT_START));
    hoursTimer_.stop();
    if (mode == Mode::Normal) {
        hours_.reset();
        updateHours();
        hoursTimer_ = every(10, [this] { updateHours(); });
    } else if (mode == Mode::Matching) {
        search_->updateEnterAction();
        countDown(static_cast<int>(app.configUtils->getVariable("REALTIME_SEARCH_MAX_TIME").number(60)));
    } else {
        operate_->visible = closed_->visible = false;
    }
}

void LadderPVPView::operate()
{
    mode_ == Mode::Normal ? model_->beginLadderReq() : model_->ladderCancel();
}

void LadderPVPView::countDown(int left)
{
    if (left <= 0) {
        model_->ladderCancel();
        hasTimedOut_ = true;
        return;
    }
    countdown_->setText(text(TEXT_COUNTDOWN) + std::to_string(left));
    matching_ = after(1, [this, left] { countDown(left - 1); });
}

/// An opponent may be on his way: the server is given a little longer.
void LadderPVPView::cancelRefused()
{
    if (hasTimedOut_)
        waitOn(0);
    else
        setMode(Mode::Normal);
}

void LadderPVPView::waitOn(int waited)
{
    constexpr int LONGEST = 30;
    hasTimedOut_ = false;
    if (waited >= LONGEST) {
        toast(TEXT_FAILED);
        return model_->ladderCancel();
    }
    auto dots = static_cast<size_t>((waited + 1) % 4);
    countdown_->setText(text(TEXT_WAITING) + std::string(dots, '.') + std::string(3 - std::min<size_t>(dots, 3), ' '));
    matching_ = after(1, [this, waited] { waitOn(waited + 1); });
}

void LadderPVPView::found(const msg::RealtimeMatchingNotify& notice)
{
    if (mode_ == Mode::Found)
        return;
    if (!notice.success()) {
        toast(TEXT_FAILED);
        return setMode(Mode::Normal);
    }
    setMode(Mode::Found);
    add<LadderResultPanel2>({.anchor = {0, 0}, .z = 50}, notice);
}

// --- the hours

void LadderPVPView::updateHours()
{
    constexpr int64_t DAY = 86400, HOUR = 3600, MINUTE = 60;
    auto season =
        seasonAt(fightWindows(), app.timeUtils.getTodayWeekNum(), app.timeUtils.getDateBySec().secondsOfDay());
    applyHours(season.isOver ? Hours::OffSeason : season.isOpen ? Hours::Open : Hours::Rest);
    if (!season.isOver && !season.isOpen)
        closed_->setText(text(TEXT_NEXT) + app.timeUtils.getTimeStr1_1(season.next, true, true));
    season_->setText(text(season.isOver ? TEXT_SEASON_BEGINS : TEXT_SEASON_ENDS));
    int64_t days = season.left / DAY;
    left_->setText((days ? std::to_string(days) + text(TEXT_DAYS) : "") +
                   fmt::format("{}{}{}{}", season.left % DAY / HOUR, text(TEXT_HOURS), season.left % HOUR / MINUTE,
                               text(TEXT_MINUTES)));
}

void LadderPVPView::applyHours(Hours hours)
{
    if (hours_ == hours)
        return;
    hours_ = hours;
    operate_->visible = hours == Hours::Open;
    closed_->visible = hours != Hours::Open;
    if (hours == Hours::OffSeason)
        closed_->setText(text(TEXT_SUNDAY));
}

}
