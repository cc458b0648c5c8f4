/*
 * Asks the model for the fight reports and turns each into a row of the panel. The rows appear
 * only when REPORTS_LOADED arrives, and each such event hands the panel a complete new list. The
 * host's words depend on the first report.
 */
#include "app/views/championship/TopFightReportView.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "vz/Clock.h"

namespace championship {

namespace {

enum Text : int64_t {
    TEXT_WON = 990716,
    TEXT_LOST,
    TEXT_DEFENDED,
    TEXT_BEATEN,
    TEXT_NOBODY_CAME,
    TEXT_WELL_DONE,
    TEXT_NEXT_TIME,
};
constexpr int64_t LAMPLIGHTER = 3131; // figure of the keeper of the records

}

TopFightReportView::TopFightReportView(std::shared_ptr<TopFightModel> model)
    : ReportPanel(text(WORD_FIGHTS), LAMPLIGHTER, 1.75f), model_(std::move(model))
{}

void TopFightReportView::build()
{
    ReportPanel::build();
    // Listening starts before the request, so that the answer can't be missed.
    listen(model_->events, TopFightModel::REPORTS_LOADED, &TopFightReportView::showReports);
    model_->reportViewRqst();
}

void TopFightReportView::showReports(const std::vector<msg::ChampionshipReport>& reports)
{
    std::vector<ReportRow> rows;
    auto now = static_cast<int64_t>(vz::Clock::get().serverTime());
    for (auto& report : reports) {
        auto words = report.is_win() ? TEXT_WON : TEXT_LOST;
        // A defence has its own words for both outcomes, which replace those chosen above.
        if (report.is_defence())
            words = report.is_win() ? TEXT_DEFENDED : TEXT_BEATEN;
        ReportRow row{.outcome = report.is_win() ? ReportRow::WON : ReportRow::LOST,
                      .avatar = report.avatar(),
                      .frame = report.frame(),
                      .level = report.level(),
                      .name = report.name(),
                      .when = getReportTimeTxt(now - report.time()),
                      .words = text(words, {std::abs(report.score_change())}),
                      .isGood = report.is_win()};
        // Without a recorded fight `play` stays unset. The lambda copies the report, as the list
        // is only lent for this call.
        if (!report.fight_report().empty())
            row.play = [this, report] { model_->checkReportRqst(report); };
        rows.push_back(std::move(row));
    }
    ReportPanel::show(rows);
    // The empty list is tested first, because front() needs at least one report.
    setHostText(text(reports.empty() ? TEXT_NOBODY_CAME : reports.front().is_win() ? TEXT_WELL_DONE : TEXT_NEXT_TIME));
}

}
