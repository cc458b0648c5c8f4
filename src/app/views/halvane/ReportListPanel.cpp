/*
 * Turns the model's fight reports into rows that can be played again. build() listens before it
 * sends the query, and showReports() then makes one row for each report that has opponents and
 * lets the host figure comment on the result. A row's play button hands its own copy of the fight
 * to replay().
 */
#include "app/views/halvane/ReportListPanel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/halvane.h"
#include "app/views/halvane/members.h"

namespace halvane {

namespace {

enum Text : int64_t { TEXT_AGAINST = 91100675, TEXT_NO_FIGHTS, TEXT_WELL_DONE, TEXT_NEXT_TIME };

}

static constexpr int64_t CAPTAIN = 6021;

/// Shows a fight again, without the prizes that the player got for it.
static void replay(const msg::FinalBattleReport& report)
{
    constexpr auto NO_PRIZES = std::nullopt;
    app.scene->pushView(HALVANE_BATTLE_VIEW, report, NO_PRIZES);
}

ReportListPanel::ReportListPanel(std::shared_ptr<HalvaneModel> model)
    : ReportPanel(text(WORD_REPORTS), CAPTAIN, 1.75f), model_(std::move(model))
{}

void ReportListPanel::build()
{
    ReportPanel::build();
    listen(model_->events, HalvaneModel::QUERY_HALVANE_REPORT_SUCCESS, &ReportListPanel::showReports);
    model_->FinalBattleFightReportQueryReq();
}

void ReportListPanel::showReports(const std::vector<HalvaneModel::Report>& reports)
{
    std::vector<ReportRow> rows;
    for (auto& report : reports) {
        // The opponents are shown by the member on their first place.
        auto first = std::ranges::min_element(report.otherTeam, {}, &Member::position);
        // For an empty team min_element returns end(), which must not be dereferenced below. Such
        // a report gets no row.
        if (first == report.otherTeam.end())
            continue;
        // The lowest position stands for the whole team: with places 3, 1 and 2 it is the member
        // on 1. `data` is copied, because the button is pressed after `reports` may be gone.
        rows.push_back({.outcome = report.result ? ReportRow::WON : ReportRow::LOST,
                        .avatar = first->avatar(),
                        .frame = first->frame(),
                        .level = first->level(),
                        .name = first->name(),
                        .when = text(WORD_HALVANE_POWER) + powerOf(*first), // in place of a time, which is unknown
                        .words = text(TEXT_AGAINST, {first->name(), report.otherTeam.size()}),
                        .isGood = report.result,
                        .play = [data = report.data] { replay(data); }});
    }
    show(rows);
    // The check for empty rows must come first: a row exists only if there is a report, which
    // makes front() valid in the other branches.
    setHostText(text(rows.empty() ? TEXT_NO_FIGHTS : reports.front().result ? TEXT_WELL_DONE : TEXT_NEXT_TIME));
}

}
